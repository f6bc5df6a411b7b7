// Tests the recipes of the kitchens in packs. The cases state each recipe on their own, so that a slip in a kitchen's
// table shows.
#include <algorithm>
#include <set>
#include <sstream>

#include "engine/assets/media.h"
#include "engine/sprites/sprite.h"
#include "kitchens/kitchen_button.h"
#include "kitchens/script_commands.h"
#include "leveldata/kitchen.h"
#include "levelplay/serving/move_to_destination_item.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/states.h"
#include "support/orders_test.h"
#include "support/trucks.h"

using namespace vantorel;

namespace {

// Skips white space before each part, so "a, b" split at the comma gives "a" and "b", and a run of
// spaces counts as one separator. White space at the end adds no empty part.
std::vector<std::string> split(const std::string& text, char separator = ' ') {
    std::vector<std::string> parts;
    std::istringstream stream(text);
    for (std::string part; std::getline(stream >> std::ws, part, separator);) parts.push_back(part);
    return parts;
}

Object& kitchen() { return world().scene().need("Truck/Kitchen"); }

// No step of the game runs between press and release or between two calls, so taps in a row fall
// on the same moment. Tests use this for double taps and for taps that must come before a dish
// lands.
void tap(InputButton& button) {
    button.onPress({});
    button.onRelease({});
}

// Returns the first match in the order of the search. A dish has its code as its object's name, so
// a plate can be found by code too, as "15" is in truck 21. An unknown name throws, which fails
// the test at once.
InputButton& buttonNamed(const std::string& name) {
    for (InputButton* button : kitchen().allInChildren<InputButton>())
        if (button->object().name == name) return *button;
    throw DataError("the kitchen has no button '" + name + "'");
}

/// True while food cooks that a tap has started. Food on a stove burns if it waits for a machine that starts by itself.
bool isCooking() {
    // A timer that is in no AutoMachine needs only to be running in the Fry state. Running timers
    // in other states do not prolong a wait.
    return std::ranges::any_of(kitchen().allInChildren<CookTimerScript>(), [](const CookTimerScript* timer) {
        const auto* machine = timer->object().getInParents<AutoMachine>();
        return timer->isRunning() && timer->CookState == CookTimerScript::Cook::Fry &&
               !(machine && machine->isAutoStart);
    });
}

/// Taps the first button of each name, too slowly for a double tap. "..." lets the food cook.
void play(const std::string& taps) {
    for (const std::string& word : split(taps)) {
        // Asked before the wait begins: a wait that starts with nothing on the stove, such as one
        // for a self-starting machine, has to run its full length instead of ending at the first
        // step.
        const bool cooks = isCooking();
        // A tap comes after 3 steps of .2, which is .6. A wait takes at most 100 steps, or 20,
        // while food cooks, and 40 steps, or 8, if none does.
        for (int i = 0; i < (word != "..." ? 3 : cooks ? 100 : 40); i++) {
            game().step(.2);
            if (word == "..." && cooks && !isCooking()) break;
        }
        // Drops what sounded earlier, so that after play() the list holds only the sounds of the
        // last tap.
        sounds().forget();
        if (word != "...") tap(buttonNamed(word));
    }
}

/// Returns the codes on the plates, without those of machines that start by themselves.
std::string dishes() {
    std::string codes;
    for (auto* dish : kitchen().allInChildren<MoveToDestinationItem>()) {
        const auto* machine = dish->object().getInParents<AutoMachine>();
        // hasFood() leaves out empty plates. Several codes are joined by spaces in the order of
        // the search, so a stray second dish makes a comparison with one code fail.
        if (hasFood(dish->object().need<Animator>()) && !(machine && machine->isAutoStart))
            codes += (codes.empty() ? "" : " ") + dish->object().name;
    }
    return codes;
}

// The letters follow the order of the toppings, so in the first recipe of truck_6, a is
// AsparagusStorage, b is YellowSauceStorage, and both together give 03 in either order. Keys must
// have their letters in alphabetical order, because codeOf() sorts before it looks. A recipe
// without "-" expects no dish after its base alone.
struct Recipe {
    std::string kitchen;
    std::string base;          // the taps that come before any topping
    std::string toppings;      // the taps of the toppings a, b, c and d, with commas between them
    std::string codes;         // by set of toppings, where "-" is none; a set that is missing is refused
    // Orders are spelled as tapped: truck_17 makes 012 from "cd", but with "dc" the dish stays at
    // 011, the code of d.
    std::string refused = "";  // orders whose last topping is refused though the set has a code
};

// clang-format off
const Recipe Recipes[] = {
    {"truck_6", "OctopusStorage ... OctopusGriller", "AsparagusStorage, YellowSauceStorage", "-=0 a=01 b=02 ab=03"},
    {"truck_6", "ChickenStorage ... ChickenFryer", "GreenSaucePan ... GreenSauceBowl1, TomatoStorage",
     "-=1 a=11 b=12 ab=13"},
    {"truck_6", "CupCakeOven1 ...", "", "-=2"},

    {"truck_7", "PepperoniStorage ... PepperoniFryer-1", "RedSauce, ZucciniStorage", "-=0 a=01 b=02 ab=03"},
    {"truck_7", "VaggiesStorage ... VaggiePan1", "GreenChutney, EggStorage", "-=1 a=11 b=12 ab=13"},
    {"truck_7", "SushiOven ...", "", "-=2"},

    {"truck_8", "SpiderBreadStorage ... Fryer1", "OliveStorage, WhiteCreemTopping", "-=0 a=01 b=02 ab=03"},
    {"truck_8", "HotBunStorage", "SausageStorage ... Griller1, RedSousageTopping, GreenSousageTopping",
     "a=1 ab=11 ac=13 abc=12"},
    {"truck_8", "DrinkBottleHolder ...", "", "-=2"},
    {"truck_8", "DonutHolder ...", "", "-=3"},

    {"truck_9", "NoodlesStorage ... NoodlesPan", "BlueBerryStorage, RedChilliSauceStorage", "-=0 a=01 b=02 ab=03"},
    {"truck_9", "SandwichStorage ... SandwichGriller", "MashroomStorage, OliveStorage", "-=1 a=11 b=12 ab=13"},
    {"truck_9", "PopcornOven ...", "", "-=2"},

    {"truck_10", "MeatStorage ... MeatFryer-1", "SliceMeatStorage, GreenSauce", "-=0 a=01 b=02 ab=03"},
    {"truck_10", "BreadStorage ... BreadGriller-1", "Biscuit_Storage, RassaberryStorage", "-=2 a=22 b=21 ab=23"},
    {"truck_10", "PieGriller ...", "RedSauce", "-=3 a=31"},

    {"truck_11", "ChikenStorage ... ChikenFryer-1", "GreenSauce_Storage, Fries_Storage, Olive_Storage, RedSauce_Storage",
     "-=0 a=01 b=02 ab=03 c=04 d=05 cd=06"},
    {"truck_11", "MixerHolder ...", "Biscuit_Storage, Cream_Storage", "-=Shake a=1 b=11"},
    {"truck_11", "NachosPan ...", "Pomegranate_sauce_Storage", "-=2 a=21"},

    {"truck_12", "MeatStorage ... MeatFryer1", "EggStorage, AvacadoStorage", "-=0 a=01 b=02 ab=03"},
    {"truck_12", "NoodlesStorage ... NoodlesFryer1", "MashroomStorage, BrinjalStorage, EggStorage",
     "-=2 a=22 b=23 ab=21"},
    {"truck_12", "Toster ...", "Eyes_Storage", "-=1 a=11"},

    {"truck_13", "NoodlesStorage ... NooodlesPan-1", "ChilliStorage ... SaucePan-1, Eye_Storage", "-=0 a=01 b=52 ab=02"},
    {"truck_13", "EggStorage ... EggFryer-1", "CabbageStorage, SausageStorage, RedSauceStorage",
     "-=2 a=21 ab=23 ac=22 abc=24"},
    {"truck_13", "PizzaOven ...", "", "-=1"},

    {"truck_14", "SausageStorage ... SausageFryer-1", "TikkiFryer_Click ... PlateBase, CabbageStorage",
     "-=0 a=01 b=03 ab=02"},
    {"truck_14", "TomatoStorage ... TomatoPan-1", "RiceStorage, BroccoliStorage", "-=2 a=21 b=23 ab=22"},
    {"truck_14", "CakeOven1 ...", "", "-=1"},

    {"truck_15", "VeggieSoupStorage ... VeggieSoupPan-1", "GreenSousageTopping, RedSousageTopping, FishTopping",
     "-=0 a=01 b=02 c=02 ac=03 bc=04"},
    {"truck_15", "MuskMelonStorage ... SaucePan-1", "Griller1 ... Plate-Holder1, CookiesTopping", "-=2 a=21 ab=22"},
    {"truck_15", "", "GreenChilliTopping, MusturdSouseTopping, RedCookiesTopping",
     "a=31 b=32 c=3 ab=35 ac=33 bc=34 abc=36"},

    {"truck_16", "FishStorage ... FishFryer-1", "FryesStorage, AvocadoStorage", "-=0 a=01 b=02 ab=03"},
    {"truck_16", "ShrimpStorage ... ShrimpFryer-1", "Rise_Cooker_Click ... RisePlateBase, SpinechStorage, TomatoStorage",
     "-=NoCode a=2 ab=22 ac=21 abc=23"},
    {"truck_16", "DonutStorage ...", "TomatooCream, EyeBallStorage", "-=3 a=32 b=31 ab=33"},

    {"truck_17", "RiceStorage ... RicePan-1", "RedSouceStorage, SausegeStorage, DragonFruitStorage, AsparagusStorage",
     "-=0 a=04 b=01 c=010 d=011 ab=05 ac=08 ad=09 bc=02 bd=03 cd=012 abc=06 abd=07 acd=013 bcd=014",
     "dc acd cad adc bcd cbd bdc"},
    {"truck_17", "CookieFryer_Click ... CookiePlateBase", "CabbadgeStorage, BlueSouceStorage", "-=2 a=21 b=22 ab=23"},
    {"truck_17", "BhathhiOvenHolder ...", "", "-=1"},

    {"truck_18", "CrabStorage ... CrabFryer-1", "LemmonStorage, SauceStorage, CabbageStorage",
     "-=0 a=02 b=01 c=07 ab=04 ac=05 bc=03 abc=06"},
    {"truck_18", "SausageStorage ... SausageFryer-1", "OliveStorage, CreamStorage", "-=2 a=21 b=23 ab=22"},
    {"truck_18", "", "GrapsStorage, WaterMelonStorage, StarFruitStorage", "a=32 b=3 c=31 ab=34 ac=33 bc=35 abc=36"},

    {"truck_19", "PanCake_Storage ... Fryer-1", "CreamStorage, SpiderStorage", "-=1 a=11 b=12 ab=13"},
    {"truck_19", "", "MeetGriller ... MeetPlate-Holder1, RicePan ... RicePlate-Holder1, RedChilli_Storage, Brocoli_Storage",
     "a=0 ab=05 ac=01 ad=06 abc=04 abd=07 acd=02 abcd=03"},
    {"truck_19", "SoupPan ...", "", "-=2"},

    {"truck_20", "BreadStorage", "TikkiStorage ... Griller1, SauceStorage, EyesStorage", "a=0 ab=02 ac=01 abc=03"},
    {"truck_20", "MeatStorage ... MeatGriller1", "", "-=2"},
    {"truck_20", "VeggieStorage ... VeggiesGriller1", "", "-=3"},
    {"truck_20", "OvenMachine ...", "", "-=1"},

    {"truck_21", "NoodlesStorage ... ChikenFryer1", "EyesStorage, SauceStorage", "-=0 a=02 b=01 ab=03"},
    {"truck_21", "", "MeatStorage ... MeatGriller1, HamStorage ... SausageGriller1, LemonStorage, OnionStorage",
     "a=18 b=11 ab=14 ac=15 ad=16 bc=12 bd=13 abc=110 abd=111 acd=17 bcd=1 abcd=19"},

    {"truck_22", "BreadStorage", "EggStorage ... EggFryer, TomatoStorage", "a=0 ab=01"},
    {"truck_22", "PavStorage", "VadaStorage ... VadaFryer, ChutneyStorage, ChilliStorage", "a=1 ab=11 abc=12"},

    {"ramadan", "MeatStorage ... Griller1", "RicePan1 ... plate, RedSausTopping", "-=0 a=01 b=03 ab=02"},
    {"ramadan", "FishStorage ... Pan1", "LamonTopping, AspragusTopping", "-=1 a=13 b=11 ab=12"},
    {"ramadan", "Oven ...", "", "-=2"},
};
// clang-format on

/// Returns the code for these toppings, or an empty string if the last one is refused.
std::string codeOf(const Recipe& recipe, std::string order) {
    // Has to come before the sort, because a certain order of taps is refused and not the set:
    // "dc" in truck_17 would turn into "cd" and find 012.
    if (std::ranges::count(split(recipe.refused), order)) return "";
    std::ranges::sort(order);
    // The "=" closes the key, so that "a=" does not match the entry "ab=03". The order "ba"
    // becomes "ab=" and returns "03".
    const std::string key = (order.empty() ? "-" : order) + "=";
    for (const std::string& entry : split(recipe.codes))
        if (entry.starts_with(key)) return entry.substr(key.size());
    // A topping tapped twice ends here too, since no key repeats a letter. This is what stops the
    // recursion of checkFrom().
    return "";
}

struct TruckRecipes : GameTest {
    void SetUp() override { usePackSources(); }
};

// Runs once for each kitchen. checkFrom() walks a tree of topping orders, in which an accepted
// order branches further and a refused one is a leaf.
struct PackKitchen : TruckRecipes, testing::WithParamInterface<std::string> {
    // Names of the dishes seen while this kitchen's recipes are cooked. googletest builds a new
    // fixture for each kitchen, so none carry over.
    std::set<std::string> made;

    /// Cooks the recipe with these toppings, and then tries each topping on it, also those that it already has.
    void checkFrom(const Recipe& recipe, const std::string& order) {
        const auto toppings = split(recipe.toppings, ',');
        const auto cook = [&](const std::string& letters) {
            openKitchen(recipe.kitchen, 0);  // with one plate, a refused topping has nowhere else to go
            play(recipe.base);
            // The letter's distance from 'a' is the index of the topping, so b takes entry 1.
            for (char letter : letters) play(toppings.at(size_t(letter - 'a')));
        };
        cook(order);
        const std::string code = codeOf(recipe, order);
        // A failed ASSERT_EQ leaves only this call: the orders that build on the wrong dish are
        // skipped, while the other branches are still tried.
        ASSERT_EQ(dishes(), code) << recipe.base << " with '" << order << "' of " << recipe.toppings;
        // Taken without the filters of dishes(), so that what self-starting machines make counts
        // for the menu check as well.
        for (auto* dish : findAll<MoveToDestinationItem>()) made.insert(dish->object().name);

        // If a and b are the toppings and each set has a code, the accepted orders are none, a, b,
        // ab and ba, and the refused ones aa, bb, aba, abb, baa and bab, so the kitchen is opened
        // 11 times.
        for (size_t i = 0; i < toppings.size(); i++) {
            const std::string next = order + char('a' + i);
            if (codeOf(recipe, next).empty()) {
                cook(next);
                // Expects the code from before the last tap: a refused topping may neither change
                // the dish nor start another.
                EXPECT_EQ(dishes(), code) << "'" << next << "' of " << recipe.toppings << " must be refused";
            } else {
                checkFrom(recipe, next);
            }
        }
    }
};

TEST_P(PackKitchen, EveryOrderOfToppingsGivesItsCodeOrIsRefused) {
    for (const Recipe& recipe : Recipes)
        if (recipe.kitchen == GetParam()) checkFrom(recipe, "");
    // The recipes can all hold and still leave out a dish, so this goes the other way, from the
    // menu to what was made.
    for (const FoodItem& dish : TruckMenu::Load(GetParam())->dishes)
        EXPECT_TRUE(made.contains(dish.ItemCode)) << "no recipe makes " << dish.ItemCode;
}

// googletest calls this while it registers the tests, before any SetUp(), so it cannot rely on the
// fixture. A truck from 6 up without a recipe still gets a test, which fails for each dish on its
// menu.
std::vector<std::string> kitchensInPacks() {
    std::vector<std::string> names{"ramadan"};
    for (int truck : kitchenNumbers())
        if (truck >= 6) names.push_back(kitchenName(truck));
    return names;
}

// The kitchen's name ends the name of its test, where googletest takes only letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(TruckRecipes, PackKitchen, testing::ValuesIn(kitchensInPacks()),
                         [](const auto& test) { return test.param; });

TEST_F(TruckRecipes, ATapAnswersWithItsKitchensSounds) {
    struct Case {
        const char *kitchen, *taps;
        std::string sounds;  // of the last tap
    };
    // The order counts: both is the refusal followed by the click, while other cases expect the
    // click first. A silent tap is expected to give an empty list.
    const std::string click = "common_tap", refusal = "common_empty_tap", both = refusal + " " + click, silence;
    for (const Case& c : std::vector<Case>{
             {"truck_6", "GreenSauceBowl1", click},
             {"truck_6", "GreenSaucePan ... GreenSauceBowl1", both},
             {"truck_6", "CupCakeOven1 CupCakeOven1", refusal},
             {"truck_7", "SushiOven ... SushiOven", click + " " + refusal},
             {"truck_8", "SausageStorage ... Griller1", click + " " + refusal},
             {"truck_9", "PopcornOven PopcornOven", click},
             {"truck_10", "PieGriller ... PieGriller", refusal},
             {"truck_12", "MeatStorage MeatStorage NoodlesStorage", silence},  // the meat has both places in the row
             {"truck_12", "MeatStorage MeatFryer1", silence},
             {"truck_13", "SaucePan-1", silence},
             {"truck_13", "ChilliStorage ... SaucePan-1", refusal},
             {"truck_14", "PlateBase", silence},
             {"truck_14", "TikkiFryer_Click ... PlateBase", refusal},
             {"truck_15", "FishTopping", click},
             {"truck_15", "Griller1 ... Plate-Holder1", silence},
             {"truck_15", "GreenChilliTopping GreenChilliTopping", click},
             {"truck_15", "RedCookiesTopping RedCookiesTopping", both},
             {"truck_16", "DonutStorage DonutStorage", silence},
             {"truck_16", "Rise_Cooker_Click Rise_Cooker_Click", refusal},
             {"truck_17", "RedSouceStorage", silence},
             {"truck_17", "RiceStorage ... RicePan-1 AsparagusStorage DragonFruitStorage", click + " " + refusal},
             {"truck_18", "GrapsStorage GrapsStorage", both},
             {"truck_19", "RedChilli_Storage", click},
             {"truck_19", "Brocoli_Storage", refusal},
             {"truck_19", "MeetGriller RicePlate-Holder1", click},
             {"truck_19", "MeetGriller ... MeetPlate-Holder1 RicePlate-Holder1", "extra_item_add"},
             {"truck_19", "MeetGriller RicePan ... MeetPlate-Holder1 RicePlate-Holder1", click + " extra_item_add"},
             {"truck_20", "TikkiStorage ... Griller1", refusal},
             {"truck_20", "BreadStorage BreadStorage", silence},
             {"truck_21", "HamStorage SausageGriller1", silence},
             {"truck_21", "MeatStorage ... MeatGriller1 LemonStorage HamStorage ... SausageGriller1 LemonStorage",
              both},
             {"truck_22", "EggStorage EggFryer", refusal},
             {"truck_22", "EggStorage ... EggFryer", silence},
             {"truck_22", "VadaStorage VadaFryer", silence},
             {"truck_22", "VadaStorage ... VadaFryer", refusal},
             {"ramadan", "RicePan1 RicePan1", silence},
         }) {
        openKitchen(c.kitchen, 0);
        play(c.taps);
        std::vector<std::string> played;
        for (const auto& sound : sounds().played()) played.push_back(sound.name);
        EXPECT_EQ(played, split(c.sounds)) << c.kitchen << ": " << c.taps;
    }
}

// Each case fills three holders, takes one portion with its last tap and checks which index went
// idle. The tap on GreenSauceBowl2 empties index 1, the one on PlateBase in truck 14 index 2, and
// the one on plate in ramadan index 0.
TEST_F(TruckRecipes, APortionLeavesTheHolderThatItsKitchenChooses) {
    struct Case {
        const char *kitchen, *taps;
        int emptied;  // of the three holders
    };
    for (const Case& c : {
             Case{"truck_6", "ChickenStorage GreenSaucePan ... ChickenFryer GreenSauceBowl2", 1},
             {"truck_14", "SausageStorage TikkiFryer_Click ... SausageFryer-1 PlateBase", 2},
             {"truck_15", "MuskMelonStorage Griller3 ... SaucePan-1 Plate-Holder2", 1},
             {"truck_16", "ShrimpStorage Rise_Cooker_Click ... ShrimpFryer-1 RisePlateBase", 2},
             {"truck_17", "CookieFryer_Click ... CookiePlateBase", 2},
             {"truck_19", "MeetGriller ... MeetPlate-Holder3", 2},
             {"ramadan", "MeatStorage RicePan1 ... Griller1 plate", 0},
         }) {
        openKitchen(c.kitchen, 2);
        play(c.taps);
        // The button of the last tap lies below the machine whose portion it takes, so a search
        // through its parents finds the holders to check.
        const auto& holders = buttonNamed(split(c.taps).back()).object().getInParents<AutoMachine>()->Plates;
        // The other two must still hold food, which also shows that the wait was long enough to
        // fill them.
        for (int i = 0; i < 3; i++)
            EXPECT_EQ(holders.at(size_t(i))->playing(), i == c.emptied ? "Idle" : "ItemInPlate") << c.kitchen;
    }
}

// MeatStorage and LemonStorage make 15. Once that is thrown away, OnionStorage alone is refused
// and HamStorage alone gives 11. A plate that still remembered the lemon would end at 12, and one
// that remembered the meat at 14.
TEST_F(TruckRecipes, AGrillPlateForgetsWhatWasThrownAway) {
    openKitchen(21, 0);
    play("MeatStorage ... MeatGriller1 LemonStorage ...");
    // Kept as a reference, so that both taps reach the same object whatever its name is after the
    // first. With no step between them they make a double tap, which throws the dish away.
    InputButton& plate = buttonNamed("15");
    tap(plate);
    tap(plate);
    play("... OnionStorage");
    EXPECT_EQ(dishes(), "");
    play("HamStorage ... SausageGriller1");
    EXPECT_EQ(dishes(), "11");
}

TEST_F(TruckRecipes, AnOvenStartsOnlyAfterItsCoverIsGone) {
    for (auto [truck, ovens] : {std::pair(6, "CupCakeOven"), {15, "Griller"}})
        for (int upgrade = 0; upgrade < 3; upgrade++) {
            openKitchen(truck, upgrade);
            steps(.1);
            // Upgrade 0 opens one oven and each further upgrade one more: at upgrade 1,
            // CupCakeOven1 and CupCakeOven2 run and CupCakeOven3 does not.
            for (int oven = 0; oven < 3; oven++)
                EXPECT_EQ(buttonNamed(ovens + std::to_string(oven + 1)).running(), oven <= upgrade) << truck;
        }
}

TEST_F(TruckRecipes, TheInstantCookBoosterRefillsGlassesButNotBowls) {
    openKitchen(22, 0);
    GameController::instance->InstaCookBooster = true;
    for (auto [station, isInstant] : {std::pair("Falooda", true), {"Halva", false}}) {
        auto& machine = kitchen().need(station).need<AutoMachine>();
        Animator& plate = *machine.Plates.at(0);
        machine.ItemIsReady();  // the first batch began with the level
        EXPECT_TRUE(plate.is(States::ItemInPlate)) << station;
        // The plate has to be emptied, or it would still show the first batch and tell nothing
        // about the next.
        clear(plate);
        // Returns true for both stations, so only the plate tells them apart: that of Falooda is
        // full at once, that of Halva is not.
        EXPECT_TRUE(machine.SpawnTimer()) << station;
        EXPECT_EQ(plate.is(States::ItemInPlate), isInstant) << station;
        // The second look makes sure that Halva does not fill a moment later either.
        steps(1);
        EXPECT_EQ(plate.is(States::ItemInPlate), isInstant) << station;
    }
}

TEST_F(TruckRecipes, TheFirstHalvaBoilsSilentlyWhileTheLevelOpens) {
    const char* boiling = "mumbai_halwa_boil_1";
    steps(5);
    openKitchen(22, 0);
    // Shows that sounds do play at this point, so that the missing boil below means something.
    EXPECT_TRUE(sounds().playing("mumbai_mixer_making"));
    EXPECT_FALSE(sounds().playing(boiling));

    auto& halva = kitchen().need("Halva").need<AutoMachine>();
    steps(2.1);
    // Ends the first batch and starts the next by hand instead of waiting for the timer. This one
    // must be heard, so the silence may not outlast the opening.
    halva.ItemIsReady();
    halva.SpawnTimer();
    EXPECT_TRUE(sounds().playing(boiling));
}

using TruckRecipesInALevel = OrdersTest;

TEST_F(TruckRecipesInALevel, SaucePassesOverAPlateWhoseLastDishIsInFlight) {
    open(6, {"1"});
    waitForCustomers(1);
    play("ChickenStorage GreenSaucePan ... ChickenFryer ChickenStorage ...");
    // These three taps share one moment, because tap() does not step the game: dish 1 is still in
    // flight when the second portion leaves the fryer and the sauce is tapped. With play(), .6
    // would pass before each tap.
    tap(buttonNamed("1"));
    tap(buttonNamed("ChickenFryer"));
    tap(buttonNamed("GreenSauceBowl1"));
    // Had the sauce been used, this would read 11. The same tap gives that code once the flight is
    // over.
    EXPECT_EQ(dishes(), "1");
    steps(1);
    tap(buttonNamed("GreenSauceBowl1"));
    EXPECT_EQ(dishes(), "11");
}

TEST_F(TruckRecipesInALevel, AMachineDoesNotServeWhileTheGameIsPaused) {
    for (auto [truck, machine, code] : {std::tuple(10, "Drinks", "1"), {22, "Falooda", "2"}, {22, "Halva", "3"}}) {
        SCOPED_TRACE(machine);
        // The fixture keeps this record across the cases of the loop, so the dish of the last case
        // has to go first.
        served.clear();
        open(truck, {code});
        waitForCustomers(1);
        play("...");

        // Only the tap falls into the pause. Stepping on after the hold is dropped shows that the
        // tap was ignored and not kept for later.
        game.clock.holds.take(kitchen());
        tap(buttonNamed(machine));
        game.clock.holds.drop(kitchen());
        steps(1);
        EXPECT_TRUE(served.empty());

        // The same tap now serves once, so it was the pause that stopped the first one, not an
        // empty machine or a missing customer.
        tap(buttonNamed(machine));
        steps(1);
        EXPECT_EQ(served.count(code), 1u);
    }
}

// Toppings b and c of this recipe share the code 02, so an order cannot tell them apart. Only the
// layers at the end of the picture's name differ, and the menu shows the red sausage.
TEST_F(TruckRecipesInALevel, SoupWithFishLooksLikeFishButServesAnOrderForRedSausage) {
    for (auto [topping, layers] :
         {std::pair("RedSousageTopping", "#base+red_sausage"), {"FishTopping", "#base+fish"}}) {
        SCOPED_TRACE(topping);
        served.clear();
        open(15, {"02"});
        EXPECT_TRUE(state<Kitchen>().menu->food("02")->picture.name().ends_with("red_sausage"));
        waitForCustomers(1);
        play(std::string("VeggieSoupStorage ... VeggieSoupPan-1 ") + topping);
        steps(1);

        InputButton& plate = buttonNamed("02");
        const std::string picture = plate.object().need("Dish").need<Sprite>().picture.name();
        EXPECT_TRUE(picture.ends_with(layers)) << picture;
        tap(plate);
        steps(1);
        EXPECT_EQ(served.count("02"), 1u);
    }
}

}  // namespace
