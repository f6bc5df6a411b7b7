/*
 * Shows hints, overlays and tooltips above a canvas, lets simulated time pass, taps, and checks
 * what is visible, which clicks arrive and whether input is free again. The fixture loads the
 * popup layer and puts one click-counting button on the canvas; hints appear in that layer and are
 * found there by path. Time is moved on with steps, so an expectation belongs to the sum of the
 * steps before it.
 */
#include "engine/loading/scenes.h"
#include "support/interface_test.h"
#include "ui/hints/base_hint_ui_view.h"
#include "ui/hints/common_hint_controller.h"
#include "ui/hints/event_calendar_button.h"
#include "ui/hints/event_coming_soon_script.h"
#include "ui/hints/hint_info.h"
#include "ui/hints/sequential_hint_controller.h"
#include "ui/popups/my_input_controller.h"
#include "ui/popups/open_popup_container.h"
#include "ui/top_panel_objects.h"
#include "ui/tutorial/tutorial_manager.h"
#include "ui/widgets/button_click_event.h"

using namespace vantorel;

namespace {

struct HintsTest : InterfaceTest {
    // Lies clear of the button at (300, -100) and the picture at (-300, 0), so a tap here hits
    // neither.
    static constexpr Vec2 Background{-900, 400};

    // Aims at an object of the popup layer and taps the point found, converted from world units. A
    // failed ASSERT_EQ returns from this helper alone: the tap is skipped and the calling test
    // runs on.
    void tapOn(const char* path) {
        const Aim aim = aimAt(popups.need(path));
        ASSERT_EQ(aim.problem, "");
        tap(aim.point * PixelsPerUnit);
    }
    static bool isHintShown() { return CommonHintController::instance->IsHintActivate(); }
    SequentialHintController& addSequence(std::vector<HintClass> hints) {
        ShowTutorials.set(true);
        auto& sequence = canvas.add("Sequence").add<SequentialHintController>();
        sequence.HintName = "TestHint";
        sequence.HintObjects = std::move(hints);
        return sequence;
    }

    Object& popups = create("ui/popup_layer", world().scene());
    // Must stay above button, whose initialiser passes it on: members are initialised in the order
    // of their declaration.
    int clicks = 0;
    Object& button = addButton(canvas, "Button", {300, -100}, clicks).object();
};

// Takes the calendar button's place as a service and keeps the last dates and state it was told,
// for the test to read.
struct Calendar : EventCalendarButton {
    void SetStartAndEndTime(const std::string& start, const std::string& end) override { dates = start + "-" + end; }
    void ActivateBtn(Object&) override { shown = true; }
    void DeActivateBtn() override { shown = false; }
    std::string dates;
    bool shown = false;
};

}  // namespace

TEST_F(HintsTest, ASequenceIsDoneOnlyWhenItsLastHintHasClosed) {
    Object& picture = add(canvas, "Picture", {-300, 0}, {100, 100});
    picture.scale = {2, 2};
    auto& sequence =
        addSequence({{.obj = &button}, {.obj = &picture, .IsCompulsory = true}, {.obj = &button, .WantCircle = true}});
    int completed = 0;
    sequence.HintCompletedEvent.add([&] { completed++; });
    // The first hint is due after 1 second. At .9 input is already blocked though nothing shows;
    // at 1.1 the hint is up and can be skipped.
    sequence.ActivateHint(1);
    steps(.9);
    EXPECT_FALSE(MyInputController::CheckInputs());
    EXPECT_FALSE(isHintShown());
    steps(.2);
    EXPECT_FALSE(popups.need("Hint/HintCopy/Pointer/Circle").active());

    // The first tap closes the first hint. The second must not carry over to the next hint, which
    // is compulsory and has to outlast the background tap as well.
    tapOn("Hint/Skip");
    tapOn("Hint/Skip");  // during the fade
    steps(.4);
    tap(Background);
    ASSERT_TRUE(isHintShown()) << "the second hint is compulsory";
    // The copy takes over the picture's scale of 2, and the pointer is scaled by .5 to make up for
    // it: 2 * .5 = 1.
    EXPECT_FLOAT_EQ(popups.need("Hint/HintCopy").scale.x, 2);
    EXPECT_FLOAT_EQ(popups.need("Hint/HintCopy/Pointer").scale.x, .5f);
    // A tap at the picture's own place is what ends the compulsory hint.
    tap({-300, 0});
    steps(.4);
    EXPECT_TRUE(popups.need("Hint/HintCopy/Pointer/Circle").active());
    EXPECT_FALSE(sequence.IsHintCompleted());

    tap(Background);
    steps(.4);
    EXPECT_TRUE(sequence.IsHintCompleted());
    EXPECT_EQ(completed, 1);
    // The button was the object of two hints, yet skipping and background taps must not count as
    // clicks on it.
    EXPECT_EQ(clicks, 0);
    EXPECT_FALSE(OpenPopupContainer::IsActiveAnyPopup());
    EXPECT_FALSE(popups.need("Hint/Skip").active());

    // A completed sequence ignores ActivateHint unless IsResetEveryTime is set, so the hint comes
    // back in the second round alone.
    for (const bool resets : {false, true}) {
        sequence.IsResetEveryTime = resets;
        sequence.ActivateHint(0);
        steps(.1);
        EXPECT_EQ(isHintShown(), resets);
    }
    // The reopened first hint points at the button, and a tap there goes through as its first
    // click.
    tap({300, -100});
    EXPECT_EQ(clicks, 1);
}

TEST_F(HintsTest, AScreenThatClosesBeforeItsHintLeavesNothingLocked) {
    auto& sequence = addSequence({{.obj = &button}});
    // Switches off first the hint's target, then the sequence itself, half way through the 1
    // second delay. The second that follows runs past the moment when the hint was due.
    for (Object* closing : {&button, &sequence.object()}) {
        sequence.ActivateHint(1);
        steps(.5);
        closing->setActive(false);
        steps(1);
        EXPECT_TRUE(MyInputController::CheckInputs());
        EXPECT_FALSE(OpenPopupContainer::IsActiveAnyPopup());
        EXPECT_FALSE(sequence.IsHintCompleted());
    }
}

TEST_F(HintsTest, WithoutItsOwnCanvasAHintUsesThatOfThePopups) {
    canvas.add("Plain").add<CommonHintController>().HintActivate({.obj = &button}, {});
    steps(.4);
    EXPECT_FLOAT_EQ(popups.need("Shown/BlackBG3").need<Image>().colour.a, .7f);
    // The copy stands in for the button: tapping it raises the original's click count.
    tapOn("HintCopy");
    EXPECT_EQ(clicks, 1);
}

TEST_F(HintsTest, AnInfoOverlayClosesOnlyAfterItsOpeningAndCanOpenAgain) {
    // Has to be provided before the overlay is used, since SetTime and ShowHint pass their values
    // on to this service.
    provide<EventCalendarButton>(std::make_unique<Calendar>());
    const auto& calendar = dynamic_cast<Calendar&>(service<EventCalendarButton>());
    auto& overlay = create("ui/hints/info_overlay", popups).need<HintInfo>();
    const Vec2 home = overlay.topLeftObj->position;
    overlay.SetTime("Monday", "Friday");
    EXPECT_EQ(calendar.dates, "Monday-Friday");
    // The second round shows that the overlay opens again after closing, this time without the
    // calendar.
    for (const bool wantCalendar : {true, false}) {
        overlay.ShowHint(wantCalendar);
        EXPECT_EQ(calendar.shown, wantCalendar);
        EXPECT_NEAR(overlay.topLeftObj->worldPosition().y, 2, .01);
        steps(.75);
        // Comes .75 seconds after opening, which is too early: the overlay still counts as open.
        // The same call at 1.5 seconds closes it at once, without a further step.
        overlay.CloseHint();
        EXPECT_EQ(OpenPopupContainer::GetOpenPopupCount(), 1);
        steps(.75);
        EXPECT_NEAR(overlay.topLeftObj->position.y, home.y + 10, .1);  // the top of its first bob
        overlay.CloseHint();
        EXPECT_EQ(OpenPopupContainer::GetOpenPopupCount(), 0);
        EXPECT_FALSE(calendar.shown);
    }
}

TEST_F(HintsTest, TheKeyHintGivesThePopupsTheirScaleBack) {
    auto& bar = create("ui/top_bar", canvas).need<TopPanelObjects>();
    bar.LoadKeyHint_i_ButtonPress();
    // A second press while the hint is open. If it stored .55 as the scale to give back, match
    // would still be set after the single tap below.
    bar.LoadKeyHint_i_ButtonPress();
    EXPECT_EQ(popups.need<Canvas>().match, .55f);
    steps(1);
    tap(Background);
    EXPECT_FALSE(popups.find("Shown/KeyHint"));
    EXPECT_FALSE(popups.need<Canvas>().match);
}

TEST_F(HintsTest, AHelpPanelThatIsSwitchedOffEarlyFreesTheBackKey) {
    auto& panel = create("ui/hints/help_panel", popups).need<BaseHintUIView>();
    panel.OnButtonClick_ShowHint();
    steps(1);
    // The panel can't be continued yet, so switching it off is the way it ends here, and that too
    // must take it off the list of open popups.
    EXPECT_FALSE(panel.continueButton->interactable);
    panel.object().setActive(false);
    EXPECT_FALSE(OpenPopupContainer::IsActiveAnyPopup());
}

TEST_F(HintsTest, TheComingSoonTooltipHidesItself) {
    auto& tooltip = button.add<EventComingSoonScript>();
    tooltip.MyPanel = &button;
    tooltip.MyCanvasGroup = &button.add<Group>();
    tooltip.OpenComingSoonTextAnim();
    // At .8 seconds the tooltip is at full size; by 1.2 it has shrunk again without being asked
    // to.
    steps(.8);
    EXPECT_NEAR(button.scale.x, 1, .01);
    EXPECT_EQ(tooltip.MyCanvasGroup->alpha, 1);
    steps(.4);
    EXPECT_EQ(button.scale, Vec2{});
}

TEST_F(HintsTest, AClickEventIgnoresDrags) {
    int taps = 0;
    auto& event = add(canvas, "Plain", {}, {200, 200}).add<ButtonClickEvent>();
    event.SetAction(canvas, [&] { taps++; });
    press({});
    // Stays inside the 200 wide area, which reaches 100 to each side, so it is the movement and
    // not leaving the area that spoils the click.
    move({50, 0});
    release();
    EXPECT_EQ(taps, 0);
    tap({});
    EXPECT_EQ(taps, 1);
    // The action is removed by the owner it was set with, hence canvas in both calls.
    event.RemoveAction(canvas);
    tap({});
    EXPECT_EQ(taps, 1);
}
