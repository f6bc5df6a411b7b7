// The last key of a truck opens the next one.
#pragma once
#include <memory>

#include "rewards/payout.h"

namespace vantorel {

/// All keys are there, and there is a next truck to cook in.
bool CheckForNewTruckUnlock();

/// Opens it and stores its three gifts, in one step. Whoever celebrates it holds the gifts and shows them; see Payout.
std::shared_ptr<Payout> UnlockNextTruck();
const std::vector<RewardDataType>& GiftsOfNewTruck();

/// Keys that were won but not counted, after an older version of the game or a save from elsewhere.
void CheckForMissingKeys();

}  // namespace vantorel
