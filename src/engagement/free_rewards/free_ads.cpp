/*
 * Pays diamonds for each watched ad and adds the offered booster when the round is full. The save
 * holds the progress and the booster's index; WatchAds starts the ad, and its callback claims the
 * rewards and moves the saved values on. Both are clamped when read, so a number out of range
 * still gives a valid progress and booster.
 */
#include "engagement/free_rewards/free_ads.h"

#include <algorithm>
#include <array>
#include <vector>

#include "core/services/rewarded_ad.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "rewards/claim.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

SAVE_KEYS(FreeRewardWatchADProgressKey, FreeRewardWatchADRewardKey)

constexpr std::array Boosters{RewardType::ExtraChanceCustomer,
                              RewardType::ExtraChanceThreeConstraint,
                              RewardType::ExtraChanceTime,
                              RewardType::InstaServe,
                              RewardType::NoBurn,
                              RewardType::InstaCook,
                              RewardType::MagicBooster,
                              RewardType::TwoXCoin,
                              RewardType::AutoServeBooster};

/// How many of the boosters the player's level has unlocked.
int unlockedBoosters() {
    constexpr int First = 3;
    constexpr std::array Levels{14, 15, 19, 20, 24, 28};  // each unlocks one more
    const int level = SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked);
    // The count is used as a range of indexes into Boosters, so that list must keep the order of
    // unlocking. Level 20 meets 14, 15, 19 and 20, which gives 3 + 4 = 7; level 28 gives all 9.
    return First + int(std::ranges::count_if(Levels, [&](int unlock) { return level >= unlock; }));
}

int offered() { return std::clamp(SPrefs::GetInt(FreeRewardWatchADRewardKey), 0, int(Boosters.size()) - 1); }

int drawNext() {
    // At least three boosters are unlocked, so another one exists and the loop can end. offered
    // stays the same meanwhile, as the caller saves the result only afterwards.
    int next = offered();
    while (next == offered()) next = game().random.range(0, unlockedBoosters());
    return next;
}

void GiveAdWatchReward(Ref<Object> flyFrom) {
    std::vector<RewardDataType> rewards{{RewardType::Diamond, FreeAds::Diamonds}};
    // At progress 4 this ad is the fifth. The booster is read here, before drawNext replaces it in
    // the claim's callback.
    const bool isLast = FreeAds::Progress() + 1 >= FreeAds::AdsForBooster;
    if (isLast) rewards.push_back({FreeAds::Booster(), 1});
    claim({.header = translatable("WatchAd Diamonds!"),
           .box = RewardBoxType::None,
           .flyFrom = flyFrom,
           .allowDouble = false,
           .onEachDevice = true},
          rewards, [&] {
              SPrefs::SetInt(FreeRewardWatchADProgressKey, isLast ? 0 : FreeAds::Progress() + 1);
              if (isLast) SPrefs::SetInt(FreeRewardWatchADRewardKey, drawNext());
          });
}

}  // namespace

int FreeAds::Progress() { return std::clamp(SPrefs::GetInt(FreeRewardWatchADProgressKey), 0, AdsForBooster - 1); }
RewardType FreeAds::Booster() { return Boosters[size_t(offered())]; }

void FreeAds::WatchAds(Ref<Object> flyFrom) {
    watchAdFor(WatchAdTypes::FreeRewardPanelWatchAD, [flyFrom] { GiveAdWatchReward(flyFrom); });
}

}  // namespace vantorel
