/*
 * Copies the running level's target, progress and special constraint from the GameController into
 * the widgets, so it must run while that level still exists.
 */
#include "progression/ending/level_goal.h"

#include <algorithm>

#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/level_pictures.h"

namespace vantorel {

DEFINE_COMPONENT(LevelGoal)

void LevelGoal::Show() {
    const GameController& level = *GameController::instance;
    const int reached = level.GetCurrentAchievedValue();
    picture->picture = pictureOf(level.targetKind);
    progress->text = std::to_string(reached) + " / " + std::to_string(level.TargetValue);
    bar->set(0);
    bar->fill->setActive(reached > 0);
    // Reaching 9 of 12 fills the bar to 0.75. The minimum caps a surpassed target at a full bar,
    // and the maximum avoids a division by zero.
    bar->riseTo(std::min(1.f, float(reached) / float(std::max(1, level.TargetValue))));
    rule->object().setActive(level.specialConstraint != SpecialConstraint::NO_CONSTRAINT);
    rule->picture = pictureOf(level.specialConstraint);
}

}  // namespace vantorel
