/*
 * Runs birds and clouds frame by frame and compares their position, scale, opacity and lifetime
 * with what their settings demand. Most are made as children of `page`, where the tests also look
 * for those that the generator adds. Settings that are read at the start are filled in while the
 * object is inactive, and switching it on then begins the movement.
 */
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "support/interface_test.h"
#include "ui/decoration/birds.h"
#include "ui/decoration/clouds.h"

using namespace vantorel;

struct DecorationTest : InterfaceTest {
    Object& page = add(canvas, "Page", {2424, 0}, {});
};

TEST_F(DecorationTest, BirdsAndCloudsMakeSixtyStepsASecondAtAnyFrameRate) {
    for (const char* name : {"ui/decoration/bird", "ui/decoration/cloud"})
        for (const int frameRate : {30, 60, 144}) {
            auto& drifting = create(name, page).need<Drifting>();
            // This is 1000 steps away, while two seconds make 120, so nothing is removed before
            // the check. Using xSpeed as a factor also gives it the right sign.
            drifting.removalX = drifting.xSpeed * 1000;
            for (int frame = 0; frame < 2 * frameRate; frame++) game.step(1. / frameRate);
            EXPECT_NEAR(drifting.object().position.x / PixelsPerUnit, drifting.xSpeed * 120, .01) << name << frameRate;
        }
}

TEST_F(DecorationTest, BirdsStartAfterTwoSecondsAndLeaveAtTheEndOfTheirPage) {
    auto& camel = canvas.add("Camel").add<Animator>();
    // Keeps the generator from starting before its template and camel are set.
    page.setActive(false);
    auto& generator = page.add<BirdsGenerator>();
    generator.birdTemplate = "ui/decoration/bird";
    generator.camel1 = &camel;
    page.setActive(true);
    steps(1.9);
    EXPECT_FALSE(camel.enabled());
    EXPECT_EQ(page.childCount(), 0);
    steps(3.2);
    EXPECT_TRUE(camel.enabled());
    ASSERT_EQ(page.childCount(), 2);

    const Ref<Object> first = &page.child(0);
    float lastX = 0;
    for (int frame = 0; frame < 60 * 20 && first; frame++) {
        // The last place seen before the step in which the bird vanishes, hence the tolerance of 2
        // below.
        lastX = first->position.x;
        steps(1. / 60);
    }
    EXPECT_FALSE(first);
    EXPECT_NEAR(lastX, 400, 2);
    for (Object* bird : page.children())
        EXPECT_EQ(bird->scale.x <= .075f, bird->getInChildren<Image>()->colour.a <= .7f);
}

TEST_F(DecorationTest, ACloudThatStartsOpaqueFadesOutAndReturns) {
    auto& cloud = create("ui/decoration/cloud", page).need<CloudMovement>();
    cloud.transperency = 1.5f;
    cloud.removalX = -100;
    const Image& image = cloud.object().need<Image>();
    for (const float alpha : {1.f, 0.f, 1.f}) {
        steps(1. / 60);
        // The exact comparison needs an opacity that stops precisely at 0 and 1, also when it
        // began at 1.5.
        for (int frame = 0; frame < 1000 && image.colour.a != alpha; frame++) steps(1. / 60);
        EXPECT_EQ(image.colour.a, alpha);
    }
}

TEST_F(DecorationTest, ABirdFliesItsRouteFacingForwardsAndThenRests) {
    Object& bird = page.add("Bird");
    Object& picture = bird.add("Picture");
    auto& movement = bird.add<BirdMovementWorld6>();
    const auto restartWith = [&](std::vector<Vec2> ends) {
        // The new route is taken up when the bird becomes active again.
        bird.setActive(false);
        movement.startPos = {{5, 1}};
        movement.endPos = std::move(ends);
        bird.setActive(true);
    };
    restartWith({{-5, 1}, {-5, 2}});
    steps(1);
    EXPECT_EQ(bird.position, Vec2{}) << "the lists differ in length";

    restartWith({{-5, 2}});
    // A route's 5 is a position of 500. The bird heads for -5, so it is mirrored by a negative
    // scale.
    EXPECT_NEAR(bird.position.x, 500, 1);
    EXPECT_LT(bird.scale.x, 0);
    steps(9.1);
    EXPECT_NEAR(bird.position.x, -500, 1);
    EXPECT_FALSE(picture.active());
    steps(9);
    EXPECT_TRUE(picture.active());

    bird.setActive(false);
    const Vec2 stopped = bird.position;
    steps(1);
    EXPECT_EQ(bird.position, stopped);
}
