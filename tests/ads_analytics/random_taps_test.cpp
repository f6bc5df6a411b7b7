/*
 * Taps at random through the whole game, with house ads and changing connection, and checks after
 * each round that input does not stay locked. At the end at least one ad must have opened, or the
 * run would have tested little.
 */
#include <cstdlib>

#include "ads_analytics/ads/level_complete_ads.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "progression/ending/game_complete_manager.h"
#include "support/ads_test.h"

using namespace vantorel;

namespace {

/// TAPS=20000 ./test RandomTaps
TEST_F(Ads, RandomTapsAmongHouseAdsOfflineAndOnlineNeverLeaveInputLocked) {
    constexpr int TapsPerRound = 100;
    const char* wanted = std::getenv("TAPS");
    // The default makes 12 rounds. A count that is no multiple of 100 is rounded up, so 1250 makes
    // 13.
    const int taps = wanted ? std::atoi(wanted) : 1200;
    skipFirstStart();
    startGame();
    ASSERT_TRUE(
        play("ads house\ntap PrivacyForm/Panel/Accept\nreach 15\nsetting ads.testReplayOffer true\nstart\nledger"));
    state<LevelCompleteAds>().SetConfigValue(5);
    int shown = 0;
    GameDelegates::onAdShow().listen([&shown](bool opened) { shown += opened; });
    GameDelegates::onWatchedAd().listen([this] { rewards++; });

    for (int round = 0; round * TapsPerRound < taps; round++) {
        // Rounds 2, 6, 10 and so on are offline.
        state<InternetConnection>().setOnline(round % 4 != 2);
        ASSERT_TRUE(play("taps " + std::to_string(TapsPerRound) + " " + std::to_string(round + 1)));
        // An ad or a loading screen may hold a lock for a while, so the lock gets ten seconds to
        // go.
        for (int waited = 0; waited < 10 && state<Input>().locks.held(); waited++) steps(1);
        ASSERT_FALSE(state<Input>().locks.held()) << "after round " << round;
        // Random taps seldom end a level, and most ads are outside.
        if (scene() == "gameplay" && round % 2 == 1) service<LevelEnd>().QuitGame();
        ASSERT_TRUE(play(round % 3 == 0 ? "app leave\napp return\nwait 12" : "wait 12"));
    }
    EXPECT_GT(shown, 0);
    std::printf("%d taps, %d ads, %d rewards\n", taps, shown, rewards);
}

}  // namespace
