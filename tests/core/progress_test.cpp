/*
 * Checks how GameDataSave keeps the stars of levels and the upgrades of trucks. A small TruckTable
 * sets the limits, and what is saved passes through them into SPrefs, where the levels of one
 * truck share an entry. LoadData reads the entries again and fits them to the table, so tests that
 * change either of them call it afterwards.
 */
#include "core/progress/game_data_save.h"
#include "core/progress/truck_table.h"
#include "core/service.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "support/game_test.h"

namespace vantorel {
namespace {

struct SmallTable : TruckTable {
    std::vector<std::string> menu{"tea", "cake"};
    int count() const override { return 3; }
    // Three levels for each truck, first and last included: truck 2 has 4 to 6.
    Levels levels(int truck) const override { return {3 * truck - 2, 3 * truck}; }
    std::vector<std::string> upgrades(int truck) const override {
        return truck == 3 ? std::vector<std::string>() : menu;
    }
};

struct ProgressTest : GameTest {
    // The constructor hands ownership to the service; the reference stays here so that a test can
    // change the menu.
    SmallTable& table = *new SmallTable;
    ProgressTest() {
        provide<TruckTable>(std::unique_ptr<TruckTable>(&table));
        MyDB::installWhenFresh();
    }
    GameDataSave& progress() { return state<GameDataSave>(); }
};

TEST_F(ProgressTest, WinsAreStoredWithTheirTruck) {
    // A level holds 3 stars at most, so the fourth win adds nothing. Level 99 lies beyond the
    // table's last, 9, and is ignored.
    for (int win = 0; win < 4; win++) progress().SaveLevel(5);
    progress().SaveLevel(6);
    progress().SaveLevel(99);
    EXPECT_EQ(SPrefs::GetString("TruckLevels_2"), R"({"levelsInfo":{"4":0,"5":3,"6":1}})");
    EXPECT_EQ(progress().GetTotalStars(), 4);
    EXPECT_FALSE(progress().GetTruckData(2)->AreAllLevelCompleted());
    for (int truck : {0, 4}) EXPECT_EQ(progress().GetTruckData(truck), nullptr);

    // No LoadData follows, so the progress in memory must be emptied along with the save.
    MyDB::DeleteData();
    EXPECT_EQ(progress().GetTotalStars(), 0);
}

TEST_F(ProgressTest, NothingThatWasWonIsLost) {
    struct Case {
        const char* stored;
        int won[3];  // of the levels 4, 5 and 6
        const char* setAside;
    };
    for (const Case& c : {
             Case{R"({"levelsInfo":{"4":3,"5":2,"6":1}})", {3, 2, 1}, ""},
             Case{R"({"levelsInfo":{"4":3}})", {3, 0, 0}, ""},
             Case{R"({"levelsInfo":{"4":3,)", {0, 0, 0}, R"({"levelsInfo":{"4":3,)"},
             Case{"[]", {0, 0, 0}, "[]"},
         }) {
        SCOPED_TRACE(c.stored);
        SPrefs::DeleteKey("TruckLevels_2_Unreadable");
        SPrefs::SetString("TruckLevels_2", c.stored);
        progress().LoadData();
        EXPECT_EQ(progress().GetTotalStars(), c.won[0] + c.won[1] + c.won[2]);
        // This win writes the entry anew, so unreadable text must have been set aside before. "[]"
        // is valid JSON but is set aside too. In the first row level 6 goes from 1 to 2.
        progress().SaveLevel(6);
        progress().LoadData();
        for (int level : {4, 5, 6})
            EXPECT_EQ(progress().GetTruckData(2)->GetLevelStatus(level), c.won[level - 4] + (level == 6)) << level;
        EXPECT_EQ(SPrefs::GetString("TruckLevels_2_Unreadable"), c.setAside);
    }
}

TEST_F(ProgressTest, KitchensRememberTheirUpgrades) {
    progress().SaveItemUpgrade(1, "cake");
    // An item that isn't on the menu leaves no trace, and the doubled tea below is unlocked once.
    progress().SaveItemUpgrade(1, "soup");
    progress().SaveUnlockedItems(1, {"tea", "tea"});
    // An item that joins the table later appears with 0 after loading, beside the cake that keeps
    // its 1.
    table.menu.push_back("juice");
    progress().LoadData();
    const UpgradeData& kitchen = *progress().GetUpgradeData(1);
    EXPECT_EQ(kitchen.upgradesInfo, (std::map<std::string, int>{{"cake", 1}, {"juice", 0}, {"tea", 0}}));
    EXPECT_EQ(kitchen.unlockedUpgrades, std::vector<std::string>{"tea"});
    EXPECT_EQ(kitchen.GetUpgradeStatus("soup"), -1);
    EXPECT_EQ(progress().GetUpgradeData(3), nullptr) << "its content isn't on the device";
}

}  // namespace
}  // namespace vantorel
