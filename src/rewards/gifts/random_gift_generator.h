// Draws the gifts of GiftOpenPAnel.
#pragma once
#include <vector>

#include "core/store/reward.h"

namespace vantorel {

class RandomGiftGenerator {
public:
    /// Returns two different gifts out of six, and coins.
    static std::vector<RewardDataType> GenerateGiftsForNewTruckUnlock();
    /// Returns two boosters of one kind. Magic Serve is twice as likely as each of the others.
    static RewardDataType GenerateGiftsForDailyTask();

    /// Pays such a daily gift and shows it in the chest.
    static void giveDailyGift();
};

}  // namespace vantorel
