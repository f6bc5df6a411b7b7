/*
 * Drives tweens by hand and checks the values and callbacks they leave behind. TweenTest owns a
 * Game and one object, plate; a test starts tweens on it, lets time go by with pass() and reads
 * the fields. record() makes callbacks that add a word to calls, so a single string shows what was
 * called, in which order and how often. Most easing is set to linear where a value is read
 * halfway, which keeps the expected numbers simple.
 */
#include "engine/motion/tween.h"

#include <gtest/gtest.h>

#include "engine/scene/game.h"

namespace engine {
namespace {

// Has the fields that fadeTo, colourTo and fillTo change: alpha, colour and amount.
struct Glow : Component {
    COMPONENT(Glow, alpha, colour, amount)
    float alpha = 1, amount = 0;
    Colour colour;
};
DEFINE_COMPONENT(Glow)

struct TweenTest : testing::Test {
    // Has to stay before plate: members are initialised in the order of their declaration, and
    // plate is created in the world of this game.
    Game run;
    Object& plate = state<World>().scene().add("Plate");
    std::string calls;

    Tween::Callback record(const std::string& word) {
        return [this, word] { calls += word + " "; };
    }
    // Moves the tweens on without a whole game step. Real time is at least as long as game time,
    // so pass(0, 1) is a second in which the game stands still.
    void pass(float seconds, float realSeconds = 0) { state<Tweens>().step(seconds, std::max(seconds, realSeconds)); }
    // Errors in callbacks are counted, not thrown, so each test is checked for them here. One that
    // causes errors on purpose has to call forgetErrors() first.
    ~TweenTest() override { EXPECT_EQ(run.errors(), 0); }
};

TEST(Ease, BeginsAndEndsWhereItShould) {
    // Goes through the names of the enumeration, so an ease that is added there is tested as well.
    for (const auto& [name, value] : namesOf(Ease{}).all()) {
        EXPECT_NEAR(eased(Ease(value), 0), 0, 1e-4) << name;
        EXPECT_NEAR(eased(Ease(value), 1), 1, 1e-4) << name;
        if (name.starts_with("InOut")) {
            EXPECT_NEAR(eased(Ease(value), .5f), .5f, 1e-4) << name;
        }
    }
    // Points that tell the curves apart: InQuad gives .5 * .5 = .25, InOutCubic 4 * .25³ = .0625
    // and OutExpo 1 - 2^-1 = .5. The Back and Elastic curves leave the range from 0 to 1, and
    // OutBounce first touches 1 at 1 / 2.75.
    struct {
        Ease ease;
        float part, expected;
    } cases[] = {
        {Ease::InQuad, .5f, .25f},         {Ease::OutQuad, .5f, .75f},       {Ease::InOutCubic, .25f, .0625f},
        {Ease::OutBack, .5f, 1.0877f},     {Ease::InBack, .5f, -.0877f},     {Ease::OutBounce, 1 / 2.75f, 1},
        {Ease::OutElastic, .15f, 1.3536f}, {Ease::InOutSine, .25f, .14645f}, {Ease::OutExpo, .1f, .5f},
    };
    for (auto c : cases) EXPECT_NEAR(eased(c.ease, c.part), c.expected, 1e-3) << nameOf(c.ease);
}

TEST(Curve, PassesItsPoints) {
    auto curve = fromData<Curve>("0 0  0.5 1.2  1 1");
    EXPECT_FLOAT_EQ(curve(-1), 0);
    EXPECT_FLOAT_EQ(curve(.5f), 1.2f);
    EXPECT_FLOAT_EQ(curve(2), 1);
    // A straight line from (0, 0) to (.5, 1.2) would give exactly .6 here, so the curve has to
    // bulge above it.
    EXPECT_GT(curve(.25f), .6f);
    EXPECT_EQ(fromData<Curve>(toData(curve)), curve);
    // Three numbers leave a point without its second half; in the next text the points run
    // backwards.
    EXPECT_THROW(fromData<Curve>("0 0 1"), DataError);
    EXPECT_THROW(fromData<Curve>("1 0  0 1"), DataError);
}

TEST_F(TweenTest, MovesTurnsScalesAndColours) {
    auto& glow = plate.add<Glow>();
    moveTo(plate, {4, 2}, 1).ease(Ease::Linear);
    scaleTo(plate, 3, 1).ease(Ease::InQuad);
    fadeTo(glow, 0, 1).ease(Ease::Linear);
    colourTo(glow, {0, 0, 0, 1}, 1).ease(Ease::Linear);
    fillTo(glow, 1, 1).ease(Ease::Linear);
    float number = 0;
    change(plate, 10, 20, 1, [&](float now) { number = now; }).ease(Ease::Linear);
    pass(.5f);
    EXPECT_EQ(plate.position, Vec2(2, 1));
    // InQuad has covered a quarter of the way at half time: 1 + .25 * 2 = 1.5.
    EXPECT_EQ(plate.scale, Vec2(1.5f, 1.5f));
    EXPECT_FLOAT_EQ(glow.alpha, .5f);
    EXPECT_EQ(glow.colour, Colour(.5f, .5f, .5f, 1));
    EXPECT_FLOAT_EQ(glow.amount, .5f);
    EXPECT_FLOAT_EQ(number, 15);
    // Far past the end, and the values still stop exactly at their goals.
    pass(9);
    EXPECT_EQ(plate.position, Vec2(4, 2));
    EXPECT_FLOAT_EQ(number, 20);
    EXPECT_EQ(state<Tweens>().running(), 0);
}

TEST_F(TweenTest, TurnsTheShorterWayUnlessGivenAnAmount) {
    plate.rotation = 350;
    turnTo(plate, 10, 1).ease(Ease::Linear);
    pass(.25f);
    // From 350 to 10 is 20 degrees forwards, not 340 back. The turn runs from -10 to 10, so a
    // quarter of it gives -5.
    EXPECT_FLOAT_EQ(plate.rotation, -5);
    pass(1);
    EXPECT_FLOAT_EQ(plate.rotation, 10);
    turnBy(plate, 720, 1).ease(Ease::Linear);
    pass(.5f);
    // turnBy keeps whole turns: half of 720 added to 10.
    EXPECT_FLOAT_EQ(plate.rotation, 370);
}

TEST_F(TweenTest, MovesInTheWorldWhereverTheParentStands) {
    plate.position = {10, 0};
    plate.scale = {2, 2};
    Object& food = plate.add("Food");
    // Goals are places in the world. The food starts at (10, 0) with its parent, so halfway it is
    // at x 12 and at the top of its jump, 3 high, although the parent's scale is 2.
    jumpTo(food, {14, 0}, 3, 1).ease(Ease::Linear);
    pass(.5f);
    EXPECT_EQ(food.worldPosition(), Vec2(12, 3));
    pass(.5f);
    EXPECT_EQ(food.worldPosition(), Vec2(14, 0));
    moveAlong(food, {{14, 4}, {18, 4}}, 1).ease(Ease::Linear);
    pass(.5f);
    // The path is 4 up and 4 to the right, so its middle is near the corner.
    EXPECT_NEAR((food.worldPosition() - Vec2{14, 4}).length(), 0, .3f);
    pass(.5f);
    EXPECT_EQ(food.worldPosition(), Vec2(18, 4));
}

TEST_F(TweenTest, PunchAndShakeComeToRestWhereTheyBegan) {
    punch(plate, plate.scale, {-.2f, -.2f}, 1, 5, .2f);
    shake(plate, plate.position, 1, 1);
    pass(.1f);
    EXPECT_LT(plate.scale.x, .85f);
    EXPECT_NE(plate.position, Vec2());
    // The scale is away from 1 at this moment. Taking it as the place to rest would leave the
    // plate a little smaller after each tap.
    punch(plate, plate.scale, {-.2f, -.2f}, 1);  // tapped again while it swings
    pass(1.1f);
    EXPECT_EQ(plate.scale, Vec2(1, 1));
    EXPECT_EQ(plate.position, Vec2());
}

TEST_F(TweenTest, CallsBackInOrderAndOnce) {
    moveTo(plate, {1, 0}, 1)
        .delay(.5f)
        .onStart(record("start"))
        .onUpdate(record("update"))
        .then(record("then"))
        .finally(plate, record("finally"));
    pass(.4f);
    EXPECT_EQ(calls, "");
    // Now .8 seconds have passed, .3 of them after the delay, so the tween has started and updated
    // once.
    pass(.4f);
    EXPECT_EQ(calls, "start update ");
    pass(1);
    pass(1);
    EXPECT_EQ(calls, "start update update then finally ");
}

TEST_F(TweenTest, AFailingCallbackHarmsNobodyElse) {
    moveTo(plate, {1, 0}, 1).then([] { throw std::runtime_error("no plate"); }).then(record("second"));
    // A tween whose update throws is dropped: its then() isn't called, and the second pass adds no
    // further error.
    moveToY(plate, 1, 1).onUpdate([] { throw std::runtime_error("no tray"); }).then(record("never"));
    scaleTo(plate, 2, 1).then(record("third"));
    pass(1);
    pass(1);
    EXPECT_EQ(calls, "second third ");
    EXPECT_EQ(run.errors(), 2);
    run.forgetErrors();
}

TEST_F(TweenTest, LoopsToAndFro) {
    Tween swing = moveToX(plate, 4, 1).ease(Ease::Linear).yoyo().endless();
    moveToY(plate, 4, 1).ease(Ease::Linear).loops(3).then(record("then"));
    pass(.75f);
    pass(.5f);
    // After 1.25 seconds the swing is a quarter into its way back, 4 - 1 = 3, while the loop has
    // begun again from 0 and stands at 1.
    EXPECT_FLOAT_EQ(plate.position.x, 3);
    EXPECT_FLOAT_EQ(plate.position.y, 1);
    pass(1.5f);
    EXPECT_FLOAT_EQ(plate.position.x, 3);
    EXPECT_FLOAT_EQ(plate.position.y, 3);
    pass(1.25f);
    // Four whole legs bring the swing back to 0. The loop ended after three and stays at 4.
    EXPECT_FLOAT_EQ(plate.position.x, 0);
    EXPECT_FLOAT_EQ(plate.position.y, 4);
    EXPECT_EQ(calls, "then ");
    EXPECT_TRUE(swing.running());
    pass(.25f);
    swing.complete();
    EXPECT_FLOAT_EQ(plate.position.x, 4);
    EXPECT_FALSE(swing.running());
}

TEST_F(TweenTest, ObeysItsHandle) {
    Tween walk = moveToX(plate, 4, 1).ease(Ease::Linear).then(record("then")).finally(plate, record("finally"));
    pass(.5f);
    walk.pause();
    pass(1);
    EXPECT_FLOAT_EQ(plate.position.x, 2);
    walk.resume();
    walk.restart();
    EXPECT_FLOAT_EQ(plate.position.x, 0);
    pass(.25f);
    EXPECT_FLOAT_EQ(plate.position.x, 1);
    walk.complete();
    // The second call finds the tween finished, and the callbacks aren't repeated.
    walk.complete();
    EXPECT_FLOAT_EQ(plate.position.x, 4);
    EXPECT_EQ(calls, "then finally ");

    calls.clear();
    moveToX(plate, 0, 1).then(record("then")).finally(plate, record("finally"));
    scaleTo(plate, 2, 1);
    fadeTo(plate.add<Glow>(), 0, 1);
    pass(.5f);
    // Stops the tweens of the object and of its components. A killed tween still calls finally()
    // but not then(), so finally() is the place to tidy up.
    killTweens(plate);
    EXPECT_EQ(calls, "finally ");
    EXPECT_EQ(state<Tweens>().running(), 0);
}

TEST_F(TweenTest, RealTimeGoesOnWhileTheGameStands) {
    moveToX(plate, 1, 1);
    moveToY(plate, 1, 1).realTime();
    pass(0, 1);
    EXPECT_EQ(plate.position, Vec2(0, 1));
}

TEST_F(TweenTest, DiesWithItsTargetAndItsOwner) {
    auto& scene = state<World>().scene();
    Object &icon = scene.add("Icon"), &panel = scene.add("Panel");
    // The first finally() belongs to the plate, which lives on, so it is called when the icon
    // dies. The second belongs to the icon and is silent, as is then().
    moveToX(icon, 1, 1).then(record("icon")).finally(plate, record("landed")).finally(icon, record("icon"));
    // The target survives here; it is the owner given by of() that ends the tween.
    moveToX(plate, 1, 1).of(panel).then(record("panel"));
    Sequence(panel).append(moveToY(plate, 1, 1)).call(record("panel"));
    pass(.5f);
    Vec2 there = plate.position;
    destroy(icon);
    destroy(panel);
    state<World>().sweep();
    pass(1);
    EXPECT_EQ(calls, "landed ");
    EXPECT_EQ(plate.position, there);
    EXPECT_EQ(state<Tweens>().running(), 0);
}

// The first scaling fills second 0 to 1 with the move beside it, the pause lasts until 2 and the
// second scaling until 3. callAt() counts from the start of the sequence, so "half" comes before
// "large" although it is added last.
TEST_F(TweenTest, ASequenceLeadsItsSteps) {
    Sequence()
        .append(scaleTo(plate, 2, 1).ease(Ease::Linear))
        .join(moveToX(plate, 1, .5f).ease(Ease::Linear))
        .call(record("large"))
        .wait(1)
        .append(scaleTo(plate, 1, 1).ease(Ease::Linear).then(record("small")))
        .callAt(.5f, record("half"))
        .then(record("end"));
    pass(.25f);
    EXPECT_FLOAT_EQ(plate.scale.x, 1.25f);
    EXPECT_FLOAT_EQ(plate.position.x, .5f);
    pass(1);
    EXPECT_EQ(calls, "half large ");
    EXPECT_FLOAT_EQ(plate.scale.x, 2);
    // Reaches 2.5 seconds, the middle of the second scaling, between 2 and 1.
    pass(1.25f);
    EXPECT_FLOAT_EQ(plate.scale.x, 1.5f);  // from where the first step left it
    pass(1);
    EXPECT_EQ(calls, "half large small end ");
    EXPECT_FLOAT_EQ(plate.scale.x, 1);
    EXPECT_EQ(state<Tweens>().running(), 0);
}

TEST_F(TweenTest, ALongFrameLeavesNothingOut) {
    Sequence inner;
    inner.append(moveToX(plate, 1, .1f)).call(record("in"));
    Sequence().wait(.5f).append(inner.loops(2)).call(record("out")).loops(2).then(record("end"));
    // The outer sequence takes .5 + 2 * .1 = .7 seconds, twice. One step passes over all of it and
    // still has to make each call in its order.
    pass(60);
    EXPECT_EQ(calls, "in in out in in out end ");
}

TEST_F(TweenTest, ASequenceSwingsBackThroughItsSteps) {
    Sequence()
        .append(moveToX(plate, 1, 1).ease(Ease::Linear))
        .call(record("right"))
        .append(moveToX(plate, 0, 1).ease(Ease::Linear))
        .append(moveToY(plate, 1, 1).ease(Ease::Linear))
        .yoyo()
        .endless();
    pass(2.5f);
    // At 3.5 seconds the sequence of 3 is .5 into its way back, where it was at 2.5: y is .5
    // again. The two passes below reach 1.5 and .5 on the way back, and x is .5 at both. "right"
    // is called once in either direction.
    pass(1);
    EXPECT_EQ(plate.position, Vec2(0, .5f));
    for (int i = 0; i < 2; i++) {
        pass(1);
        EXPECT_NEAR(plate.position.x, .5f, 1e-5);
        EXPECT_EQ(plate.position.y, 0);
    }
    EXPECT_EQ(calls, "right right ");
}

TEST_F(TweenTest, CallbacksMayStartAndKillTweens) {
    Tween other = moveToY(plate, 1, 5);
    // The callback runs inside step(), so the set of tweens grows by a hundred and is emptied
    // while it is being worked through.
    moveToX(plate, 1, 1).then([&] {
        other.kill();
        for (int i = 0; i < 100; i++) moveToX(plate, float(i), 1).then(record("again"));
        killTweens(plate);
    });
    pass(1);
    EXPECT_EQ(calls, "");
    EXPECT_EQ(state<Tweens>().running(), 0);
}

struct Waiter : Component {
    COMPONENT(Waiter)
    bool arrived = false;
    Routine walk() {
        co_await moveTo(object(), {1, 1}, .2f);
        arrived = true;
    }
};
DEFINE_COMPONENT(Waiter)

TEST_F(TweenTest, RoutinesWaitForIt) {
    auto& waiter = plate.add<Waiter>();
    run.step(.1);
    waiter.walk();
    for (int i = 0; i < 5; i++) {
        run.step(.1);
        // One step of .1 isn't enough for a move of .2 seconds, so the routine must still be
        // waiting.
        if (i == 0) {
            EXPECT_FALSE(waiter.arrived);
        }
    }
    EXPECT_TRUE(waiter.arrived);
}

}  // namespace
}  // namespace engine
