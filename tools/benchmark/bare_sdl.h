// Draws the synthetic scene with SDL alone: the floor with which the game's own screens are compared.
#pragma once

/// Prints the Meter's result.
void timeBareSdl(int width, int height);
