/*
 * Checks the overlay that blocks the game while an ad loads or a sync runs. Both share it, so an
 * ad load may open it only when the player asked for the ad, and must not close it under a sync.
 */
#include "accounts/account_keys.h"
#include "ads_analytics/ads/ads_master.h"
#include "core/game_delegates.h"
#include "support/whole_game_test.h"
#include "ui/popups/open_popup_container.h"

using namespace engine;
using namespace vantorel;

namespace {

struct WaitingOverlay : WholeGameTest {
    void SetUp() override {
        skipFirstStart();
        SPrefs::SetBool(AccountKeys::IsWriteDeviceIDData, true);  // or the first sync would use the overlay
        ASSERT_TRUE(boot());
    }
    static AdsMaster& overlay() { return *AdsMaster::instance; }
    static void adLoads(bool begins) { GameDelegates::Raise_OnRewardedAdStartToLoad(begins); }
};

TEST_F(WaitingOverlay, OpensOnlyForALoadThatThePlayerWaitsFor) {
    adLoads(true);
    EXPECT_FALSE(overlay().IsLoadingScreenActive());
    overlay().IsWatchAdLoadStart = true;
    adLoads(true);
    EXPECT_TRUE(overlay().IsLoadingScreenActive());
    adLoads(false);
    EXPECT_FALSE(overlay().IsLoadingScreenActive());
}

TEST_F(WaitingOverlay, ALoadNeverClosesTheOverlayOfASync) {
    // Tries both orders, because the sync may begin before or during the load.
    for (const bool syncIsFirst : {true, false}) {
        if (syncIsFirst) overlay().OnAdLoadingScreen(AdsMaster::Loading);
        overlay().IsWatchAdLoadStart = true;
        adLoads(true);
        if (!syncIsFirst) overlay().OnAdLoadingScreen(AdsMaster::Loading);
        adLoads(false);
        EXPECT_TRUE(overlay().IsLoadingScreenActive());
        EXPECT_EQ(overlay().loadingText->text, "Please wait...");
        overlay().OffAdLoadingScreen();
    }
}

TEST_F(WaitingOverlay, ClosesItselfWhileGameTimeStandsStill) {
    // Only real time is left to close the overlay.
    gameClock().speed = 0;
    // The first opening lasts 10 seconds and the second 20. The checks fall .2 seconds before and
    // after, and the back key must be free again as well.
    for (const double timeout : {10., 20.}) {
        overlay().OnAdLoadingScreen(AdsMaster::Loading);
        steps(timeout - .2);
        EXPECT_TRUE(OpenPopupContainer::backKeyLocks().held());
        steps(.4);
        EXPECT_FALSE(overlay().IsLoadingScreenActive());
        EXPECT_FALSE(OpenPopupContainer::backKeyLocks().held());
    }
}

}  // namespace
