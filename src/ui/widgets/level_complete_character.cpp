/*
 * Runs one routine at a time, kept in living_: either the endless idling or a clap that may lead
 * back into it.
 */
#include "ui/widgets/level_complete_character.h"

#include "engine/motion/animator.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(LevelCompleteCharacterControler)

Routine LevelCompleteCharacterControler::live() {
    const std::vector<std::string> moods{"Idle", "Random1", "Random2"};
    co_await realSeconds(1);
    for (;;) {
        object().need<Animator>().play(game().random.pick(moods));
        co_await realSeconds(5);
    }
}

Routine LevelCompleteCharacterControler::clap() {
    object().need<Animator>().play("Clap");
    if (keepsClapping) co_return;
    co_await realSeconds(2);
    // Never returns, since live() loops until it is stopped.
    co_await live();
}

void LevelCompleteCharacterControler::SetonAnimation() {
    // Stopped first, or the idling could replace the clap with a random mood.
    living_.stop();
    living_ = clap();
}

}  // namespace vantorel
