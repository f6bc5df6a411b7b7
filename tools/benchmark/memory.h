// Measures the memory after the first level, and after visiting every truck and screen once and twice.
#pragma once

/// Prints the process's resident memory, the game's own objects and the size of the picture atlas, in MB.
void measureMemory();
