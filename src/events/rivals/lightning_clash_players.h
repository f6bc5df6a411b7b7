// Shows the two players of a duel, and the bar that they push to and fro. The duel's popup, the card at a level's start
// and the strip at its end have one each.
#pragma once
#include "events/rivals/lightning_clash.h"
#include "social/teams/leaderboard_rows.h"

namespace vantorel {

class LightningClashPlayer : public CommonCell {
    COMPONENT_FROM(LightningClashPlayer, CommonCell, portrait, pace)

    Ref<ProfilePictureController> portrait;
    Ref<Text> pace;  // for testers; may be missing

    void show(const Rival&);
    void showPace(int seconds);
    /// Shows the opponent who isn't known yet.
    void showNobody();
};

class LightningClashPlayers : public Component {
    COMPONENT(LightningClashPlayers, current, opponent, CurrentSlider, OpponentSlider, knob)

    Ref<LightningClashPlayer> current, opponent;
    Ref<Image> CurrentSlider, OpponentSlider;
    Ref<Object> knob;  // where the two halves of the bar meet

    /// The bar moves to its new state in so many seconds.
    void show(const LightningClashUsersClass&, float seconds);
    void SetSlider(int currentScore, int opponentScore, float seconds);
};

}  // namespace vantorel
