// The duel in a level: a card at its start, and a strip beside the "level complete" popup.
#pragma once
#include "engine/motion/animator.h"
#include "events/rivals/lightning_clash_players.h"

namespace vantorel {

/// The card shows both players and stops the level until it has left or is tapped.
class LightningClash_GamePlayStartPanel : public Component {
    COMPONENT(LightningClash_GamePlayStartPanel, players, animator)
    ACTIONS(Click, Leave)

    Ref<LightningClashPlayers> players;
    Ref<Animator> animator;

    void Click();
    void Leave();

    void onWake() override;
};

class LightningClash_LevelCompletePanel : public Component {
    COMPONENT(LightningClash_LevelCompletePanel)

    static inline Ref<LightningClash_LevelCompletePanel> instance;

    /// Shows how the duel stands after a won level.
    void UpdateScoreAtLevelComplete();

    void onWake() override { instance = this; }
    void onStart() override { ActiveStartPanel(); }

private:
    Routine ActiveStartPanel();
};

}  // namespace vantorel
