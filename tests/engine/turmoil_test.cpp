// A stress test: components toggle, move, copy and destroy random objects from within every callback.
#include "engine/input/input.h"
#include "engine/motion/tween.h"
#include "engine/scene/routine.h"
#include "engine/sprites/touch_area.h"
#include "engine/ui/button.h"
#include "support/game_test.h"

using namespace engine;

namespace {

void makeMischief();

class Imp : public Component {
    COMPONENT(Imp)
    void onWake() override { maybe(.1f); }
    void onEnable() override { maybe(.1f); }
    void onStart() override { prowl(); }
    void onUpdate(float) override { maybe(.02f); }
    void onLateUpdate(float) override { maybe(.02f); }
    void onDisable() override { maybe(.1f); }
    void onDestroy() override { maybe(.2f); }

    static void maybe(float chance) {
        // Draws from the game's own generator, so a seed repeats the same sequence of events.
        if (game().random.chance(chance)) makeMischief();
    }
    Routine prowl() {
        // Each round has one chance in ten of being the last, so the routine ends by itself after
        // about ten rounds.
        while (!game().random.chance(.1f)) {
            co_await seconds(game().random.range(0.f, .2f));
            makeMischief();
            co_await moveTo(object(), {game().random.range(-5.f, 5.f), 0}, .1f);
        }
    }
};
DEFINE_COMPONENT(Imp)

void makeMischief() {
    // Mischief sets off callbacks that make mischief again, sometimes before the outer call has
    // returned. Four calls may be nested; a fifth returns at once. Each way out after the
    // increment has to reach the decrement at the end.
    static int depth = 0;
    if (depth == 4) return;
    depth++;
    Random& random = game().random;
    std::vector<Object*> all = findAll([](const Object&) { return true; }, true);
    // An earlier round may have destroyed the last object, and pick() needs something to choose
    // from.
    if (all.empty()) all = {&world().scene().add("Root")};
    Object &one = *random.pick(all), &other = *random.pick(all);
    Imp* imp = one.get<Imp>();
    switch (random.range(0, 12)) {
        case 0:
            destroy(one);
            break;
        case 1:
            one.setActive(false);
            break;
        case 2:
            one.setActive(true);
            break;
        case 3:
            // An object must not be moved below its own descendant, which would close a circle.
            if (!other.isInside(one)) one.setParent(other);
            break;
        case 4:
            // Copies bring their children along, so without a limit the scene could grow faster
            // than it is destroyed.
            if (all.size() < 100) copy(one, other);
            break;
        case 5:
            if (imp) destroy(*imp);
            break;
        case 6:
            if (imp) imp->setEnabled(!imp->enabled());
            break;
        case 7:
            punch(one, one.scale, {1, 1}, .1f).finally(other, makeMischief);
            break;
        case 8:
            Sequence(one).append(scaleTo(one, 1, .1f)).call(makeMischief);
            break;
        case 9:
            killTweens(one);
            break;
        case 10:
            one.size = {5, 5};
            one.add<TouchArea>().press.add(makeMischief);
            one.add<Button>().click.add(makeMischief);
            break;
        default:
            if (all.size() < 100) one.add("Imp").add<Imp>();
    }
    depth--;
}

}  // namespace

TEST_F(GameTest, TheWorldSurvivesTurmoil) {
    for (uint64_t seed = 1; seed <= 40; seed++) {
        game.random = Random(seed);
        for (int frame = 0; frame < 200; frame++) {
            Vec2 place{game.random.range(-5.f, 5.f), game.random.range(-5.f, 5.f)};
            // Even frames press and odd ones release, so touches also reach the buttons made by
            // the mischief.
            frame % 2 ? state<Input>().release(0) : state<Input>().press(0, place);
            makeMischief();
            game.step(1. / 60);
        }
        // The next seed starts without the objects of this one.
        world().replaceScene("Next");
    }
}
