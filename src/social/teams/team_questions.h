// Ask before the player leaves a team, changes to another one, or clears the team's chat.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/input/input.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "records/teams/team_detail.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class LeaveTeamPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(LeaveTeamPopup, PopOpenCloseAnim)
    ACTIONS(YesClick)
    void YesClick();
    void onOpening() override;

private:
    std::string team_;
};

class ClearChatPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(ClearChatPopup, PopOpenCloseAnim)
    ACTIONS(YesClick)
    void YesClick();
};

/// "Yes" appears over "Join" when the server has answered. So the buttons ignore taps for the player's reaction time.
class ChangeTeamPopup : public PopOpenCloseAnim, public MovingContent {
    COMPONENT_FROM(ChangeTeamPopup, PopOpenCloseAnim, oldBadge, newBadge, oldName, newName)
    ACTIONS(YesClick)

    Ref<Image> oldBadge, newBadge;
    Ref<Text> oldName, newName;

    void SetData(const Team& oldteam, const Team& newteam);  // and opens it
    void YesClick();

    bool hasJustChanged(Vec2) const override;
    std::string entryOf(const Object&) const override { return ""; }

private:
    Team oldTeam, newTeam;
    double shownAt_ = 0;  // real time
};

}  // namespace vantorel
