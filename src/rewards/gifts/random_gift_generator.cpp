/*
 * Draws gifts from fixed lists with the game's random numbers. The two generators only return
 * rewards and leave the payment to their caller, while giveDailyGift() also pays its draw and
 * opens the chest.
 */
#include "rewards/gifts/random_gift_generator.h"

#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "rewards/gifts/gift_open_panel.h"

namespace vantorel {
namespace {

SAVE_KEYS(ClaimCompleted)

using enum RewardType;

}  // namespace

std::vector<RewardDataType> RandomGiftGenerator::GenerateGiftsForNewTruckUnlock() {
    std::vector<RewardDataType> gifts{{MagicBooster, 2}, {InstaServe, 2}, {NoBurn, 2},
                                      {TwoXCoin, 2},     {InstaCook, 2},  {Diamond, 30}};
    // No type is listed twice, so the first two after the shuffle always differ.
    game().random.shuffle(gifts);
    gifts.resize(2);
    gifts.push_back({Coin, 500});
    return gifts;
}

RewardDataType RandomGiftGenerator::GenerateGiftsForDailyTask() {
    // MagicBooster fills two of the seven places, which doubles its chance.
    const std::vector<RewardType> gifts{MagicBooster, InstaServe, CandyBooster, NoBurn,
                                        InstaCook,    TwoXCoin,   MagicBooster};
    return {game().random.pick(gifts), 2};
}

void RandomGiftGenerator::giveDailyGift() {
    // The lambda is the claim's mark, and the empty function means that nothing follows the
    // closing.
    GiftOpenPAnel::instance->Open(claimWithoutShowing({.onEachDevice = true}, {GenerateGiftsForDailyTask()},
                                                      [] { SPrefs::SetString(ClaimCompleted, ClaimCompleted); }),
                                  {});
}

}  // namespace vantorel
