/*
 * Claims one gift of 70 coins twice and expects the total to rise by 70, not by 140.
 */
#include "playtest/gifts/gifts.h"

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "support/whole_game_test.h"

namespace vantorel {
namespace {

using SampleGiftsTest = WholeGameTest;

TEST_F(SampleGiftsTest, ASecondClaimPaysNothing) {
    const SampleGift gift{.id = "test", .name = "Test", .picture = {}, .rewards = {{RewardType::Coin, 70}}};
    // Makes the test independent of the coins at the start.
    const int before = SPrefs::GetInt(DBKeys::GameTotalCoins);
    claimGift(gift, world().scene());
    claimGift(gift, world().scene());
    EXPECT_EQ(SPrefs::GetInt(DBKeys::GameTotalCoins), before + 70);
}

}  // namespace
}  // namespace vantorel
