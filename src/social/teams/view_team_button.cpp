/*
 * Unfolds a button next to a team's name or badge, holds it for a moment, then folds and destroys
 * it. While cloneView refers to a live button, further calls do nothing.
 */
#include "social/teams/view_team_button.h"

#include "engine/loading/scenes.h"
#include "social/teams/popup_manager.h"

namespace vantorel {

DEFINE_COMPONENT(ViewButtonScript)

namespace {
constexpr float UnfoldSeconds = .25f, ShownSeconds = .65f, FoldSeconds = .3f;
}

// Only folds the button. Destroying it is left to the sequence that ViewTeamClick has started.
void ViewButtonScript::OnClick() {
    PopupManager::openTeam(teamId);
    scaleTo(object(), {1, 0}, FoldSeconds).realTime();
}

void ViewTeamButtonController::ViewTeamClick(const TeamDetail& team, Object& place) {
    if (cloneView) return;
    // Beside the place and not inside it, so that nothing else of the row covers it.
    Object& button = create("social/teams/view_team_button", *place.parent());
    button.setWorldPosition(place.worldPosition());
    cloneView = &button.need<ViewButtonScript>();
    cloneView->teamId = team.TeamID;
    button.scale = {1, 0};
    // Runs for 0.25 + 0.65 + 0.25 = 1.15 seconds. Destroying the button at the end lets the next
    // call show a new one.
    Sequence(*cloneView)
        .append(scaleTo(button, 1, UnfoldSeconds))
        .wait(ShownSeconds)
        .append(scaleTo(button, {1, 0}, UnfoldSeconds))
        .realTime()
        .then([&button] { destroy(button); });
}

}  // namespace vantorel
