#include "social/teams/team_detail_popup.h"

#include <algorithm>
#include <utility>

#include "accounts/identity/identity.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "records/documents/document_paths.h"
#include "rewards/tooltip/user_action_popup.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/all_users_listener.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/directory.h"
#include "social/data/leaderboard_delegates.h"
#include "social/data/team_manager.h"
#include "social/data/team_module_scriptable.h"
#include "social/teams/community_popup.h"
#include "social/teams/leaderboard_rows.h"
#include "social/teams/loader_controller.h"
#include "social/teams/popup_manager.h"
#include "social/teams/team_change.h"
#include "social/teams/team_membership.h"
#include "social/teams/team_questions.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(AboutTeam)
DEFINE_COMPONENT(AboutJoinTeamPopup)
DEFINE_COMPONENT(AboutLeaveTeamPopup)

namespace {

constexpr double RefreshDelay = .5;

bool isOnline() {
    if (!InternetConnection::isStoreOff()) return true;
    ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    return false;
}

/// Does something to a member, and then shows the chat, where the team reads of it.
void manage(Answer<bool> (*change)(const std::string&), const std::string& memberId) {
    NewComunityPopup::showTabAfter(change(memberId), CommunityTab::Chat);
}

/// A leader manages everybody else, and a co-leader may remove members. The buttons open beside the list, because the
/// next tap may be meant for another row.
void showActions(const Player& member, Object& row) {
    const TeamDetail& team = *CurrentTeam::Team();
    const std::string& id = member->ID;
    const bool leads = CurrentTeam::I_Am_TeamLeader();
    if (CurrentUser::isMe(id) || id == team.Leader || !AllUsers::CheckIsCurrentTeamID(member->TeamID) ||
        !(leads || CurrentTeam::I_Am_CoTeamLeader()))
        return;
    if (!isOnline()) return;
    std::vector<UserActionButton> actions;
    if (leads && id == team.CoLeader)
        actions.push_back({UserPossibleAction::demote, [id] { manage(TeamMembership::demote, id); }});
    else if (leads)
        actions.push_back({UserPossibleAction::promote, [id] { manage(TeamMembership::promote, id); }});
    actions.push_back({UserPossibleAction::kick, [id] { manage(TeamMembership::remove, id); }});
    UserActionPopup::Instance->ShowUserActionPopup(actions, row, member->DisplayName, InfoPopUpLayoutType::VERTICAL);
}

}  // namespace

void AboutTeam::SetData(const TeamDetail& team) {
    teamIcon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team.TeamIcon);
    teamID->text = GetLocalizedString("ID: {0}", team.TeamID);
    teamName->text = team.TeamName;
    teamSlogan->text = team.TeamDESC;
    const bool isPrivate = team.TeamType == nameOf(SelectTeamType::Private);
    typeIcon->picture = isPrivate ? "icon_mark#lock" : "icon_world";
    teamType->text = GetLocalizedString(isPrivate ? "Private" : "Public");
    teamScore->text = std::to_string(team.TeamScore);
    requiredLevel->text = std::to_string(team.RequiredLevel) + "+";
    helps->text = std::to_string(team.Help);
    members->text = memberCount(team.Member);

    const bool isOwn = AllUsers::CheckIsCurrentTeamID(team.TeamID), leads = isOwn && CurrentUser::isMe(team.Leader);
    LeaveBtn->setActive(isOwn);
    EditBtn->setActive(leads);
    ClearChatBtn->setActive(leads);
    if (memberPicture) memberPicture->setActive(!leads);
}

void AboutTeam::LeaveClick() {
    if (isOnline()) openPopup<LeaveTeamPopup>();
}
void AboutTeam::ChangeClick() {
    if (!isOnline()) return;
    PopupManager::OffAllPopups();
    if (auto* community = NewComunityPopup::OpenPopup()) community->UpdateSideButtons(CommunityTab::Create);
}
void AboutTeam::ClearChatHistoryClick() {
    if (isOnline()) openPopup<ClearChatPopup>();
}

// ---- any team

void AboutJoinTeamPopup::open(const Team& team) {
    teamDetail = team;
    TeamMembership::repair(team->TeamID);
    if (!openInFront()) onOpening();
}

void AboutJoinTeamPopup::onCreated() {
    LeaderBoardTeamDelegates::onUpdateTeam().listen(*this, [this](const Team& team) {
        if (teamDetail && team->TeamID == teamDetail->TeamID) refreshSoon();
    });
    // A new member arrives after the team.
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, [this] { refreshSoon(); });
}

void AboutJoinTeamPopup::refreshSoon() {
    if (isOpen() && teamDetail && !refreshing_.running())
        refreshing_ = afterReal(*this, RefreshDelay, [this] {
            if (!isOpen()) return;
            showFacts();  // RecentButtons guards the buttons only for some seconds
            list->showNews([this] {
                if (isOpen()) SetData();
            });
        });
}

void AboutJoinTeamPopup::onOpening() {
    GameUtilities::HideBannerAD();
    if (!teamDetail) teamDetail = CurrentTeam::Team();
    members.clear();
    request_.stop();
    hasAsked_.reset();
    SetData();
    list->scrollTo(0);
}

void AboutJoinTeamPopup::showFacts() {
    if (const Team fresh = AllTeams::Teams().find(teamDetail->TeamID)) teamDetail = fresh;
    about->SetData(*teamDetail);
    showJoinButton();
}

void AboutJoinTeamPopup::SetData() {
    if (const Team fresh = AllTeams::Teams().find(teamDetail->TeamID)) teamDetail = fresh;
    std::vector<Player> fresh = AllTeams::GetTeamMembers(teamDetail->TeamID);
    keepPlaces(fresh, members);
    members = std::move(fresh);
    std::vector<std::string> ids;
    for (const Player& member : members) ids.push_back(member->ID);
    list->show(std::move(ids), [this](Object& row, int index) {
        const Player& member = members[size_t(index)];
        auto& cell = row.need<PlayerCell>();
        cell.SetData(member, index, LeaderBoardType::MyTeamMembers);
        cell.tapped = [member, &row] { showActions(member, row); };
    });
    if (members.empty()) {
        ToastMessageController::ShowToastMessage(teamDetail->TeamID.empty() ? "Please create or join the team!"
                                                                            : "Team has been deleted by Leader!");
        return ClosePanel();
    }
    fewMembers->showBelow(*list);
    showFacts();
}

/// A private team's button waits until the store has said whether the player has asked already. The leader may refuse
/// the request while the popup is open, and the player may ask with another device.
void AboutJoinTeamPopup::showJoinButton() {
    const bool isOwn = AllUsers::CheckIsCurrentTeamID(teamDetail->TeamID);
    const bool needsRequest = !isOwn && teamDetail->TeamType == "Private" && Identity::isSignedIn();
    if (needsRequest && !request_)
        request_ = TeamMembership::followRequest(teamDetail->TeamID, [self = Ref(this)](bool hasAsked) {
            if (!self) return;
            const bool isAnswered = self->hasAsked_ == true && !hasAsked;
            self->hasAsked_ = hasAsked;
            if (isAnswered)
                self->refreshSoon();  // the record may say in a moment that the leader has accepted the player
            else
                self->showJoinButton();
        });
    const bool hasAsked = needsRequest && hasAsked_.value_or(false);
    JoinBtn->object().setActive(!isOwn && !hasAsked);
    JoinBtn->interactable = !needsRequest || hasAsked_;
    RequestingBtn->setActive(hasAsked);
}

/// The team may have become private or public, or may require another level, since the popup has read it. The player's
/// record can name a team that isn't loaded yet, and nobody leaves one without a question.
void AboutJoinTeamPopup::AboutJoinClick() {
    if (refusesTeamChanges() || state<LoaderController>().isActive) return;
    run(lastingHost(), [popup = Ref(this), id = teamDetail->TeamID]() -> Routine {
        state<LoaderController>().On();
        co_await TeamManager::fetchAgain(id);
        const std::string own = CurrentUser::User()->TeamID;
        const bool canExist = bool(FirebaseDocumentPaths::GetLBTeamData(own));  // not without a team
        const bool isOwnRead = !canExist || (co_await TeamManager::fetch(own)).reply;
        state<LoaderController>().Off();
        if (!popup || !popup->isOpen() || popup->teamDetail->TeamID != id) co_return;
        popup->SetData();
        if (!popup->isOpen() || !popup->JoinBtn->object().active()) co_return;  // it has ended, or is now her own
        if (isOwnRead && own == CurrentUser::User()->TeamID)
            popup->join();
        else
            ToastMessageController::ShowToastMessage("Something Went Wrong ! Please Try Again Later !");
    });
}

void AboutJoinTeamPopup::join() {
    const bool isPrivate = teamDetail->TeamType == "Private";
    const Team own = AllTeams::Teams().find(CurrentUser::User()->TeamID);  // null if it has ended
    if (!isPrivate && own) {
        // The player shouldn't agree to a change that is then refused.
        if (teamDetail->isFull()) return ToastMessageController::ShowToastMessage("Team is full!");
        if (CurrentUser::User()->ReachLevel < teamDetail->RequiredLevel)
            return ToastMessageController::ShowToastMessage("Your level is not enough for this team!");
        return getPopup<ChangeTeamPopup>().SetData(own, teamDetail);
    }
    if (!isPrivate) return NewComunityPopup::showTabAfter(TeamMembership::join(teamDetail), CommunityTab::Chat);
    run(lastingHost(), [team = teamDetail, popup = Ref(this)]() -> Routine {
        if (!co_await TeamMembership::ask(team) || !popup) co_return;
        if (!popup->isOpen() || popup->teamDetail->TeamID != team->TeamID) co_return;
        popup->hasAsked_ = true;
        popup->SetData();
    });
}

// ---- the player's own

void AboutLeaveTeamPopup::onCreated() {
    const auto update = [this] {
        if (isPopupOn) UpdatePopup();  // not while it closes: the player may already be filling in the form
    };
    LeaderBoardTeamDelegates::onUpdateTeam().listen(*this, [update](const Team&) { update(); });
    state<AllUsersListener>().onRemoveCurrentTeam.listen(*this, update);
}

void AboutLeaveTeamPopup::UpdatePopup() {
    if (const Team team = AllTeams::Teams().find(CurrentUser::User()->TeamID))
        about->SetData(*team);
    else
        NewComunityPopup::showTab(CommunityTab::Create);
}

}  // namespace vantorel
