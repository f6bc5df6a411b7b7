// Tests the bar with the balances above the map.
#include "engine/input/input.h"
#include "engine/scene/setting.h"
#include "engine/ui/button.h"
#include "support/whole_game_test.h"
#include "ui/top_panel_objects.h"

using namespace vantorel;

using TopBar = WholeGameTest;

TEST_F(TopBar, NoButtonCanBeTouchedAtTheEdgeWhileTheBarIsHidden) {
    skipFirstStart();
    ASSERT_TRUE(boot());
    AnySetting::named("ui.arrivalPopups").setText("false");
    state<Scenes>().open("LevelScene");
    steps(3);
    Object& bar = *TopPanelObjects::instance->mainTransform;
    // Shows that the bar can be touched at first; without this, the loop below would also pass if
    // the bar had never appeared.
    EXPECT_EQ(aimAt(bar.need("Keys/Info")).problem, "");
    TopPanelObjects::instance->PlayOutAnimation();
    steps(1);
    // Goes through the buttons found under the bar, so one added later is covered too.
    for (const auto& button : bar.allInChildren<Button>())
        EXPECT_NE(aimAt(button->object()).problem, "") << button->object().name;
}
