/*
 * Exercises interface widgets with taps and steps of time: tabs and themes, touches, entrances and
 * slides, tap feedback, reward cells and text sizes. Cases place objects on the canvas, wire them
 * into a widget's public fields, start it, and look shortly before and after the moment something
 * should happen. Several also interrupt or repeat an action, to see that callbacks still run the
 * right number of times and that sizes and places return to where they began.
 */
#include <set>

#include "core/service.h"
#include "core/services/device_settings.h"
#include "engine/loading/scenes.h"
#include "engine/motion/animator.h"
#include "engine/view/camera.h"
#include "engine/view/layout.h"
#include "support/interface_test.h"
#include "ui/widgets/click_animation.h"
#include "ui/widgets/entrances.h"
#include "ui/widgets/input_touch_detector.h"
#include "ui/widgets/level_complete_character.h"
#include "ui/widgets/reward_cell_animations.h"
#include "ui/widgets/same_text_size.h"
#include "ui/widgets/slides.h"
#include "ui/widgets/theme_changer.h"
#include "ui/widgets/wildcard_button_controller.h"

using namespace vantorel;

struct WidgetsTest : InterfaceTest {
    Object& addThing(const char* id, Vec2 position = {}, Vec2 size = {100, 100}) {
        return add(canvas, id, position, size);
    }
};

TEST_F(WidgetsTest, OneOfSeveralTabsIsSelected) {
    std::vector<ThemeChangerButton> tabs(3);
    Object &shared = addThing("Shared"), &other = addThing("Other");
    for (auto& tab : tabs) {
        Object& object = addThing("Tab");
        auto& changer = object.add<ThemeChanger>();
        changer.ImageComponent = &object.add<Image>();
        changer.ImageComponent->colour = Colour::hex(0x123456);
        changer.canChangeImageColor = true;
        // Theme 0 has a picture and no colour, theme 1 a colour and no picture. The selected tab
        // gets theme 1, and a part that a theme leaves out keeps its present value.
        changer.themes = {{"panel_card#card"}, {{}, Colour::hex(0xFF0000)}};
        tab = {&object.add<Button>(), &shared, {}, {&changer}};
    }
    tabs[2].Panel = &other;
    other.setActive(false);
    auto& second = *tabs[1].themeChangers[0];
    selectTab(tabs, 2);
    EXPECT_TRUE(other.active());
    selectTab(tabs, 1);
    EXPECT_TRUE(shared.active());  // the first tab has it too
    EXPECT_FALSE(other.active());
    EXPECT_FALSE(tabs[1].button->interactable);
    EXPECT_TRUE(tabs[0].button->interactable);
    EXPECT_EQ(second.ImageComponent->colour, Colour::hex(0xFF0000));
    EXPECT_EQ(tabs[0].themeChangers[0]->ImageComponent->colour, Colour::hex(0x123456));
    second.SetTheme(0);
    // An index beyond the two themes changes nothing.
    second.SetTheme(7);
    EXPECT_EQ(second.ImageComponent->picture.name(), "panel_card#card");
    EXPECT_EQ(second.ImageComponent->colour, Colour::hex(0xFF0000));  // a theme without a colour
}

TEST_F(WidgetsTest, AThemeColoursOutlinesAndShadowsAndCanBeAppliedAgain) {
    const Colour red = Colour::hex(0xFF0000), green = Colour::hex(0x00FF00), blue = Colour::hex(0x0000FF);
    auto& changer = addThing("Tab").add<ThemeChanger>();
    Text &label = addThing("Label").add<Text>(), &other = addThing("Other").add<Text>();
    changer.TextComponent = &label;
    changer.TextOutlineComponent = changer.TextShadowlineComponent = &other;
    changer.themes = {{{}, red, green, blue}};
    changer.UpdateText();
    EXPECT_NE(label.colour, red) << "no theme was set";
    changer.SetTheme(0);
    label.colour = label.shadow = {};
    changer.UpdateText();
    EXPECT_EQ(std::tuple(label.colour, label.outline, label.shadow), std::tuple(red, green, blue));
    // The separate outline and shadow text takes the theme's main colour for both; green and blue
    // go to the label itself.
    EXPECT_EQ(std::pair(other.outline, other.shadow), std::pair(red, red));
}

TEST_F(WidgetsTest, ATouchAnywhereReachesAllWhoWait) {
    auto& detector = canvas.add<InputTouchDetector>();
    Object &broken = addThing("Broken"), &tooltip = addThing("Tooltip");
    int closed = 0;
    // Registered first, so its exception would keep the tooltip's action from running if it
    // weren't caught on the way. It throws at the press and at both taps, which makes three
    // errors.
    detector.RegisterTouchAction(broken, [] { throw std::runtime_error("broken"); });
    // Registering the same owner twice leaves one action, so a touch adds 1 and not 2.
    for (int i = 0; i < 2; i++) detector.RegisterTouchAction(tooltip, [&] { closed++; });
    press({700, 300});
    // The finger stays down: a touch counts when it begins and isn't repeated while it is held.
    steps(.2);
    EXPECT_EQ(closed, 1);
    release();
    tap({});
    EXPECT_EQ(closed, 2);
    detector.UnRegisterTouchAction(tooltip);
    tap({});
    EXPECT_EQ(closed, 2);
    expectedErrors = 3;
}

TEST_F(WidgetsTest, PanelsComeInOneByOne) {
    Object& panel = addThing("Panel");
    auto& veil = panel.add<Image>();
    auto& fade = panel.add<ImageFadeInAnimation>();
    auto& pop = panel.add<ObjectsPopInUIAnimation>();
    for (const char* id : {"A", "B", "C"}) pop.objectLists.emplace_back(&add(panel, id, {}, {}));
    std::string calls;
    fade.OnPlayImageFadeAnimation(veil, 0, .5f, 5, [&] { calls += "cut short,"; });
    // A second fade on the veil ends the first and runs its callback right away, so whoever waits
    // for that isn't stuck. With -1 the fade takes its own duration, which ends between .75 and
    // .85 s.
    fade.OnPlayImageFadeAnimation(veil, 0, .8f, -1, [&] {
        calls += "faded,";
        pop.OnPlayObjectsPopInAnimation(pop.objectLists, [&] { calls += "there"; });
    });
    steps(.75);
    EXPECT_EQ(calls, "cut short,");
    steps(.1);
    EXPECT_EQ(calls, "cut short,faded,");
    EXPECT_EQ(veil.colour.a, .8f);
    steps(.5);
    // The first object has grown past its size, on its way to settling at 1, while the third
    // hasn't begun.
    EXPECT_GT(pop.objectLists[0]->scale.x, 1);
    EXPECT_EQ(pop.objectLists[2]->scale.x, 0);
    steps(.75);
    EXPECT_EQ(calls, "cut short,faded,");
    steps(.15);
    EXPECT_EQ(calls, "cut short,faded,there");
    for (const auto& object : pop.objectLists) EXPECT_EQ(object->scale, Vec2(1, 1));
}

TEST_F(WidgetsTest, WhatSlidesAwayComesBackToItsPlace) {
    Object& panel = addThing("Panel", {30, 40});
    auto& tab = panel.add<TabTBLRHideShowAnimation>();
    tab.SetTargetPos(TabTBLRHideShowAnimation::Direction::Left, 200);
    tab.HideTab();
    tab.ShowTab();  // ignored
    steps(.3);
    EXPECT_TRUE(tab.isHidden());
    // The slide sets x itself to -200 rather than moving by it: 30 - 200 would give -170. The y of
    // 40 stays.
    EXPECT_EQ(panel.position, Vec2(-200, 40));
    tab.ShowTab();
    steps(.3);
    EXPECT_EQ(panel.position, Vec2(30, 40));
}

TEST_F(WidgetsTest, AButtonJumpsBackToItsSizeHoweverOftenItIsTapped) {
    int clicks = 0;
    auto& button = addButton(canvas, "Button", {}, clicks);
    button.object().add<ClickAnimation>().SelectSize = ClickAnimation::Sizes::Size5;
    // A bounce that took the size it found as its starting point would grow with each tap; five in
    // a row must still end at 1.
    for (int i = 0; i < 5; i++) tap({});
    steps(.05);
    EXPECT_GT(button.object().scale.x, 1);
    steps(.4);
    EXPECT_EQ(button.object().scale, Vec2(1, 1));
    EXPECT_EQ(clicks, 5);
}

TEST_F(WidgetsTest, AnActionIsOfferedForAMomentAndTakenOnce) {
    Object& place = addThing("Place");
    int taken = 0;
    auto offer = [&](const char* text) {
        WildcardButtonController::ShowUserActionPopup([&] { taken++; }, place, text);
    };
    offer("Undo");
    // An offer already stands at this place, so the new one isn't shown.
    offer("Ignored");
    steps(.2);
    ASSERT_EQ(place.childCount(), 1);
    EXPECT_EQ(place.child(0).need("Label").need<Text>().text, "Undo");
    tap({});
    // Finds the offer already taken; the action may not run twice.
    tap({});
    steps(.1);
    EXPECT_EQ(taken, 1);
    EXPECT_EQ(place.childCount(), 0);

    offer("Undo");
    steps(1.1);
    EXPECT_EQ(place.childCount(), 1);
    // Untouched, the offer goes between 1.1 and 1.3 s, without running its action.
    steps(.2);
    EXPECT_EQ(place.childCount(), 0);
    EXPECT_EQ(taken, 1);
}

TEST_F(WidgetsTest, ARewardIsUnlockedAndClaimed) {
    Object& cell = addThing("Cell");
    auto& reward = cell.add<IndividualRewardCellUIAnimation>();
    reward.lockObjAnimator = &add(cell, "Lock", {}, {}).add<Animator>();
    reward.tickObjAnimator = &add(cell, "Tick", {}, {}).add<Animator>();
    for (auto* animator : {&reward.lockObjAnimator, &reward.tickObjAnimator}) (*animator)->open = true;
    reward.lockObjAnimationID = "Open";
    reward.tickAnimationID = "Draw";
    reward.ClaimBtnText = &add(cell, "Label", {}, {}).add<Text>();
    reward.tickObjAnimator->object().setActive(false);

    reward.OnResetLockObjectAnimation(true);
    EXPECT_EQ(reward.ClaimBtnText->text, "Buy");
    reward.OnPlayLockObjectOutAnimation();
    steps(1.1);
    EXPECT_EQ(reward.ClaimBtnText->text, "Claim");
    EXPECT_EQ(reward.lockObjAnimator->object().scale, Vec2(0, 0));

    reward.OnPlayTickObjectAnimation();
    EXPECT_EQ(reward.tickObjAnimator->playing(), "Draw");
}

TEST_F(WidgetsTest, AStepLightsUpFillsAndOffersItsReward) {
    Object& cell = addThing("Cell");
    auto& step = cell.add<MainRewardCellUIAnimation>();
    step.glowImage = &add(cell, "Glow", {}, {}).add<Image>();
    step.LockImagesParent = &add(cell, "Locks", {}, {});
    for (const char* id : {"Chain", "Lock"}) step.LockImages.emplace_back(&add(cell, id, {}, {}).add<Image>());
    step.progressBarFillImage = &add(cell, "Bar", {}, {}).add<Image>();
    step.progressBarFillImage->amount = .2f;

    int over = 0, refreshed = 0, clicks = 0;
    step.OnPlayTargetOutAnimation([&] { over++; });
    steps(.5);
    // Interrupts the first animation, whose callback then runs at once: 1 here, and 2 when this
    // one ends. The locks must come back fully visible and in full size from wherever the first
    // had brought them.
    step.OnPlayTargetInAnimation([&] { over++; });  // the first one ends with it
    EXPECT_EQ(over, 1);
    steps(2.1);
    EXPECT_EQ(over, 2);
    EXPECT_EQ(step.LockImages[0]->colour.a, 1);
    EXPECT_EQ(step.LockImages[1]->object().scale, Vec2(1, 1));
    step.OnPlayProgressFillAnimation([&] { refreshed++; });
    steps(1.1);
    EXPECT_EQ(step.progressBarFillImage->amount, 1);
    EXPECT_EQ(refreshed, 1);

    bool claimable = false;
    auto& claim = addButton(cell, "Claim", {}, clicks);
    claim.object().setActive(false);
    for (bool expected : {false, true}) {
        step.OnPlayClaimButtonPopAnimation(claim, [&] { return claimable; }, .5f);
        // Changes after the call, so the button must ask when its delay of .5 s is over. In the
        // second round the answer is still no at the call and yes later, and the button appears.
        claimable = expected;
        steps(1.1);
        EXPECT_EQ(claim.object().active(), expected);
    }
    EXPECT_EQ(claim.object().scale, Vec2(1, 1));
}

TEST_F(WidgetsTest, TheChefClapsAndGoesOn) {
    Object& chef = create("ui/chef", canvas);
    auto& animator = chef.need<Animator>();
    steps(1.1);
    chef.need<LevelCompleteCharacterControler>().SetonAnimation();
    steps(2.9);
    EXPECT_EQ(animator.playing(), "Clap");
    std::set<std::string> moods;
    // Twenty looks, five seconds apart, collect the animations that follow. Clap may be caught
    // among them, so it is taken out before the others are counted.
    for (int i = 0; i < 20; i++, steps(5)) moods.insert(animator.playing());
    moods.erase("Clap");
    EXPECT_EQ(moods.size(), 3);
}

TEST_F(WidgetsTest, TextsSideBySideHaveTheSameSize) {
    auto& row = addThing("Row").add<SameTextSize>();
    for (const char* words : {"Play", "Serve the customer with the flower"}) {
        auto& text = addThing("Words", {}, {200, 80}).add<Text>();
        // The long text can't fit at 50 and has to shrink, to 10 at the least. The short one would
        // fit but must follow it.
        text.text = words, text.fontSize = 50, text.smallest = 10;
        row.texts.emplace_back(&text);
    }
    game.step(1. / 60);
    EXPECT_LT(row.texts[0]->fontSize, 40);
    EXPECT_EQ(row.texts[0]->fontSize, row.texts[1]->fontSize);
    row.texts[1]->text = "Win";
    game.step(1. / 60);
    // The starting size has to be remembered: if the shrunken size had become the new limit, two
    // short texts couldn't go back up to 50.
    EXPECT_EQ(row.texts[0]->fontSize, 50);
}
