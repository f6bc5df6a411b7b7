// Times the popup of the spin wheel in a real window, while its wheel turns.
#pragma once

/// Prints the Meter's result.
void timeTurningWheel();
