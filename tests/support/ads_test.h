// The whole game with the scripted ad network. Prepare `network`, then call start().
#pragma once
#include "ads_analytics/ads/ads_master.h"
#include "ads_analytics/ads/ads_provider.h"
#include "ads_analytics/ads/scripted_network.h"
#include "ads_analytics/ads/start_ads.h"
#include "core/services/rewarded_ad.h"
#include "engine/assets/media.h"
#include "engine/input/input.h"
#include "engine/script/script.h"
#include "engine/sound/sounds.h"
#include "leveldata/remote/remote_config_controller.h"
#include "playtest/script_commands.h"
#include "support/whole_game_test.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

using Answers = std::vector<bool>;
using Names = std::vector<std::string>;

struct Ads : WholeGameTest {
    std::unique_ptr<ScriptedNetwork> owned = std::make_unique<ScriptedNetwork>();
    // Refers to the object, not to the pointer, so it doesn't become null when start() moves
    // `owned` away.
    ScriptedNetwork& network = *owned;
    int rewards = 0;
    Answers answers;
    bool hasBanner = false;  // its load would take one of the queued outcomes

    Ads() { addPlaytestCommands(); }
    // Works once per test, since it gives `owned` away. Set `hasBanner` before it, as the value is
    // read here and not only at the next fetch.
    void start(double seconds = 3) {
        skipFirstStart();
        AdLoadTimeout.set(2);
        startGame();
        auto& config = state<RemoteConfigController>();
        config.IsBannerAdDisplay_Value = hasBanner;
        // Sets the flag again after each fetch, so that a fetched value doesn't replace the test's
        // choice. It reads `hasBanner` at that moment.
        config.onFetched.listen([this, &config] { config.IsBannerAdDisplay_Value = hasBanner; });
        startAds(std::move(owned));
        steps(seconds);
    }
    static bool play(const std::string& script) { return Script("script", script).run(1) == Script::End::Done; }
    static AdsProvider& ads() { return *AdsProvider::Instance; }
    // The callback appends to `answers`, so a test sees the order of the answers and also notices
    // one that comes twice. It holds `this` and must not outlive the test.
    std::function<void(bool)> record() {
        return [this](bool answer) { answers.push_back(answer); };
    }
    void loadRewarded() {
        ads().LoadRewardedAd();
        steps(.5);
    }
    // Rewards and answers are counted apart, so a test can tell an ad that was answered from one
    // that also paid.
    void watch() {
        watchAdFor(WatchAdTypes::DiamondAds, [this] { rewards++; }, record());
    }

    // The speed is compared exactly, so pass the very value that the game had before the ad.
    static void expectGameIsFree(float speed) {
        EXPECT_FALSE(ads().IsShowingAds());
        EXPECT_FALSE(state<Input>().locks.held());
        EXPECT_FALSE(OpenPopupContainer::IsOpenAnyOtherPopup().held());
        EXPECT_FALSE(AdsMaster::instance->IsLoadingScreenActive());
        EXPECT_FALSE(gameClock().holds.held());
        EXPECT_FALSE(sounds().paused());
        EXPECT_EQ(gameClock().speed, speed);
    }
};

}  // namespace vantorel
