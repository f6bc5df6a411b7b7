/*
 * Checks effects that change what is seen without changing the layout's data: the bounce of
 * pressed buttons, the shift away from a notch, and the camera's size and place. The tests set up
 * an object and the view, let time pass or call the effect directly, and compare the result with
 * numbers worked out from the settings.
 */
#include "engine/view/camera.h"
#include "engine/view/touch_search.h"
#include "support/interface_test.h"
#include "ui/effects/camera_bound_setter.h"
#include "ui/effects/new_button_click_effect_script.h"
#include "ui/effects/screen_in_side_setter.h"
#include "ui/start.h"

using namespace vantorel;

struct EffectsTest : InterfaceTest {
    int clicks = 0;
};

TEST_F(EffectsTest, EveryButtonIsDrawnSquashedAndThenStretchedAfterAPress) {
    startUi();
    Button& plain = addButton(canvas, "Plain", {600, 0}, clicks);
    // Returns width divided by height, as surround() leaves it in the drawing's transform. The
    // times add up over the calls: .13, .29 and .49 seconds after the tap.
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
    // Called by hand once the detect type has been set, since add() came before that.
    effect.onWake();
    // The bounce doesn't return to this size: it ends at 1, even when it is started again halfway.
    thing.scale = {.5f, .5f};
    thing.need<Button>().tapped();
    steps(.16);
    EXPECT_NEAR(thing.scale.x, 1.1f, .05f);
    EXPECT_NEAR(thing.scale.y, .85f, .05f);
    effect.DirectPlayClickEffect();  // again, in the midst of it
    steps(.6);
    EXPECT_EQ(thing.scale, Vec2(1, 1));
}

TEST_F(EffectsTest, ThingsKeepOutOfTheNotch) {
    state<View>().safe = {{.1f, 0}, {1, 1}};
    Object& skip = add(canvas, "Skip", {-1250, 0}, {100, 100});
    auto& setter = skip.add<ScreenInSideSetter>();
    setter.BoundCheckers = {&add(skip, "Left", {-50, 0}, {})};
    steps(.1);
    // The canvas begins at -1212, half of 2424. The notch takes a tenth of the width, 242.4, and
    // the margin is 30 * .9 = 27, which puts the left edge at -942.6.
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
    // The play area is 10 by 6. At aspect 2 a height of 6 shows a width of 12, which is enough; at
    // 1.5 it would show 9, so the height becomes 10 / 1.5. In the third case the drawn area begins
    // at x = -5, so a view 12 wide must be centred at 1. In the last it is narrower than the view,
    // and the camera stays in the middle.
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
        // The camera's height is for the designed view, so it is scaled to the height of this one.
        EXPECT_NEAR(camera.height * view.y / DesignedView.y, c.height, 1e-4) << c.aspect;
        EXPECT_NEAR((camera.object().worldPosition() - c.at).length(), 0, 1e-4) << c.aspect;
    }
}
