// Animates the chef beside a level's result: she idles, and claps for rewards.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Needs an Animator on the same object with the states "Idle", "Random1", "Random2" and "Clap".
class LevelCompleteCharacterControler : public Component {
    COMPONENT(LevelCompleteCharacterControler, keepsClapping)
    ACTIONS(SetonAnimation)

    bool keepsClapping = false;

    void SetonAnimation();  // claps, then goes on as before unless she keeps clapping
    void onEnable() override { living_ = live(); }

private:
    Routine live();
    Routine clap();
    Routine living_;
};

}  // namespace vantorel
