// The window draws 60 frames a second while the player acts or follows something, and 30 while only decoration moves.
#pragma once

namespace engine {

/// Asks for the full frame rate for this time, or for the present frame. Touches, keys, short tweens and loading do so
/// by themselves. Call it in each update that moves something else that the player follows, such as a customer.
void keepFullFrameRate(double seconds = 0);
bool isFullFrameRate();

}  // namespace engine
