// The gift that a player's team gets when she buys a season pass. It waits in the save until the store has it:
//
//     ChatHandler::SendCookPassMessage(RewardType::Coin, PassGift::MostCoins);  // in the purchase
//     ChatHandler::sendWaitingGifts();                                          // when the store can be reached
#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Each answers whether the team has got a gift.
struct ChatHandler {
    /// Does nothing for a guest, who has no team.
    static Answer<bool> SendCookPassMessage(RewardType, int Amount);
    /// Each gift is sent once. It waits while the player is in no team, and is dropped when she is in another one.
    static Answer<bool> sendWaitingGifts();
};

}  // namespace vantorel
