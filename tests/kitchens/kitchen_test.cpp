// Tests the trucks' kitchens by tapping their stations.
#include <set>
#include <sstream>

#include "engine/assets/media.h"
#include "engine/view/touch_search.h"
#include "kitchens/recipes.h"
#include "kitchens/script_commands.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/kitchen.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/serving/move_to_destination_item.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/dustbin.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/stations/states.h"
#include "support/game_test.h"
#include "support/trucks.h"

using namespace vantorel;

struct KitchenTest : GameTest {
    // Calls the button directly, without searching for what lies under a finger. No game time
    // passes between the taps, so two of them are always a double tap, and a test has to let time
    // pass itself.
    void tap(InputButton& button, int times = 1) {
        for (int i = 0; i < times; i++) {
            button.onPress({});
            button.onRelease({});
        }
    }
    void tap(const char* path, int times = 1) { tap(at(path).need<InputButton>(), times); }
    Object& at(const char* path) { return world().scene().need(std::string("Truck/Kitchen/") + path); }
    // The name of the animation that plays is also the state of the station or plate, so the tests
    // read it instead of looking at pictures.
    std::string stateOf(const char* path) { return at(path).need<Animator>().playing(); }

    /// Returns the sounds that were played since the last call.
    static std::string playedSounds() {
        std::string all;
        for (const auto& played : sounds().played()) all += (all.empty() ? "" : " ") + played.name;
        // Forgetting the sounds makes each call start afresh. Some tests therefore call this and
        // drop the result, just to clear what came before.
        sounds().forget();
        return all;
    }
};

TEST_F(KitchenTest, DonutsAreFriedPlatedAndGlazed) {
    openKitchen(1, 0);
    steps(.1);
    // Without upgrades there is only one fryer, which is why the second donut below is refused.
    EXPECT_FALSE(at("Donuts/Fryer-2").active());
    tap("Donuts/DonutStorage");
    EXPECT_EQ(stateOf("Donuts/Fryer-1"), "Frying0");
    steps(.2);
    playedSounds();
    tap("Donuts/DonutStorage");  // the only fryer is full
    EXPECT_EQ(playedSounds(), "common_row_food_tap");
    // This is 2.9 seconds after the donut went in. The first tap comes just before it is done, and
    // the next, .2 seconds later, just after.
    steps(2.7);
    tap("Donuts/Fryer-1");
    EXPECT_EQ(stateOf("Donuts/Board/Plate-1"), States::Idle);  // still raw
    steps(.2);
    tap("Donuts/Fryer-1");
    EXPECT_EQ(stateOf("Donuts/Fryer-1"), States::Idle);
    // A plate's object is named after the code of the dish that lies on it. An empty plate goes by
    // its own name, such as "Plate-1".
    EXPECT_EQ(at("Donuts/Board/Plate-1").name, "1");

    steps(.2);
    playedSounds();
    tap("Donuts/CookieStorage");  // it sticks to cream only
    EXPECT_EQ(playedSounds(), "common_empty_tap");
    tap("Donuts/PinkCream");
    tap("Donuts/CookieStorage");
    EXPECT_EQ(at("Donuts/Board/Plate-1").name, "14");
    // With its cookie the donut is finished, so a second cream leaves it as it is.
    tap("Donuts/GreenCream");
    EXPECT_EQ(at("Donuts/Board/Plate-1").name, "14");
}

TEST_F(KitchenTest, TheSizzlingStopsWithTheLastFoodThatIsPlated) {
    openKitchen(1, 2);
    steps(.1);
    const std::string sizzle = at("Donuts").need<NonAutoItemScript>().FryerSound;
    GameController::instance->InstaCookBooster = true;
    tap("Donuts/DonutStorage", 2);  // in one moment, so both share one sound
    steps(.4);
    EXPECT_TRUE(at("Donuts/Fryer-1/Check").active());
    // The sound belongs to the whole station. It goes on while the second fryer still holds food
    // and stops only when that is empty too.
    tap("Donuts/Fryer-1");
    EXPECT_TRUE(sounds().playing(sizzle));
    tap("Donuts/Fryer-2");
    EXPECT_FALSE(sounds().playing(sizzle));
}

TEST_F(KitchenTest, FoodLandsInThePlatesMiddleThoughATapMadeItSwing) {
    openKitchen(1, 0);
    steps(.1);
    // Remembered before the first tap, while nothing moves yet.
    const Vec2 home = at("Donuts/Board/Plate-1/Dish").position;
    tap("Donuts/DonutStorage");
    steps(3.5);
    tap("Donuts/Board/Plate-1");  // nothing to serve there
    // The plate is still swinging after this short time when the donut arrives. A place taken from
    // the moving plate would leave the food off its middle.
    steps(.05);
    tap("Donuts/Fryer-1");
    steps(1);
    EXPECT_EQ(at("Donuts/Board/Plate-1").name, "1");
    EXPECT_EQ(at("Donuts/Board/Plate-1/Dish").position, home);
}

TEST_F(KitchenTest, QuickTapsThrowAway) {
    openKitchen(1, 2);
    steps(.1);
    const char *first = "Donuts/Fryer-1", *second = "Donuts/Fryer-2";
    tap("Donuts/DonutStorage", 2);
    steps(3);
    tap(first);
    tap(second, 2);
    EXPECT_EQ(at("Donuts/Board/Plate-1").name, "1");
    EXPECT_EQ(at("Donuts/Board/Plate-2").name, "1");  // the second tap found an empty slot

    tap("Donuts/DonutStorage", 2);
    // Long enough for both donuts to pass from cooked to burning.
    steps(2 + 9);
    EXPECT_EQ(stateOf(first), States::Burn);
    tap(first, 2);  // it smokes, but still lands on a plate
    steps(1);
    EXPECT_EQ(at("Donuts/Board/Plate-3").name, "1");

    steps(2);
    // These two taps on the burned donut are .6 seconds apart. That is too slow for a double tap,
    // so it stays where it is.
    tap(second);
    steps(.6);
    tap(second);
    steps(1);
    EXPECT_EQ(stateOf(second), States::Burn);
    // Both things are told to go at the same moment, but they leave one after the other. The fryer
    // was first, so the plate has to wait.
    tap(second, 2);
    tap("Donuts/Board/Plate-1", 2);  // waits for its turn, and takes nothing meanwhile
    steps(.55);
    // The first plate would be next for the cream, but it is already on its way out. The cream
    // goes to the second one, which turns from "1" into "12".
    tap("Donuts/PinkCream");
    EXPECT_EQ(at("Donuts/Board/Plate-1").name, "1");
    EXPECT_EQ(at("Donuts/Board/Plate-2").name, "12");
    steps(1);
    EXPECT_EQ(stateOf(second), States::Idle);
    EXPECT_EQ(stateOf("Donuts/Board/Plate-1"), States::Idle);
    // An emptied plate gets its own name back, so no code of the old dish stays behind.
    EXPECT_EQ(at("Donuts/Board/Plate-1").name, "Plate-1");
    tap("Donuts/DonutStorage", 2);
    steps(3);
    tap(second);  // it cooks again
    // The donut goes to the first free plate, which is the one that was just cleared.
    EXPECT_EQ(at("Donuts/Board/Plate-1").name, "1");

    // With three taps required, a double tap no longer throws anything away and the dish stays.
    // Three taps clear the plate.
    MultiTap::setTouchCount(3);
    tap("Donuts/Board/Plate-2", 2);
    steps(1);
    EXPECT_EQ(at("Donuts/Board/Plate-2").name, "12");
    tap("Donuts/Board/Plate-2", 3);
    steps(1);
    EXPECT_EQ(stateOf("Donuts/Board/Plate-2"), States::Idle);
}

TEST_F(KitchenTest, ATapInTheFrameThatEndsADoubleTapCountsTowardsIt) {
    openKitchen(1, 0);
    steps(.1);
    const char* fryer = "Donuts/Fryer-1";
    tap("Donuts/DonutStorage");
    steps(15);
    EXPECT_EQ(stateOf(fryer), States::Burn);
    // The two taps below and this one make three. The extra tap falls into the very frame in which
    // the double tap is decided, and the burned food must still go.
    after(at(fryer), MultiTap::NextTouchTime, [&] { tap(fryer); });  // runs just before the double tap is checked
    tap(fryer, 2);
    steps(1.5);
    EXPECT_EQ(stateOf(fryer), States::Idle);
}

TEST_F(KitchenTest, BoostersHurryAndSaveTheFood) {
    openKitchen(2, 0);  // sausages cook for 3 seconds and burn after 8 more
    GameController& level = *GameController::instance;
    const char* grill = "HotDogs/Griller-1";
    auto& clock = *at(grill).getInChildren<CookTimerScript>();

    level.InstaCookBooster = true;
    steps(.1);
    tap("HotDogs/SausageStorage");
    // With the booster the food counts as cooked in the very moment it is put on.
    EXPECT_TRUE(clock.isCooked());
    // The bell is due after the usual 3 seconds, so the sounds are cleared just before. The
    // following 8 seconds lead to 10.9, shortly before the food burns at 11, and the last .2
    // seconds go past it.
    steps(2.9);
    playedSounds();
    steps(8);  // it begins to burn no sooner than without the booster
    EXPECT_EQ(playedSounds(), "food_ready_bell");
    EXPECT_FALSE(clock.IsBurned);
    steps(.2);
    EXPECT_TRUE(clock.IsBurned);
    // The grill has to be empty before the next sausage can go on, so the burned one is thrown
    // away and given time to leave.
    tap(grill, 2);
    steps(1);

    tap("HotDogs/SausageStorage");
    // Again .1 seconds before burning. The smoke is already there, so the second booster has to
    // undo it and not just prevent it.
    steps(10.9);
    EXPECT_TRUE(clock.isSmoking());
    level.NoBurnBooster = true;  // bought just in time
    steps(1);
    EXPECT_FALSE(clock.isSmoking());
    level.NoBurnBooster = false;  // a lent one ends, but the food that it has saved stays good
    // A minute is far beyond the 11 seconds after which an unprotected sausage would have burned.
    steps(60);
    EXPECT_TRUE(clock.isCooked());

    tap("Pretzels/PritzelFryer");
    // The first booster is still on and works for machines as well. The pretzel is not there after
    // .45 seconds, but it is after .55, instead of taking the oven's usual time.
    steps(.45);
    EXPECT_EQ(stateOf("Pretzels/Board/Plate-1"), States::Idle);
    steps(.1);
    EXPECT_EQ(at("Pretzels/Board/Plate-1").name, "2");
}

TEST_F(KitchenTest, MachinesFillTheirPlates) {
    openKitchen(2, 1);  // the oven takes 7 seconds for two pretzels
    auto& oven = at("Pretzels").need<AutoMachine>();
    // With this set, the plates already show something while the oven works, which the state after
    // one second confirms.
    oven.IsPlateAnimation = true;
    const char *first = "Pretzels/Board/Plate-1", *second = "Pretzels/Board/Plate-2";
    steps(.1);
    tap("Pretzels/PritzelFryer");
    steps(1);
    EXPECT_EQ(stateOf(first), States::ItemMakingPlate);
    // Together 7.1 seconds since the tap, just over the oven's 7. One batch fills both plates at
    // the same time.
    steps(6.1);
    EXPECT_EQ(stateOf(first), States::ItemInPlate);
    EXPECT_EQ(at(second).name, "2");
    EXPECT_EQ(stateOf("Pretzels/Board/Plate-3"), States::Idle);  // not bought yet

    oven.allowSequentialServing = true;
    playedSounds();
    // With no customer in the kitchen, the tap has nobody to serve and gives only the sound of a
    // useless tap.
    oven.tapOnMachine();  // nobody wants one
    EXPECT_EQ(playedSounds(), "common_empty_tap");
}

TEST_F(KitchenTest, AMachineCanMakeItsFirstBatchDuringTheIntro) {
    // The kitchen is opened anew for each value, so the second round doesn't inherit a running
    // timer.
    for (const bool startsInIntro : {false, true}) {
        openKitchen(2, 1);
        auto& oven = at("Pretzels").need<AutoMachine>();
        oven.MachineType = AutoMachine::AutoMachineType::AutoServeMachine;
        oven.startsInIntro = startsInIntro;
        // The intro is still going on at this moment. The timer therefore runs only if the machine
        // may start during it.
        steps(1.2);
        EXPECT_EQ(oven.Timer->isRunning(), startsInIntro);
    }
}

/// Checks what toppings and buns do to food, and the feedback for a tap that does nothing.
TEST_F(KitchenTest, ToppingsFollowTheirKitchensRules) {
    // One row of the table: a kitchen, a series of taps at one station, and what the first plate
    // and the last sound must be afterwards.
    struct Case {
        int truck;
        const char *station, *taps;  // "..." lets the food cook
        const char *state, *dish;    // of the first plate
        const char* sound;           // the sound of the last tap
    };
    const char* refused = "common_empty_tap";
    // A plate has both a state and a code, and they needn't change together. The two toppings of a
    // waffle give the code "04" in either order, but the states "CheeseBallCreamAnim" and
    // "MixChocoCheese". A topping that doesn't fit leaves both as they were and plays the refusing
    // sound.
    for (const Case& c : {
             Case{2, "Burgers", "TikkiStorage ... Fryer-1", "Idle", "Plate-1",
                  refused},  // without a bun it stays there
             {2, "HotDogs", "SausageStorage", "Idle", "Plate-1", "gujarat_dabeli_fry_1"},  // sizzling is all
             {2, "HotDogs", "BunStorage", "SausageBun", "Plate-1", "common_tap"},
             {2, "HotDogs", "SausageStorage ... BunStorage Griller-1", "RawItemOnPlate", "0", "pick_1"},
             {2, "Burgers", "TikkiStorage ... BurgerBunStorage Fryer-1 CabbageStorage", "RawItemOnPlate", "1", refused},
             {3, "Steaks", "MeatStorage", "Idle", "Plate-1", "common_tap punjab_bhatura_fry_1"},
             {3, "Steaks", "MeatStorage MeatStorage MeatStorage MeatStorage", "Idle", "Plate-1",
              "common_tap common_empty_tap"},
             {3, "Pizzas", "PizzaStorage ... Oven-1", "RawItemOnPlate", "1", "common_tap pick_4"},
             {3, "Pizzas", "PizzaStorage ... Oven-1 MayonnaiseTopping", "ToppingTwo", "00", "cream_add"},
             {3, "Pizzas", "PizzaStorage ... Oven-1 MayonnaiseTopping SauceTopping", "ToppingOneFinal", "12",
              "cream_add"},
             {4, "Omelettes", "EggStorage ... Fryer-1 CreamStorage CharcolStorage", "ToppingTwoFinal", "02",
              "extra_item_add"},
             {4, "Omelettes", "EggStorage ... Fryer-1 CreamStorage CreamStorage", "ToppingOne", "01", refused},
             {5, "Waffles", "WaffleStorage ... Iron-1 ChocoTopping CheeseBallTopping", "CheeseBallCreamAnim", "04",
              "extra_item_add"},
             {5, "Waffles", "WaffleStorage ... Iron-1 CheeseBallTopping ChocoTopping", "MixChocoCheese", "04",
              "cream_add"},
             {5, "Waffles", "WaffleStorage ... Iron-1 ChocoTopping ChocoTopping", "Common", "01", "common_tap"},
             {5, "Pizzas", "PizzaStorage Oven/Machine/Level-2", "Idle", "Plate-1", refused},       // it is busy
             {5, "Pizzas", "PizzaStorage ... Oven/Machine/Level-2", "ItemInPlate", "2", refused},  // no plate is free
         }) {
        SCOPED_TRACE(c.taps);
        // Each row gets a new kitchen with the upgrades, so no food or plate is left over from the
        // row before.
        openKitchen(c.truck, 2);
        Object& station = at(c.station);
        std::istringstream words(c.taps);
        for (std::string word; words >> word;) {
            // Time passes before each tap. For "TikkiStorage ... Fryer-1" this means .2 seconds
            // and a tap, then 8 seconds to cook, then .2 seconds and the second tap.
            steps(word == "..." ? 8 : .2);
            // Cleared before every word, so that at the end only the sounds of the last tap are
            // left.
            sounds().forget();
            if (word != "...") tap(station.need(word).need<InputButton>());
        }
        const Animator& plate = station.need("Board/Plate-1").need<Animator>();
        EXPECT_EQ(plate.playing(), c.state);
        EXPECT_EQ(plate.object().name, c.dish);
        EXPECT_EQ(playedSounds(), c.sound);
    }
}

TEST_F(KitchenTest, AToppingCanKeepThePlateOnTheCounter) {
    using Serving = MoveToDestinationItem::SetServingState;
    openKitchen(4, 0);
    steps(.1);
    const auto& dish = at("Omelettes/Board/Plate-1").need<MoveToDestinationItem>();
    // The rule belongs to the kitchen's table and can't be changed from outside, so the test
    // removes the const to switch on this one setting.
    auto& cream = const_cast<KitchenTap&>(*at("Omelettes/CreamStorage").need<KitchenButton>().rule());
    cream.IsPlatedisable = true;
    tap("Omelettes/EggStorage");
    steps(8);
    tap("Omelettes/Fryer-1");
    EXPECT_EQ(dish.ServingState, Serving::WithPlate);
    tap("Omelettes/CreamStorage");
    // The topping takes effect at once: from now on the dish would leave its plate behind.
    EXPECT_EQ(dish.ServingState, Serving::NoPlate);
    steps(1);
    tap("Omelettes/Board/Plate-1", 2);
    steps(2);
    // Throwing the dish away sets this back, so the next one on this plate starts with a plate
    // again.
    EXPECT_EQ(dish.ServingState, Serving::WithPlate);
}

TEST_F(KitchenTest, ATableThatDoesNotFitItsKitchenIsReported) {
    openKitchen(1, 0);
    // Each pair holds an entry with one mistake and a part of the message that must point it out.
    // In the fourth, two codes are given as required, but the menu doesn't know the second.
    const std::pair<const char*, const char*> cases[] = {
        {R"({"object": "Wok", "does": "Fry"})", "no such object"},
        {R"({"object": "DonutStorage", "does": "Fry", "station": "Woks"})", "no station 'Woks'"},
        {R"({"object": "PinkCream", "does": "AddStartTopings", "codes": ["12"]})", "takes 2 codes"},
        {R"({"object": "PinkCream", "does": "AddStartTopings", "codes": ["12", "19"]})", "no dish or step '19'"},
        {R"({"object": "PinkCream", "does": "MovePortion"})", "needs rows"},
    };
    for (const auto& [entry, message] : cases) {
        // This stands outside the try block, because reading the entry must succeed. The mistakes
        // come to light only when it is compared with the kitchen and its menu.
        const auto tap = fromData<KitchenTap>(Data::fromJson(entry));
        try {
            tap.check(world().scene().need("Truck/Kitchen"), *state<Kitchen>().menu);
            // Reached only if the check accepts the faulty entry.
            ADD_FAILURE() << entry;
        } catch (const DataError& error) {
            EXPECT_NE(std::string(error.what()).find(message), std::string::npos) << error.what();
        }
    }
}

// The parameter is the kitchen's name and not a number, since one of the kitchens doesn't belong
// to a numbered truck.
struct EveryKitchen : KitchenTest, testing::WithParamInterface<std::string> {
    void SetUp() override { usePackSources(); }
};

/// Taps at random until all that the menu knows has been cooked, then clears up.
TEST_P(EveryKitchen, MakesEveryDishAndNeverGetsStuck) {
    openKitchen(GetParam(), 2);
    game.step(.1);
    const auto buttons = findAll<InputButton>();
    std::set<std::string> made;
    // With .2 seconds after each turn, this is over an hour of game time: 20000 times .2 makes
    // 4000 seconds. A quarter of the turns are double taps, which throw food away and so free
    // plates that would otherwise stay full, as no customer takes anything.
    for (int i = 0; i < 20000; i++) {
        tap(*game.random.pick(buttons), game.random.chance(.25f) ? 2 : 1);
        game.step(.2);
        // The names are collected after every step, because a dish may be changed or thrown away
        // soon after. Names of empty plates get in as well but do no harm, as only the menu's
        // codes are looked up.
        for (auto* dish : findAll<MoveToDestinationItem>()) made.insert(dish->object().name);
    }
    for (const FoodItem& dish : state<Kitchen>().menu->dishes)
        EXPECT_TRUE(made.contains(dish.ItemCode)) << "nobody can cook " << dish.ItemCode;

    steps(30);  // what cooks burns
    // A double tap on everything that can be thrown away. What is burned or lies on a plate goes,
    // and anything that stays afterwards is stuck.
    for (InputButton* button : buttons)
        if (button->object().get<Dustbin_Mover>()) tap(*button, 2);
    // Things are thrown away one after the other, so a full kitchen needs some time to clear.
    steps(20);
    for (auto* mover : findAll<Dustbin_Mover>()) {
        const Animator& thing = mover->object().need<Animator>();
        // What a machine made waits for a customer.
        bool waits = thing.is(States::ItemInPlate) && thing.object().getInParents<AutoMachine>();
        EXPECT_TRUE(thing.is(States::Idle) || waits) << thing.object().path() << ": " << thing.playing();
    }
}

/// A plate whose content the menu has no picture for would look empty.
TEST_P(EveryKitchen, HasAPictureForWhateverLiesOnAPlate) {
    openKitchen(GetParam(), 2);
    game.step(.1);
    const TruckMenu& menu = *state<Kitchen>().menu;
    // Goes through what the rules can put on a plate, without cooking any of it. A content without
    // a code is looked up by its state instead, and an idle plate needs no picture.
    for (const CookingPlace& place : cookingPlaces())
        for (const auto& [plateState, code] : place.contents())
            EXPECT_TRUE(plateState == States::Idle || menu.food(code.empty() ? plateState : code))
                << plateState << " " << code;
    // A machine that shows its work on the plates needs one more picture, for the time before the
    // food is done.
    for (const AutoMachine* machine : findAll<AutoMachine>())
        EXPECT_TRUE(!machine->IsPlateAnimation || menu.food(States::ItemMakingPlate)) << machine->object().path();
}

/// Returns what a tap at this point of the world reaches.
const Component* tappedAt(Vec2 point) {
    // The first area that accepts a touch wins. Whatever lies above it but takes no touches is
    // passed over.
    for (const auto& hit : TouchSearch::at(point))
        if (auto* area = dynamic_cast<const TouchArea*>(hit.component); area && area->takes({})) return area;
    return nullptr;
}

TEST_P(EveryKitchen, LeavesRoomForAFingerOnWhateverCanBeTapped) {
    // The lengths are in units of the world. Each line is tried from 3 units before the middle to
    // 3 units after it, and every hit counts as one step: .96 needs about 24 hits of .04.
    constexpr float Smallest = .96f, Step = .04f, Reach = 3;
    openKitchen(GetParam(), 2);
    game.step(.1);
    for (const InputButton* button : findAll<InputButton>()) {
        if (!button->running() || !button->takes({})) continue;  // a machine serves its plates
        const auto* station = button->object().get<KitchenButton>();
        // A station whose rule does nothing may be as small as it likes.
        if (station && station->rule()->does == KitchenOperation::Nothing) continue;
        // The middle of the touch area can lie away from the object's own position, so the scan
        // starts from the area and the comparison below uses the object.
        const Vec2 middle = button->object().world()(button->touchArea().centre());
        const Vec2 place = button->object().worldPosition();
        // Width and height are measured separately, and each has to be large enough. Points that a
        // neighbour covers don't count, so what is measured is the room that is really left.
        for (const Vec2 direction : {Vec2{1, 0}, Vec2{0, 1}}) {
            float size = 0;
            for (float distance = -Reach; distance < Reach; distance += Step)
                if (const auto* tapped = tappedAt(middle + direction * distance);
                    tapped && tapped->object().worldPosition() == place)  // stations can share a row
                    size += Step;
            EXPECT_GE(size, Smallest) << button->object().path();
        }
    }
}

std::vector<std::string> allKitchens() {
    // This kitchen has no truck number, so it is added by name before the others.
    std::vector<std::string> names{"ramadan"};
    for (int truck : kitchenNumbers()) names.push_back(kitchenName(truck));
    return names;
}

// The kitchen's name also becomes the name of the test. It therefore has to be unique and may
// contain only letters, digits and underscores.
INSTANTIATE_TEST_SUITE_P(Named, EveryKitchen, testing::ValuesIn(allKitchens()),
                         [](const auto& test) { return test.param; });
