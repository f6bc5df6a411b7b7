// The window draws 60 frames a second while the player acts or follows something. While only decoration moves, it draws
// 30, or as few as 15 without a graphics card.
#pragma once

namespace engine {

/// Asks for the full frame rate for this time, or for the present frame. Touches, keys, short tweens and loading do so
/// by themselves. Call it in each update that moves something else that the player follows, such as a customer.
void keepFullFrameRate(double seconds = 0);
bool isFullFrameRate();

}  // namespace engine
