// Tests how levels, trucks and kitchen items are read from their files.
#include <set>

#include "core/progress/game_data_save.h"
#include "core/progress/truck_table.h"
#include "core/session/always_alive_script.h"
#include "engine/assets/asset_search.h"
#include "engine/assets/media.h"
#include "engine/scene/world.h"
#include "leveldata/check_unlock_data_miss_match.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/level_config.h"
#include "leveldata/start.h"
#include "leveldata/truck_menu.h"
#include "leveldata/truck_tuning.h"
#include "leveldata/trucks_level_maintain.h"
#include "support/game_test.h"
#include "support/written_files.h"

using namespace vantorel;

// Runs the tests on a few small data files in place of the game's own. The destructor deletes the
// whole assets folder, so game.options.assets must not be pointed at a folder that is still
// needed.
struct OwnLevels : GameTest {
    OwnLevels() : GameTest(withFiles(files())) {}
    ~OwnLevels() override { std::filesystem::remove_all(game.options.assets); }

    // Level numbers run on through the trucks: 1 and 2 belong to truck 1, 3 to 5 to truck 2, and 6
    // to 45 to truck 3. Truck 2 has neither menu nor levels, so that tests can write their own.
    // Truck 3 has no name or tab, and its first four levels contain one error each.
    static std::map<std::string, std::string> files() {
        return {{"data/trucks.xml", R"(<trucks>
                    <truck name="Donuts" levels="2" tab="icon_coin"/>
                    <truck name="Waffles" levels="3" tab="icon_heart"/>
                    <truck levels="40"/>
                </trucks>)"},
                {"data/MultiLanguage/Languages.json", R"([{"Id": 0, "Name": "English", "LanguageCode": "en"}])"},
                {"data/MultiLanguage/en.json", R"({"Donuts": "Donut Town"})"},
                {"data/menus/truck_1.xml", R"(<menu>
                    <item ItemID="Donut" ItemCost="10 12 15" CookTime="4 3" MinimumLevelRequiredForUpgrade="1"/>
                    <item ItemID="Cream" ItemCost="3" MinimumLevelRequiredForUpgrade="2"/>
                    <item ItemID="Fryer" type="EQUIPMENT" BurnTime="8 9 10"/>
                    <item ItemID="Juicer" type="EQUIPMENT" BurnTime="0 0"/>
                    <dish ItemCode="1" items="Donut"/>
                    <dish ItemCode="12" items="Donut Cream"/>
                </menu>)"},
                {"data/levels/truck_1.xml", R"(<levels>
                    <level GlobleLevel="1" SubLevel="1" targetValue="30" constraintValue="4" BurnTime="7">
                        <order>1</order><order/><order>12+1</order>
                    </level>
                    <level GlobleLevel="1" SubLevel="2" targetValue="30" constraintValue="4"/>
                </levels>)"},
                {"data/menus/truck_3.xml", R"(<menu><item ItemID="Taco"/><dish ItemCode="1" items="Taco"/></menu>)"},
                {"data/levels/truck_3.xml", R"(<levels>
                    <level GlobleLevel="6" SubLevel="1" targetValue="0" constraintValue="4"/>
                    <level GlobleLevel="6" SubLevel="2" targetValue="5" constraintValue="0"/>
                    <level GlobleLevel="6" SubLevel="3" targetValue="5" constraintValue="5" orders="1 13"/>
                    <level GlobleLevel="7" SubLevel="1" targetValue="5" constraintValue="5" orders="1+1+1+1"/>
                    <level GlobleLevel="7" SubLevel="2" targetValue="5" constraintValue="5"/>
                </levels>)"}};
    }
};

TEST_F(OwnLevels, HaveOrdersThatCanBeCooked) {
    const LevelConfig* level = LevelConfig::Load(1, 1);
    ASSERT_TRUE(level);
    EXPECT_EQ(level->TruckNo, 1);
    // A code's first digit is the food and the rest its recipe, so 12+1 becomes {1, 2} and {1, 0}.
    EXPECT_EQ(level->_orders(), (std::vector<Order>{{{{1, 0}}}, {{{1, 2}, {1, 0}}}}));  // the empty order was dropped
    EXPECT_EQ(LevelConfig::Load(1, 2)->_orders(), (std::vector<Order>{{{{1, 0}}}}));    // the truck's first dish

    // The file of truck 1 has only the sub-levels 1 and 2, and level 0 belongs to no truck.
    EXPECT_FALSE(LevelConfig::Load(1, 4));
    EXPECT_FALSE(LevelConfig::Load(3, 1)) << "its truck has no levels yet";
    EXPECT_FALSE(LevelConfig::Load(0, 1));
}

TEST_F(OwnLevels, AreCheckedAgainOnceTheirMenuIsThere) {
    writeFile(game.options.assets / "data/levels/truck_2.xml", R"(<levels>
        <level GlobleLevel="3" SubLevel="1" targetValue="5" constraintValue="5" orders="7"/>
        <level GlobleLevel="3" SubLevel="2" targetValue="5" constraintValue="5"/>
    </levels>)");
    EXPECT_TRUE(LevelConfig::Load(3, 1));  // the map shows its target before the truck is downloaded
    // Without a menu there is no first dish to fall back on.
    EXPECT_TRUE(LevelConfig::Load(3, 2)->_orders().empty());

    // Mounts each version's folder under the same name, so that the second call acts as an update
    // of the first.
    const auto install = [&](const char* version, const std::string& dishes) {
        const auto folder = game.options.assets / version;
        writeFile(folder / "data/menus/truck_2.xml", "<menu><item ItemID='Waffle'/>" + dishes + "</menu>");
        state<AssetSearch>().mount("truck2", {folder, {}});
    };
    install("old", "<dish ItemCode='1' items='Waffle'/>");
    // Level 3-1 orders dish 7, which this menu lacks. Level 3-2 names no orders and now gets the
    // menu's first dish.
    EXPECT_FALSE(LevelConfig::Load(3, 1));
    EXPECT_EQ(LevelConfig::Load(3, 2)->_orders(), (std::vector<Order>{{{{1, 0}}}}));
    // The missing dish is the one error of this test. The update must add no other, and the
    // earlier refusal of 3-1 must not be remembered.
    expectedErrors = 1;

    install("new", "<dish ItemCode='1' items='Waffle'/><dish ItemCode='7' items='Waffle'/>");
    EXPECT_TRUE(LevelConfig::Load(3, 1)) << "the update has brought its dish";
}

TEST_F(OwnLevels, WithErrorsAreReportedAndLeaveTheOthersPlayable) {
    for (auto [level, subLevel] : {std::pair{6, 1}, {6, 2}, {6, 3}, {7, 1}})
        EXPECT_FALSE(LevelConfig::Load(level, subLevel)) << level << "-" << subLevel;
    // This level is in the same file as the four broken ones, and without orders of its own it
    // gets the Taco.
    EXPECT_TRUE(LevelConfig::Load(7, 2));
    // Each broken level is reported once, in the order of loading, with its file, its number and
    // the reason. In 6-3 dish 1 exists, so only 13 is named.
    EXPECT_EQ(game.errorTexts(),
              (std::vector<std::string>{
                  "data/levels/truck_3.xml: level 6-1: targetValue is below 1",
                  "data/levels/truck_3.xml: level 6-2: constraintValue is below 1",
                  "data/levels/truck_3.xml: level 6-3: truck 3 has no dish '13'",
                  "data/levels/truck_3.xml: level 7-1: LevelConfig.orders: '1+1+1+1' has more than three dishes"}));
    // The texts were compared above, so their number can be taken over as it is.
    expectedErrors = game.errors();
}

TEST_F(OwnLevels, FollowTheTuningWhereItSaysSomething) {
    // Answers for level 1-1 and for the Donut only. A null pointer elsewhere leaves the values of
    // the files in force.
    struct Tuning : TruckTuning {
        LevelTuning first;
        ItemTuning donut;
        const LevelTuning* level(int truck, int level, int subLevel) const override {
            return truck == 1 && level == 1 && subLevel == 1 ? &first : nullptr;
        }
        const ItemTuning* item(int, const std::string& id) const override { return id == "Donut" ? &donut : nullptr; }
    };
    auto tuning = std::make_unique<Tuning>();
    // Zero counts as a value that was set, and it is accepted here although a level file may not
    // have a target below 1.
    tuning->first.targetValue = 0;
    // This single order replaces the whole list of the file, which has two usable orders.
    tuning->first.orders = {{{{1, 2}}}};
    tuning->donut.ItemName = "Ring";
    tuning->donut.ItemCost = {20, 21, 22};
    // The values must be set before this line, as the move leaves the pointer empty.
    provide<TruckTuning>(std::move(tuning));

    const LevelConfig& level = *LevelConfig::Load(1, 1);
    EXPECT_EQ(level._targetValue(), 0);
    EXPECT_EQ(level._orders().size(), 1u);
    // The tuning sets no constraint, so the 4 comes from the file.
    EXPECT_EQ(level._constraintValue(), 4);
    EXPECT_EQ(LevelConfig::Load(1, 2)->_targetValue(), 30);

    const ItemMaster& donut = *TruckMenu::Load(1)->item("Donut");
    EXPECT_EQ(donut._ItemName(), "Ring");
    EXPECT_EQ(donut._ItemCost(), (std::vector{20, 21, 22}));
    EXPECT_EQ(donut._CookTime(), (std::vector<int>{4, 3}));  // an empty list replaces nothing
}

TEST_F(OwnLevels, TheMenuKnowsPricesAndWhatIsUnlocked) {
    const TruckMenu& menu = *TruckMenu::Load(1);
    const FoodItem& pink = *menu.dish("12");
    // A dish is unlocked with its latest ingredient: the Donut comes at level 1, the Cream at 2.
    EXPECT_EQ(menu.unlockLevel(pink), 2);
    // Items without an entry in the map count with their first price: 10 + 3.
    EXPECT_EQ(menu.price(pink, {}), 13);
    // Upgrade 1 makes the Donut cost 12. The Cream stays at 3 although upgrade 2 is asked for,
    // which gives 15.
    EXPECT_EQ(menu.price(pink, {{"Donut", 1}, {"Cream", 2}}), 15);  // the cream has no further prices
    // A code has to match to the letter, so a trailing space finds nothing.
    EXPECT_FALSE(menu.dish("1 "));
    EXPECT_FALSE(TruckMenu::Load(2));

    // The script has to be in the scene before its instance is used below.
    world().scene().add("Root").add<AlwaysAliveScript>();
    EXPECT_EQ(menu.item("Fryer")->_BurnTime(), (std::vector<int>{8, 9, 10}));
    // Level 1-1 has a BurnTime of 7, which now replaces each of the Fryer's three values. The
    // number of upgrades stays the same.
    AlwaysAliveScript::instance->CurrentLevelConfig = LevelConfig::Load(1, 1);
    EXPECT_EQ(menu.item("Fryer")->_BurnTime(), (std::vector<int>{7, 7, 7}));
    EXPECT_EQ(menu.item("Juicer")->_BurnTime(), (std::vector<int>{0, 0}));  // never burns
}

TEST_F(OwnLevels, NeedAMenuWithoutNegativeNumbers) {
    // Each text puts a negative number into another list, twice behind a good one. It also names
    // the folder, so each round mounts a menu of its own.
    for (const char* list : {"UpgradeCost='0 -2000000000'", "ItemCost='-5'", "CookTime='3 -1'"}) {
        const auto folder = game.options.assets / list;
        writeFile(folder / "data/menus/truck_2.xml",
                  std::string("<menu><item ItemID='Waffle' ") + list + "/><dish ItemCode='1' items='Waffle'/></menu>");
        state<AssetSearch>().mount("truck2", {folder, {}});
        EXPECT_FALSE(TruckMenu::Load(2)) << list;
        // Each refused menu adds one error.
        expectedErrors++;
    }
}

TEST_F(OwnLevels, BelongToTrucks) {
    const auto& trucks = state<TrucksLevelMaintain>();
    EXPECT_EQ(trucks.TruckLength(), 3);
    // Level 5 is the third of truck 2, because truck 1 takes up two numbers. Level 0 gives zeros.
    for (auto [level, truck, within] : {std::tuple{0, 0, 0}, {1, 1, 1}, {2, 1, 2}, {3, 2, 1}, {5, 2, 3}, {6, 3, 1}}) {
        EXPECT_EQ(trucks.GetCurrentTruckByTruckLevel(level), truck) << level;
        EXPECT_EQ(trucks.GetCalculatedLevelUnder40(level), within) << level;
    }
    // A level beyond the end belongs to the last truck.
    EXPECT_EQ(trucks.GetCurrentTruckByTruckLevel(1000), 3);
    // Names are counted from 0, and the name in trucks.xml is the key of the translation.
    EXPECT_EQ(trucks.CurrentTruckName(0), "Donut Town");
    // A truck number that is too high gives the end of the last truck: 2 + 3 + 40.
    EXPECT_EQ(trucks.CurrentTruckLevelsEnd(9), 45);
    EXPECT_EQ(trucks.GetTruckTabSprite(1).name(), "icon_coin");
    // Truck 3 names no tab, and 0 and 4 are no trucks. They show the same icon as truck 2.
    for (int truck : {0, 3, 4}) EXPECT_EQ(trucks.GetTruckTabSprite(truck).name(), "icon_heart") << truck;

    // Must run before the TruckTable service is asked for.
    startLevelData();
    EXPECT_EQ(service<TruckTable>().levels(2).first, 3);
    // The menu of truck 1 has four items, equipment included.
    EXPECT_EQ(service<TruckTable>().upgrades(1).size(), 4u);
}

TEST_F(OwnLevels, MayOrderADishOneLevelEarlyButNotInTheFirstSubLevel) {
    writeFile(game.options.assets / "data/menus/truck_2.xml", R"(<menu>
        <item ItemID="Waffle" MinimumLevelRequiredForUpgrade="5"/><dish ItemCode="1" items="Waffle"/>
    </menu>)");
    std::string levels;
    for (const char* level : {"3", "4", "5"})
        for (const char* subLevel : {"1", "2", "3"})
            levels += std::string("<level GlobleLevel='") + level + "' SubLevel='" + subLevel +
                      "' targetValue='5' constraintValue='5' orders='1'/>";
    writeFile(game.options.assets / "data/levels/truck_2.xml", "<levels>" + levels + "</levels>");
    std::string early;
    for (const auto& item : CheckUnlockDataMissMatch::allMissMatchedData(2))
        early += std::to_string(item.level) + "-" + std::to_string(item.subLevel) + " ";
    // The Waffle is unlocked at level 5. Level 3 is two levels early, so all its sub-levels are
    // listed. Level 4 is one level early, which is wrong only in sub-level 1, and level 5 is fine.
    EXPECT_EQ(early, "3-1 3-2 3-3 4-1 ");
}

// The recipe may have several digits, as in 213 with food 2 and recipe 13. Recipe 0 is left out of
// the code, so food 5 is written 5 and not 50. Codes that are no number, are negative or don't fit
// an int throw.
TEST(OrderItem, IsKnownByItsCode) {
    for (auto [code, food, recipe] : {std::tuple{"5", 5, 0}, {"23", 2, 3}, {"213", 2, 13}}) {
        EXPECT_EQ(OrderItem(code), OrderItem(food, recipe));
        EXPECT_EQ(OrderItem(food, recipe).code(), code);
    }
    for (const char* code : {"", "x", "1x", "-1", "99999999999"}) EXPECT_THROW(OrderItem{code}, DataError) << code;
}

TEST_F(GameTest, EveryTruckCanBePlayedFromItsFirstLevelToItsLast) {
    const auto& trucks = state<TrucksLevelMaintain>();
    // This has to be asked before usePackSources(), while truck 22 still borrows another truck's
    // street.
    EXPECT_EQ(trucks.streetOf(22), trucks.streetOf(TrucksLevelMaintain::TrucksAvailableInLocal)) << "without its pack";
    usePackSources();
    std::set<std::string> streets;
    for (int truck = 1; truck <= trucks.TruckLength(); truck++) {
        SCOPED_TRACE("truck " + std::to_string(truck));
        // The insertion fails if an earlier truck has the same street.
        EXPECT_TRUE(streets.insert(trucks.streetOf(truck).name()).second);
        const TruckMenu* menu = TruckMenu::Load(truck);
        ASSERT_TRUE(menu);
        EXPECT_TRUE(pictures().has(trucks.GetTruckTabSprite(truck).name()));
        std::set<std::string> ordered;
        // The start is the number before the truck's first level, hence the + 1.
        for (int number = trucks.CurrentTruckStart(truck) + 1; number <= trucks.CurrentTruckLevelsEnd(truck); number++)
            for (int subLevel = 1; subLevel <= TruckData::SubLevels; subLevel++) {
                SCOPED_TRACE(std::to_string(number) + "-" + std::to_string(subLevel));
                const LevelConfig* level = LevelConfig::Load(number, subLevel);
                ASSERT_TRUE(level);
                for (const Order& order : level->orders)
                    for (const OrderItem& item : order.orderItems) {
                        // The dish can be dereferenced because a level that orders an unknown dish
                        // would not have loaded. Being one level early, which
                        // CheckUnlockDataMissMatch tolerates in later sub-levels, fails here.
                        EXPECT_LE(menu->unlockLevel(*menu->dish(item.code())), number) << item.code();
                        ordered.insert(item.code());
                    }
                // In earlier levels no customer leaves.
                if (number < 6) EXPECT_NE(level->specialConstraint, SpecialConstraint::NO_CUSTOMER_LEFT);
            }
        // Now the other way round: a dish that no level of its truck orders is an error too. A
        // dish may lack a picture, but one that is named must exist.
        for (const FoodItem& dish : menu->dishes) {
            EXPECT_TRUE(ordered.contains(dish.ItemCode)) << dish.ItemCode;
            EXPECT_TRUE(dish.picture.empty() || pictures().has(dish.picture.name())) << dish.picture.name();
        }
    }
}
