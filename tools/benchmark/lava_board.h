// Times the board of the lava quest while its players jump, in a real window.
#pragma once

/// Prints the Meter's result.
void timeLavaBoard();
