// Ask before the player leaves a team, changes to another one, or clears the team's chat.
#pragma once
#include "core/vantorel.h"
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

class ChangeTeamPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(ChangeTeamPopup, PopOpenCloseAnim, oldBadge, newBadge, oldName, newName)
    ACTIONS(YesClick)

    Ref<Image> oldBadge, newBadge;
    Ref<Text> oldName, newName;

    void SetData(const Team& oldteam, const Team& newteam);  // and opens it
    void YesClick();

private:
    Team oldTeam, newTeam;
};

}  // namespace vantorel
