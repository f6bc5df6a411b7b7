// Flies coins, dishes and likes to the board. They are only feedback: the level has counted them already. Call these
// functions in the frame in which it did. The flights run in real time, so the board is right when the level stops.
#pragma once
#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/scene/object.h"
#include "levelplay/hud/tween_movement.h"

namespace vantorel {

/// Sends a few coins, worth `coins` together, on their way after `delay` seconds. Does nothing unless the level's
/// target is coins.
void flyCoinsToBoard(int coins, Vec2 from, float delay, TweenMovement::MovementType);
/// The dish sets off after its check mark has appeared.
void flyDishToBoard(const PictureName&, Vec2 from);
/// The like grows where it is, and then jumps.
void flyLikeToBoard(Vec2 from);

}  // namespace vantorel
