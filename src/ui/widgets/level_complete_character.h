// The chef beside the result of a level: she is glad with the player, and claps for what is won.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Beside an Animator with the states "Idle", "Random1", "Random2" and "Clap".
class LevelCompleteCharacterControler : public Component {
    COMPONENT(LevelCompleteCharacterControler)
    ACTIONS(SetonAnimation)

    void SetonAnimation();  // claps, then goes on as before
    void onEnable() override { living_ = live(); }

private:
    Routine live();
    Routine clap();
    Routine living_;
};

}  // namespace vantorel
