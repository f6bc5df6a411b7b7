/*
 * Drives a scene of small probe components through fixed clock steps and checks what the world
 * does with them: life cycle, failures, copies, transforms, routines and signals. Teller writes
 * its callbacks into the shared callLog, which the fixture clears and takeCallLog empties on
 * reading, so an expected string covers only what happened since the last read. Worker's routines
 * leave their progress in its fields, where the tests can read it between steps. A test that
 * provokes an error on purpose has to declare it in expectedErrors.
 */
#include <gtest/gtest.h>

#include "engine/base/signal.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"
#include "engine/scene/world.h"
#include "support/game_test.h"

using namespace engine;

namespace {

std::string callLog;  // what happened, in order

class Teller : public Component {
    // The copy test relies on both fields being named here: it expects them again in the copied
    // component.
    COMPONENT(Teller, friendly, number)
    Ref<Teller> friendly;
    int number = 0;

    // Each entry ends in a space, as in "A:wake ", so the expected strings end in one too.
    void record(const char* what) { callLog += object().id() + ":" + what + " "; }
    void onWake() override { record("wake"); }
    void onEnable() override { record("enable"); }
    void onStart() override { record("start"); }
    void onUpdate(float) override { record("update"); }
    void onDisable() override { record("disable"); }
    void onDestroy() override { record("destroy"); }
};
DEFINE_COMPONENT(Teller)

class Thrower : public Component {
    COMPONENT(Thrower)
    void onUpdate(float) override { throw std::runtime_error("burnt"); }
};
DEFINE_COMPONENT(Thrower)

class Worker : public Component {
    COMPONENT(Worker)
    int steps = 0;
    bool finished = false;

    // Counts only after a full second has passed, and has no end of its own: it must be ended from
    // outside.
    Routine work() {
        while (true) {
            co_await seconds(1);
            steps++;
        }
    }
    Routine outer() {
        co_await inner();
        finished = true;
    }
    // Leaves steps at 10 and then waits until someone else raises it, so a test can hold the
    // routine between its two waits.
    Routine inner() {
        co_await realSeconds(1);
        steps = 10;
        co_await until([this] { return steps > 10; });
    }
    // The switch-off doesn't cut the routine short at once: the code up to the next wait still
    // runs, so steps becomes 1. A 2 would mean it was resumed on an inactive object.
    Routine switchesItselfOff() {
        co_await nextFrame();
        object().setActive(false);
        steps = 1;
        co_await nextFrame();
        steps = 2;
    }
    // The wait comes first so that the exception leaves during a game step and not in the call
    // that starts the routine.
    Routine fails() {
        co_await nextFrame();
        throw std::runtime_error("spilt");
    }
};
DEFINE_COMPONENT(Worker)

struct WorldTest : GameTest {
    WorldTest() { callLog.clear(); }
    Object& scene = world().scene();
    std::string takeCallLog() { return std::exchange(callLog, ""); }
};

}  // namespace

TEST_F(WorldTest, LivesInOrder) {
    Object& off = scene.add("A");
    off.setActive(false);
    off.add<Teller>();
    off.add("B").add<Teller>();
    // B is active itself but sits under an inactive parent, so neither has woken yet.
    EXPECT_EQ(takeCallLog(), "");
    off.setActive(true);
    // The whole tree wakes before the first enable, so onEnable can count on its children being
    // awake.
    EXPECT_EQ(takeCallLog(), "A:wake B:wake A:enable B:enable ");
    game.step(.1);
    // Start waits for the next step, and both starts come before the first update.
    EXPECT_EQ(takeCallLog(), "A:start B:start A:update B:update ");
    off.need("B").setActive(false);
    game.step(.1);
    EXPECT_EQ(takeCallLog(), "B:disable A:update ");
    off.need("B").setActive(true);
    // Destroying only marks the object. It still gets its update in the next step and goes at the
    // end of it, which is why the reference made afterwards is still true.
    destroy(off);
    Ref<Object> ref = &off;
    EXPECT_TRUE(ref);
    game.step(.1);
    // B is enabled again but not started again, since start happens once in a life.
    EXPECT_EQ(takeCallLog(), "B:enable A:update B:update A:disable B:disable A:destroy B:destroy ");
    EXPECT_FALSE(ref);
    EXPECT_THROW(ref->path(), std::logic_error);
}

TEST_F(WorldTest, WhatIsEndingIsNotSwitchedOnAgain) {
    class Clinger : public Teller {
        void onDestroy() override {
            Teller::onDestroy();
            object().setActive(true);
            setEnabled(true);
        }
    };
    // A goes as a whole object, B loses only its component. The log shows the component leaving
    // first, although it was destroyed second.
    destroy(scene.add("A").add<Clinger>().object());
    destroy(scene.add("B").add<Clinger>());
    takeCallLog();
    game.step(.1);
    // A second step would log another enable or update if the calls in onDestroy had revived
    // anything.
    game.step(.1);
    EXPECT_EQ(takeCallLog(), "A:start B:start A:update B:update B:disable B:destroy A:disable A:destroy ");
}

TEST_F(WorldTest, AFailingComponentDoesNotStopTheOthers) {
    scene.add("A").add<Thrower>();
    scene.add("B").add<Teller>();
    game.step(.1);
    EXPECT_EQ(takeCallLog(), "B:wake B:enable B:start B:update ");
    // A is updated before B, so B's update in the log shows that the step went on after the
    // exception.
    EXPECT_EQ(game.errorTexts(), std::vector<std::string>{"Thrower of 'A': burnt"});
    expectedErrors = 1;
}

TEST_F(WorldTest, CopiesKeepFieldsAndTurnInnerReferences) {
    Object& plate = scene.add("Plate");
    Teller &outer = plate.add<Teller>(), &inner = plate.add("Food").add<Teller>(),
           &other = scene.add("Cup").add<Teller>();
    // One reference stays inside the plate and the other leads out to the cup. In the copy the
    // first must point to the copied food, while the second keeps pointing to the same cup.
    outer.friendly = &inner;
    inner.friendly = &other;
    inner.number = 7;
    Object& copied = copy(plate, scene);
    EXPECT_EQ(copied.path(), "Plate-2");
    EXPECT_EQ(copied.need<Teller>().friendly, copied.need("Food").get<Teller>());
    EXPECT_EQ(copied.need("Food").need<Teller>().friendly, &other);
    EXPECT_EQ(copied.need("Food").need<Teller>().number, 7);
}

TEST_F(WorldTest, AnObjectKeepsItsWorldTransformInANewParent) {
    Object &turned = scene.add("Turned"), &coin = scene.add("Coin");
    turned.position = {5, 1};
    turned.rotation = 90;
    turned.scale = {2, 2};
    coin.position = {3, 4};
    // The coin lies (-2, 3) away from a parent that is turned and twice as large, so its local
    // values have to change for its world position and angle to stay.
    coin.setParent(turned);
    EXPECT_NEAR(coin.worldPosition().x, 3, 1e-5);
    EXPECT_NEAR(coin.worldPosition().y, 4, 1e-5);
    EXPECT_NEAR(coin.world().degrees(), 0, 1e-4);
    coin.setParent(scene, false);
    EXPECT_NEAR(coin.worldPosition().x, coin.position.x, 1e-5);
    // A parent can't move under its own child, as the tree would become a loop.
    EXPECT_THROW(turned.setParent(turned.add("Inner")), std::logic_error);
}

TEST_F(WorldTest, AnchorsStretchAndHold) {
    Object& panel = scene.add("Panel");
    panel.size = {400, 200};
    Object& corner = panel.add("Corner");
    corner.anchorMin = corner.anchorMax = corner.pivot = {1, 1};
    corner.size = {50, 50};
    corner.position = {-10, -10};
    // The panel is centred on its origin, so its far corner is at (200, 100), and the offset of
    // -10 each way gives (190, 90).
    EXPECT_EQ(corner.localPosition(), (Vec2{190, 90}));
    Object& filled = panel.add("Filled");
    filled.anchorMin = {0, 0};
    filled.anchorMax = {1, .5f};
    filled.size = {-20, 0};
    // With anchors apart, size is added to the stretch: 400 - 20 = 380 wide and half of 200 = 100
    // high, measured from the middle. The stretch runs from -100 to 0 in height, hence the centre
    // at -50.
    EXPECT_EQ(filled.box(), (Box{{-190, -50}, {190, 50}}));
    EXPECT_EQ(filled.localPosition(), (Vec2{0, -50}));
}

TEST_F(WorldTest, RoutinesEndWithTheirObject) {
    Worker& worker = scene.add("A").add<Worker>();
    Routine routine = worker.work();
    // 25 steps make 2.5 seconds, so two full seconds are counted, with half a second to spare
    // against rounding.
    for (int i = 0; i < 25; i++) game.step(.1);
    EXPECT_EQ(worker.steps, 2);
    // While the hold is taken the same 2.5 seconds add nothing, yet the routine isn't ended.
    game.clock.holds.take(worker);
    for (int i = 0; i < 25; i++) game.step(.1);
    EXPECT_EQ(worker.steps, 2);
    game.clock.holds.drop(worker);
    worker.object().setActive(false);
    // Switching the object off ends its routines for good, and one begun while it is off doesn't
    // run either.
    EXPECT_FALSE(routine.running());
    EXPECT_FALSE(worker.work().running());

    worker.object().setActive(true);
    routine = worker.switchesItselfOff();
    for (int i = 0; i < 5; i++) game.step(.1);
    EXPECT_EQ(worker.steps, 1);
    EXPECT_FALSE(routine.running());
}

TEST_F(WorldTest, RoutinesThatAreDueWaitWhenAnotherStopsTheTime) {
    Worker& worker = scene.add("A").add<Worker>();
    // Both callbacks fall due in the same step. The first stops the time, so the second has to
    // wait until the hold is dropped: 1 after the first round, 2 after the next.
    for (int i = 0; i < 2; i++)
        after(worker, 1, [&] {
            worker.steps++;
            game.clock.holds.take(worker);
        });
    for (int expected : {1, 2}) {
        for (int i = 0; i < 15; i++) game.step(.1);
        EXPECT_EQ(worker.steps, expected);
        game.clock.holds.drop(worker);
    }
}

TEST_F(WorldTest, RoutinesWaitForTheirSteps) {
    Worker& worker = scene.add("A").add<Worker>();
    Routine routine = worker.outer();
    for (int i = 0; i < 15; i++) game.step(.1);
    EXPECT_EQ(worker.steps, 10);
    // The second of waiting is over, but 10 > 10 is false, so inner and with it outer still wait.
    EXPECT_FALSE(worker.finished);
    worker.steps = 11;
    game.step(.1);
    EXPECT_TRUE(worker.finished);

    worker.finished = false;
    routine = worker.outer();
    // Stopping outer has to stop the inner routine it waits for, or steps would fall from 11 back
    // to 10 within these three seconds.
    routine.stop();
    for (int i = 0; i < 30; i++) game.step(.1);
    EXPECT_EQ(worker.steps, 11) << "the step went on without the routine that owned it";

    // The returned Routine is dropped at once, yet the routine runs on and throws the one expected
    // error.
    worker.fails();
    Answer<std::string> answer;
    std::string received;
    int captured = 4;
    // The lambda is a temporary and captured is read only after the wait, so "yes4" also shows
    // that run keeps the lambda alive. Of the two answers given, the first counts.
    run(worker, [&received, answer, captured]() -> Routine { received = co_await answer + std::to_string(captured); });
    game.step(.1);
    answer.give("yes");
    answer.give("no");
    game.step(.1);
    EXPECT_EQ(received, "yes4");
    expectedErrors = 1;
}

TEST_F(WorldTest, SignalsReachAllWhoListenStill) {
    Signal<int> served;
    int sum = 0;
    Worker &a = scene.add("A").add<Worker>(), &b = scene.add("B").add<Worker>();
    served.listen(a, [&](int coins) { sum += coins; });
    served.listen(b, [&](int) {
        served.leave(a);
        throw std::runtime_error("dropped");
    });
    served.listen([&](int coins) { sum += 100 * coins; });
    served.raise(1);
    // The listener of a has added 1 before it is removed, and the last one adds 100 despite the
    // exception before it.
    EXPECT_EQ(sum, 101);
    EXPECT_EQ(game.errors(), 1);
    destroy(b.object());
    game.step(.1);
    served.raise(2);
    // a has left and b is destroyed, so only the listener without an owner adds its 200 to 101,
    // and no second error comes.
    EXPECT_EQ(sum, 301);
    expectedErrors = 1;
}
