// Places a speech bubble beside what it explains.
#pragma once
#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/object.h"

namespace vantorel {

/// The side of the bubble that faces its target. With Top, the bubble hangs below the target.
ENUM(BubbleSide, Top = 0, Bottom = 1, Left = 2, Right = 3)

/// Returns the side with which a bubble opens towards the middle of the screen: above or below its target, or beside
/// it.
BubbleSide sideTowardsMiddle(const Object& bubble, const Object& target, bool beside);

/// Moves the bubble so that its tip touches the target, and keeps the bubble on the screen. The bubble's parent fills a
/// canvas. The tip is a child of the bubble and points down when it isn't rotated.
void placeBubble(Object& bubble, Object& tip, const Object& target, BubbleSide);

}  // namespace vantorel
