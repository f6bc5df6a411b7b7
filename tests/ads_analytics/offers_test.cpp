// The bubbles and the replay offer, in the cases that need the scripted network or the save.
#include "ads_analytics/ads/bubbles/ad_bubble.h"
#include "ads_analytics/ads/replay/congrats_watch_ad_play_panel.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/time/time_rules.h"
#include "engine/scene/world.h"
#include "engine/view/touch_search.h"
#include "support/ads_test.h"

using namespace vantorel;

namespace {

struct AdOffers : Ads {
    void SetUp() override {
        start();
        // Without this setting, popups that open on arrival could cover the map that the tests
        // tap.
        ASSERT_TRUE(play("setting ui.arrivalPopups false\nreach 16"));
    }
    static size_t bubbles() { return findAll<AdBubble>().size(); }
};

TEST_F(AdOffers, ABubbleComesAfterNineSecondsAndThenEveryThirtyFive) {
    // The 20 seconds away from the app must not count towards the first bubble.
    ASSERT_TRUE(play("start\napp leave\nwait 20"));
    EXPECT_EQ(bubbles(), 0u);
    ASSERT_TRUE(play("app return"));
    // The checks fall at 8.5, 9.5, 43.5 and 45 seconds. The first bubble is due at 9 and has left
    // by 43.5; the next is due at 9 + 35 = 44.
    for (const auto& [seconds, count] : {std::pair{8.5, 0u}, {1, 1u}, {34, 0u}, {1.5, 1u}}) {
        steps(seconds);
        EXPECT_EQ(bubbles(), count) << seconds;
    }
    state<RemoteConfigController>().AdBubble_Value = false;
    // Waits 45 seconds after the return, long enough for both bubbles above.
    ASSERT_TRUE(play("app leave\napp return\nwait 45"));
    EXPECT_EQ(bubbles(), 0u);
}

TEST_F(AdOffers, ABubbleAtTheEdgeWaitsForALateReward) {
    network.outcomes = {AdOutcome::RewardAfterClose};
    ASSERT_TRUE(play("start\nuntil AdBubble 15"));
    const Ref<AdBubble> bubble = findAll<AdBubble>().at(0);
    // Copied, because the bubble may be gone when the reward is compared.
    const RewardDataType gift = bubble->giveRewards.at(0);
    const int before = MyDB::GetRewardData(gift.rewardType);
    // Close to the edge, so the bubble would drift out during the ad. It has to stay until the
    // reward, which comes only after the ad has closed.
    bubble->object().position.x = -1325;
    bubble->WatchAds();
    steps(5.5);
    EXPECT_TRUE(bubble);
    steps(.5);
    EXPECT_EQ(MyDB::GetRewardData(gift.rewardType), before + gift.Amount);
}

TEST_F(AdOffers, ABubblePassesBehindTheLevelButtons) {
    ASSERT_TRUE(play("start\nuntil AdBubble 15"));
    Object& bubble = findAll<AdBubble>().at(0)->object();
    const Object& level = world().scene().need("Map/Levels/Page-1/5/Face");
    bubble.setWorldPosition(level.worldPosition());
    const auto hits = TouchSearch::at(level.worldPosition());
    // Makes sure that the touch meets the bubble as well; otherwise the order below would prove
    // nothing.
    ASSERT_TRUE(std::ranges::any_of(hits, [&](const auto& hit) { return &hit.component->object() == &bubble; }));
    EXPECT_EQ(hits.front().component->object().path(), level.path());
}

// The ad is watched, but without a life the level cannot start, so nothing is stored yet. After
// the claim the card no longer shows the ad icon, and the second tap on Watch starts the level
// without another ad.
TEST_F(AdOffers, AWatchedReplayWaitsForALife) {
    ASSERT_TRUE(play(R"(setting ads.testReplayOffer true
start
tap Hud/Play/Face
wait 1.5
tap Card/Watch
set LifeStorage 0
until open DailyHour
expect no stored:LastFailedPlayedLevel
tap DailyHour/Claim
until closed DailyHour
wait 3
tap Hud/Play/Face
wait 2
expect no Card/Watch/Icon
tap Card/Watch
expect stored:LastFailedPlayedLevel = 16)"));
    EXPECT_EQ(network.shownAds, 1);
    EXPECT_TRUE(AlwaysAliveScript::instance->ThisNoBurn);
}

TEST_F(AdOffers, NoReplayIsOfferedWithoutALostLevelOrForAnUnlimitedBooster) {
    const std::string expectNoOffer =
        "tap Hud/Play/Face\nuntil open LevelStart\nexpect no ReplayOffer\nkey back\nwait 1\n";
    ASSERT_TRUE(play("start\n" + expectNoOffer));
    // The setting below takes the place of a lost level, so the running timer is the one reason
    // left for making no offer.
    MyDB::AddInTimer(nameOf(TimerKeys::NoburnTimer), 10);
    ASSERT_TRUE(play("setting ads.testReplayOffer true\n" + expectNoOffer));
}

}  // namespace
