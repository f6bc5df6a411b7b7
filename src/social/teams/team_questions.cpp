/*
 * Carries out a player's Yes to leaving a team, clearing its chat or changing to another one. Each
 * handler first tests the player's present membership, then goes through isAnswered, which closes
 * the popup only when the device is online, and only then starts the change. Leaving and joining
 * pass their result on to the community popup together with the tab to show.
 */
#include "social/teams/team_questions.h"

#include "core/online/internet.h"
#include "engine/scene/game.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/team_module_scriptable.h"
#include "social/teams/community_popup.h"
#include "social/teams/current_team_chat_manager.h"
#include "social/teams/team_membership.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(LeaveTeamPopup)
DEFINE_COMPONENT(ClearChatPopup)
DEFINE_COMPONENT(ChangeTeamPopup)

namespace {

/// The question stays open while the device is offline.
bool isAnswered(PopOpenCloseAnim& question) {
    if (InternetConnection::isStoreOff()) {
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
        return false;
    }
    question.ClosePanel();
    return true;
}

void show(const TeamDetail& team, Image& badge, Text& name) {
    badge.picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team.TeamIcon);
    name.text = team.TeamName;
}

}  // namespace

// Kept so that YesClick can tell whether the membership has changed while the question was open.
void LeaveTeamPopup::onOpening() { team_ = CurrentUser::User()->TeamID; }
void LeaveTeamPopup::YesClick() {
    if (CurrentUser::User()->TeamID != team_) return ClosePanel();  // others have moved the player meanwhile
    if (isAnswered(*this)) NewComunityPopup::showTabAfter(TeamMembership::leave(), CommunityTab::Create);
}

void ClearChatPopup::YesClick() {
    const bool hasTeam = !CurrentUser::User()->TeamID.empty();
    // A member who doesn't lead the team gets no reaction, and the popup stays open. A player
    // without a team passes this test, so the popup closes before the message below appears.
    if ((hasTeam && !CurrentTeam::I_Am_TeamLeader()) || !isAnswered(*this)) return;
    if (!hasTeam) return ToastMessageController::ShowToastMessage("Please Check your team!");
    state<CurrentTeam_ChatManager>().DeleteChatTypeAllMessages();
    NewComunityPopup::showTab(CommunityTab::Chat);
}

// Both teams must be set, because their details are read at once. The copies are what YesClick
// acts on later.
void ChangeTeamPopup::SetData(const Team& oldteam, const Team& newteam) {
    oldTeam = oldteam;
    newTeam = newteam;
    show(*oldteam, *oldBadge, *oldName);
    show(*newteam, *newBadge, *newName);
    OpenPanel();
}

void ChangeTeamPopup::YesClick() {
    const std::string& team = CurrentUser::User()->TeamID;
    // An empty TeamID passes, so a player who has lost the old team meanwhile can still join the
    // new one. With any team other than the old one, the popup closes and nothing is joined.
    if (!team.empty() && team != oldTeam->TeamID) return ClosePanel();
    if (isAnswered(*this)) NewComunityPopup::showTabAfter(TeamMembership::join(newTeam), CommunityTab::Chat);
}

}  // namespace vantorel
