/*
 * Checks small effects by letting time pass and reading what is then shown: pictures in turn,
 * counted numbers, start animations in a queue and a link inside a text. The cases share one
 * object with an image on a canvas. Where a component begins as its object becomes active, the
 * object is switched off first, so that it doesn't start half set up.
 */
#include "engine/loading/scenes.h"
#include "engine/motion/animator.h"
#include "engine/scene/world.h"
#include "support/interface_test.h"
#include "ui/arrival/level_scene_start_animations.h"
#include "ui/effects/counting.h"
#include "ui/effects/frames_script.h"
#include "ui/outside_pages.h"
#include "ui/widgets/live_support_link.h"

using namespace vantorel;

// Lets the test decide whether the animation wants to play, and end it by hand: the base class
// gets the `over` callback, which OnAnimationOver later sets off.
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
    // The initial wait puts the changes at half seconds, so the looks at 1, 2, 3 and 4 s fall well
    // between them. After the pause the key follows the coin; starting over would show the coin.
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

TEST_F(SmallEffectsTest, ACountEndsWithTheExactNumber) {
    // 16,777,217 is 2^24 + 1, the first whole number a float can't hold. 2,147,483,647 is the
    // largest 32-bit int, which a float would round up out of range.
    for (const double last : {0., 16'777'217., 2'147'483'647.}) {
        std::string shown;
        countTo(image, 0, last, 1, [&](double now) { shown = std::to_string(int(now)); });
        steps(1.1f);
        EXPECT_EQ(shown, std::to_string(int(last)));
    }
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
    // Brings the queue to the second animation, which doesn't want to play. The queue ends there
    // instead of going on to the third.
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
    // The label is 400 wide, so x = -100 and x = 185 both lie on it, but just the second hits the
    // linked word.
    tap({-100, 0});
    EXPECT_EQ(service<OutsidePages>().lastOpened, "");
    tap({185, 0});
    EXPECT_EQ(service<OutsidePages>().lastOpened, ExtentionMethods::getCommunityLink());
}
