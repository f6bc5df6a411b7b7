// Tests which levels are drawn for the bonus rounds.
#include "progression/map/bonus_rounds.h"

#include <set>

#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

// With just two trucks on the device, a draw of any other number shows up at once.
struct SomePacks : TruckPacks {
    bool IsAvailableInLocal(int truck) const override { return truck == 2 || truck == 7; }
};

struct BonusRoundsTest : GameTest {};

}  // namespace

TEST_F(BonusRoundsTest, DrawOnlyTrucksOnTheDeviceAndNeverTheirLastLevel) {
    provide<TruckPacks>(std::make_unique<SomePacks>());
    std::set<int> trucks, levels, subLevels;
    // The draws are random, so there are enough of them that a possible value is hardly ever
    // missed.
    for (int i = 0; i < 500; i++) {
        trucks.insert(BonusRounds::randomTruck());
        const LevelToStart round = BonusRounds::randomLevel(2);
        levels.insert(round.level);
        subLevels.insert(round.subLevel);
    }
    EXPECT_EQ(trucks, (std::set{2, 7}));
    EXPECT_EQ(subLevels, (std::set{1, 2, 3}));
    const auto& all = state<TrucksLevelMaintain>();
    // The set is sorted, so its ends are the lowest and highest level drawn: the truck's first,
    // and the one before its last.
    EXPECT_EQ(*levels.begin(), all.CurrentTruckStart(2) + 1);
    EXPECT_EQ(*levels.rbegin(), all.CurrentTruckLevelsEnd(2) - 1);
}
