#include "engine/view/camera.h"
#include "engine/view/touch_search.h"
#include "support/interface_test.h"
#include "ui/effects/animator_events.h"
#include "ui/effects/button_click_effect.h"
#include "ui/effects/camera_bound_setter.h"
#include "ui/effects/new_button_click_effect_script.h"
#include "ui/effects/pop_up_in_out_animation.h"
#include "ui/effects/screen_in_side_setter.h"
#include "ui/popups/in_out_pop.h"
#include "ui/start.h"

using namespace vantorel;

struct EffectsTest : InterfaceTest {
    int clicks = 0, effects = 0;
    Button& button = addButton(canvas, "Button", {}, clicks);
    ButtonClickEffect& effect = button.object().add<ButtonClickEffect>();
    EffectsTest() {
        effect.onClicked.add([this] { effects++; });
    }
};

TEST_F(EffectsTest, ATapMovesTheButtonAndClicks) {
    tap({});
    EXPECT_EQ(effects, 1);
    steps(.1);
    EXPECT_FALSE(button.object().scale == Vec2(1, 1));
    tap({});  // begins anew
    EXPECT_EQ(effects, 2);
    steps(.4);
    EXPECT_EQ(button.object().scale, Vec2(1, 1));

    effect.executeAfterAnimation = true;
    effect.reanimateOnPress = false;
    tap({});
    tap({});  // ignored
    EXPECT_EQ(effects, 2);
    steps(.4);
    EXPECT_EQ(effects, 3);

    for (auto [dragged, expected] : {std::pair{300.f, 3}, {11.f, 3}, {9.f, 4}}) {
        press({});
        move({dragged, 0});
        release();
        steps(.4);
        EXPECT_EQ(effects, expected) << dragged;
    }
}

TEST_F(EffectsTest, EveryButtonIsDrawnSquashedAndThenStretchedAfterAPress) {
    startUi();
    Button& plain = addButton(canvas, "Plain", {600, 0}, clicks);
    const auto shapeAfter = [&](double seconds) {
        steps(seconds);
        TouchSearch painter({});
        Drawing drawing{.painter = painter, .area = plain.object().box(), .pixels = 1};
        plain.surround(drawing);
        return drawing.transform.right.length() / drawing.transform.up.length();
    };
    tap({600, 0});
    EXPECT_NEAR(shapeAfter(.13), 1.1 / .85, .03);
    EXPECT_NEAR(shapeAfter(.16), .85 / 1.2, .03);
    EXPECT_FLOAT_EQ(shapeAfter(.2), 1);
    plain.interactable = false;
    tap({600, 0});
    EXPECT_FLOAT_EQ(shapeAfter(.14), 1);
}

TEST_F(EffectsTest, AButtonBouncesBackWhateverItsSizeWas) {
    Object& thing = world().scene().add("Buy");
    thing.add<Button>();
    auto& effect = thing.add<NewButtonClickEffectScript>();
    effect.ChoosenDetectType = NewButtonClickEffectScript::DetectType::Click;
    effect.onWake();
    thing.scale = {.5f, .5f};
    thing.need<Button>().tapped();
    steps(.16);
    EXPECT_NEAR(thing.scale.x, 1.1f, .05f);
    EXPECT_NEAR(thing.scale.y, .85f, .05f);
    effect.DirectPlayClickEffect();  // again, in the midst of it
    steps(.6);
    EXPECT_EQ(thing.scale, Vec2(1, 1));
}

TEST_F(EffectsTest, AnAnimatorClosesItsPanelUnlessItIsTurnedOff) {
    Object& panel = add(canvas, "Panel", {}, {400, 300});
    auto& animator = panel.add<Animator>();
    animator.animation = std::make_shared<Animation>(
        "panel",
        Data::fromJson(
            R"({"clip": [{"name": "PanelClose", "length": 0.2, "event": [{"at": 0.2, "call": "TurnOffObject"}]}]})"));
    auto& closer = panel.add<AnimPopTurnOffEvent>();
    auto& stopper = panel.add<UIAnimOffScript>();
    closer.PanelPop = stopper.TargetAnim = &animator;
    closer.closeAnimPop();
    stopper.TurnOffAnimator();
    steps(.4);
    EXPECT_TRUE(panel.active());
    animator.setEnabled(true);
    steps(.4);
    EXPECT_FALSE(panel.active());
}

TEST_F(EffectsTest, PromptsOpenAndCloseInAPausedLevel) {
    Object& prompt = add(canvas, "Prompt", {}, {800, 600});
    auto& inside = add(prompt, "Inside", {}, {100, 100});
    auto& pop = prompt.add<IN_OUT_Pop>();
    game.clock.holds.take(button);
    for (bool onlyInside : {false, true}) {
        if (onlyInside) pop.JustInsideAnimation = {&inside};
        int opened = 0, closed = 0;
        pop.InAnimation([&] { opened++; }, [&] { closed++; });
        steps(.6);
        EXPECT_EQ(opened, 1);
        pop.OutEffectAnim();
        steps(.1);
        pop.InAnimation({}, [&] { closed++; });  // while it closes
        steps(.6);
        EXPECT_TRUE(prompt.active());
        pop.OutEffectAnim();
        steps(.3);
        EXPECT_FALSE(prompt.active());
        EXPECT_EQ(closed, 2);
    }
}

TEST_F(EffectsTest, APanelLeavesAfterTheSmallOnesInside) {
    Object& panel = add(canvas, "Panel", {}, {800, 600});
    auto& small = add(panel, "Small", {}, {100, 100}).add<PopUpInOutAnimation>();
    auto& main = panel.add<PopUpInOutAnimation>();
    main.isMainPop = true;
    main.SubChilds = {&small, &add(panel, "Other", {}, {100, 100}).add<PopUpInOutAnimation>()};
    steps(.5);
    EXPECT_EQ(panel.scale, Vec2(1, 1));
    small.ClosePanel();  // only the main one closes
    steps(.3);
    EXPECT_EQ(small.object().scale, Vec2(1, 1));
    main.ClosePanel();
    steps(.1);
    EXPECT_LT(small.object().scale.x, panel.scale.x);
    steps(.3);
    EXPECT_FALSE(panel.active());
}

TEST_F(EffectsTest, ThingsKeepOutOfTheNotch) {
    state<View>().safe = {{.1f, 0}, {1, 1}};
    Object& skip = add(canvas, "Skip", {-1250, 0}, {100, 100});
    auto& setter = skip.add<ScreenInSideSetter>();
    setter.BoundCheckers = {&add(skip, "Left", {-50, 0}, {})};
    steps(.1);
    EXPECT_NEAR(skip.world()({-50, 0}).x * PixelsPerUnit, -1212 + 242.4f + 30 * .9f, .1);
}

TEST_F(EffectsTest, ACameraShowsItsPlayAreaAndKeepsToWhatIsDrawn) {
    struct Case {
        float aspect;
        Vec2 drawnAt, drawn;
        float height;
        Vec2 at;
    };
    auto& bounds = world().scene().add("Bounds").add<CameraBoundSetter>();
    Camera& camera = world().scene().add("Eye").add<Camera>();
    bounds.targetCameraToSet = &camera;
    bounds.minAllowBounds = &world().scene().add("Play");
    bounds.minAllowBounds->scale = {10, 6};
    bounds.maxAllowBounds = &world().scene().add("Drawn");
    for (const Case& c : {Case{2, {}, {20, 20}, 6, {}},
                          {1.5f, {}, {20, 20}, 10 / 1.5f, {}},
                          {2, {5, 0}, {20, 20}, 6, {1, 0}},
                          {1, {0, -7}, {20, 20}, 10, {0, -2}},
                          {2, {}, {10, 6}, 6, {}}}) {
        const Vec2 view{DesignedView.x, DesignedView.x / c.aspect};
        state<View>().size = view;
        bounds.maxAllowBounds->position = c.drawnAt;
        bounds.maxAllowBounds->scale = c.drawn;
        bounds.SetCameraBounds();
        EXPECT_NEAR(camera.height * view.y / DesignedView.y, c.height, 1e-4) << c.aspect;
        EXPECT_NEAR((camera.object().worldPosition() - c.at).length(), 0, 1e-4) << c.aspect;
    }
}
