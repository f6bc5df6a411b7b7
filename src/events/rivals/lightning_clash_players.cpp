/*
 * Draws the two players of a duel with their points and a bar that they share.
 * LightningClashPlayers fills both sides from one duel and then moves the bar to the player's
 * share of all points gained.
 */
#include "events/rivals/lightning_clash_players.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "engine/motion/tween.h"
#include "events/rivals/rival_row.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(LightningClashPlayer)
DEFINE_COMPONENT(LightningClashPlayers)

void LightningClashPlayer::show(const Rival& rival) {
    const Player player = asPlayer(rival);
    portrait->object().setActive(true);
    portrait->SetData(player);
    showName(*player);
    ScoreText->text = std::to_string(rival.gain());
}

void LightningClashPlayer::showPace(int seconds) {
    // The pace text is optional, so a layout may leave it out.
    if (pace) pace->text = CheckQNL_STORE::IsTester() ? std::to_string(seconds) + " s" : "";
}

void LightningClashPlayer::showNobody() {
    portrait->object().setActive(false);
    Name->text = GetLocalizedString("Opponent");
    ScoreText->text = "0";
}

void LightningClashPlayers::show(const LightningClashUsersClass& duel, float seconds) {
    current->show(duel.CurrentUser);
    current->showPace(duel.PlayTimeAtStartTime);
    opponent->show(duel.OpponentUser);
    opponent->showPace(duel.OpponentUser.LevelTime);
    SetSlider(duel.CurrentUser.gain(), duel.OpponentUser.gain(), seconds);
}

void LightningClashPlayers::SetSlider(int currentScore, int opponentScore, float seconds) {
    constexpr float Least = .3f, Most = .7f;  // so that nobody's half gets too small to see
    const int both = currentScore + opponentScore;
    // Without points the bar is split evenly, which also avoids dividing by zero. A score of 2 to
    // 3 gives .4, while 3 to 1 would give .75 and is held at .7.
    const float share = both < 1 ? .5f : std::clamp(float(currentScore) / float(both), Least, Most);
    // Only the player's half is tweened. The other half and the knob are derived from it at each
    // step, so the three can't come apart.
    change(*this, CurrentSlider->amount, share, seconds).ease(Ease::Linear).realTime().onUpdate([this] {
        OpponentSlider->amount = 1 - CurrentSlider->amount;
        knob->position.x = CurrentSlider->amount * CurrentSlider->object().size.x;
    });
}

}  // namespace vantorel
