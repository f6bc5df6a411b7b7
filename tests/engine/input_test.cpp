/*
 * Drives simulated fingers and keys through a running game and checks which button, station or
 * text link answers. The tap, press, move and release helpers take canvas pixels while Input takes
 * world units, 100 pixels to the unit, so {300, 0} and {3, 0} are the same spot. What is given to
 * Input directly is felt at the next game.step; after a helper the result can be checked at once.
 * Listeners count into integers held by reference, so those must outlive the frames that follow.
 */
#include "engine/input/input.h"

#include "engine/input/recent_buttons.h"
#include "engine/scene/routine.h"
#include "engine/script/script.h"
#include "engine/sprites/sprite.h"
#include "engine/sprites/touch_area.h"
#include "engine/ui/text.h"
#include "engine/view/camera.h"
#include "support/interface_test.h"

using namespace engine;

namespace {

// Buttons count into clicks and stations into taps, so a test can tell whether the interface or
// the world took a finger.
struct InputTest : InterfaceTest {
    int clicks = 0, taps = 0;

    TouchArea& addStation(Vec2 position) {
        Object& station = add(world().scene(), "Fryer", position, {2, 2});
        auto& area = station.add<TouchArea>();
        area.tap.add([this] { taps++; });
        return area;
    }
};

TEST_F(InputTest, ButtonIsClickedByAReleaseInside) {
    Button& button = addButton(canvas, "Play", {300, 0}, clicks);
    press({300, 20});
    EXPECT_TRUE(button.isPressed());
    EXPECT_EQ(clicks, 0);
    release();
    EXPECT_FALSE(button.isPressed());
    EXPECT_EQ(clicks, 1);

    // A click needs its release inside the button as well: the press is felt, but x = 900 lies
    // outside.
    press({300, 20});
    move({900, 20});
    release();
    EXPECT_EQ(clicks, 1) << "the finger left it";

    // Both calls come before the frame runs. An input that remembered just the latest state would
    // see no finger here.
    state<Input>().press(0, {3, 0});
    state<Input>().release(0);
    game.step(1. / 60);
    EXPECT_EQ(clicks, 2) << "a quick tap lies within one frame";

    button.interactable = false;
    tap({300, 20});
    EXPECT_EQ(clicks, 2);
}

TEST_F(InputTest, ADoubleTapReachesNoButtonThatTheFirstTapHasBrought) {
    int repeated = 0, asked = 0;
    addButton(canvas, "More", {-300, 0}, repeated);
    tap({-300, 0});
    tap({-300, 0});
    EXPECT_EQ(repeated, 2) << "it is still the same button";
    // Lets the time of a double tap run out, so that the taps below start afresh.
    game.step(.4);

    // Both buttons lie at the same spot and one at a time is active, so the second tap of a pair
    // lands on whatever the first has brought.
    Button &send = addButton(canvas, "Send", {300, 0}, clicks), &ask = addButton(canvas, "Ask", {300, 0}, asked);
    ask.object().setActive(false);
    const auto swap = [&] {
        send.object().setActive(false);
        ask.object().setActive(true);
    };
    send.click.add(swap);
    tap({300, 0});
    tap({300, 0});
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(asked, 0);
    tap({-300, 0});
    EXPECT_EQ(repeated, 3) << "elsewhere it is no double tap";
    game.step(.4);
    tap({300, 0});
    EXPECT_EQ(asked, 1);

    // A row of a list may show something else when its button comes back.
    ask.click.add([&] { ask.object().setActive(false); });
    // The first tap raises asked from 1 to 2 and switches Ask off. When Ask returns .02 seconds
    // later it counts as new, though it is the same button, and the second tap is ignored.
    game.step(.4);
    tap({300, 0});
    game.step(.02);
    ask.object().setActive(true);
    tap({300, 0});
    EXPECT_EQ(asked, 2);
}

TEST_F(InputTest, ATapThatStopsTheTimeStopsItsOwnFrame) {
    Button& pause = addButton(canvas, "Pause", {}, clicks);
    pause.click.add([&] { game.clock.holds.take(pause); });
    press({});
    bool isOver = false;
    after(pause, .01, [&] { isOver = true; });
    const double before = game.clock.time;
    // The frame of this release handles the click before it advances the clock. The hold taken
    // there must already keep time still and the .01 second timer waiting.
    release();
    EXPECT_EQ(game.clock.time, before);
    EXPECT_FALSE(isOver);
    game.clock.holds.drop(pause);
    game.step(.01);
    EXPECT_TRUE(isOver);
}

TEST_F(InputTest, PartOfAButtonPressesTheButton) {
    Button& button = addButton(canvas, "Play", {}, clicks);
    // The icon reaches from x = 30 to 130, so the tap at 120 lands on it and has to be passed up
    // to the button that contains it.
    add(button.object(), "Icon", {80, 0}, {100, 100}).add<Image>().touchable = true;
    tap({120, 0});
    EXPECT_EQ(clicks, 1);
}

TEST_F(InputTest, AButtonFeelsAFingertipAroundIt) {
    for (Object* parent : {&canvas, &world().scene()}) {
        // Turns pixels into the units of the parent: 40 pixels are 40 in the canvas but .4 in the
        // world.
        float pixels = parent == &canvas ? 1 : 100;
        Object& small = add(*parent, "Small", {}, Vec2{40, 40} / pixels);
        clicks = 0;
        small.add<Button>().click.add([this] { clicks++; });
        // The button ends 20 pixels from its middle. A tap 20 pixels beyond its edges still
        // counts, one 40 pixels beyond does not.
        tap({40, 40});
        EXPECT_EQ(clicks, 1);
        tap({60, 0});
        EXPECT_EQ(clicks, 1);
        destroy(small);
        game.step(0);
    }
}

TEST_F(InputTest, LinksInATextAreTapped) {
    for (Object* parent : {&canvas, &world().scene()}) {
        float pixels = parent == &canvas ? 1 : 100;
        auto& text = add(*parent, "Hint", {}, Vec2{400, 100} / pixels).add<Text>();
        text.markup = true;
        text.text = "See the <link=shop>shop</link>";
        // Aligned to the right, the text ends at x = 200. The link is its last word and lies under
        // 170, far from -100.
        text.align = 1;
        std::string tapped;
        text.linkTapped.listen([&](const std::string& name) { tapped += name; });
        tap({-100, 0});
        EXPECT_EQ(tapped, "");
        tap({170, 0});
        EXPECT_EQ(tapped, "shop");
        destroy(text.object());
        EXPECT_NEAR(text.wantedSize(0).x * pixels, 250, 80) << "as large in the world as in a canvas";
    }
}

TEST_F(InputTest, WhatIsOnTopForTheEyeIsOnTopForTheFinger) {
    Button& button = addButton(canvas, "Play", {}, clicks);
    Object& popups = addCanvas("Popups", 10);
    Object& veil = addVeil(popups);
    tap({});
    EXPECT_EQ(clicks, 0);

    // Lifted over the veil of another canvas, as a tutorial does.
    auto& lift = button.object().add<Canvas>();
    // The veil's canvas has order 10: with 11 the button is above it and clicked, with 9 it is
    // covered again and clicks stays 1.
    lift.order = 11;
    tap({});
    EXPECT_EQ(clicks, 1);
    lift.order = 9;
    tap({});
    EXPECT_EQ(clicks, 1);

    // The veil still covers the button, whose order is 9, but an untouchable group lets the finger
    // through.
    veil.add<Group>().touchable = false;
    tap({});
    EXPECT_EQ(clicks, 2);
}

TEST_F(InputTest, ListenersOfAButtonMayReplaceThemselvesAndEndIt) {
    Button& button = addButton(canvas, "Play", {}, clicks);
    button.click.set([&] {
        // Replaces the listener that is running. Its captures must stay valid until it returns, as
        // the next line still uses them. The first set has also removed the counter of addButton,
        // hence 10 and not 11.
        button.click.set([&] { destroy(button.object()); });
        clicks += 10;
    });
    tap({});
    EXPECT_EQ(clicks, 10);
    tap({});
    EXPECT_EQ(canvas.find("Play"), nullptr);
}

TEST_F(InputTest, LockEndsWithItsLastOwner) {
    addButton(canvas, "Play", {}, clicks);
    addStation({5, 0});
    Object &intro = world().scene().add("Intro"), &reward = world().scene().add("Reward");
    Holds& locks = state<Input>().locks;
    locks.take(intro);
    locks.take(reward);
    // Two owners hold the lock, so dropping one leaves the interface locked.
    locks.drop(intro);
    tap({});
    EXPECT_EQ(clicks, 0);
    tap({500, 0});
    EXPECT_EQ(taps, 1) << "the kitchen decides for itself";
    // A destroyed owner gives up its hold without a drop; the frame of no length lets that take
    // effect.
    destroy(reward);
    game.step(0);
    tap({});
    EXPECT_EQ(clicks, 1);

    press({});
    locks.take(intro);
    release();
    EXPECT_EQ(clicks, 1) << "locked between press and release";
    locks.drop(intro);

    // The lock falls into the script's first tap and spoils it. Once the lock is gone the script
    // has to try again, which raises clicks from 1 to 2, and still end as done.
    run(intro, [&]() -> Routine {
        co_await seconds(.01f);  // while the script's finger is down
        locks.take(intro);
        co_await seconds(.5f);
        locks.drop(intro);
    });
    EXPECT_EQ(Script("test", "tap Play").run(1), Script::End::Done);
    EXPECT_EQ(clicks, 2) << "a script taps again";
}

TEST_F(InputTest, StationBeneathTheInterfaceDecidesWhetherItActs) {
    TouchArea& station = addStation({});
    tap({});
    EXPECT_EQ(taps, 1);
    addVeil(canvas);
    tap({});
    EXPECT_EQ(taps, 1);
    // With this set the station gets the tap in spite of the veil, and its own listener has to
    // decide what to do.
    station.beneathInterface = true;
    tap({});
    EXPECT_EQ(taps, 2);
}

TEST_F(InputTest, TopmostStationIsPressed) {
    // The station covers x from -1 to 1 and the plate from -.5 to 1.5, so a tap in the middle hits
    // both. At equal order the plate, added later, wins.
    TouchArea& lower = addStation({});
    int plates = 0;
    auto& plate = add(world().scene(), "Plate", {.5f, 0}, {2, 2}).add<TouchArea>();
    plate.tap.add([&] { plates++; });
    tap({});
    EXPECT_EQ(plates, 1);
    lower.order = 1;
    tap({});
    EXPECT_EQ(taps, 1);

    // A group takes one place among its neighbours, whatever it holds.
    lower.object().add<SortingGroup>().order = -1;
    // The station's order of 1 now counts inside its group alone. The group's -1 puts it beneath
    // the plate, so plates goes from 1 to 2.
    tap({});
    EXPECT_EQ(plates, 2);
}

TEST_F(InputTest, TouchesFollowTheCamera) {
    addButton(canvas, "Play", {300, 0}, clicks);
    addStation({20, 0});
    Object& eye = world().scene().add("Camera");
    eye.position = {20, 1};
    eye.add<Camera>().height = 5.4f;
    game.step(0);
    // This camera shows the canvas at half its usual size: 300 pixels become 1.5 units instead of
    // 3, and 20 + 1.5 gives 21.5.
    EXPECT_EQ(viewTransform()({300, 0}), (Vec2{21.5f, 1}));
    tap({2150, 100});
    EXPECT_EQ(clicks, 1) << "the canvas stands before the camera";
    tap({2000, 0});
    EXPECT_EQ(taps, 1);
}

TEST_F(InputTest, FingersAreFeltApart) {
    int others = 0;
    addButton(canvas, "Left", {-500, 0}, clicks);
    addButton(canvas, "Right", {500, 0}, others);
    auto& input = state<Input>();
    // The fingers are lifted in the reverse order of their presses, so a release has to be matched
    // by its number.
    auto both = [&] {
        input.press(1, {-5, 0});
        input.press(2, {5, 0});
        game.step(.1);
        EXPECT_TRUE(input.pressed());
        input.release(2);
        input.release(1);
        game.step(.1);
        EXPECT_FALSE(input.pressed());
    };
    both();
    EXPECT_EQ(clicks, 1);
    EXPECT_EQ(others, 1);
    input.press(1, {-5, 0});
    input.press(2, {5, 0});
    game.step(.1);
    input.multiTouch = false;  // fingers that are down already still count
    input.release(1);
    input.release(2);
    game.step(.1);
    EXPECT_EQ(clicks, 2);
    EXPECT_EQ(others, 2);
    // Without multi-touch the first finger alone counts: Left is clicked again, Right stays at 2.
    both();
    EXPECT_EQ(clicks, 3);
    EXPECT_EQ(others, 2);
}

TEST_F(InputTest, KeysLastOneFrame) {
    auto& input = state<Input>();
    // Keys and text wait for the next frame, where pieces typed before it are joined; the frame
    // after that clears them.
    input.key("back");
    input.type("ab");
    input.type("c");
    EXPECT_FALSE(input.pressed("back"));
    game.step(.1);
    EXPECT_TRUE(input.pressed("back"));
    EXPECT_EQ(input.typed(), "abc");
    game.step(.1);
    EXPECT_FALSE(input.pressed("back"));
    EXPECT_EQ(input.typed(), "");
}

/// The leader removes a player whose finger is on its way to "Leave", or closes the popup over the map by that.
TEST_F(InputTest, WhatOthersPutUnderTheFingerIgnoresTaps) {
    // Level, Leave and Join share one spot. While the popup is open its veil covers Level, and
    // closing it uncovers Level.
    int leaves = 0, joins = 0, levels = 0, tabs = 0;
    addButton(canvas, "Level", {300, 0}, levels);
    addButton(canvas, "Tab", {-300, 0}, tabs);
    Object& popup = canvas.add("Popup");
    addVeil(popup);
    Object &leave = addButton(popup, "Leave", {300, 0}, leaves).object(),
           &join = addButton(popup, "Join", {300, 0}, joins).object();
    const auto replace = [&] {
        leave.setActive(false);
        join.setActive(true);
    };
    const auto close = [&] { popup.setActive(false); };
    // Advances in frames of .02 seconds, as in play; pass(0) runs no frame at all.
    const auto pass = [&](double seconds) {
        for (; seconds > 0; seconds -= .02) game.step(.02);
    };
    struct Case {
        const char* name;
        bool byOthers;
        std::function<void()> change;
        // The counter of the button that lies under the finger after the change. Being a
        // reference, it can be reset through a const Case.
        int& now;
        double shown, tapped;  // seconds after the act, and after the change
        bool counts;
    };
    // After an act of others a tap is ignored .5 seconds after the change and counts after .8.
    // "loaded first" shows that the wait runs from the change: the act is 2.5 seconds old by then,
    // yet the tap is ignored.
    for (const Case& c : std::vector<Case>{{"at once", true, replace, joins, 0, 0, false},
                                           {"on its way", true, replace, joins, 0, .5, false},
                                           {"seen", true, replace, joins, 0, .8, true},
                                           {"loaded first", true, replace, joins, 2, .5, false},
                                           {"uncovered", true, close, levels, .3, .5, false},
                                           {"uncovered long ago", true, close, levels, .3, .8, true},
                                           {"without others", false, close, levels, 0, 0, true}}) {
        popup.setActive(true);
        leave.setActive(true);
        join.setActive(false);
        // Long enough for the act of the previous case to be forgotten; otherwise "without others"
        // would be ignored too.
        pass(6);
        if (c.byOthers) state<RecentButtons>().othersAct();
        pass(c.shown);
        c.change();
        pass(c.tapped);
        c.now = 0;
        tap({300, 0});
        EXPECT_EQ(c.now, c.counts) << c.name;
        tap({300, 0});
        EXPECT_EQ(c.now, c.counts ? 2 : 0) << c.name << ": an ignored tap brings nothing";
    }

    // A finger that is down when the button goes taps nothing, and the next tap is still meant for that button.
    popup.setActive(true);
    leave.setActive(true);
    join.setActive(false);
    pass(6);
    state<RecentButtons>().othersAct();
    press({300, 0});
    replace();
    release();
    // Join is younger here than the .5 seconds at which the cases above ignore a tap.
    pass(.35);
    joins = 0;
    tap({300, 0});
    press({300, 0});
    move({330, 0});  // the finger slips
    release();
    EXPECT_EQ(joins, 0);

    // What she brings herself is there at once, also while others act.
    popup.setActive(false);
    pass(6);
    canvas.need("Tab").need<Button>().click.add([&] {
        popup.setActive(true);
        replace();
    });
    // The act is fresh, but the change happens inside her own click on Tab, so Join answers
    // without a wait.
    state<RecentButtons>().othersAct();
    tap({-300, 0});
    joins = 0;
    tap({300, 0});
    EXPECT_EQ(joins, 1);
}

TEST_F(InputTest, AimReportsWhatIsInTheWay) {
    Button& button = addButton(canvas, "Play", {300, 0}, clicks);
    Object& play = button.object();
    Object& popup = canvas.add("Popup");
    Object& veil = addVeil(popup);
    veil.setActive(false);
    Object& tutorial = world().scene().add("Tutorial");

    // The cases share one scene, so undo has to restore exactly what cause has changed.
    struct Case {
        const char* problem;
        std::function<void()> cause, undo;
    };
    for (const Case& c : std::vector<Case>{
             {"covered by Canvas/Popup/Veil", [&] { veil.setActive(true); }, [&] { veil.setActive(false); }},
             {"switched off", [&] { play.setActive(false); }, [&] { play.setActive(true); }},
             {"switched off with Canvas", [&] { canvas.setActive(false); }, [&] { canvas.setActive(true); }},
             {"not interactable", [&] { button.interactable = false; }, [&] { button.interactable = true; }},
             {"off the screen", [&] { play.position = {3000, 0}; }, [&] { play.position = {300, 0}; }},
             {"input is locked by Tutorial", [&] { state<Input>().locks.take(tutorial); },
              [&] { state<Input>().locks.clear(); }},
             {"not touchable there", [&] { play.add<Group>().touchable = false; },
              [&] { play.need<Group>().touchable = true; }}}) {
        c.cause();
        EXPECT_EQ(aimAt(play).problem, c.problem);
        c.undo();
        EXPECT_EQ(aimAt(play).problem, "") << "after: " << c.problem;
    }

    EXPECT_EQ(aimAt(play).point, (Vec2{3, 0}));
    veil.setActive(true);
    // Its right edge lies at 300 - 1212 + 1212 = 300, the middle of the button, so aimAt has to
    // find a point further right.
    veil.position.x = 300 - 2424 / 2.f;  // covers the left half and the middle
    Aim aim = aimAt(play);
    EXPECT_EQ(aim.problem, "");
    EXPECT_GT(aim.point.x, 3);
    // Aim gives world units and tap takes pixels.
    tap(aim.point * 100);
    EXPECT_EQ(clicks, 1);
}

}  // namespace
