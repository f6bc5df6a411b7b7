// What a guest gives. All of it is counted at once: this is for the eye and the ear.
#pragma once
#include "core/vantorel.h"
#include "engine/object.h"
#include "engine/picture_name.h"

namespace vantorel {

/// Coins lie on the counter beside the guest for a moment. Where the level counts coins, they then fly up to its board.
void showCoins(const Object& guest, int coins);
/// A dish or a like flies there, where the level counts those.
void flyToBoard(const PictureName&, Vec2 from);

}  // namespace vantorel
