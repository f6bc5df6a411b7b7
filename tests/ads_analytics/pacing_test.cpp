/*
 * Checks when interstitials may be shown: how far apart, after which levels, on which screens, and
 * what the caller is told when none appears. The fixture counts closed interstitials, and
 * finishLevel() reports a win and waits until an ad that it caused has ended. Time is simulated,
 * so long waits pass in a few frames.
 */
#include "ads_analytics/ad_keys.h"
#include "ads_analytics/ads/level_complete_ads.h"
#include "core/store/db_keys.h"
#include "support/ads_test.h"

using namespace vantorel;

namespace {

// A tutorial that the test switches on and off by hand.
struct Tutorial : TutorialState {
    bool isRunning = false;
    bool IsTutorialRunning() const override { return isRunning; }
};

struct Pacing : Ads {
    int closes = 0;

    static LevelCompleteAds& pacing() { return state<LevelCompleteAds>(); }
    void SetUp() override {
        start();
        pacing().interstitialClosed.listen([this] { closes++; });
    }
    static Tutorial& fakeTutorial() {
        provide<TutorialState>(std::make_unique<Tutorial>());
        // The service now owns the object. The reference is valid until another TutorialState is
        // provided.
        return dynamic_cast<Tutorial&>(service<TutorialState>());
    }
    /// Lets time pass in few frames, and then lets a load that has become due end.
    void pass(double seconds) {
        // One large step, then small ones for the last half second. The time must be more than
        // half a second.
        game.step(seconds - .5);
        steps(.5);
    }
    /// Returns whether an interstitial was shown, and waits for its end.
    bool finishLevel(int level) {
        service<AdsService>().OnLevelWin(level, false);
        // Read before the loop, which runs until the ad is over.
        const bool shows = ads().IsShowingAds();
        while (ads().IsShowingAds()) steps(.1);
        return shows;
    }
};

TEST_F(Pacing, WithTheShippedConfigurationNoInterstitialComesInTheFirstTenMinutes) {
    while (gameClock().realTime < 590) {
        // The second win is tried only if the first showed nothing, so a correct round tries both.
        EXPECT_FALSE(finishLevel(1) || finishLevel(2)) << gameClock().realTime;
        pass(10);
    }
    // The loop ends at 590 seconds or later, so this passes the 600 of the ten minutes.
    pass(15);
    EXPECT_TRUE(finishLevel(2));
    EXPECT_EQ(network.loadedUnits, Names{"android/start-interstitial"});
}

TEST_F(Pacing, ThirtyLevelsKeepTheGapAndSpareTutorials) {
    Tutorial& tutorial = fakeTutorial();
    state<RemoteConfigController>().onInterstitialSeconds.raise(60);
    double lastClose = 0;
    for (int level = 1; level <= 30; level++) {
        // Waits 37, 49 and 25 seconds in turn. After level 1 shows an ad, level 2 comes too early
        // at 49 seconds, and level 3 is due at 49 + 25 = 74.
        pass(25 + level % 3 * 12);
        ads().LoadInterstitialAd("LevelComplete", {});  // so that only the pacing holds it back
        steps(.2);
        tutorial.isRunning = level % 7 == 0;
        const bool isDue = !tutorial.isRunning && (level == 1 || gameClock().realTime - lastClose > 60);
        EXPECT_EQ(finishLevel(level), isDue) << level;
        // finishLevel() has waited for the end of the ad, so the gap runs from its close and not
        // from its start.
        if (isDue) lastClose = gameClock().realTime;
    }
    // Guards against a run in which hardly any ad was due.
    EXPECT_GE(closes, 12);
    EXPECT_EQ(closes, network.shownAds);
    EXPECT_TRUE(SPrefs::GetBool(AdKeys::isAdShowedKey));
}

// The answers come in this order: none loaded, showing fails, a tutorial runs, ads are bought off,
// and at last one is shown.
TEST_F(Pacing, AnInterstitialThatDoesNotShowAnswersFalseAndCountsForNothing) {
    Tutorial& tutorial = fakeTutorial();
    const auto force = [this] {
        service<AdsService>().ShowAds(record());
        steps(6);
    };
    const auto load = [this](AdOutcome outcome) {
        network.outcomes = {outcome};
        EXPECT_FALSE(finishLevel(0));  // it only loads
        steps(.5);
    };
    force();  // none is loaded
    load(AdOutcome::ShowFails);
    force();
    load(AdOutcome::NoReward);
    tutorial.isRunning = true;
    force();
    tutorial.isRunning = false;
    SPrefs::SetInt(DBKeys::NoAds_PurchasedKey, 1);
    force();
    EXPECT_FALSE(finishLevel(1));
    EXPECT_EQ(closes, 0);
    EXPECT_FALSE(SPrefs::HasKey(AdKeys::isAdShowedKey));

    SPrefs::SetInt(DBKeys::NoAds_PurchasedKey, 0);
    // Uses the ad loaded before the tutorial, which was never shown. Its NoReward outcome still
    // answers true.
    force();
    EXPECT_EQ(answers, Answers({false, false, false, false, true}));
    EXPECT_EQ(closes, 1);
}

TEST_F(Pacing, OnTheMapOnlyAClosingPopupBringsAnInterstitialAndNotAtTheEndsOfATruck) {
    ASSERT_TRUE(play("setting ui.arrivalPopups false\nreach 9\nstart\nwait 2"));
    pacing().SetConfigValue(1);
    steps(2);
    // An ad is ready, so the refusals below come from the rules and not from a missing ad.
    ASSERT_TRUE(ads().CanShow_InterstitialAd());
    EXPECT_FALSE(finishLevel(9));
    const std::string closePopup = "tap OpenSettings\nuntil open Settings\ntap Settings/Close\nwait 8\n";
    // With 10 or 11 as the highest unlocked level, closing a popup brings no ad; with 9 it does,
    // but only on the map and not in the upgrades.
    for (const int level : {10, 11}) {
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, level);
        ASSERT_TRUE(play(closePopup));
    }
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 9);
    ASSERT_TRUE(
        play("tap Hud/Kitchen\nuntil Upgrades/Screen\nwait 2\nquestion A B\nwait 1\nkey back\nuntil closed Question"));
    EXPECT_EQ(network.shownAds, 0);

    ASSERT_TRUE(play("wait 1\nkey back\nwait 12"));
    closes = 0;
    ASSERT_TRUE(play(closePopup));
    EXPECT_EQ(closes, 1);
    EXPECT_EQ(ads().intertitialAdType, "Settings");
}

}  // namespace
