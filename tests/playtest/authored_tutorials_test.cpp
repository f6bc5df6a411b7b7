// Finds every tutorial of the map and the trucks, plays it, and interrupts it at each of its steps.
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>
#include <map>
#include <set>

#include "core/store/db_keys.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/achievements/achievement_tutorial_condition.h"
#include "engine/assets/resource.h"
#include "engine/input/input.h"
#include "events/framework/calendar.h"
#include "events/framework/event_clock.h"
#include "events/framework/event_tutorial.h"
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
#include "playtest/gallery/layout_check.h"
#include "playtest/player_bot.h"
#include "playtest/tutorial_follower.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "progression/tutorial/map_steps.h"
#include "progression/tutorial/purchase_tutorial_helper.h"
#include "progression/upgrades/upgrade_controller.h"
#include "support/kill_count.h"
#include "support/trucks.h"
#include "support/tutorial_test.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;

namespace {

/// What it takes to make a tutorial start.
struct Occasion {
    // Level and Burn are played inside a level, while Map and Upgrades begin in LevelScene.
    // bringAbout chooses the scene and the extra action by this value.
    enum Trigger { Level, Burn, Map, Upgrades };
    std::string key, path;
    Trigger trigger = Level;
    int level = 0, subLevel = 1;
    size_t steps = 0;
    int gift = 0;  // the boosters that it gives
    // A default date means that the tutorial belongs to no event, and prepare then leaves the
    // clock and the calendar alone.
    Date day{};    // on which its event runs
    // Numbers that prepare writes into the prefs before the tutorial is brought about. Conditions
    // add their own keys, and the coins are there for tutorials that make the player buy
    // something.
    std::map<std::string, int> stored{{DBKeys::GameTotalCoins, 5000}};
    bool needsTrophy = false;
};

/// A new kind of condition, or a new trigger, needs a line here.
Occasion occasionOf(const Tutorial& tutorial, int usualLevel) {
    // Everything needed later is copied out of the object here, because the scene that holds it is
    // replaced before the tutorial is played.
    const Object& object = tutorial.object();
    Occasion occasion{.key = tutorial.prefsKey, .path = object.path()};
    occasion.steps = object.allInChildren<TutorialStep>(true).size();
    if (object.get<PurchaseTutorialHelper>()) {
        // The stock starts at zero and the size of the gift is kept, so that KilledTutorials can
        // compare the boosters before and after.
        occasion.gift = BoosterPanelHandler::HowMuchUserGet;
        occasion.stored[DBKeys::InstaServeBoosterStorage] = 0;
    }
    // A tutorial without a level of its own takes the usual one: levelNo 0 with a usualLevel of 9
    // gives level 9.
    occasion.level = tutorial.levelNo > 0 ? tutorial.levelNo : usualLevel;
    // The order of these three matters, as a later match replaces an earlier one. The first
    // depends on the scene that is loaded during the call: without a GameController it counts as
    // the map.
    if (!GameController::instance) occasion.trigger = Occasion::Map;
    if (object.getInParents<UpgradeController>()) occasion.trigger = Occasion::Upgrades;
    if (object.get<FoodBurnTutorial>()) occasion.trigger = Occasion::Burn;

    if (const auto* condition = object.get<TruckTutorialCondition>()) occasion.subLevel = condition->sublevel;
    if (const auto* condition = object.get<GameplayLevelCondition>())
        occasion.level = condition->currentLevel, occasion.subLevel = condition->subLevel;
    // This condition can only lower the level: with 9 from above, a LevelNo of 4 gives 4, and a
    // LevelNo of 12 leaves 9.
    if (const auto* condition = object.get<UpgradeHintStartCondition>())
        occasion.level = std::min(occasion.level, condition->LevelNo);
    if (const auto* condition = object.get<EventTutorial>()) {
        const CalendarRow& row = state<GameCalendar>().row(condition->event);
        // UnlockedAt is either a truck or a level, depending on the type. A truck is first turned
        // into the level before its first one, so adding 1 gives a level at which the event is
        // unlocked in both cases.
        occasion.level = 1 + (row.unlockedType == UnlockedType::TruckType
                                  ? state<TrucksLevelMaintain>().CurrentTruckStart(row.UnlockedAt)
                                  : row.UnlockedAt);
        // The search goes forward day by day from a fixed date, so the day it finds doesn't depend
        // on when the test runs.
        occasion.day = Date::of(2027, 1, 1);
        while (!windowAround(row, occasion.day)) occasion.day = occasion.day + Span::days(1);
    }
    // This comes after the gift's entry above and replaces it if both use the same key. A
    // condition that asks for more than zero gets 3 in stock, the opposite one gets none.
    if (const auto* condition = object.get<BoosterHintStartCondition>())
        occasion.stored[condition->boosterStorageKey] = condition->isGreaterThanZero ? 3 : 0;
    if (object.get<AchievementTutorialCondition>())
        occasion.needsTrophy = true, occasion.level = AchievementTutorialCondition::FirstLevel;
    return occasion;
}

/// Calls the check once in each language.
void inEveryLanguage(const std::function<void()>& check) {
    // The language is a setting of the whole game, so the former one is put back at the end. A
    // failed ASSERT inside the check leaves only the check, and the loop and the restoring still
    // run.
    auto& texts = state<LocalizationManager>();
    const int before = texts.ActiveLanguage().Id;
    for (const Language& language : texts.LanguageCollection()) {
        texts.ChangeLanguage(language.Id);
        check();
    }
    texts.ChangeLanguage(before);
}

// Compares the description of the problem and not a flag, so that a failure prints what is wrong
// with the text.
void expectToFit(Text& text) { EXPECT_EQ(checkText(text).fitProblem, ""); }

// Shard k takes the tutorials k, k + 4, k + 8 and so on. Of ten tutorials, shard 1 plays those at
// 1, 5 and 9.
constexpr size_t Shards = 4;  // they share the tutorials, and run in parallel

// Each tutorial is played in a forked copy of the game, and each interruption in a further copy of
// that one. So a skipped or restarted tutorial leaves the main run untouched. The static helpers
// work on whichever game is current, which lets KilledTutorials use them without this fixture.
struct AuthoredTutorials : TutorialTest, testing::WithParamInterface<size_t> {
    static constexpr int UsualLevel = 9;  // for tutorials of any level; the serve boosters are unlocked by then
    // Filled at the start of the test. prepare needs the whole list, because it also switches off
    // the tutorials that aren't being tested.
    std::vector<Occasion> occasions;

    // Visits one level of each truck and then the map, and notes the tutorials found there. Every
    // shard collects the full list and picks from it by index, so the order must come out the same
    // in each process.
    static std::vector<Occasion> collectAll() {
        std::vector<Occasion> found;
        const auto collect = [&](const Object& inside, int usualLevel) {
            for (const Tutorial* tutorial : inside.allInChildren<Tutorial>(true))
                found.push_back(occasionOf(*tutorial, usualLevel));
        };
        play("tutorials off");
        usePackSources();
        for (const int truck : kitchenNumbers()) {
            // CurrentTruckStart gives the level before the truck's first one, hence the 1.
            const int first = state<TrucksLevelMaintain>().CurrentTruckStart(truck) + 1;
            play("level " + std::to_string(first));
            // The tutorials outside the truck are collected just once, with the first truck. Once
            // a kitchen stands, only the Truck object is searched; searching the whole scene each
            // time would list the shared ones again, and their keys would no longer be unique.
            if (truck == 1) collect(world().scene(), UsualLevel);  // the kitchen isn't built yet
            play("until Truck/Kitchen");
            collect(world().scene().need("Truck"), first);
        }
        play("level 1");
        // The map has to be loaded before the last collect, since occasionOf knows a map tutorial
        // by the missing GameController.
        play("scene LevelScene");
        collect(world().scene(), UsualLevel);
        play("scene Empty");
        play("tutorials on");
        return found;
    }

    /// Runs the check in a copy of the game, so that the test goes on from where it was.
    void inCopy(const std::string& what, const std::function<void()>& check) {
        SCOPED_TRACE(what);
        // The copy inherits the failures recorded so far. Without this flag, one early failure
        // would make every later copy look failed too.
        const bool failedBefore = HasFailure();
        const auto passed = runInForkedCopy([&] {
            check();
            EXPECT_EQ(game.errors(), 0) << testing::PrintToString(game.errorTexts());
            // Output still in the buffer belongs to the copy alone, and would be lost if the copy
            // ended without flushing it.
            std::fflush(stdout);
            return failedBefore || !HasFailure();
        });
        EXPECT_EQ(passed, true);
    }

    static void prepare(const Occasion& occasion, const std::vector<Occasion>& all) {
        // In these prefs 1 lets a tutorial run and 0 marks it as done, so just the tested one is
        // left to start.
        for (const Occasion& other : all) SPrefs::SetInt(other.key, other.key == occasion.key);
        for (const auto& [key, value] : occasion.stored) SPrefs::SetInt(key, value);
        play("setting ui.arrivalPopups false");
        play("reach " + std::to_string(occasion.level));
        if (occasion.needsTrophy) AchievementStaticClass::SetAmount(Achievements::EarnCoins, 2000);
        // The rest is for events alone. The clock is moved before the calendar is updated, and the
        // map is loaded after that, so that it is built with the event running.
        if (occasion.day == Date{}) return;
        vantorel::game().clock.utc = occasion.day;
        updateCalendar();
        play("scene LevelScene");
        play("wait 2");
        play("release_events");  // its event appears at the next arrival
    }
    /// Returns whether the tutorial has started.
    static bool bringAbout(const Occasion& occasion) {
        const bool isInLevel = occasion.trigger == Occasion::Level || occasion.trigger == Occasion::Burn;
        play(isInLevel ? "level " + std::to_string(occasion.level) + " " + std::to_string(occasion.subLevel)
                       : "scene LevelScene");
        // The button belongs to the map scene, so this has to follow the play call above.
        if (occasion.trigger == Occasion::Upgrades) UpgradeController::instance->OnUpgradeButtonClicked();
        // Nothing can burn before the level runs, so the item goes on the fryer only after the
        // start. The tutorial then comes when the food has burnt, which is why this trigger gets
        // 15 seconds below and not 10.
        if (occasion.trigger == Occasion::Burn && within(10, hasLevelStarted))
            findFirst<NonAutoItemScript>()->ItemOnFryer();
        return within(occasion.trigger == Occasion::Burn ? 15 : 10, [&] {  // a gift may arrive first
            if (isInLevel) FoodHintCanvasScript::instance->StartGame();    // dismisses a new truck's welcome
            return isPlaying(occasion);
        });
    }
    // Compares keys and not objects, because the tutorial that was collected stood in an earlier
    // scene than the one playing now.
    static bool isPlaying(const Occasion& occasion) {
        return TutorialManager::instance && manager().playing() && manager().playing()->prefsKey == occasion.key;
    }
    // This is more than a question: each call also starts the game if a welcome holds it up. It is
    // meant to be polled with within, while the level may still be loading.
    static bool hasLevelStarted() {
        if (FoodHintCanvasScript::instance) FoodHintCanvasScript::instance->StartGame();
        return GameController::instance && GameController::instance->isGameStarted;
    }

    // The game counts as playable if the current level goes on or, outside a level, if the bot
    // gets into one within 3000 steps. A GameController appearing is the sign that a level was
    // entered.
    static void expectPlayable() {
        if (TutorialFollower::isTutorialOn()) play("follow 0.1");  // optional hints
        if (GameController::instance) return expectLevelGoesOn();
        PlayerBot bot(.1f, 0);
        for (int frame = 0; frame < 3000 && !GameController::instance; frame++) bot.step();
        EXPECT_TRUE(GameController::instance) << "no level can be started";
    }
    static void expectLevelGoesOn() {
        ASSERT_TRUE(within(5, hasLevelStarted));
        PauseScript::instance->ResumeGamePlay();
        EXPECT_FALSE(view().isShown() || manager().IsTutorialRunning());
        // Input locks may be let go a little after the tutorial has closed, so they get a second.
        EXPECT_TRUE(within(1, [] { return !state<Input>().locks.held(); }));
        for (const InputButton* station : findAll<InputButton>())
            EXPECT_TRUE(!station->running() || station->isInteractable) << pathOf(*station);
        // A reference, so that the polling below sees customers who arrive later.
        const auto& customers = CustomerFoodServeHandle::instance->ActiveCustomers;
        // A customer whose fill is still 1 has not begun to lose patience. The check below also
        // asks for at least one customer, because all_of is true for an empty list.
        auto isDraining = [](const auto& customer) { return !customer->IsInTutorial && customer->MyFillAmount < 1; };
        EXPECT_TRUE(within(20, [&] { return !customers.empty() && std::ranges::all_of(customers, isDraining); }));
    }

    static void expectReadable() {
        const TutorialViewData& data = view().shownData();
        // At most 11 spaces, which makes twelve words.
        EXPECT_LT(std::ranges::count(data.msgTerm, ' '), 12) << data.msgTerm;
        if (!data.showMsg) return;
        inEveryLanguage([&] {
            // The label is filled by hand in each language, so that the check doesn't depend on
            // the view refreshing itself.
            view().textMsgLocalize->text = GetLocalizedString(data.msgTerm);
            expectToFit(*view().textMsgLocalize);
        });
        if (!data.showCircle) return;
        // The circle and the message can shift against each other with the shape of the window.
        // The designed size comes last, so that the tutorial goes on in it.
        for (const Vec2 window : {Vec2{2424, 1364}, {2424, 1818}, DesignedView}) {
            resizeView(window);
            play("wait 0.1");
            expectCircleClear();
        }
    }
    // Tests twice for overlapping boxes around the circle, first with the message and then with
    // the skip button.
    static void expectCircleClear() {
        const TutorialViewData& data = view().shownData();
        const Object& message = *view().goMsg;
        // A third of the circle's size is less than its half, so the message may touch the rim: a
        // circle 300 wide at scale 1 has a reach of 100, not 150.
        const Vec2 half = message.size * data.scaleValue / 2,
                   reach = view().goCircle->size * view().goCircle->scale / 3;
        const Box box{message.position - half, message.position + half};
        const Vec2 centre = view().goCircle->position;
        EXPECT_FALSE(box.overlaps({centre - reach, centre + reach}))
            << "the message covers the circle: " << data.msgTerm;
        const Object& skip = *view().goSkipBtn;
        // The button is compared through world positions, turned into pixels and measured from the
        // circle. The circle's box therefore lies around zero in the next check.
        const Vec2 apart = (skip.worldPosition() - view().goCircle->worldPosition()) * PixelsPerUnit;
        EXPECT_FALSE(skip.active() && Box({apart - skip.size / 2, apart + skip.size / 2}).overlaps({reach * -1, reach}))
            << "the skip button covers the circle: " << data.msgTerm;
    }
    void interrupt(const Occasion& occasion, const std::string& step) {
        inCopy("skipped at " + step, [&] {
            // The button is tapped as a player would do it. Where it isn't on screen, for example
            // before the step's view appears, the tutorial is skipped directly.
            if (view().isShown() && view().goSkipBtn->active())
                play("tap SkipTutorial");
            else
                manager().playing()->OnSkip();
            EXPECT_FALSE(isPlaying(occasion));
            // The fallback of 1 makes the check fail if the key is missing, so skipping must
            // really have stored the 0.
            EXPECT_EQ(SPrefs::GetInt(occasion.key, 1), 0);
            expectPlayable();
        });
    }
    // Follows the tutorial to its end, and stops at each new step to interrupt it in copies. It
    // runs in a copy itself, so the prefs, the clock and the scene don't carry over to the next
    // tutorial.
    void playThrough(const Occasion& occasion) {
        prepare(occasion, occasions);
        ASSERT_TRUE(bringAbout(occasion)) << "it doesn't start";
        TutorialFollower follower;
        std::set<std::string> seen;
        const bool hasEnded = within(60, [&] {
            if (!isPlaying(occasion)) return true;
            const std::string step = pathOf(*manager().playing()->currentStep());
            // A step can count twice, once before its view is shown and once after, as both
            // moments can be interrupted. The set keeps later polls of the same moment from
            // forking again.
            if (seen.insert(view().isShown() ? step : "the start of " + step).second) {
                interrupt(occasion, step);
                if (view().isShown()) expectReadable();
                // Asked again because expectReadable lets time pass, in which the view may have
                // closed. Starting the scene anew in the middle of a step stands for a player who
                // leaves and comes back.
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

/// Plays the same tutorials in processes of their own, which share a save on the disk.
struct KilledTutorials : testing::TestWithParam<size_t> {
    using Steps = AuthoredTutorials;

    // Needs a Game that already exists. Both the collecting and each forked process begin with it,
    // so they start alike.
    static void bootGame() {
        Steps::skipFirstStart();
        startGame();
        addPlaytestCommands();
        // The condition is never met, so this simply lets a second pass.
        Steps::within(1, [] { return false; });
        Steps::play("tutorials on");
        usePackSources();
    }
    /// Returns the status with which the process ended.
    static int inProcess(const std::filesystem::path& save, const std::function<void()>& work) {
        // Whatever is still buffered would be copied by the fork and printed by both processes.
        std::fflush(nullptr);
        const pid_t child = fork();
        if (child == 0) {
            Game game(wholeGameOptions(save));
            guard("the test", [&] { bootGame(), work(); });
            std::fflush(nullptr);
            // _exit leaves at once, without returning into the parent's test run and without
            // destroying the Game. The status is 1 after a failed check or a game error, otherwise
            // 0.
            _exit(HasFailure() || game.errors() > 0);
        }
        int status = 0;
        waitpid(child, &status, 0);
        return status;
    }
    // The condition is looked at before each move, so the follower doesn't act again once it
    // holds.
    static bool followUntil(const std::function<bool()>& condition) {
        TutorialFollower follower;
        const bool isMet = Steps::within(60, [&] {
            if (condition()) return true;
            if (!follower.step(.2f) && Steps::view().isShown()) Steps::play("taps 1");  // the idle hint
            return false;
        });
        follower.step(0);
        return isMet;
    }
    static int serveBoosters() {
        using enum RewardType;
        return MyDB::GetRewardData(InstaServe) + MyDB::GetRewardData(CandyBooster) + MyDB::GetRewardData(MagicBooster);
    }

    /// The step after the last one is the frame in which the tutorial ends.
    static void killAt(size_t step, const Occasion& occasion, const std::vector<Occasion>& all) {
        Steps::prepare(occasion, all);
        // Kept in the save because the process that compares it is another one. It is read after
        // prepare has set the stock and before the tutorial can give anything.
        SPrefs::SetInt(BoostersBefore, serveBoosters());
        ASSERT_TRUE(Steps::bringAbout(occasion));
        const Tutorial& tutorial = *Steps::manager().playing();
        ASSERT_TRUE(followUntil([&] {
            // When no step is current any more, find returns the end, and the index equals the
            // number of steps. With three steps, a kill at step 3 thus waits for the end of the
            // tutorial.
            const auto current = std::ranges::find(tutorial.steps, tutorial.currentStep(), &Ref<TutorialStep>::get);
            return size_t(current - tutorial.steps.begin()) >= step;
        }));
        // SIGKILL can't be caught, so no destructor or exit handler runs, and the next process
        // finds only what had reached the save by now.
        raise(SIGKILL);
    }
    static void playOn(const Occasion& occasion) {
        Steps::play("setting ui.arrivalPopups false");
        // The result is ignored on purpose: if the tutorial was already marked as done, it doesn't
        // start, and the wait below is over at once.
        Steps::bringAbout(occasion);
        ASSERT_TRUE(followUntil([&] { return !Steps::isPlaying(occasion); }));
        // The gift has to arrive exactly once over both processes. Without a gift, one booster
        // less is fine too, as the player may have used it: 3 before and 2 after give -1.
        const int gained = serveBoosters() - SPrefs::GetInt(BoostersBefore);
        EXPECT_TRUE(gained == occasion.gift || (gained == -1 && occasion.gift == 0)) << gained << " boosters gained";
        Steps::expectPlayable();
    }

    static constexpr const char* BoostersBefore = "BoostersBeforeTheTutorial";
};

}  // namespace

TEST_P(AuthoredTutorials, CanBeFollowedSkippedOrLeftAtEveryStep) {
    occasions = collectAll();
    // Gives each shard at least one tutorial, so that none passes without playing.
    ASSERT_GE(occasions.size(), Shards);
    for (size_t i = GetParam(); i < occasions.size(); i += Shards) {
        const Occasion& occasion = occasions[i];
        // prepare and isPlaying tell tutorials apart by key alone, so a shared or missing key
        // would mix them up.
        EXPECT_TRUE(!occasion.key.empty() && std::ranges::count(occasions, occasion.key, &Occasion::key) == 1)
            << occasion.path << " needs a key of its own";
        inCopy(occasion.path, [&] { playThrough(occasion); });
    }
}

INSTANTIATE_TEST_SUITE_P(Shard, AuthoredTutorials, testing::Range<size_t>(0, Shards));

using AuthoredTips = TutorialTest;

TEST_F(AuthoredTips, FitTheLoadingScreenAndTheTitleInEveryLanguage) {
    Sceneloader& loader = *Sceneloader::instance;
    Text& onTitle = *findAll<TipTextChanger>(true).at(0)->TipText;
    const TipsTable& table = resource<TipsTable>("tips");
    inEveryLanguage([&] {
        // Any tip can come up while loading, so all of them go through the loader. The title is
        // checked only with the tips of the main screen.
        for (const TipsClass& row : table.tipsClass)
            for (const TipsShowCon& entry : row.cons)
                for (const std::string& tip : entry.tips) {
                    loader.SetTip(tip);
                    expectToFit(*loader.TipText);
                }
        for (const std::string& tip : table.entryFor(TypesForTip::MainScreen, 1).tips) {
            onTitle.text = GetLocalizedString(tip);
            expectToFit(onTitle);
        }
    });
}

/// It kills at a sample of the steps. For all of them, run KILLS=200 ./test KilledTutorials.
TEST_P(KilledTutorials, LeaveAPlayableGameAndGiveNothingTwice) {
    std::vector<Occasion> occasions;
    {
        const TempFolder save;
        // The inner block ends this game before the first fork, so each child builds its own. The
        // occasions are plain data and outlive it.
        const Game game(wholeGameOptions(save.path));
        bootGame();
        occasions = Steps::collectAll();
    }
    // One entry for each step and one for the end: a tutorial of three steps adds four. The
    // pointers stay valid because occasions no longer changes.
    std::vector<std::pair<const Occasion*, size_t>> kills;
    for (size_t i = GetParam(); i < occasions.size(); i += Shards)
        for (size_t step = 0; step <= occasions[i].steps; step++) kills.emplace_back(&occasions[i], step);
    ASSERT_FALSE(kills.empty());
    // With 50 entries and a count of 4 the stride is 12, which picks 0, 12, 24, 36 and 48. The
    // lower bound of 1 avoids a division by zero below when the count exceeds the entries.
    const size_t stride = std::max<size_t>(1, kills.size() / size_t(killCount(4)));
    // Stops at the first failure, since a forked child would inherit it and report 1 whatever it
    // did itself.
    for (size_t i = 0; i < kills.size() && !HasFailure(); i++) {
        const auto [occasion, step] = kills[i];
        // Tutorials with a gift are killed at every step, whatever the stride, because they are
        // the ones that could give something twice.
        if (i % stride != 0 && occasion->gift == 0) continue;
        SCOPED_TRACE(occasion->path + " killed at step " + std::to_string(step + 1));
        const TempFolder save;
        const int status = inProcess(save.path, [&] { killAt(step, *occasion, occasions); });
        // An ordinary exit means that a check in killAt failed before the kill, and then there is
        // nothing to continue from.
        ASSERT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL);
        EXPECT_EQ(inProcess(save.path, [&] { playOn(*occasion); }), 0);
    }
}

INSTANTIATE_TEST_SUITE_P(Shard, KilledTutorials, testing::Range<size_t>(0, Shards));
