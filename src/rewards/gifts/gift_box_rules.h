// What the gift box of GiftsController holds.
#pragma once
#include <memory>
#include <optional>
#include <vector>

#include "rewards/payout.h"

namespace vantorel {

/// Draws `count` gifts of different types, or fewer when there are no more types. During a level, the box holds only a
/// few diamonds.
std::vector<RewardDataType> drawGifts(int count);

/// Returns the progress that a gift makes in the collection of signature dishes: in this one, from 0 to 3, or in the
/// last unfinished one if it is complete. Returns nothing when all are complete.
std::optional<RewardDataType> dishProgress(int dish);

/// Pays `count` gifts, and progress in a dish if one is given.
std::shared_ptr<Payout> payGiftBox(int count, std::optional<int> dish);

}  // namespace vantorel
