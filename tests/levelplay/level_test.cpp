// Tests the flow of a level: its customers, its countdown and its end.
#include <algorithm>
#include <set>
#include <tuple>

#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/input/focus.h"
#include "engine/loading/scenes.h"
#include "engine/motion/animator.h"
#include "engine/view/canvas.h"
#include "leveldata/start.h"
#include "leveldata/truck_tuning.h"
#include "levelplay/boosters/gameplay_booster_activation.h"
#include "levelplay/customers/character_movement.h"
#include "levelplay/customers/customer_master.h"
#include "levelplay/customers/customer_positions.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/hud/board_flights.h"
#include "levelplay/hud/food_hint_canvas_script.h"
#include "levelplay/hud/pause_script.h"
#include "levelplay/serving/combo_handler.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/dustbin.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/tutorial/food_burn_tutorial.h"
#include "support/game_test.h"
#include "ui/popups/open_popup_container.h"

using namespace vantorel;

struct Levels : GameTest {
    struct End : LevelEnd {
        std::vector<ExtraChanceType> offers;
        std::function<void()> chance;  // none: the player declines
        int won = 0, lost = 0, left = 0;

        // The answer is given at once. With a chance set it runs first and the offer counts as
        // accepted, even if it does nothing, as with an empty lambda. Without one the offer is
        // declined. The kind is recorded before that, so a chance can look at the number of offers
        // so far.
        Answer<bool> OpenExtraChancePanel(ExtraChanceType kind) override {
            offers.push_back(kind);
            if (chance) chance();
            return Answer(bool(chance));
        }
        void GameCompleted(bool wasWon) override { (wasWon ? won : lost)++; }
        void QuitGame() override { left++; }
    };
    struct Tuning : TruckTuning {
        LevelTuning rules;
        // Every level gets the same rules, whatever its number. They are handed out by pointer, so
        // a change made between two openings reaches the next level.
        const LevelTuning* level(int, int, int) const override { return &rules; }
    };
    // Both pointers look into objects that the services own. They stay valid only while nobody
    // else is provided in their place.
    LevelTuning* rules = nullptr;
    End* end = nullptr;

    void SetUp() override {
        startLevelData();
        auto tuning = std::make_unique<Tuning>();
        rules = &tuning->rules;
        // A target this high is out of reach by serving a few customers, so a level is won only in
        // tests that lower it.
        rules->targetValue = 1000;
        rules->levelTarget = LevelTarget::COINS;
        rules->mainConstraint = MainConstraint::CUSTOMERS;
        rules->specialConstraint = SpecialConstraint::NO_CONSTRAINT;
        rules->nextCustomerTime = 0;
        provide<TruckTuning>(std::move(tuning));
        auto levelEnd = std::make_unique<End>();
        end = levelEnd.get();
        provide<LevelEnd>(std::move(levelEnd));
        world().kept().add("PlayState").add<AlwaysAliveScript>();
    }
    // This steps for up to 40 frames, two thirds of a second, until the level starts or is left.
    // It does not insist on the start, because tests with an intro or without focus need the level
    // before that.
    void open(int number = 8, int subLevel = 1) {
        AlwaysAliveScript::instance->SetCurrentLevelInfo({.ThiscurrentLevel = number, .SubLevel = subLevel});
        state<Scenes>().open("gameplay");
        for (int i = 0; i < 40 && !level().isGameStarted && !end->left; i++) game.step(1. / 60);
    }
    void serveEverybody(std::vector<std::string>* dishes = nullptr) {
        // The loop runs over a copy, because a customer who is served completely drops out of the
        // active list at once.
        for (const auto& customer : std::vector(CustomerFoodServeHandle::instance->ActiveCustomers))
            for (TotalCoinsForFood* dish : customer->items()) {
                if (dishes) dishes->push_back(dish->code);
                customer->serve(*dish);
            }
    }
    static GameController& level() { return *GameController::instance; }
};

TEST_F(Levels, EndWithTheirTimeUnlessMoreIsGiven) {
    rules->mainConstraint = MainConstraint::TIME;
    rules->constraintValue = 12;
    open();
    int warnings = 0;
    level().warning.listen([&](const std::string&) { warnings++; });
    steps(1.5);
    EXPECT_EQ(level().mainconstraintvalue, 12);  // the first second is free
    steps(1);
    EXPECT_EQ(level().mainconstraintvalue, 11);
    EXPECT_EQ(warnings, 0);
    // The value falls to 11 after two seconds and to 10 after three, which is where the warning
    // comes.
    steps(1);
    EXPECT_EQ(warnings, 1);

    // The extra 30 seconds lift the countdown above the warning's limit again, so it warns a
    // second time on its way down.
    end->chance = [&] { level().giveTime(30); };
    steps(10);
    EXPECT_EQ(end->offers, std::vector{ExtraChanceType::Time});
    EXPECT_FALSE(gameClock().stopped());
    EXPECT_GT(level().mainconstraintvalue, 25);
    EXPECT_EQ(end->lost, 0);

    end->chance = nullptr;
    steps(32);
    EXPECT_EQ(warnings, 2);
    EXPECT_EQ(end->lost, 1);
    EXPECT_TRUE(level().IsGameCompleted);
    EXPECT_TRUE(gameClock().stopped()) << "the kitchen goes on behind the last panel";
}

TEST_F(Levels, AreWonAtTheNextSecondOnceTheTargetIsReached) {
    rules->mainConstraint = MainConstraint::TIME;
    rules->constraintValue = 60;
    rules->targetValue = 20;
    open();
    // The extra .2 keeps the test away from the full second, where the target is checked. The
    // coins therefore cannot win the level in the same moment.
    steps(5.2);
    level().AddCoinsToPocket(20);
    EXPECT_FALSE(level().IsGameCompleted);
    steps(1);
    EXPECT_TRUE(level().IsGameCompleted);
    EXPECT_EQ(end->won, 0);  // everybody goes home first
    steps(1.5);
    EXPECT_EQ(end->won, 1);
    steps(5);
    EXPECT_EQ(CustomerFoodServeHandle::instance->ActiveCustomers.size(), 0u);
    // Winning and losing together must be reported exactly once, even though the clock goes on
    // after the target is reached.
    EXPECT_EQ(end->won + end->lost, 1);
}

TEST_F(Levels, AreWonByADishThatIsInFlightWhenTheTimeEnds) {
    rules->mainConstraint = MainConstraint::TIME;
    rules->constraintValue = 10;
    rules->targetValue = 5;
    rules->orders = {{{{1, 0}}}};
    open();
    while (level().mainconstraintvalue > 1) steps(.1);
    steps(.7);
    TotalCoinsForFood* dish = CustomerFoodServeHandle::instance->FindItemWhoNeedsIT("1");
    ASSERT_TRUE(dish);
    auto* customer = dish->object().getInParents<CustomerMaster>();
    // The dish lands .45 seconds from now, just after the countdown reaches 0 at about .3. Real
    // time is used, since the end of the level may stop the game clock and the dish would then
    // never arrive.
    afterReal(*customer, .45, [=] { customer->serve(*dish); });
    steps(.4);
    EXPECT_EQ(level().mainconstraintvalue, 0);
    // At this point the time is over and the target still missed, with the dish about .05 seconds
    // away. A level that judged now would offer more time instead of being won.
    EXPECT_EQ(level().GetCurrentAchievedValue(), 0);
    steps(5);
    EXPECT_EQ(end->offers.size(), 0u);
    EXPECT_EQ(end->won, 1);
}

TEST_F(Levels, AreNotLostByABrokenRuleOnceTheyAreWon) {
    rules->mainConstraint = MainConstraint::TIME;
    rules->constraintValue = 60;
    rules->targetValue = 5;
    for (const auto rule : {SpecialConstraint::NO_BURN, SpecialConstraint::NO_DUSTBIN}) {
        rules->specialConstraint = rule;
        open();
        steps(3.2);
        // The target is reached first and the rule is broken in the same moment, before the next
        // full second has declared the win. The win must still count, and no offer may appear.
        level().AddCoinsToPocket(5);
        level().foodBurnt(level().object());
        level().foodThrown(level().object());
        steps(5);
    }
    EXPECT_EQ(end->offers.size(), 0u);
    EXPECT_EQ(end->won, 2);
}

TEST_F(Levels, KeepTheirTimeDuringTheHintAboutBurntFood) {
    rules->mainConstraint = MainConstraint::TIME;
    rules->constraintValue = 20;
    open();
    steps(5.5);
    // The value is compared with itself and not with a fixed number, so only the stop during the
    // hint matters. Ten seconds would otherwise use up most of the 20.
    const int before = level().mainconstraintvalue;
    FoodBurnTutorial::instance->isFoodBurnHintRunning = true;
    steps(10);
    EXPECT_EQ(level().mainconstraintvalue, before);
    FoodBurnTutorial::instance->isFoodBurnHintRunning = false;
    steps(2);
    EXPECT_EQ(level().mainconstraintvalue, before - 2);
}

TEST_F(Levels, AreWonOnlyWhenTheLastCoinsHaveLanded) {
    rules->mainConstraint = MainConstraint::TIME;
    rules->constraintValue = 60;
    rules->targetValue = 5;
    open();
    level().AddCoinsToPocket(5);
    flyCoinsToBoard(5, {}, 4, TweenMovement::MovementType::Path);
    steps(4);
    // The level is already decided while coins are still in the air, but the result is held back
    // until they have landed. Otherwise the last panel would show a sum that is still growing.
    EXPECT_TRUE(level().IsGameCompleted);
    EXPECT_EQ(end->won, 0);
    steps(2);
    EXPECT_EQ(end->won, 1);
}

TEST_F(Levels, SendAsManyCustomersAsTheyCountWithOrdersInTurn) {
    rules->constraintValue = 7;
    // The three orders are "1", "12" and "11", taken in turn and started again after the last.
    // Seven customers ask for 1, 12, 11, 1, 12, 11, 1, which makes three of the first and two of
    // each other.
    rules->orders = {{{{1, 0}}}, {{{1, 2}}}, {{{1, 1}}}};
    open();
    std::vector<std::string> dishes;
    for (int i = 0; i < 100 && end->offers.empty(); i++) {
        steps(1);
        serveEverybody(&dishes);
    }
    std::ranges::sort(dishes);  // some walk faster
    EXPECT_EQ(dishes, (std::vector<std::string>{"1", "1", "1", "11", "11", "12", "12"}));
    // The target of 1000 is not reached, so after the seventh customer more customers are offered.
    // Declining that loses the level.
    EXPECT_EQ(end->offers, std::vector{ExtraChanceType::Customer});
    EXPECT_EQ(end->lost, 1);
}

TEST_F(Levels, SendExactlyTheCustomersThatAChanceGives) {
    rules->constraintValue = 2;
    rules->customerWaitTime = 1.f;  // they leave at once
    open();
    int lost = 0;
    levelEvents().listen([&](const LevelEvent& event) { lost += event.kind == LevelEvent::CustomerLost; });
    end->chance = [&] {
        // Only the first offer brings new customers. The chance runs inside the offer, so the
        // count is already 3 when the loop below ends.
        if (end->offers.size() == 1) level().giveCustomers(3);
        if (end->offers.size() == 2) end->chance = nullptr;
    };
    for (int i = 0; i < 100 && end->offers.empty(); i++) steps(1);
    EXPECT_EQ(lost, 2);
    // The remaining number is 3 and not 5, because the first two customers have already been used
    // up.
    EXPECT_EQ(level().mainconstraintvalue, 3);
    end->chance = nullptr;
    for (int i = 0; i < 100 && end->lost == 0; i++) steps(1);
    // Two customers from the start and three from the chance make five. One more or one less would
    // mean that the gift was not counted exactly.
    EXPECT_EQ(lost, 5);
    EXPECT_EQ(end->lost, 1);
}

TEST_F(Levels, CountTheCustomersOfTheirTutorial) {
    struct Tutorial : TutorialState {
        bool IsTutorialAvailable() const override { return true; }
        // The tutorial deals with two customers before the level sends its own. Each one has to
        // leave the count, and the index must say that two were sent. Then 4 - 2 = 2 are left to
        // come. If the two numbers disagreed, the level would wait for somebody who is never sent.
        void StartTutorial() override {
            for (int i = 0; i < 2; i++) level().customerLeaves(*world().scene().getInChildren<CustomerMaster>(true));
            level().currentCustomerIndex = 2;
        }
    };
    provide<TutorialState>(std::make_unique<Tutorial>());
    rules->constraintValue = 4;
    rules->customerWaitTime = 1.f;  // they leave at once
    open();
    EXPECT_EQ(level().mainconstraintvalue, 2);
    for (int i = 0; i < 100 && end->lost == 0; i++) steps(1);
    EXPECT_EQ(end->lost, 1) << "somebody is waited for who never comes";
}

TEST_F(Levels, SeatTheFirstCustomersInTheMiddle) {
    std::set<std::string> first;
    for (uint64_t seed = 1; seed < 9; seed++) {
        // The seed is set before the opening, as the order of the places is drawn while the level
        // loads. Eight seeds are enough to see both orders of the two middle places.
        game.random = engine::Random(seed);
        open();
        const auto& places = CustomerPositions::instance->customerPos;
        first.insert(places[0]->id() + " " + places[1]->id());
    }
    EXPECT_EQ(first, (std::set<std::string>{"Place-2 Place-3", "Place-3 Place-2"}));
}

TEST_F(Levels, EndOnceWhenTimeEndsBesideABrokenRule) {
    rules->mainConstraint = MainConstraint::TIME;
    rules->constraintValue = 3;
    rules->specialConstraint = SpecialConstraint::NO_BURN;
    open();
    // While a hint is shown, the broken rule and the end of the time both have to wait. When it is
    // dropped, both are due together, but the player may get only one offer and lose only once.
    level().hintShown.take(level());  // offers wait for it
    level().foodBurnt(level().object());
    steps(10);
    EXPECT_EQ(end->offers.size(), 0u);
    level().hintShown.drop(level());
    steps(5);
    EXPECT_EQ(end->offers.size(), 1u);
    EXPECT_EQ(end->lost, 1);
}

TEST_F(Levels, EndWithABrokenRule) {
    using Rule = SpecialConstraint;
    struct Case {
        Rule rule;
        // Each flag tells whether this kind of harm breaks the rule. Of the twelve combinations
        // just three do so, and the first rule tolerates everything.
        bool burn, isThrown, leave;  // what breaks it
    };
    for (auto [rule, burn, isThrown, leave] : {Case{Rule::NO_CONSTRAINT, false, false, false},
                                               {Rule::NO_BURN, true, false, false},
                                               {Rule::NO_DUSTBIN, false, true, false},
                                               {Rule::NO_CUSTOMER_LEFT, false, false, true}}) {
        for (int harm = 0; harm < 3; harm++) {
            rules->constraintValue = 5;
            rules->specialConstraint = rule;
            // The recorder outlives the level, so its lists are emptied before each round.
            // Otherwise an offer from the last round would be counted again.
            end->offers.clear();
            end->lost = 0;
            open();
            // Inactive objects are searched too, because no customer has come to the counter this
            // early.
            auto& customer = *world().scene().getInChildren<CustomerMaster>(true);
            auto doHarm = [&] {
                if (harm == 0) level().foodBurnt(level().object());
                if (harm == 1) level().foodThrown(level().object());
                if (harm == 2) level().customerLeaves(customer);
            };
            doHarm();
            doHarm();  // one at a time
            steps(4);
            // The expected number is 1 only when the harm fits the rule. It is 1 and not 2
            // although the harm was done twice.
            size_t breaks = harm == 0 ? burn : harm == 1 ? isThrown : leave;
            EXPECT_EQ(end->offers.size(), breaks) << nameOf(rule) << " " << harm;
            EXPECT_EQ(end->lost, int(breaks));
        }
    }
}

TEST_F(Levels, ShowTheThrownFoodInTheSpotlight) {
    rules->constraintValue = 5;
    rules->specialConstraint = SpecialConstraint::NO_DUSTBIN;
    open();
    Object& plate = world().scene().need("Truck/Kitchen/Donuts/Board/Plate-1");
    // Playing the clip puts food on the plate without cooking it first.
    plate.need<Animator>().play("RawItemOnPlate");
    steps(.1);
    plate.need<Dustbin_Mover>().MoveToDustbinCall({});
    steps(1);
    EXPECT_EQ(world().scene().need("Highlight").worldPosition(), plate.worldPosition());
    // The food stays visible on its plate while the spotlight is on it, so the player can see what
    // was thrown. The plate is emptied only afterwards.
    EXPECT_EQ(plate.need<Animator>().playing(), "RawItemOnPlate");
    steps(2);
    EXPECT_EQ(plate.need<Animator>().playing(), "Idle");
}

TEST_F(Levels, TwoQuickThrowsBreakTheRuleOnlyOnce) {
    rules->constraintValue = 5;
    rules->specialConstraint = SpecialConstraint::NO_DUSTBIN;
    open();
    // An empty chance still counts as accepted, so the level goes on and a second offer could show
    // up if there were one.
    end->chance = [] {};
    Object& donuts = world().scene().need("Truck/Kitchen/Donuts");
    const auto* kitchen = donuts.get<NonAutoItemScript>();
    ASSERT_GE(kitchen->Plates.size(), 2u);
    for (size_t i : {0, 1}) kitchen->Plates[i]->play("RawItemOnPlate");
    steps(.1);
    for (size_t i : {0, 1}) kitchen->Plates[i]->object().need<Dustbin_Mover>().MoveToDustbinCall();
    steps(6);
    EXPECT_EQ(end->offers.size(), 1u);
    EXPECT_EQ(kitchen->Plates[0]->playing(), "Idle");
    // The second throw is dropped and not put off: its food is still on the plate, and the plate
    // no longer waits for anything.
    EXPECT_EQ(kitchen->Plates[1]->playing(), "RawItemOnPlate");
    EXPECT_FALSE(kitchen->Plates[1]->object().need<Dustbin_Mover>().isWaiting);
}

TEST_F(Levels, GoOnWhenABrokenRuleIsForgiven) {
    rules->constraintValue = 5;
    rules->specialConstraint = SpecialConstraint::NO_BURN;
    open();
    end->chance = [] {};
    // Forgiving does not lift the rule. The second mistake stops the clock and leads to an offer
    // just like the first.
    for (size_t times : {1, 2}) {
        level().foodBurnt(level().object());
        EXPECT_TRUE(gameClock().stopped());
        steps(4);
        EXPECT_EQ(end->offers.size(), times);
        EXPECT_FALSE(gameClock().stopped());
        EXPECT_FALSE(level().IsGameCompleted);
    }
}

TEST_F(Levels, DelayTheNextMistakeWhenABrokenRuleIsForgiven) {
    rules->constraintValue = 5;
    end->chance = [] {};
    for (const auto rule : {SpecialConstraint::NO_BURN, SpecialConstraint::NO_CUSTOMER_LEFT}) {
        rules->specialConstraint = rule;
        end->offers.clear();
        open();
        steps(6);
        auto& customer = *CustomerFoodServeHandle::instance->ActiveCustomers.at(0);
        auto& food = *world().scene().getInChildren<CookTimerScript>(true);
        // With a cooking time of 0 the food is done at once and starts on its long way to being
        // burnt.
        food.start(0, 100);
        steps(.1);
        ASSERT_TRUE(food.isCooked());
        // Both are put right before their end. Without extra time the next mistake would follow as
        // soon as the level goes on, and the player would have paid for nothing.
        food.red = customer.MyFillAmount = .01f;
        const bool isBurning = rule == SpecialConstraint::NO_BURN;
        isBurning ? level().foodBurnt(level().object()) : level().customerLeaves(customer);
        steps(4);
        EXPECT_EQ(end->offers.size(), 1u);
        // Only the side that the rule is about is checked: the food for burning, the customer's
        // patience for leaving.
        EXPECT_GT(isBurning ? food.red : customer.MyFillAmount, .5f) << nameOf(rule);
    }
}

TEST_F(Levels, ForgiveCustomersWhoGaveUpTogether) {
    rules->constraintValue = 5;
    rules->specialConstraint = SpecialConstraint::NO_CUSTOMER_LEFT;
    end->chance = [] {};
    open();
    steps(8);
    // This is a copy, because the active list shrinks as soon as the first customer leaves.
    const auto customers = CustomerFoodServeHandle::instance->ActiveCustomers;
    ASSERT_GE(customers.size(), 2u);
    customers[0]->object().need<CharacterMovement>().MoveToDestinationSpot();
    // The second customer leaves while the first is still being dealt with, so one offer has to
    // cover both.
    steps(.3);
    customers[1]->object().need<CharacterMovement>().MoveToDestinationSpot();
    steps(6);
    EXPECT_EQ(end->offers.size(), 1u);
}

// The only customer breaks the rule by leaving and also uses up the level's customers. Forgiving
// the rule alone would leave a level with nobody to serve, so the offer must be the one for more
// customers.
TEST_F(Levels, SellOneWayOutWhenTheLastCustomerIsLost) {
    rules->constraintValue = 1;
    rules->specialConstraint = SpecialConstraint::NO_CUSTOMER_LEFT;
    end->chance = [] {};
    open();
    const auto& customers = CustomerFoodServeHandle::instance->ActiveCustomers;
    for (int i = 0; i < 20 && customers.empty(); i++) steps(1);
    ASSERT_EQ(customers.size(), 1u);
    customers[0]->object().need<CharacterMovement>().MoveToDestinationSpot();
    steps(6);
    EXPECT_EQ(end->offers, std::vector{ExtraChanceType::Customer});
}

TEST_F(Levels, StartOnce) {
    rules->constraintValue = 1;
    open();
    int started = 0;
    // The listener is added after the level has started. Both calls below would start it again, so
    // any event counted here is one too many.
    levelEvents().listen([&](const LevelEvent& event) { started += event.kind == LevelEvent::Started; });
    FoodHintCanvasScript::instance->StartAnimation();
    level().StartGame();
    steps(3);
    EXPECT_EQ(started, 0);
}

TEST_F(Levels, ThatCannotBePlayedLeadBack) {
    // Sub level 7 does not exist, so the level asks to be left instead of starting. That also ends
    // the waiting in open().
    open(8, 7);
    EXPECT_EQ(end->left, 1);
    EXPECT_FALSE(level().isTruckAwaited);  // or the loading screen would stay
    steps(5);
    EXPECT_FALSE(level().isGameStarted);
    EXPECT_EQ(end->left, 1);
}

TEST_F(Levels, PauseWhenThePlayerLooksAway) {
    rules->constraintValue = 5;
    // A player whose highest level is 1 gets no pause even in a running level. With level 8 it
    // appears only once the level has started, so in the second case the focus changes during the
    // intro.
    for (auto [highest, isRunning, pauses] : {std::tuple{1, true, false}, {8, false, false}, {8, true, true}}) {
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, highest);
        if (isRunning) SPrefs::SetString("NewTruckPunjab", "Done");
        open();
        if (isRunning) steps(5);
        EXPECT_EQ(level().isGameStarted, isRunning);
        PauseScript::instance->onFocus(false);
        PauseScript::instance->onFocus(true);
        steps(1);  // it stays until the player wants to go on
        // The focus has already returned, so the panel is here because the pause outlasts it. It
        // ends with ResumeGamePlay.
        EXPECT_EQ(PauseScript::instance->popOpenCloseAnim->object().active(), pauses) << highest;
        if (!pauses) continue;
        EXPECT_TRUE(gameClock().stopped());
        PauseScript::instance->ResumeGamePlay();
        EXPECT_FALSE(gameClock().stopped());
    }
}

TEST_F(Levels, StartHalfASecondAfterTheGoalsHaveLanded) {
    rules->constraintValue = 5;
    open();  // a new player's first level, which has no intro
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 8);
    setFocus(false);  // holds the intro at its beginning
    open();
    setFocus(true);
    const Object& card = *FoodHintCanvasScript::instance->TargetHint;
    // The times count from the return of the focus. After .75 seconds the card is fully visible,
    // after 2.2 it is gone but the level still stands, and at 2.45 it runs.
    steps(.75);
    EXPECT_TRUE(card.active());
    EXPECT_EQ(card.need<Group>().alpha, 1);
    steps(1.45);
    EXPECT_FALSE(card.active());
    EXPECT_TRUE(gameClock().stopped());
    EXPECT_FALSE(level().isGameStarted);
    steps(.25);
    EXPECT_TRUE(level().isGameStarted);
}

TEST_F(Levels, WaitInTheIntroUntilTheFocusReturns) {
    rules->constraintValue = 5;
    SPrefs::SetString("NewTruckPunjab", "Done");
    // The focus is lost either before the level loads or right after it. Both must hold the start,
    // for a new player without an intro as well as for one who has it.
    for (auto [highest, lostWhileLoading] : {std::pair{1, true}, {8, true}, {8, false}}) {
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, highest);
        setFocus(!lostWhileLoading);
        open();
        setFocus(false);
        steps(5);
        EXPECT_FALSE(level().isGameStarted) << highest << lostWhileLoading;
        EXPECT_TRUE(gameClock().stopped());
        // The goals must not be shown to somebody who is not looking, so the card stays hidden and
        // the whole intro is still to come. That is why 2.5 seconds are needed below.
        EXPECT_FALSE(FoodHintCanvasScript::instance->TargetHint->active());
        setFocus(true);
        steps(2.5);
        EXPECT_TRUE(level().isGameStarted);
        EXPECT_FALSE(gameClock().stopped());
        // The level was waiting and not paused, so it goes on by itself and no pause panel may be
        // left over.
        EXPECT_FALSE(PauseScript::instance->popOpenCloseAnim->object().active());
    }
}

TEST_F(Levels, GoOnAfterAddedBoostersOnlyWithTheFocus) {
    rules->constraintValue = 5;
    open();
    GameplayBoosterActivation::presentAddedBoosters({SelectBoosterKey::NoBurnBoosterStorage});
    setFocus(false);
    steps(5);
    // Presenting the boosters takes less than these five seconds, but its end alone must not start
    // the clock while the player is away.
    EXPECT_TRUE(gameClock().stopped());
    setFocus(true);
    steps(.1);
    EXPECT_FALSE(gameClock().stopped());
}

TEST_F(Levels, PayByWhatTheyCount) {
    rules->constraintValue = 5;
    open();
    auto& customer = *world().scene().getInChildren<CustomerMaster>(true);
    level().targetKind = LevelTarget::DISHES;
    level().AddDishesToPocket(12);
    level().AddTip(3, customer);
    ComboHandler::instance->TotalComboCoins = 25;
    // A dish is worth 10 coins here, so 12 make 120. The tip of 3 and the combo of 25 bring the
    // sum to 148.
    EXPECT_EQ(level().AchievedTargetValueF(), 3 + 120 + 25);
    EXPECT_EQ(level().GetExtraCoinsEarnedByTwoX(), 0);
    level().TwoXBooster = true;
    // The booster doubles the tip and the combo but not the dishes: 6 + 120 + 50 = 176. The extra
    // is the difference from 148, which is 28.
    EXPECT_EQ(level().AchievedTargetValueF(), 6 + 120 + 50);
    EXPECT_EQ(level().GetTotalCoinsWithoutTwoX(), 148);
    EXPECT_EQ(level().GetExtraCoinsEarnedByTwoX(), 28);

    level().targetKind = LevelTarget::COINS;
    level().AddCoinsToPocket(5);
    // Once the level counts coins, only the pocket matters: 5 doubled is 10. The tip and the combo
    // from above no longer add to it.
    EXPECT_EQ(level().AchievedTargetValueF(), 10);
    EXPECT_EQ(level().GetTotalCoinsWithoutTwoX(), 5);
    const LevelProgress& record = *AlwaysAliveScript::instance->CurrentLevelProgress;
    EXPECT_EQ(record.Coin, 10);
    EXPECT_EQ(record.FSC_Coin, 5);
    // From here on FSC_Coin stands still, while Coin goes on with the doubled amount: 10 + 10 =
    // 20. The undoubled 5 from before the second chance is kept.
    AlwaysAliveScript::instance->IsSecondChanceOpen = true;
    level().AddCoinsToPocket(5);
    EXPECT_EQ(record.Coin, 20);
    EXPECT_EQ(record.FSC_Coin, 5);
}
