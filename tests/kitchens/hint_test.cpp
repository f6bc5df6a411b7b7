// Tests the hand that points at the next tap, and that the hand and the cook can make every dish.
#include <set>

#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/input/input.h"
#include "engine/loading/scenes.h"
#include "engine/view/hidden.h"
#include "kitchens/hint/gameplay_hint_indicator.h"
#include "leveldata/truck_menu.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/hud/pause_script.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "playtest/cook.h"
#include "playtest/shift.h"
#include "support/orders_test.h"
#include "support/trucks.h"
#include "ui/preference_keys.h"

using namespace vantorel;

struct HandTest : OrdersTest {
    // Press and release each get a frame of their own, so the game sees a finger that goes down
    // and later comes up, as with a real touch.
    void tapAt(Vec2 point) {
        state<Input>().press(0, point);
        game.step(Frame);
        state<Input>().release(0);
        game.step(Frame);
    }
    static Object& at(const char* path) { return world().scene().need(std::string("Truck/Kitchen/") + path); }
    void tap(const char* path) { tapAt(at(path).worldPosition()); }
    /// Lets a test change the kitchen's table, which lasts only as long as the game.
    static KitchenTap& ruleOf(const char* path) {
        return const_cast<KitchenTap&>(*at(path).need<KitchenButton>().rule());
    }
    // A tap beside all the stations. It changes nothing in the kitchen, but it hides the hand and
    // starts its waiting time again.
    void tapNothing() { tapAt({0, 3}); }

    static GameplayHintIndicator& hint() { return *GameplayHintIndicator::instance; }
    static std::string pointedAt() { return hint().target ? hint().target->id() : ""; }
    /// Waits for the hand and taps where its fingertip is. Returns the id of the object there.
    std::string follow() {
        if (!waitFor([] { return bool(hint().target); })) return "";
        EXPECT_TRUE(isShown(*hint().target)) << hint().target->path();
        // The id is copied before the tap, because the tap may already move the hand on or hide
        // it.
        const std::string id = pointedAt();
        // The tap goes to the hand's own position and not to the target's, so a hand that is drawn
        // in the wrong place makes the test fail.
        tapAt(hint().hintHandObject->worldPosition());
        return id;
    }
    /// Returns the seconds from a touch until the hand appears, or 20 if it doesn't.
    double secondsUntilHand() {
        tapNothing();
        const double start = gameClock().time;
        waitFor([] { return bool(hint().target); });
        return gameClock().time - start;
    }
};

TEST_F(HandTest, WaitsLongerForAnExperiencedPlayerAndObeysTheSwitch) {
    // A player on the first truck waits 1.5 seconds and one on the second 6. The preference is a
    // switch for off: with 1 no hand comes, so the wait runs to its limit of 20.
    for (auto [lastTruck, hintsOff, seconds] : {std::tuple(1, 0, 1.5), {2, 0, 6}, {1, 1, 20}}) {
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, lastTruck);
        SPrefs::SetInt(PreferenceKeys::Hint, hintsOff);
        open(1, {"1"});
        waitForCustomers(1);
        // Seven seconds outlast the longer of the two waits, so the hand may already be there. The
        // tap that follows must send it away and count from zero.
        steps(7);
        EXPECT_NEAR(secondsUntilHand(), seconds, .1);
    }
}

TEST_F(HandTest, PointsAtTheBunOnlyWhenTheSausageNeedsIt) {
    open(2, {"01"});
    for (const char* expected : {"SausageStorage", "BunStorage", "Griller-1", "AvacadoSauce", "Plate-1"})
        EXPECT_EQ(follow(), expected);
}

TEST_F(HandTest, PrefersTheImpatientCustomerAndThenTheDishThatIsClosest) {
    open(2, {"12", "2"});
    waitForCustomers(2);
    auto& customers = CustomerFoodServeHandle::instance->ActiveCustomers;
    // Either customer may come first in the list, so the one with the burger is found by what it
    // ordered.
    CustomerMaster& burger = *customers[customers[0]->items()[0]->code == "12" ? 0 : 1];
    secondsUntilHand();
    // Both customers are still patient here, so the pretzel wins, which needs only its machine to
    // be started.
    EXPECT_EQ(pointedAt(), "PritzelFryer");

    // With little patience left, the burger's customer goes first, although that dish takes more
    // steps.
    burger.MyFillAmount = .3f;
    secondsUntilHand();
    EXPECT_EQ(pointedAt(), "TikkiStorage");

    burger.MyFillAmount = 0;  // the hand goes when its customer does
    EXPECT_TRUE(waitFor([] { return !hint().target; }, 1));
}

TEST_F(HandTest, NeverSuggestsAToppingThatWouldLandOnAnotherDish) {
    upgradeKitchen(3, {{"SteakPan", 1}, {"SteakPlate", 1}});
    open(3, {"02"});
    waitForCustomers(1);
    // One tap for each steak, so that both pans are in use.
    for (const char* path : {"Steaks/MeatStorage", "Steaks/MeatStorage"}) tap(path);
    steps(8);
    for (const char* path : {"Steaks/Pan-1", "Steaks/Pan-2", "Steaks/EggTopping"}) tap(path);
    // The egg went to the first plate, and the second still holds a plain steak. That steak could
    // become the ordered dish, which is what makes the hint tempting. Without it the test would
    // prove nothing.
    ASSERT_EQ(at("Steaks/Board/Plate-2").name, "0");
    secondsUntilHand();
    EXPECT_EQ(pointedAt(), "");  // the cabbage would go to the steak with the egg
}

TEST_F(HandTest, LeavesServingToTheBoosterAndHidesForThePause) {
    open(1, {"1+1"});
    for (const char* expected : {"DonutStorage", "Fryer-1"}) EXPECT_EQ(follow(), expected);
    // One donut is on its plate now, and the hand would normally point there to serve it. With the
    // booster it moves on to the second donut of the order.
    GameController::instance->AutoServeBooster = true;
    secondsUntilHand();
    EXPECT_EQ(pointedAt(), "DonutStorage");

    findAll<PauseScript>().at(0)->ForcedPauseGamePlay();
    // Three seconds are twice the waiting time on the first truck, so without the pause the hand
    // would be back.
    steps(3);
    EXPECT_EQ(pointedAt(), "");
}

TEST_F(HandTest, TheHintForABunOutlastsTheTapThatAskedForIt) {
    // On the second truck the hand waits 6 seconds by itself. One that appears .2 seconds after a
    // tap can therefore only come from the rule's hint.
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 2);
    open(2, {"0"});
    tap("HotDogs/SausageStorage");
    steps(4.5);
    ruleOf("HotDogs/Griller-1").showsHint = true;
    tap("HotDogs/Griller-1");
    steps(.2);
    EXPECT_EQ(pointedAt(), "BunStorage");
    tapNothing();
    EXPECT_EQ(pointedAt(), "");

    // The switch silences the hint that a tap asks for, too.
    SPrefs::SetInt(PreferenceKeys::Hint, 1);
    tap("HotDogs/Griller-1");
    EXPECT_EQ(pointedAt(), "");
    SPrefs::SetInt(PreferenceKeys::Hint, 0);
    // Asked directly, the hint names a station and a kind of step. It finds the object for them
    // and points at it without waiting.
    hint().ShowGameplayTapConditionHintFor("Pretzels", RecepieStepType::COOKING_TOOL);
    EXPECT_EQ(pointedAt(), "PritzelFryer");
}

TEST_F(HandTest, StaysAwayOnceTheLevelIsOver) {
    open(1, {"1"});
    ASSERT_TRUE(waitFor([] { return bool(hint().target); }));
    GameController::instance->IsGameCompleted = true;
    steps(.1);
    EXPECT_EQ(pointedAt(), "");
    // The wait runs to its limit of 20 seconds, so the hand doesn't come back after a tap either.
    // The limit of 19 leaves room for the length of a frame.
    EXPECT_GE(secondsUntilHand(), 19);
}

TEST_F(HandTest, LeadsAPlayerWhoComesBackThroughOneDish) {
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 2);
    // The hours add up from call to call, since the clock is only moved forward. The number of
    // days on which the game was opened is set anew each time.
    const auto comeBack = [&](double hours, int days) {
        game.clock.utc = game.clock.utc + Span::hours(hours);
        SPrefs::SetInt(GameplayHintIndicator::TotalGameOpenedDayCount, days);
        open(2, {"2"});
        steps(.1);
        return hint().IsComebackTutorialOn();
    };
    EXPECT_FALSE(comeBack(0, 1));  // the first level only stores the time
    EXPECT_FALSE(comeBack(23, 2));
    // By now 25 hours have passed since the time was stored, but a count of 3 days rules the
    // tutorial out. With the same time and a count of 2 it starts in the next line.
    EXPECT_FALSE(comeBack(2, 3));
    ASSERT_TRUE(comeBack(0, 2));
    EXPECT_EQ(pointedAt(), "SausageStorage");              // at once, and whatever is ordered
    ASSERT_TRUE(comeBack(0, 2));                           // it was interrupted, so it runs again
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 20);  // a beginner would also get hints for what is ordered

    for (const char* expected : {"SausageStorage", "BunStorage", "Griller-1"}) EXPECT_EQ(follow(), expected);
    steps(.2);
    // The dish may be finished with or without the sauce, so this step is followed only while the
    // tutorial still runs.
    if (hint().IsComebackTutorialOn()) EXPECT_EQ(follow(), "AvacadoSauce");
    steps(.2);
    EXPECT_FALSE(hint().IsComebackTutorialOn());
    SPrefs::DeleteKey(DBKeys::LastHighestLevelUnlocked);
    // The finished tutorial has used up the long absence, so one hour later it doesn't start
    // again.
    EXPECT_FALSE(comeBack(1, 2));
}

/// Changes truck 2, so that a fried patty takes the place of the hot dog's sauce.
struct CookedTopping : HandTest {
    void SetUp() override {
        HandTest::SetUp();
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, 2);
        open(2, {"01"});
        // With these gone, neither the sauce nor a burger of its own can lead the hand another
        // way. The patty can only go onto the hot dog.
        for (const char* unused : {"HotDogs/AvacadoSauce", "Burgers/BurgerBunStorage", "Burgers/CheeseStorage"})
            at(unused).setActive(false);
        // A station puts its food on its own plates. Sharing the hot dogs' plates lets the patty
        // from the burgers' fryer reach them.
        at("Burgers").need<KitchenStation>().Plates = at("HotDogs").need<KitchenStation>().Plates;
        // The row accepts only a plate in the state "RawItemOnPlate" and turns it into
        // "ToppingOne" with the code "01". A patty that is fried earlier would find no plate to go
        // to.
        ruleOf("Burgers/Fryer-1").rows = {{{"RawItemOnPlate"}, "ToppingOne", "01", {}}};
    }
};

TEST_F(CookedTopping, IsFriedWhenItsDishIsOnThePlate) {
    // The patty comes only after the tap on the grill has put the hot dog on its plate.
    for (const char* expected : {"SausageStorage", "BunStorage", "Griller-1", "TikkiStorage", "Fryer-1", "Plate-1"})
        EXPECT_EQ(follow(), expected);
}

TEST_F(CookedTopping, DoesNotStallTheComebackTutorial) {
    const_cast<KitchenTable&>(findFirst<TruckKitchen>()->rules()).showRecepieStepsTutorial = {"01"};
    game.clock.utc = game.clock.utc + Span::hours(25);
    // The level was opened during the setup, before the clock moved on, so the check for an
    // absence has to be made again by hand.
    hint().CheckForComebackTutorial();
    EXPECT_EQ(follow(), "SausageStorage");

    // A slow tap on the bun lasts until the hand looks again. Its release doesn't count as the tap on the sausage.
    ASSERT_TRUE(waitFor([] { return pointedAt() == "BunStorage"; }));
    state<Input>().press(0, hint().hintHandObject->worldPosition());
    steps(.6);
    state<Input>().release(0);
    steps(.1);
    for (const char* expected : {"Griller-1", "TikkiStorage"}) {
        // One second is far less than the 6 that this player would wait for an ordinary hint, so
        // it must be the tutorial that points.
        EXPECT_TRUE(waitFor([] { return bool(hint().target); }, 1));
        EXPECT_EQ(follow(), expected);
    }
    // The tutorial ends with the tap that puts the patty in the fryer. It doesn't wait until the
    // patty is done.
    steps(.2);
    EXPECT_FALSE(hint().IsComebackTutorialOn());
}

struct WholeMenu : HandTest, testing::WithParamInterface<int> {
    /// Opens a level in which every dish is ordered twice, in mixed orders. Returns those dishes.
    std::multiset<std::string> openWithUpgrades(int upgradeLevel) {
        const TruckMenu& menu = *TruckMenu::Load(GetParam());
        std::map<std::string, int> upgrades;
        for (const ItemMaster& item : menu.items) upgrades[item.ItemID] = upgradeLevel;
        upgradeKitchen(GetParam(), upgrades);

        std::vector<std::string> dishes, orders;
        // Two of each dish make the number even, so the pairs below always come out: three dishes
        // give six codes and three orders.
        for (const FoodItem& dish : menu.dishes) dishes.insert(dishes.end(), 2, dish.ItemCode);
        game.random.shuffle(dishes);
        for (size_t i = 0; i < dishes.size(); i += 2) orders.push_back(dishes[i] + "+" + dishes[i + 1]);
        // The tests open a level twice, and dishes left from the first round would spoil the
        // comparison in the second.
        served.clear();
        open(GetParam(), orders);
        // The orders are shuffled, so the result keeps how often each dish is due, but not when.
        return {dishes.begin(), dishes.end()};
    }
};

TEST_P(WholeMenu, IsServedByTappingOnlyWhereTheHandPoints) {
    for (int upgradeLevel : {0, 2}) {
        SCOPED_TRACE(upgradeLevel);
        const auto ordered = openWithUpgrades(upgradeLevel);
        // A short wait saves game time, as the hand is needed before every single tap.
        hint().showAfterTapTime = .6f;
        // The loop ends when all is served, when no hand comes, or after 20 taps for each dish,
        // which makes 120 for six dishes. What was served is compared before the next hint is
        // followed, so no tap is made after the last dish.
        for (size_t taps = 0; taps < 20 * ordered.size() && served != ordered && !follow().empty();) taps++;
        EXPECT_EQ(served, ordered);
    }
}

TEST_P(WholeMenu, IsServedByACookWhoSometimesSlips) {
    for (int upgradeLevel : {0, 2}) {
        SCOPED_TRACE(upgradeLevel);
        const auto ordered = openWithUpgrades(upgradeLevel);
        for (Item* item : findAll<Item>()) item->BurnTime = 8;  // spare food in a shared row leaves only by burning
        world().scene().add("Cook").add<Cook>().slips = .05f;
        // The time limit grows with the orders: 30 seconds for each dish, so six dishes have 180
        // seconds.
        waitFor([&] { return served == ordered; }, 30. * double(ordered.size()));
        EXPECT_EQ(served, ordered);
    }
}

TEST_P(WholeMenu, HasAComebackDishThatIsUnlockedFromTheFirstLevelOn) {
    // Storing the present time and then moving on by 25 hours gives the long absence at once,
    // without a first level to play.
    SPrefs::SetString(GameplayHintIndicator::ComeBackTutorialShownAtTime, game.clock.utc.text());
    game.clock.utc = game.clock.utc + Span::hours(25);
    // The truck's first level is where the fewest things are unlocked. A tutorial dish that needs
    // a later ingredient would get stuck here.
    const int first = state<TrucksLevelMaintain>().CurrentTruckStart(GetParam()) + 1;
    open(GetParam(), {TruckMenu::Load(GetParam())->dishes.at(0).ItemCode}, first);
    steps(.1);
    // A kitchen without a tutorial dish has nothing to check.
    if (findFirst<TruckKitchen>()->rules().showRecepieStepsTutorial.empty()) return;
    ASSERT_TRUE(hint().IsComebackTutorialOn());
    for (int taps = 0; taps < 10 && hint().IsComebackTutorialOn(); taps++) {
        // Stops at the first missing hint, because without a tap the tutorial can't get any
        // further.
        ASSERT_NE(follow(), "");
        steps(.2);
    }
    EXPECT_FALSE(hint().IsComebackTutorialOn());
}

INSTANTIATE_TEST_SUITE_P(Truck, WholeMenu, trucksWithKitchens(), testing::PrintToStringParamName());
