// Tests the columns of buttons beside the map.
#include "engagement/map_features.h"
#include "engine/input/input.h"
#include "engine/scene/setting.h"
#include "engine/scene/world.h"
#include "engine/ui/button.h"
#include "engine/view/layout.h"
#include "support/whole_game_test.h"
#include "ui/widgets/side_column.h"

using namespace vantorel;

namespace {

// Boots the whole game and fills one column with buttons of its own, each of which adds its letter
// to `tapped`.
struct SideColumns : WholeGameTest {
    Object* column = nullptr;
    std::vector<Object*> buttons;  // from top to bottom
    std::string tapped;

    void open(const char* id, int count) {
        skipFirstStart();
        ASSERT_TRUE(boot());
        // Has to be set before the scene opens, since popups on arrival could cover the buttons.
        AnySetting::named("ui.arrivalPopups").setText("false");
        state<MapFeatures>() = {};  // whose buttons and dots would come and go
        state<Scenes>().open("LevelScene");
        column = &world().scene().need(id);
        for (int i = 0; i < count; i++) {
            Object& button = state<Scenes>().create("ui/side_button", *column);
            // A lower order stands higher. With 12 buttons, `a` gets -100 and ends up lowest, `l`
            // gets -111 and is on top; inserting at the front keeps `buttons` in that order from
            // top to bottom.
            button.need<SideButton>().order = -100 - i;
            button.need<Button>().click.add([this, i] { tapped += char('a' + i); });
            buttons.insert(buttons.begin(), &button);
        }
        steps(3);
        EXPECT_EQ(aimAt(*buttons.front()).problem, "");
    }
    // `aimAt` names what keeps a touch from reaching the object; an empty text means that it can
    // be tapped.
    static bool canTap(Object* button) { return aimAt(*button).problem.empty(); }
    void tap(Object& object) {
        state<Input>().press(0, aimAt(object).point);
        // The touch has to last a moment before its release, and the pause after it lets scrolling
        // come to rest.
        steps(.05);
        state<Input>().release(0);
        steps(.5);
    }
};

}  // namespace

TEST_F(SideColumns, TwelveButtonsAreAllReachable) {
    open("Hud/Left", 12);
    Object& arrow = world().scene().need("Hud/LeftArrow");
    EXPECT_EQ(std::ranges::count_if(buttons, canTap), 4);
    EXPECT_TRUE(arrow.active());
    EXPECT_FALSE(arrow.need("Dot").active());
    // The lowest button is out of sight, so its dot has to show on the arrow instead.
    buttons.back()->need<SideButton>().dot->setActive(true);
    steps(.1);
    EXPECT_TRUE(arrow.need("Dot").active()) << "the last button has something to collect";

    for (Object* button : buttons) {
        // Just four buttons fit, so the others must be scrolled into view before a touch can reach
        // them.
        column->need<ScrollView>().reveal(*button);
        steps(.1);
        tap(*button);
    }
    EXPECT_EQ(tapped, "lkjihgfedcba") << "in the order of the buttons, not of their creation";
    EXPECT_FALSE(arrow.need("Dot").active());
    // From the end of the column the arrow leads back to the top, and from there to the end again.
    tap(arrow);
    EXPECT_TRUE(canTap(buttons.front()));
    tap(arrow);
    EXPECT_TRUE(canTap(buttons.back()));
}

TEST_F(SideColumns, AColumnThatFitsStaysStill) {
    open("Hud/Right", 3);
    EXPECT_EQ(std::ranges::count_if(buttons, canTap), 3);
    EXPECT_FALSE(world().scene().need("Hud/RightArrow").active());
    EXPECT_FALSE(column->need<ScrollView>().interactable) << "touches between the buttons belong to the map";
}
