// The panels that end a level, in the level itself.
#include "core/online/internet.h"
#include "core/services/analytics_service.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/input/focus.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/scene/setting.h"
#include "leveldata/content/scripted_content_server.h"
#include "leveldata/start.h"
#include "leveldata/truck_packs.h"
#include "leveldata/tuning/azure_truk_downloader.h"
#include "levelplay/boosters/booster_play_area_move_animation.h"
#include "levelplay/driver/game_controller.h"
#include "progression/ending/auto_win_button.h"
#include "progression/ending/diamond_bonus.h"
#include "progression/ending/extra_chance_script.h"
#include "progression/ending/game_complete_manager.h"
#include "progression/ending/level_complete_script.h"
#include "progression/lives/heart_refill_timer.h"
#include "progression/lives/lives_panels.h"
#include "progression/start.h"
#include "support/game_test.h"
#include "support/tester_device.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;

namespace {

// Stands in for the ad service. It reports the ad as started at once and keeps whoever wants the
// reward, so that a test decides when the reward comes, and how often.
struct Ads : AdsService {
    bool isReady = true;
    Ref<IAdRewardProvider> watcher;
    bool IsRewardedVideoAdReady() const override { return isReady; }
    void WatchAdToGetReward(Ref<IAdRewardProvider> who, std::function<void(bool)> started, WatchAdTypes) override {
        watcher = who;
        if (started) started(true);
    }
};

struct Ending : GameTest {
    // Counts the attempts to leave instead of leaving, so the level stays there to be examined.
    struct End : GameCompleteManager {
        int left = 0;
        void QuitGame() override { left++; }
    };

    void SetUp() override {
        MyDB::installWhenFresh();
        startLevelData();
        startProgression();
        provide<LevelEnd>(std::make_unique<End>());
        provide<AdsService>(std::make_unique<Ads>());
        // This object is among the kept ones, so it outlives the scenes that play() opens, and the
        // level's number and sublevel can be set before its scene exists.
        world().kept().add("PlayState").add<AlwaysAliveScript>();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 9);
        play(8, 2);
    }
    void play(int number, int subLevel) {
        AlwaysAliveScript::instance->SetCurrentLevelInfo({.ThiscurrentLevel = number, .SubLevel = subLevel});
        state<Scenes>().open("gameplay");
        // Gives the level at most 60 frames, one second, to start. It goes on without an error if
        // that isn't enough.
        for (int i = 0; i < 60 && !level().isGameStarted; i++) game.step(1. / 60);
    }
    /// What the driver does when the level is about to be lost.
    Answer<bool> offer(ExtraChanceType kind) {
        // The clock is held in the level's name, so the level doesn't run on behind the panel.
        game.clock.holds.take(level());
        Answer<bool> answer = chance().OpenExtraChancePanel(kind);
        steps(1);
        return answer;
    }
    void win() {
        // The amount matters to the tests below: 100 is shown on the panel, and an ad makes it
        // 200.
        level().AddCoinsToPocket(100);
        service<LevelEnd>().GameCompleted(true);
    }

    static GameController& level() { return *GameController::instance; }
    static ExtraChanceScript& chance() { return *ExtraChanceScript::instance; }
    static LevelCompleteScript& complete() { return *LevelCompleteScript::instance; }
    static Ads& ads() { return static_cast<Ads&>(service<AdsService>()); }
    static End& end() { return static_cast<End&>(service<LevelEnd>()); }
};

struct EndingOfATester : Ending {
    void SetUp() override {
        // This must come first, because the base SetUp already opens the level.
        useTesterDevice();
        Ending::SetUp();
    }
};

}  // namespace

TEST_F(Ending, AChanceThatWasPaidForIsGivenEvenIfItCantFly) {
    const Answer<bool> answer = offer(ExtraChanceType::Time);
    const int before = level().mainconstraintvalue;
    // Without this animation the chance can't fly to its place, which breaks off the normal course
    // after payment.
    destroy(*BoosterPlayAreaMoveAnimation::instance);
    game.step(1. / 60);
    // The broken flight may report one error. The second tap must neither add another nor pay or
    // give again.
    expectedErrors = 1;
    chance().UseExtraChance();
    chance().UseExtraChance();  // a second tap
    steps(1);
    EXPECT_TRUE(answer.given());
    EXPECT_EQ(level().mainconstraintvalue, before + 30);
    // A fresh store holds three of these chances, so two left means that one was spent.
    EXPECT_EQ(MyDB::GetRewardData(RewardType::ExtraChanceTime), 2);
}

TEST_F(Ending, AChanceWaitsUntilThePlayerLooksAgain) {
    const Answer<bool> answer = offer(ExtraChanceType::Time);
    chance().UseExtraChance();
    // While the game is out of focus the chance must not be given, however long that lasts. It
    // follows shortly after the focus returns.
    setFocus(false);
    steps(5);
    EXPECT_FALSE(answer.given());
    setFocus(true);
    steps(.1);
    EXPECT_TRUE(answer.given());
}

TEST_F(Ending, ALateTapOnTheKitchenSpendsNothing) {
    const auto tap = [&](Object& button) {
        // The tap goes through the real input at the button's position, so anything that holds
        // back early taps takes effect. A direct call to the button's method would miss that.
        state<Input>().press(0, aimAt(button).point);
        steps(.05);
        state<Input>().release(0);
        steps(.05);
    };
    // This leaves one of the three chances. The first round spends it, so in the second round the
    // panel has to ask for diamonds.
    MyDB::SaveRewardData(RewardType::ExtraChanceTime, -2);
    for (RewardType price : {RewardType::ExtraChanceTime, RewardType::Diamond}) {
        const int before = MyDB::GetRewardData(price);
        const Answer<bool> answer = chance().OpenExtraChancePanel(ExtraChanceType::Time);
        Object& button = price == RewardType::Diamond ? *chance().DiamondPurchaseButton : *chance().UseChanceButton;
        // The first tap is released about .9 seconds after opening and must count for nothing.
        // After another .2 seconds the panel accepts the same tap.
        steps(.8);
        tap(button);
        EXPECT_EQ(MyDB::GetRewardData(price), before);
        steps(.2);
        EXPECT_FALSE(answer.given());
        tap(button);
        EXPECT_EQ(MyDB::GetRewardData(price), 0);
        // The rescue just paid for needs time to finish before the panel opens again.
        steps(4);
    }
}

TEST_F(Ending, AnAdIsOfferedWhenItIsReadyAndOnceForEachKind) {
    const auto isOffered = [&](ExtraChanceType kind) {
        offer(kind);
        return chance().watchAdField->active();
    };
    EXPECT_FALSE(isOffered(ExtraChanceType::Time));  // there are stored chances
    // Both kinds are emptied, since a stored chance keeps the ad from being offered, as the check
    // above shows.
    MyDB::SaveRewardData(RewardType::ExtraChanceTime, -3);
    MyDB::SaveRewardData(RewardType::ExtraChanceCustomer, -3);
    ads().isReady = false;
    EXPECT_FALSE(isOffered(ExtraChanceType::Time));
    ads().isReady = true;
    EXPECT_TRUE(isOffered(ExtraChanceType::Time));

    const int before = level().mainconstraintvalue;
    chance().WatchAds();
    // The reward arrives twice but counts once: the level gains 10, not 20. That is also less than
    // the 30 of a paid chance.
    ads().watcher->GiveAdWatchReward();
    ads().watcher->GiveAdWatchReward();
    steps(4);
    EXPECT_EQ(level().mainconstraintvalue, before + 10);
    // The ad for this kind is used up in this level, while the other kind still has its own.
    EXPECT_FALSE(isOffered(ExtraChanceType::Time));
    EXPECT_TRUE(isOffered(ExtraChanceType::Customer));
}

TEST_F(Ending, DecliningFirstWarnsOfLostEventProgress) {
    state<EventsAtRisk>().add(EventAtRiskPlace::Likes, [](Object& icons) { icons.add("Likes"); });
    const Answer<bool> answer = offer(ExtraChanceType::Customer);
    // The first close only brings up the warning and leaves the question open. The second one
    // declines.
    chance().CloseButtonClicked();
    steps(1);
    EXPECT_TRUE(chance().eventWarning->active());
    EXPECT_FALSE(answer.given());
    chance().CloseButtonClicked();
    steps(1);
    EXPECT_TRUE(answer.given());

    // The likes from above are still registered, so two losses now stand in the way and declining
    // takes three closes. After two of them the harvest warning shows alone, and there is still no
    // answer.
    state<EventsAtRisk>().add(EventAtRiskPlace::DishHarvest, [](Object& icons) { icons.add("Dishes"); });
    const Answer<bool> harvest = offer(ExtraChanceType::Customer);
    chance().CloseButtonClicked();
    chance().CloseButtonClicked();
    steps(1);
    EXPECT_TRUE(chance().harvestWarning->active());
    EXPECT_FALSE(chance().eventWarning->active());
    EXPECT_FALSE(harvest.given());
    chance().CloseButtonClicked();
    steps(1);
    EXPECT_TRUE(harvest.given());
}

TEST_F(Ending, DecliningWarnsOfNothingWhenNothingIsLost) {
    state<EventsAtRisk>().add(EventAtRiskPlace::Likes, [](Object& icons) { icons.add("Likes"); });
    const auto endsAtOnce = [&] {
        const Answer<bool> answer = offer(ExtraChanceType::Constraint);
        chance().CloseButtonClicked();
        steps(1);
        return answer.given();
    };
    AlwaysAliveScript::instance->IsBuildEvent = true;
    EXPECT_TRUE(endsAtOnce()) << "such a level doesn't count for events";

    // The flag is cleared first; otherwise it would go on suppressing the warning, and the next
    // check would prove nothing.
    AlwaysAliveScript::instance->IsBuildEvent = false;
    // With a target of zero the level already has what it needs, so declining loses no progress.
    level().TargetValue = 0;
    level().mainconstraintvalue = 0;
    EXPECT_TRUE(endsAtOnce()) << "the level is won all the same";
}

TEST_F(Ending, ACelebrationThatBreaksOffStillLeadsOn) {
    win();
    steps(.1);
    // Destroying the chef a tenth of a second into the celebration makes it fail midway. The
    // player must still see the coins and get the button that leads on.
    destroy(*complete().chef);
    expectedErrors = 1;
    steps(3);
    EXPECT_TRUE(complete().nextButtn->object().active());
    EXPECT_EQ(complete().coinTxt->text, "100");
    EXPECT_TRUE(AlwaysAliveScript::instance->winLastLevel);
    // A double tap must leave the level only once.
    complete().goOn();
    complete().goOn();
    EXPECT_EQ(end().left, 1);
}

TEST_F(Ending, AnAdDoublesTheCoinsOnce) {
    const int before = MyDB::GetRewardData(RewardType::Coin);
    win();
    // The ad button is expected only once the celebration has run its course.
    steps(5);
    ASSERT_TRUE(complete().watchAdButtn->object().active());
    complete().WatchAds();
    ads().watcher->GiveAdWatchReward();
    ads().watcher->GiveAdWatchReward();
    // The 100 coins won and 100 more from the ad; the second reward adds nothing.
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), before + 200);
}

TEST_F(Ending, AdsPayAfterTheirPanelsAreGone) {
    const int before = MyDB::GetRewardData(RewardType::Coin);
    win();
    steps(5);
    complete().WatchAds();
    // The next request overwrites the watcher, so this reference is kept to pay the first ad
    // later.
    const Ref<IAdRewardProvider> coinsAd = ads().watcher;
    // Two lives leave room for the one that the ad brings, which makes three.
    MyDB::SETDATA(DBKeys::LifeStorage, 2);
    world().scene().add("Lives").setActive(false);
    world().scene().need("Lives").add<MainHeartPanel>().WatchAdsForEnergy();
    // Both panels go with their scene. The rewards arrive afterwards and must work without them.
    world().replaceScene("Next");

    coinsAd->GiveAdWatchReward();
    ads().watcher->GiveAdWatchReward();
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), before + 200);
    EXPECT_EQ(HeartRefillTimer::GetLife(), 3);
}

TEST_F(Ending, TheNextTruckDownloadsWithItsLastKey) {
    struct Packs : TruckPacks {
        Answer<bool> download;
        int asked = 0;
        bool IsAvailableInLocal(int truck) const override { return truck == 1; }
        Answer<bool> DownloadTruck(int truck) override {
            asked = truck;
            // A new answer replaces the old one each time, and the test keeps a copy. Giving that
            // copy its result must reach the caller who received the other.
            return download = {};
        }
    };
    auto made = std::make_unique<Packs>();
    // The reference is taken before the pointer is moved away, as the service owns the object from
    // then on.
    Packs& packs = *made;
    provide<TruckPacks>(std::move(made));
    auto& loader = create("ui/scene_loader", world().kept()).need<Sceneloader>();

    // The failed download comes first, so the second round also shows that it can be tried again.
    // The loader must forget the truck either way.
    for (bool succeeds : {false, true}) {
        // The counter is put one key short of the total, and the level contains a key, so winning
        // completes the set.
        SPrefs::SetInt(DBKeys::BoxKeyCounter, SPrefs::GetInt(DBKeys::TotalKeysToCollect) - 1);
        AlwaysAliveScript::instance->ThisContainsKey = true;
        win();
        EXPECT_EQ(packs.asked, 2);
        EXPECT_EQ(loader.autoDownloadTruck, 2);
        packs.download.give(succeeds);
        steps(.1);
        EXPECT_EQ(loader.autoDownloadTruck, 0);
    }
}

TEST_F(Ending, WinningTheLastLevelRequestsTheNextTrucksTuning) {
    const ScriptedContentServer& server = scriptedContentServer();
    // The downloader sits among the kept objects because play() opens a new scene in each round.
    world().kept().add("Tuning").add<AzureTrukDownloader>();
    for (const int level : {9, 10}) {
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, level);
        play(level, 1);
        win();
        steps(3);
        // The comparison turns into 1 or 0: the tuning is requested exactly once after level 10,
        // the last of the first truck, and not at all after level 9.
        EXPECT_EQ(std::ranges::count(server.requested, AzureTrukDownloader::file.ServerUrl(2)), level == 10);
    }
}

TEST_F(Ending, NobodyButATesterWinsWithTheButton) {
    auto& button = world().scene().need("Hud/AutoWin").need<AutoWinButton>();
    EXPECT_FALSE(button.object().active());
    // The method is called directly although the button is hidden. Hiding it isn't enough; the
    // call itself must do nothing.
    button.GameCompletedOnEditor();
    steps(1);
    EXPECT_FALSE(level().IsGameCompleted);
    EXPECT_FALSE(service<AnalyticsService>().IsAutoCompleted);
}

TEST_F(EndingOfATester, TheButtonWinsTheLevelAndKeepsItOutOfTheAnalytics) {
    auto& button = world().scene().need("Hud/AutoWin").need<AutoWinButton>();
    EXPECT_TRUE(button.object().active());
    level().StartGame();
    button.GameCompletedOnEditor();
    // A second press while the level is already ending must not disturb the win.
    button.GameCompletedOnEditor();
    steps(3);
    EXPECT_TRUE(complete().popOpenCloseAnim->isPopupOn);
    EXPECT_EQ(SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked), 9);
    EXPECT_TRUE(service<AnalyticsService>().IsAutoCompleted);
    // The mark belongs to this one level and must be gone once its scene is left, or later levels
    // would count as won by the button, too.
    world().replaceScene("Map");
    steps(.1);
    EXPECT_FALSE(service<AnalyticsService>().IsAutoCompleted);
}

TEST_F(Ending, TheDiamondBonusIsPaidOnce) {
    // The bonus is looked up anew on each call, because play() below replaces the scene and a kept
    // reference would point to the old one.
    const auto bonus = []() -> DiamondBonus& { return complete().panel->need("Bonus").need<DiamondBonus>(); };
    EXPECT_FALSE(bonus().object().active());
    AnySetting::named("progression.diamondBonus").setText("true");
    // The level is opened again so that its panel takes up the changed setting.
    play(8, 2);
    const int before = MyDB::GetRewardData(RewardType::Diamond);
    EXPECT_TRUE(bonus().object().active());
    bonus().ClickToClaim();
    const int paid = MyDB::GetRewardData(RewardType::Diamond) - before;
    EXPECT_EQ(bonus().RewardTxt->text, "X" + std::to_string(paid));
    // The amount may vary from 2 to 4, so the test measures what was paid and compares the label
    // and the second claim with that.
    EXPECT_TRUE(paid >= 2 && paid <= 4) << paid;
    bonus().ClickToClaim();
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), before + paid);
}
