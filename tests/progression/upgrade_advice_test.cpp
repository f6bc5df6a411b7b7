/*
 * Checks which upgrade the game urges on the player and which it merely recommends. The advice is
 * worked out from the highest level, the chosen truck and the upgrades saved so far, so the tests
 * set these and then ask. The fixture installs the database and the level data first, then adds
 * the player's script, through which the truck is chosen.
 */
#include "progression/upgrades/upgrade_advice.h"

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "leveldata/start.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct UpgradeAdviceTest : GameTest {
    UpgradeAdviceTest() {
        MyDB::installWhenFresh();
        startLevelData();
        world().scene().add("Player").add<AlwaysAliveScript>();
    }
    // No advice becomes an empty text, so the table can state it like an item.
    static std::string id(const ItemMaster* item) { return item ? item->ItemID : ""; }
};

}  // namespace

TEST_F(UpgradeAdviceTest, MachinesBeforePlatesBeforeIngredients) {
    struct Case {
        int truck, highestLevel;
        std::vector<std::string> upgraded;  // one after the other, each once
        std::string essential, recommended;
    } cases[] = {
        {1, 2, {}, "", "Donut"},
        {1, 3, {}, "", "Donut"},  // two levels after it came the fryer is still fine
        {1, 4, {}, "DonutFryer", "Donut"},
        {1, 4, {"DonutFryer"}, "DonutPlate", "Donut"},
        {1, 4, {"DonutPlate"}, "Donut", "PinkCream"},
        {1, 10, {"Donut"}, "", "PinkCream"},  // the creams came without a machine
        {2, 17, {}, "SausageGriller", "Sausage"},
        {2, 17, {"SausageGriller"}, "PattyFryer", "Sausage"},
    };
    auto& advice = state<UpgradeAdvice>();
    // Saved upgrades stay from row to row. In the fifth row the fryer and the plate are both
    // upgraded, which leaves the donut as essential, so the order of the rows matters.
    for (const Case& c : cases) {
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, c.highestLevel);
        AlwaysAliveScript::instance->ChanceCurrentTruckIndex(c.truck);
        for (const std::string& item : c.upgraded) state<GameDataSave>().SaveItemUpgrade(c.truck, item);
        EXPECT_EQ(id(advice.essential()), c.essential) << c.truck << ' ' << c.highestLevel;
        EXPECT_EQ(id(advice.recommended()), c.recommended) << c.truck << ' ' << c.highestLevel;
    }
}

TEST_F(UpgradeAdviceTest, AnyPurchaseIsEnoughForThisVisit) {
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 4);
    AlwaysAliveScript::instance->ChanceCurrentTruckIndex(1);
    auto& advice = state<UpgradeAdvice>();
    EXPECT_TRUE(advice.HasEssentialAvailable());
    // Pink cream is not the essential upgrade, yet buying it silences the essential one. The
    // purchase is paid from the balance of a fresh database.
    EXPECT_EQ(buyUpgrade(*currentMenu()->item("PinkCream")), UpgradeResult::Bought);
    EXPECT_FALSE(advice.HasEssentialAvailable());
    EXPECT_EQ(id(advice.offered()), "Donut");
    // Starts a new choice, and the fryer is offered again because it was never bought.
    advice.chooseAnew();
    EXPECT_EQ(id(advice.offered()), "DonutFryer");
}
