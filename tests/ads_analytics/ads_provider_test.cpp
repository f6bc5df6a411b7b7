#include "ads_analytics/ads/ads_provider.h"

#include "ads_analytics/ad_keys.h"
#include "ads_analytics/ads/ads_ids.h"
#include "ads_analytics/ads/ads_master.h"
#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/ads/iron_source_ads_provider.h"
#include "ads_analytics/ads/level_complete_ads.h"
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
#include "support/ads_test.h"

using namespace engine;
using namespace vantorel;
using enum AdOutcome;

namespace {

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
    state<LevelCompleteAds>().SetConfigValue(30);
    ads().LoadInterstitialAd("LevelComplete", record());
    state<LevelCompleteAds>().SetConfigValue(600);  // or the pacing would load one first
    EXPECT_EQ(rewards, 1);
    EXPECT_EQ(answers, Answers({true, false, false}));
    state<InternetConnection>().setOnline(true);
    steps(1);
    EXPECT_TRUE(ads().IsRewardedVideoAdReady());
    steps(28);
    EXPECT_FALSE(ads().CanShow_InterstitialAd());
    steps(2);
    EXPECT_TRUE(ads().CanShow_InterstitialAd());
}

TEST_F(Ads, TheNoAdsPurchaseLeavesOnlyRewardedAds) {
    hasBanner = true;
    start(0);
    SPrefs::SetInt(DBKeys::NoAds_PurchasedKey, 1);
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
    hasBanner = true;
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

TEST_F(Ads, TapsOnHouseAdsAreReported) {
    skipFirstStart();
    startGame();
    ASSERT_TRUE(play("ads house\ntap PrivacyForm/Panel/Accept\nuntil HouseBanner\nwait 1"));
    const int before = state<AnalyticsLog>().count("WatchAds");
    ASSERT_TRUE(play("tap HouseBanner/Strip"));
    EXPECT_EQ(state<AnalyticsLog>().count("WatchAds"), before + 1);

    ASSERT_TRUE(play("show_ad interstitial\nuntil HouseAd\nwait .5"));
    const int shown = state<AnalyticsLog>().count("WatchAds");
    ASSERT_TRUE(play("tap HouseAd/Ground"));
    EXPECT_EQ(state<AnalyticsLog>().count("WatchAds"), shown + 1);
    EXPECT_TRUE(ads().IsShowingAds());
}

TEST_F(Ads, AHouseAdCanBeClosedWhileTheGameHasLockedTheInput) {
    skipFirstStart();
    startGame();
    ASSERT_TRUE(play("ads house\ntap PrivacyForm/Panel/Accept\nwait 1\nshow_ad interstitial\nwait 3"));
    state<Input>().locks.take(world().scene());
    state<Input>().press(0, world().kept().need("HouseAd/Close").worldPosition());
    steps(.1);
    EXPECT_TRUE(ads().IsShowingAds());
    state<Input>().release(0);
    steps(.1);
    EXPECT_FALSE(ads().IsShowingAds());
}

// ---- the ad on return

struct ReturnCase {
    const char* name;
    std::function<void()> prepare;
    bool waits;  // behind the overlay
    int shown;
};
void PrintTo(const ReturnCase& row, std::ostream* out) { *out << row.name; }

void loadAppOpenAdAfterLevel(int level) {
    SPrefs::SetInt(DBKeys::LastHighestLevelCompleted, level);
    AdsProvider::Instance->LoadAppOpenAd();
}

struct AdOnReturn : Ads, testing::WithParamInterface<ReturnCase> {};
INSTANTIATE_TEST_SUITE_P(
    Cases, AdOnReturn,
    testing::Values(
        ReturnCase{"Loaded", [] { loadAppOpenAdAfterLevel(2); }, false, 1},
        ReturnCase{"LoadedForANewPlayer", [] { loadAppOpenAdAfterLevel(1); }, true, 1},
        ReturnCase{"NotLoaded", [] {}, true, 1},
        ReturnCase{"LoadHangs", [] { dynamic_cast<ScriptedNetwork&>(Ads::ads().network()).outcomes = {LoadHangs}; },
                   true, 0},
        ReturnCase{"Offline", [] { state<InternetConnection>().setOnline(false); }, false, 0},
        ReturnCase{"SwitchedOff", [] { state<RemoteConfigController>().IsAppOpenAdDisplay_Value = false; }, false, 0},
        ReturnCase{"NoAds", [] { SPrefs::SetInt(DBKeys::NoAds_PurchasedKey, 1); }, false, 0},
        ReturnCase{"OnTheWayToALevel", [] { MainScene::instance->PlayButtonClicked(); }, false, 0},
        ReturnCase{"InALevel", [] { Ads::play("level 4 1"); }, false, 0}));

TEST_P(AdOnReturn, ShowsOnceAndLeavesTheGameFree) {
    start();
    GetParam().prepare();
    steps(.2);
    ASSERT_TRUE(play("home_key\napp return"));
    EXPECT_EQ(AdsMaster::instance->IsLoadingScreenActive(), GetParam().waits);
    steps(10);
    ASSERT_TRUE(play("app leave\napp return\nwait 5"));  // minimising the window is no farewell
    EXPECT_EQ(network.shownAds, GetParam().shown);
    if (scene() != "gameplay") expectGameIsFree(1);  // a level pauses itself when the player leaves
}

TEST_F(Ads, TheAdOnReturnGivesWayToASyncThatStartsWhileItLoads) {
    start();
    ASSERT_TRUE(play("home_key\napp return\nwait 1\nwaiting on\nwait 4"));
    EXPECT_TRUE(AdsMaster::instance->IsLoadingScreenActive());
    EXPECT_EQ(network.shownAds, 0);
}

// ---- the second provider

TEST_F(Ads, TheSecondProviderHasNoAdsAndAnswersEveryCallback) {
    IsIronSourceCountry.set(true);
    hasBanner = true;
    start();
    EXPECT_EQ(state<AdsIDs>().FinalAppKey, AdUnitCatalogue::get().appkeyAndroid);
    EXPECT_EQ(state<GoogleMobileAdsConsentController>().passedOn(), Consent::all());
    auto& second = dynamic_cast<IronSourceAdsProvider&>(service<AdsService>());
    for (const bool online : {true, false}) {
        state<InternetConnection>().setOnline(online);
        answers = {};
        watch();
        watch();  // a second tap gets no answer
        second.LoadInterstitialAd("LevelComplete", record());
        second.ShowInterstitialAd(record());
        second.ShowAds(record());
        EXPECT_EQ(answers, Answers(4, false));
        EXPECT_EQ(state<InternetConnection>().isOpen(), !online);
        steps(1);
    }
    EXPECT_EQ(rewards, 0);
    EXPECT_EQ(network.loadedUnits, Names());
}

// ---- consent

TEST_F(Ads, TheNetworkLearnsTheTestDevices) {
    TestDeviceIds.set("one two");
    start();
    EXPECT_EQ(network.testDevices, Names({"one", "two"}));
}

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
