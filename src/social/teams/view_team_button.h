// A small button that pops up over the name or the badge of a team, and opens the team:
//
//     state<ViewTeamButtonController>().ViewTeamClick(*team, row.teamIcon->object());
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "records/teams/team_detail.h"

namespace vantorel {

/// The template social/teams/view_team_button.
class ViewButtonScript : public Component {
    COMPONENT(ViewButtonScript)
    ACTIONS(OnClick)

    std::string teamId;

    void OnClick();
};

/// state<ViewTeamButtonController>()
class ViewTeamButtonController : public Mortal {
public:
    /// Shows the button in the middle of `place` for about a second. Does nothing while another one is shown.
    void ViewTeamClick(const TeamDetail&, Object& place);

private:
    Ref<ViewButtonScript> cloneView;
};

}  // namespace vantorel
