// Finds every tutorial of the map and the trucks, plays it, and interrupts it at each of its steps.
#include <algorithm>
#include <map>
#include <set>

#include "core/store/db_keys.h"
#include "engine/input/input.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/food_hint_canvas_script.h"
#include "levelplay/hud/pause_script.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/tutorial/food_burn_tutorial.h"
#include "levelplay/tutorial/level_conditions.h"
#include "playtest/gallery/forked_copy.h"
#include "playtest/player_bot.h"
#include "playtest/tutorial_follower.h"
#include "progression/tutorial/map_steps.h"
#include "progression/upgrades/upgrade_controller.h"
#include "support/trucks.h"
#include "support/tutorial_test.h"

using namespace vantorel;

namespace {

/// What it takes to make a tutorial start.
struct Occasion {
    enum Trigger { Level, Burn, Map, Upgrades };
    std::string key, path;
    Trigger trigger = Level;
    int level = 0, subLevel = 1;
    std::map<std::string, int> stored{{DBKeys::GameTotalCoins, 5000}};
};

/// A new kind of condition, or a new trigger, needs a line here.
Occasion occasionOf(const Tutorial& tutorial, int usualLevel) {
    const Object& object = tutorial.object();
    Occasion occasion{.key = tutorial.prefsKey, .path = object.path()};
    occasion.level = tutorial.levelNo > 0 ? tutorial.levelNo : usualLevel;
    if (!GameController::instance) occasion.trigger = Occasion::Map;
    if (object.getInParents<UpgradeController>()) occasion.trigger = Occasion::Upgrades;
    if (object.get<FoodBurnTutorial>()) occasion.trigger = Occasion::Burn;

    if (const auto* condition = object.get<TruckTutorialCondition>()) occasion.subLevel = condition->sublevel;
    if (const auto* condition = object.get<GameplayLevelCondition>())
        occasion.level = condition->currentLevel, occasion.subLevel = condition->subLevel;
    if (const auto* condition = object.get<UpgradeHintStartCondition>())
        occasion.level = std::min(occasion.level, condition->LevelNo);
    if (const auto* condition = object.get<BoosterHintStartCondition>())
        occasion.stored[condition->boosterStorageKey] = condition->isGreaterThanZero ? 3 : 0;
    return occasion;
}

constexpr size_t Shards = 4;  // they share the tutorials, and run in parallel

struct AuthoredTutorials : TutorialTest, testing::WithParamInterface<size_t> {
    static constexpr int UsualLevel = 9;  // for tutorials of any level; the serve boosters are unlocked by then
    std::vector<Occasion> occasions;

    void collect(const Object& inside, int usualLevel) {
        for (const Tutorial* tutorial : inside.allInChildren<Tutorial>(true))
            occasions.push_back(occasionOf(*tutorial, usualLevel));
    }
    void collectAll() {
        play("tutorials off");
        usePackSources();
        for (const int truck : kitchenNumbers()) {
            const int first = state<TrucksLevelMaintain>().CurrentTruckStart(truck) + 1;
            play("level " + std::to_string(first));
            if (truck == 1) collect(world().scene(), UsualLevel);  // the kitchen isn't built yet
            play("until Truck/Kitchen");
            collect(world().scene().need("Truck"), first);
        }
        play("level 1");
        play("scene LevelScene");
        collect(world().scene(), UsualLevel);
        play("scene Empty");
        play("tutorials on");
    }

    /// Runs the check in a copy of the game, so that the test goes on from where it was.
    void inCopy(const std::string& what, const std::function<void()>& check) {
        SCOPED_TRACE(what);
        const bool failedBefore = HasFailure();
        const auto passed = runInForkedCopy([&] {
            check();
            EXPECT_EQ(game.errors(), 0) << testing::PrintToString(game.errorTexts());
            std::fflush(stdout);
            return failedBefore || !HasFailure();
        });
        EXPECT_EQ(passed, true);
    }

    void prepare(const Occasion& occasion) {
        for (const Occasion& other : occasions) SPrefs::SetInt(other.key, other.key == occasion.key);
        for (const auto& [key, value] : occasion.stored) MyDB::SETDATA(key, value);
        play("setting ui.arrivalPopups false");
        play("reach " + std::to_string(occasion.level));
        provideShop();
    }
    /// Returns whether the tutorial has started.
    bool bringAbout(const Occasion& occasion) {
        const bool isInLevel = occasion.trigger == Occasion::Level || occasion.trigger == Occasion::Burn;
        play(isInLevel ? "level " + std::to_string(occasion.level) + " " + std::to_string(occasion.subLevel)
                       : "scene LevelScene");
        if (occasion.trigger == Occasion::Upgrades) UpgradeController::instance->OnUpgradeButtonClicked();
        if (occasion.trigger == Occasion::Burn && within(10, hasLevelStarted))
            findFirst<NonAutoItemScript>()->ItemOnFryer();
        return within(occasion.trigger == Occasion::Burn ? 15 : 6, [&] {
            if (isInLevel) FoodHintCanvasScript::instance->StartGame();  // dismisses a new truck's welcome
            return isPlaying(occasion);
        });
    }
    static bool isPlaying(const Occasion& occasion) {
        return TutorialManager::instance && manager().playing() && manager().playing()->prefsKey == occasion.key;
    }
    static bool hasLevelStarted() {
        if (FoodHintCanvasScript::instance) FoodHintCanvasScript::instance->StartGame();
        return GameController::instance && GameController::instance->isGameStarted;
    }

    void expectPlayable() {
        if (TutorialFollower::isTutorialOn()) play("follow 0.1");  // optional hints
        if (GameController::instance) return expectLevelGoesOn();
        PlayerBot bot(.1f, 0);
        for (int frame = 0; frame < 3000 && !GameController::instance; frame++) bot.step();
        EXPECT_TRUE(GameController::instance) << "no level can be started";
    }
    void expectLevelGoesOn() {
        ASSERT_TRUE(within(5, hasLevelStarted));
        PauseScript::instance->ResumeGamePlay();
        EXPECT_FALSE(view().isShown() || manager().IsTutorialRunning());
        EXPECT_TRUE(within(1, [] { return !state<Input>().locks.held(); }));
        for (const InputButton* station : findAll<InputButton>())
            EXPECT_TRUE(!station->running() || station->isInteractable) << pathOf(*station);
        const auto& customers = CustomerFoodServeHandle::instance->ActiveCustomers;
        auto isDraining = [](const auto& customer) { return !customer->IsInTutorial && customer->MyFillAmount < 1; };
        EXPECT_TRUE(within(20, [&] { return !customers.empty() && std::ranges::all_of(customers, isDraining); }));
    }

    static void expectReadable() {
        const TutorialViewData& data = view().shownData();
        EXPECT_LT(std::ranges::count(data.msgTerm, ' '), 12) << data.msgTerm;
        if (!data.showMsg || !data.showCircle) return;
        const Object& message = *view().goMsg;
        const Vec2 half = message.size * data.scaleValue / 2,
                   reach = view().goCircle->size * view().goCircle->scale / 3;
        const Box box{message.position - half, message.position + half};
        EXPECT_FALSE(box.overlaps({view().goCircle->position - reach, view().goCircle->position + reach}))
            << "the message covers the circle: " << data.msgTerm;
    }
    void interrupt(const Occasion& occasion, const std::string& step) {
        inCopy("skipped at " + step, [&] {
            if (view().isShown() && view().goSkipBtn->active())
                play("tap SkipTutorial");
            else
                manager().playing()->OnSkip();
            EXPECT_FALSE(isPlaying(occasion));
            EXPECT_EQ(SPrefs::GetInt(occasion.key, 1), 0);
            expectPlayable();
        });
    }
    void playThrough(const Occasion& occasion) {
        prepare(occasion);
        ASSERT_TRUE(bringAbout(occasion)) << "it doesn't start";
        TutorialFollower follower;
        std::set<std::string> seen;
        const bool hasEnded = within(60, [&] {
            if (!isPlaying(occasion)) return true;
            const std::string step = pathOf(*manager().playing()->currentStep());
            if (seen.insert(view().isShown() ? step : "the start of " + step).second) {
                interrupt(occasion, step);
                if (view().isShown()) expectReadable();
                if (view().isShown())
                    inCopy("begun again from " + step, [&] { bringAbout(occasion), expectPlayable(); });
            }
            if (!follower.step(.2f)) play("taps 1");  // the idle hint
            return false;
        });
        ASSERT_TRUE(hasEnded) << "it doesn't end";
        follower.step(0);
        EXPECT_EQ(SPrefs::GetInt(occasion.key, 1), 0);
        expectPlayable();
    }
};

}  // namespace

TEST_P(AuthoredTutorials, CanBeFollowedSkippedOrLeftAtEveryStep) {
    collectAll();
    ASSERT_GE(occasions.size(), Shards);
    for (size_t i = GetParam(); i < occasions.size(); i += Shards) {
        const Occasion& occasion = occasions[i];
        EXPECT_TRUE(!occasion.key.empty() && std::ranges::count(occasions, occasion.key, &Occasion::key) == 1)
            << occasion.path << " needs a key of its own";
        inCopy(occasion.path, [&] { playThrough(occasion); });
    }
}

INSTANTIATE_TEST_SUITE_P(Shard, AuthoredTutorials, testing::Range<size_t>(0, Shards));
