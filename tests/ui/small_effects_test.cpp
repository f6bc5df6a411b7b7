#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/motion/animator.h"
#include "engine/scene/world.h"
#include "support/interface_test.h"
#include "ui/arrival/level_scene_start_animations.h"
#include "ui/effects/effect_removers.h"
#include "ui/effects/frames_script.h"
#include "ui/effects/item_mover.h"
#include "ui/effects/light_effects.h"
#include "ui/effects/scale_effects.h"
#include "ui/hints/turn_off_button_click_effect.h"
#include "ui/outside_pages.h"
#include "ui/widgets/live_support_link.h"

using namespace vantorel;

class TestStartAnimation : public BaseLevelSceneStartAnimation {
    COMPONENT_FROM(TestStartAnimation, BaseLevelSceneStartAnimation)

    bool wanted = true, played = false;
    bool CheckForAnimationPlay() const override { return wanted; }
    void OnPlayAnimation(std::function<void()> over) override {
        BaseLevelSceneStartAnimation::OnPlayAnimation(std::move(over));
        played = true;
    }
};
DEFINE_COMPONENT(TestStartAnimation)

class TestPackGrant : public Component, public PackGrantEffect {
    COMPONENT(TestPackGrant)
};
DEFINE_COMPONENT(TestPackGrant)

struct SmallEffectsTest : InterfaceTest {
    Ref<Object> thing = &canvas.add("Thing");
    Image& image = thing->add<Image>();
};

TEST_F(SmallEffectsTest, FramesWrapAroundAndGoOnAfterAPause) {
    thing->setActive(false);
    auto& frames = thing->add<FramesScript>();
    frames.ImageComponent = &image;
    frames.IsImage = true;
    frames.Framesss = {"icon_coin", "icon_key", "icon_heart"};
    frames.Speed = 1;
    frames.initialWait = .5f;
    thing->setActive(true);
    for (const char* expected : {"icon_coin", "icon_key", "icon_heart", "icon_coin"}) {
        steps(1);
        EXPECT_EQ(image.picture, PictureName(expected));
    }
    thing->setActive(false);
    steps(1);
    thing->setActive(true);
    steps(1);
    EXPECT_EQ(image.picture, PictureName("icon_key"));
}

TEST_F(SmallEffectsTest, AShineRepeatsAndIsStartedOnlyOnce) {
    thing->position.x = -200;
    canvas.add<ShineEffectScript>().AnimateShineObject = &image;
    steps(2.5);
    EXPECT_FLOAT_EQ(thing->position.x, 200);
    canvas.need<ShineEffectScript>().DoShineMove();
    steps(.6);
    EXPECT_LT(thing->position.x, -100);
}

TEST_F(SmallEffectsTest, ColoursCycleWhileTheGameIsPaused) {
    game.clock.holds.take(canvas);
    auto& cycle = thing->add<ColorAnimation>();
    cycle.image = &image;
    cycle.colorsToAnimate = {Colour::hex(0xFF0000), Colour::hex(0x0000FF)};
    cycle.colorLerpTime = 2.3f;  // nine tenths of the way in a second
    for (const bool isRed : {true, false, true}) {
        steps(1);
        EXPECT_NEAR(image.colour.b, isRed ? 0 : 1, .2);
    }
}

TEST_F(SmallEffectsTest, ALightKeepsFlickeringAboveHalfItsStrength) {
    auto& light = world().scene().add("Lamp").add<Sprite>();
    light.object().add<DoTweenAnimation>().Light = &light;
    steps(10);
    float dimmest = 1, brightest = 0;
    for (int i = 0; i < 120; i++) {
        steps(1. / 60);
        dimmest = std::min(dimmest, light.colour.a);
        brightest = std::max(brightest, light.colour.a);
    }
    EXPECT_GE(dimmest, .5f);
    EXPECT_LT(dimmest, brightest);
    EXPECT_NEAR(brightest, 1, .02);
}

TEST_F(SmallEffectsTest, AClickCanStopItsButtonsAnimation) {
    auto& stopper = thing->add<TurnOffButtonClickEffect>();
    Action click;
    read(Data("TurnOffButtonClick"), click, {.from = thing.get()});
    click();  // the animator is optional
    stopper.ButtonClickEffect = &thing->add<Animator>();
    click();
    EXPECT_FALSE(stopper.ButtonClickEffect->enabled());
}

TEST_F(SmallEffectsTest, AnObjectGrowsBeforeItsAnimatorRunsAndShrinksAwayInTwentyOneFrames) {
    auto& animator = thing->add<Animator>();
    thing->add<ButtonScaleBig>();
    steps(.5);
    EXPECT_FALSE(animator.enabled());
    steps(1.2);
    EXPECT_TRUE(animator.enabled());
    EXPECT_FALSE(thing->get<ButtonScaleBig>());

    thing->add<ButtonScaleSmall>();
    steps(20. / 60);
    EXPECT_TRUE(thing);
    steps(1. / 60);
    EXPECT_FALSE(thing);
}

TEST_F(SmallEffectsTest, RemoversActAfterTheirDelays) {
    const Ref<Object> mark = &canvas.add("Mark"), grant = &canvas.add("Grant");
    mark->add<InvalidDestroyer>();
    thing->add<selfDestroyer>();
    thing->setActive(false);
    grant->add<TestPackGrant>();
    grant->add("Word").add<DestoryEffect>().DestoryEffects();
    Object& candy = canvas.add("Effect of CandyUnlock");
    candy.add<EffectDestroyer>().Destroythis();
    candy.need<EffectDestroyer>().CandyTutorialSet();
    steps(1);
    EXPECT_FALSE(mark);
    EXPECT_TRUE(thing && grant && candy.active());
    steps(.6);
    EXPECT_FALSE(thing || grant || candy.active());
    EXPECT_EQ(candy.scale.x, .5f);
}

TEST_F(SmallEffectsTest, OnlyCoinsFlyAndAnInterruptedFlightStillCallsBack) {
    auto& mover = create("ui/item_mover", canvas).need<ItemMover>();
    int landings = 0;
    const auto fly = [&](ItemToMove kind) {
        mover.MoveItem(kind, {}, {4, 0}, [&] { landings++; }, 1, 1, 1, Ease::Linear);
    };
    fly(ItemToMove::Diamond);
    fly(ItemToMove::Coin);
    steps(.5);
    EXPECT_EQ(landings, 0);
    EXPECT_GT(mover.coins[0]->worldPosition().y, .5);
    fly(ItemToMove::Coin);
    EXPECT_EQ(landings, 1);
    EXPECT_TRUE(mover.coins[0]->active());
    steps(1.1);
    EXPECT_EQ(landings, 2);

    for (const size_t coin : {0, 1, 2, 0}) EXPECT_EQ(mover.coins[coin], mover.GetRewardItem(RewardType::Coin));
    EXPECT_FALSE(mover.GetItemMovePosition(ItemToMove::Coin));
    EXPECT_EQ(ItemMover::DigitArr(0), std::vector{0});
    EXPECT_EQ(ItemMover::DigitArr(305), (std::vector{3, 0, 5}));
}

TEST_F(SmallEffectsTest, StartAnimationsEndAtTheFirstThatDoesNotWantToPlay) {
    auto &first = thing->add<TestStartAnimation>(), &second = thing->add<TestStartAnimation>(),
         &third = thing->add<TestStartAnimation>();
    second.wanted = false;
    auto& queue = canvas.add<LevelSceneStartAnimationPlayerSystem>();
    int ends = 0;
    queue.OnPlayLevelSceneStartAnimationSystem([&] { ends++; });
    EXPECT_TRUE(first.played);
    EXPECT_EQ(ends, 0);
    first.OnAnimationOver();
    EXPECT_EQ(ends, 1);
    EXPECT_FALSE(second.played || third.played);
}

TEST_F(SmallEffectsTest, ALinkInATextLeadsToTheCommunity) {
    Object& label = add(canvas, "Help", {}, {400, 100});
    label.setActive(false);
    auto& text = label.add<Text>();
    text.markup = true;
    text.align = 1;
    auto& link = label.add<LiveSupportLink>();
    link.textUI = &text;
    link.textString = "Come and ask <link=us>us</link>";
    label.setActive(true);
    tap({-100, 0});
    EXPECT_EQ(service<OutsidePages>().lastOpened, "");
    tap({185, 0});
    EXPECT_EQ(service<OutsidePages>().lastOpened, ExtentionMethods::GetCommunityLink());
}
