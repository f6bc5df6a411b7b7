// Unlocks the next truck when the last key of the current one is won.
#pragma once
#include <memory>

#include "rewards/payout.h"

namespace vantorel {

/// True if the player has all keys of the truck and a next truck exists.
bool CheckForNewTruckUnlock();

/// Unlocks the next truck and stores its three gifts in the same frame. The caller keeps the Payout and shows the
/// gifts.
std::shared_ptr<Payout> unlockNextTruck();
const std::vector<RewardDataType>& giftsOfNewTruck();

/// Counts keys that were won but never counted, which can happen in a save from an older version or another device.
void CheckForMissingKeys();

}  // namespace vantorel
