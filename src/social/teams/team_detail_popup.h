// A team with its members. From here a player joins, changes or leaves a team, and its leader manages the members.
//
//     PopupManager::openTeam(id);  // loads the members first
#pragma once
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "records/documents/documents.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

/// What the detail and the summary of a team share: its facts, and the buttons for its members.
class AboutTeam : public Component {
    COMPONENT(AboutTeam, teamIcon, teamID, teamName, teamType, typeIcon, teamScore, requiredLevel, helps, members,
              teamSlogan, LeaveBtn, EditBtn, ClearChatBtn, memberPicture)
    ACTIONS(LeaveClick, ChangeClick, ClearChatHistoryClick)

    Ref<Image> teamIcon, typeIcon;
    Ref<Text> teamID, teamName, teamType, teamScore, requiredLevel, helps, members, teamSlogan;
    Ref<Object> LeaveBtn, EditBtn, ClearChatBtn;  // the last two are the leader's
    Ref<Object> memberPicture;                    // optional: shown to the others in their place

    void SetData(const TeamDetail&);

    void LeaveClick();
    void ChangeClick();  // edits the team
    void ClearChatHistoryClick();
};

class AboutJoinTeamPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(AboutJoinTeamPopup, PopOpenCloseAnim, about, list, fewMembers, JoinBtn, RequestingBtn)
    ACTIONS(AboutJoinClick)

    Ref<AboutTeam> about;
    Ref<LongList> list;
    Ref<EmptyNotice> fewMembers;  // below a short list
    Ref<Button> JoinBtn;
    Ref<Object> RequestingBtn;  // the player has asked to join

    void open(const Team&);  // OpenPanel alone shows the player's own team

    void AboutJoinClick();

    void onCreated() override;
    void onOpening() override;
    void onClosed() override { request_.stop(); }

private:
    void SetData();
    void showFacts();  // and the buttons
    void refreshSoon();
    void showJoinButton();
    void join();

    Team teamDetail;
    std::vector<Player> members;    // in the order of the rows
    Listening request_;             // to join a private team
    std::optional<bool> hasAsked_;  // unknown until the store has said so
    Routine refreshing_;
};

/// The summary of the player's own team.
class AboutLeaveTeamPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(AboutLeaveTeamPopup, PopOpenCloseAnim, about)

    Ref<AboutTeam> about;

    void onCreated() override;
    void onShown() override { UpdatePopup(); }

private:
    void UpdatePopup();
};

}  // namespace vantorel
