// Keeps the pointing hand (the template ui/hand) on the screen.
#pragma once
#include "core/vantorel.h"
#include "engine/base/math.h"

namespace vantorel {

/// Returns the scale for a hand whose fingertip is at this point of the world. The hand lies below and to the right of
/// its fingertip, and is mirrored where it would leave the screen there.
Vec2 handMirroringAt(Vec2 fingertip);

}  // namespace vantorel
