// The small card of another player, with the way to their team:
//
//     getPopup<AboutUserPopup>().open(player);
#pragma once
#include "core/vantorel.h"
#include "engine/ui/text.h"
#include "records/teams/team_detail.h"
#include "social/friends/profile_picture_controller.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

// Opened again for another player, the same popup is refilled, so each field has to be set or
// cleared on every opening.
class AboutUserPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(AboutUserPopup, PopOpenCloseAnim, avatar, ID, DisplayName, Country, ReachLevel, TeamID, Help,
                   RequestHeart, Parent, noTeam, teamName, teamDescription, teamIcon)
    ACTIONS(ShowTeamDetail)

    Ref<ProfilePictureController> avatar;
    Ref<Text> ID, DisplayName, Country, ReachLevel, TeamID, Help, RequestHeart;
    Ref<Object> Parent;  // holds the team
    Ref<Object> noTeam;
    Ref<Text> teamName, teamDescription;
    Ref<Image> teamIcon;

    void open(const Player&);
    void ShowTeamDetail();

private:
    void SetData();
    // A null team hides the team's half and shows the teamless one.
    void showTeam(const Team&);
    Routine loadTeam();

    // Empty until the first opening, which ignores a null player. SetData and ShowTeamDetail rely
    // on it being set.
    Player userDetail_;
};

}  // namespace vantorel
