// What the gift box of GiftsController holds.
#pragma once
#include <optional>
#include <vector>

#include "core/store/reward.h"

namespace vantorel {

/// Draws `count` gifts of different types, or fewer when there are no more types.
std::vector<RewardDataType> drawGifts(int count);

/// Returns the progress that a gift makes in the collection of signature dishes: in this one, from 0 to 3, or in the
/// last unfinished one if it is complete. Returns nothing when all are complete.
std::optional<RewardDataType> dishProgress(int dish);

}  // namespace vantorel
