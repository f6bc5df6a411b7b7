#include "ads_analytics/ads/ads_provider.h"

#include "ads_analytics/ad_keys.h"
#include "ads_analytics/ads/ads_ids.h"
#include "ads_analytics/ads/ads_master.h"
#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/ads/scripted_network.h"
#include "ads_analytics/ads/start_ads.h"
#include "ads_analytics/analytics/analytics_events.h"
#include "ads_analytics/analytics/analytics_log.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/services/rewarded_ad.h"
#include "core/store/db_keys.h"
#include "engine/assets/media.h"
#include "engine/input/input.h"
#include "engine/sound/sounds.h"
#include "leveldata/remote/remote_config_controller.h"
#include "support/whole_game_test.h"
#include "ui/popups/open_popup_container.h"

using namespace engine;
using namespace vantorel;
using enum AdOutcome;

namespace {

using Answers = std::vector<bool>;
using Names = std::vector<std::string>;

struct Ads : WholeGameTest {
    std::unique_ptr<ScriptedNetwork> owned = std::make_unique<ScriptedNetwork>();
    ScriptedNetwork& network = *owned;
    int rewards = 0;
    Answers answers;

    void start(double seconds = 3) {
        skipFirstStart();
        AdLoadTimeout.set(2);
        startGame();
        startAds(std::move(owned));
        steps(seconds);
    }
    static AdsProvider& ads() { return *AdsProvider::Instance; }
    std::function<void(bool)> record() {
        return [this](bool answer) { answers.push_back(answer); };
    }
    void loadRewarded() {
        ads().LoadRewardedAd();
        steps(.5);
    }
    void watch() {
        watchAdFor(WatchAdTypes::DiamondAds, [this] { rewards++; }, record());
    }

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

// ---- every outcome of an ad

struct Outcome {
    AdOutcome outcome;
    bool loads, shows;
    int rewards;
};
constexpr Outcome Outcomes[] = {
    {RewardBeforeClose, true, true, 1}, {RewardAfterClose, true, true, 1}, {RewardTwice, true, true, 1},
    {RewardTooEarly, true, true, 0},    {NoReward, true, true, 0},         {ShowFails, true, false, 0},
    {LoadFails, false, false, 0},       {LoadHangs, false, false, 0},
};

struct AdOutcomes : Ads, testing::WithParamInterface<float> {
    void SetUp() override {
        start();
        gameClock().speed = GetParam();
    }
};
INSTANTIATE_TEST_SUITE_P(GameSpeeds, AdOutcomes, testing::Values(1.f, 0.f));

TEST_P(AdOutcomes, ARewardedAdPaysAtMostOnceAndLeavesTheGameFree) {
    Answers openAndClose;
    GameDelegates::onAdShow().listen([&](bool opened) { openAndClose.push_back(opened); });
    loadRewarded();
    for (const Outcome& row : Outcomes) {
        SCOPED_TRACE(nameOf(row.outcome));
        // First watch the ordinary ad that is loaded. Its close loads the ad of this row.
        network.outcomes.assign(row.loads ? 1 : 4, row.outcome);
        rewards = 0;
        watch();
        steps(12);
        ASSERT_EQ(rewards, 1);

        rewards = 0;
        answers = openAndClose = {};
        watch();
        steps(7);
        EXPECT_EQ(answers, Answers{row.loads});
        EXPECT_EQ(openAndClose, row.shows ? Answers({true, false}) : Answers());
        EXPECT_EQ(rewards, row.rewards);
        expectGameIsFree(GetParam());
        if (!row.loads) loadRewarded();
        ASSERT_TRUE(ads().IsRewardedVideoAdReady());
    }
}

TEST_P(AdOutcomes, AnInterstitialOrAppOpenAdAnswersEveryCallbackOnce) {
    for (const Outcome& row : Outcomes) {
        SCOPED_TRACE(nameOf(row.outcome));
        answers = {};
        network.outcomes = {row.outcome};
        ads().LoadInterstitialAd("LevelComplete", record());
        steps(3);
        ads().ShowInterstitialAd(record());  // after a failed load, the retry has succeeded
        steps(6);
        EXPECT_EQ(answers, Answers({row.loads, row.shows || !row.loads}));

        int closes = 0;
        const int shownBefore = network.shownAds;
        network.outcomes = {row.outcome};
        ads().LoadAppOpenAd();
        steps(3);
        ads().ShowAppOpenAd([&] { closes++; });
        steps(6);
        EXPECT_EQ(closes, 1);
        EXPECT_EQ(network.shownAds - shownBefore, int(row.shows));
        expectGameIsFree(GetParam());
    }
}

// ---- rewarded ads

TEST_F(Ads, TheGameStandsStillDuringAnAdAndInputIsLockedUntilItPays) {
    start();
    SPrefs::SetInt(AdKeys::DailyTaskKeyWatchAD1, 2);
    loadRewarded();
    watch();
    steps(.2);
    watch();  // a second tap gets no answer
    steps(.2);
    ads().ShowInterstitialAd(record());
    EXPECT_EQ(answers, Answers({true, false}));
    EXPECT_TRUE(gameClock().stopped() && sounds().paused());

    steps(4.8);
    EXPECT_FALSE(ads().IsShowingAds());
    EXPECT_TRUE(state<Input>().locks.held());
    watchAdFor(WatchAdTypes::Bubble, [] { ADD_FAILURE() << "the wrong feature was paid"; });
    EXPECT_EQ(rewards, 0);
    steps(7);
    EXPECT_EQ(rewards, 1);
    EXPECT_EQ(SPrefs::GetInt(AdKeys::DailyTaskKeyWatchAD1), 3);
    EXPECT_FALSE(SPrefs::HasKey(AdKeys::TotalAdImpression));
    // Request, loaded, tap, show, paid, request, loaded and reward. An ad that paid first reports no close.
    EXPECT_EQ(state<AnalyticsLog>().count("WatchAds"), 8);
}

TEST_F(Ads, FailedLoadsAreRetriedTwiceAndThenOnlyOnRequest) {
    start();
    network.outcomes.assign(7, LoadFails);
    loadRewarded();
    EXPECT_EQ(network.loadedUnits, Names(3, "android/rewarded"));
    watch();
    EXPECT_TRUE(AdsMaster::instance->IsLoadingScreenActive());
    steps(1);
    EXPECT_EQ(network.loadedUnits.size(), 4u);

    network.loadedUnits = {};
    for (int i = 0; i < 2; i++) {  // three failures end the interstitials of the run
        ads().LoadInterstitialAd("StartingFlow", record());
        steps(1);
    }
    EXPECT_EQ(network.loadedUnits, Names(3, "android/start-interstitial"));
    EXPECT_EQ(answers, Answers(3, false));
}

TEST_F(Ads, OfflineALoadedAdStillPaysAndAnInterstitialIsRetriedLater) {
    start();
    loadRewarded();
    state<InternetConnection>().setOnline(false);
    watch();
    steps(6);
    watch();
    ads().LoadInterstitialAd("LevelComplete", record());
    EXPECT_EQ(rewards, 1);
    EXPECT_EQ(answers, Answers({true, false, false}));
    state<InternetConnection>().setOnline(true);
    steps(59);
    EXPECT_FALSE(ads().CanShow_InterstitialAd());
    steps(2);
    EXPECT_TRUE(ads().CanShow_InterstitialAd());
}

TEST_F(Ads, TheNoAdsPurchaseLeavesOnlyRewardedAds) {
    BannersAllowed.set(true);
    start(0);
    MyDB::SETDATA(DBKeys::NoAds_PurchasedKey, 1);
    steps(3);
    ads().LoadInterstitialAd("LevelComplete", {});
    ads().LoadAppOpenAd();
    ads().ShowBannerAd(BannerAdPoss::Bottom, BannerSize::Standard, "PausePanel");
    loadRewarded();
    EXPECT_FALSE(ads().CanShow_InterstitialAd() || ads().IsAppOpenAdReady() || network.bannerPosition);
    watch();
    steps(6);
    EXPECT_EQ(rewards, 1);
}

TEST_F(Ads, AnIosDeviceUsesItsOwnUnitsAndCountsItsAds) {
    platform().system = Platform::System::iOS;
    start();
    loadRewarded();
    watch();
    steps(6);
    ads().LoadInterstitialAd("LevelComplete", [](bool) { ads().ShowInterstitialAd({}); });
    steps(6);
    EXPECT_EQ(network.loadedUnits, Names({"ios/rewarded", "ios/rewarded", "ios/interstitial"}));
    EXPECT_EQ(SPrefs::GetInt(AdKeys::TotalAdImpression), 2);
    EXPECT_EQ(SPrefs::GetInt(AdKeys::TotalRewardWatchedCounter), 1);
}

TEST_F(Ads, ATestersDeviceUsesTheTestUnitsUntilItsToggleIsSet) {
    platform().testerFolders = {game.options.data};
    start();
    EXPECT_EQ(state<AdsIDs>().FinalVideoAdID, "test/rewarded");
    SPrefs::SetInt(AdKeys::AdToggle, 1);
    state<AdsIDs>().ChoosePlatformAD_IDs();
    EXPECT_EQ(state<AdsIDs>().FinalVideoAdID, "android/rewarded");
}

TEST_F(Ads, ShortMemoryIsReportedInsteadOfLoadingAnInterstitial) {
    start();
    platform().freeMemory = 100;
    ads().LoadInterstitialAd("LevelComplete", record());
    EXPECT_EQ(answers, Answers{false});
    EXPECT_EQ(network.loadedUnits, Names());
    EXPECT_EQ(state<AnalyticsLog>().count("LowMemory"), 1);
}

// ---- app-open ads and the banner

TEST_F(Ads, TheAppOpenAdAtTheStartShowsOnceAndTheTitleWaitsForIt) {
    start(0);
    auto& config = state<RemoteConfigController>();
    config.onFetched.listen([&] { config.IsAppOpenAdDisplayStart_Value = true; });
    config.IsAppOpenAdDisplayStart_Value = true;
    steps(6);
    EXPECT_TRUE(ads().IsShowingAds());
    EXPECT_FALSE(titleShown());
    steps(4);
    EXPECT_TRUE(titleShown());
    EXPECT_EQ(network.shownAds, 1);
}

TEST_F(Ads, AnAppOpenAdNeedsTwoLevelsAndExpires) {
    start();
    ads().LoadAppOpenAd();
    steps(1);
    for (const int level : {1, 2}) {
        SPrefs::SetInt(DBKeys::LastHighestLevelCompleted, level);
        EXPECT_EQ(ads().IsAppOpenAdAvailable(), level == 2);
    }
    gameClock().utc = gameClock().utc + Span::hours(4);
    EXPECT_FALSE(ads().IsAppOpenAdAvailable());
}

TEST_F(Ads, TheBannerIsReloadedWhenItHasFailedOrExpired) {
    BannersAllowed.set(true);
    network.outcomes = {LoadHangs};
    start(6);
    const auto request = [&](double minutesLater) {
        game.step(minutesLater * 60);
        network.loadedUnits = {};
        ads().HideFirstBannerAd();
        ads().ShowBannerAd(BannerAdPoss::CenterRight, BannerSize::Standard, "PausePanel");
        steps(.5);
        EXPECT_EQ(network.bannerPosition, AdPosition::Center);
        return network.loadedUnits.size();
    };
    request(0);
    EXPECT_EQ(request(59), 0u);
    EXPECT_EQ(request(2), 1u);
    EXPECT_EQ(ads().GetBannedAdPopupTypes(), BannedAdPopupTypes::PausePanel);
}

// ---- consent

struct ConsentCase {
    const char* name;
    std::function<void(ScriptedNetwork&)> prepare;
    Names forms;
    Consent expected;
};
void PrintTo(const ConsentCase& row, std::ostream* out) { *out << row.name; }

struct AdConsent : Ads, testing::WithParamInterface<ConsentCase> {};
INSTANTIATE_TEST_SUITE_P(
    FirstRun, AdConsent,
    testing::Values(
        ConsentCase{"Refused", [](auto& it) { it.playersChoice = {}; }, {"privacy"}, {}},
        ConsentCase{"Required", [](auto& it) { it.consentIsRequired = true; }, {"consent", "privacy"}, Consent::all()},
        ConsentCase{"UpdateFails", [](auto& it) { it.updateError = "offline"; }, {}, {}},
        ConsentCase{"FormFails", [](auto& it) { it.privacyFormError = "broken"; }, {"privacy"}, {}},
        ConsentCase{"iOS", [](auto&) { platform().system = Platform::System::iOS; }, {}, Consent::all()}));

TEST_P(AdConsent, TheAdsStartWithThePlayersChoiceAndNobodyIsAskedTwice) {
    GetParam().prepare(network);
    start();
    EXPECT_TRUE(ads().IsInitilized());
    EXPECT_EQ(state<GoogleMobileAdsConsentController>().passedOn(), GetParam().expected);
    AnalyticsEvents::LogEvent_TotalAdImpression(1);
    EXPECT_EQ(state<AnalyticsLog>().count(AnalyticsEvents::AdImpressionFormat),
              int(GetParam().expected.analyticsStorage));

    GoogleMobileAdsConsentController nextRun;
    nextRun.start();
    steps(1);
    EXPECT_EQ(network.shownForms, GetParam().forms);
    EXPECT_EQ(nextRun.passedOn(), GetParam().expected);
}

}  // namespace
