// Validates the kitchen tables.
#include "engine/assets/resource.h"
#include "kitchens/kitchen_table.h"
#include "leveldata/truck_menu.h"
#include "support/game_test.h"

using namespace vantorel;

TEST_F(GameTest, EveryKitchenMakesOnlyWhatItsMenuKnows) {
    // The loop ends at the first number without a menu, so the trucks must be numbered from 1
    // without a gap.
    for (int truck = 1; const TruckMenu* menu = TruckMenu::Load(truck); truck++) {
        auto check = [&](const KitchenTap& tap, const std::string& code) {
            // An empty code names no food and passes; any other has to be on the menu of the same
            // truck.
            EXPECT_TRUE(code.empty() || menu->food(code))
                << "truck " << truck << ": " << tap.object << " makes '" << code << "'";
        };
        for (const KitchenTap& tap : resource<KitchenTable>("kitchens/truck_" + std::to_string(truck)).taps) {
            for (const std::string& code : tap.codes) check(tap, code);
            for (const ToppingRow& row : tap.rows) check(tap, row.code);
            // The operation fixes how many codes a tap carries. Rows belong to Top alone, which
            // needs at least one.
            size_t codes = tap.does == KitchenOperation::AddStartTopings ? 2
                           : tap.does == KitchenOperation::ThreeToppings ? 4
                                                                         : 0;
            EXPECT_EQ(tap.codes.size(), codes) << tap.object;
            EXPECT_EQ(tap.rows.empty(), tap.does != KitchenOperation::Top) << tap.object;
        }
    }
}
