// The order of a frame. Game::step is defined here because it drives all other parts of the engine.
#include "engine/assets/media.h"
#include "engine/base/thread_pool.h"
#include "engine/input/input.h"
#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/routine_scheduler.h"
#include "engine/view/layout.h"

namespace engine {

void Game::step(double seconds) {
    clock.frame++;
    clock.realDelta = float(seconds);
    clock.realTime += seconds;
    clock.uptime += seconds;
    clock.utc = clock.utc + Span::seconds(seconds);

    sounds().step(clock.realTime);
    state<ThreadPool>().step();
    state<Input>().step();
    // This follows the input, so that a tap that pauses the game already affects this frame.
    clock.delta = clock.holds.held() ? 0 : float(seconds) * clock.speed;
    clock.time += clock.delta;

    World& world = state<World>();
    world.start();
    world.update(clock.delta);
    state<RoutineScheduler>().step();
    state<Tweens>().step(clock.delta, clock.realDelta);
    state<Animators>().step(clock.delta, clock.realDelta);
    world.lateUpdate(clock.delta);
    state<Layouts>().step();
    world.sweep();
    frameEnded.raise();
}

}  // namespace engine
