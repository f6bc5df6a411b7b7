/*
 * Takes the rewards of all bundles together and steps the clock by whole minutes to check that the
 * timer of unlimited hearts runs about as long as their sum, though more is paid in while it is
 * running.
 */
#include "progression/extra_chance/extra_chance_bundles.h"

#include "core/services/purchases.h"
#include "core/start.h"
#include "core/store/my_db.h"
#include "support/game_test.h"

namespace vantorel {
namespace {

using ExtraChanceBundles = GameTest;

TEST_F(ExtraChanceBundles, PayAllTheirMinutesEvenWhileTheTimerRuns) {
    startCore();
    startExtraChanceBundles();
    int sold = 0;
    for (const auto& [product, bundle] : state<Purchases>().all())
        for (const RewardDataType& reward : bundle.grant({.transaction = {}, .product = product, .order = {}}))
            if (reward.rewardType == RewardType::InfiniteHeartTime) sold += reward.Amount;
    EXPECT_GT(sold, 5 * MyDB::MaxMinutesAllowedInReward);

    int minutes = 0;
    // The bound of twice the sold minutes ends the loop when the timer fails to expire.
    for (; minutes < 2 * sold && !MyDB::IsTimerExpired(MyDB::timerOf(RewardType::InfiniteHeartTime)); minutes++) {
        game.step(60);
        game.step(0);
    }
    const int restarts = sold / MyDB::MaxMinutesAllowedInReward;  // each may take a frame
    EXPECT_NEAR(minutes, sold, restarts + 1);
}

}  // namespace
}  // namespace vantorel
