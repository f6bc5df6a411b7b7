/*
 * Keeps the community popup in step with three things: whether the player is signed in, which team
 * AllTeams has for them, and the side tab in tab_. Openings, side tabs and the delegates' events
 * lead to UpdateAccordingToCurrentUser, which repaints the side and switches the panels. If the
 * team has changed or the tab no longer fits, it first goes through UpdateSideButtons, which calls
 * it again. Each opening also starts load, and the first one sets IsLoadingOnce on the way; until
 * then a missing team counts as not yet known.
 */
#include "social/teams/community_popup.h"

#include <utility>

#include "accounts/identity/identity.h"
#include "ads_analytics/ads/ads_master.h"
#include "core/game_delegates.h"
#include "core/online/internet.h"
#include "core/services/login_prompt.h"
#include "core/services/panel_snapshots.h"
#include "core/waiting.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/friends/request_notice.h"
#include "social/friends/team_invite_popup.h"
#include "social/teams/find_team_popup.h"
#include "social/teams/popup_manager.h"
#include "social/teams/random_team.h"
#include "social/teams/team_membership.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(NewComunityPopup)

namespace {

constexpr double MembersTimeout = 5;

/// Returns the player's team, or null.
Team ownTeam() { return Identity::isSignedIn() ? AllTeams::Teams().find(CurrentUser::User()->TeamID) : nullptr; }

}  // namespace

// Null also comes back when hasPopup finds no such popup, so callers have to check the pointer.
NewComunityPopup* NewComunityPopup::OpenPopup() {
    if (InternetConnection::promptIfStoreIsOff() || !hasPopup<NewComunityPopup>()) return nullptr;
    if (PlaymateFriendsNotificationPopUp::Instance) PlaymateFriendsNotificationPopUp::Instance->OnHidePopUp();
    auto& community = getPopup<NewComunityPopup>();
    community.openInFront();
    return &community;
}

// The popups of teams close even if the community isn't open. Whether it is open is asked after
// that, so this call can bring the community forward but doesn't open a closed one.
void NewComunityPopup::showTab(CommunityTab tab) {
    auto* community = builtPopup<NewComunityPopup>();
    PopupManager::closeAllBut(SelectPopup::None);
    if (!community || !community->isOpen()) return;
    community->openInFront();  // a profile or a private chat may cover it
    community->UpdateSideButtons(tab);
}

void NewComunityPopup::showTabAfter(const Answer<bool>& change, CommunityTab tab) {
    // openedPopups() is read before the wait and compared after it. The routine runs on
    // lastingHost(), so it doesn't hang on the panel that asked for the change.
    run(lastingHost(), [=, opened = openedPopups()]() -> Routine {
        if (co_await change && openedPopups() == opened) showTab(tab);
    });
}

void NewComunityPopup::onCreated() {
    // A closed popup can ignore the events, because onOpening brings it up to date.
    const auto refresh = [this] {
        if (isOpen()) UpdateAccordingToCurrentUser();
    };
    GameDelegates::onUpdateLeaderBoardUsers().listen(*this, refresh);
    GameDelegates::onUpdateLeaderBoardTeams().listen(*this, refresh);
    GameDelegates::onUserDataChaged().listen(*this, refresh);
    GameDelegates::onUpdateLogInStatus().listen(*this, refresh);
}

void NewComunityPopup::onOpening() {
    service<PanelSnapshots>().InitPanelOpenBalance();
    // Takes note of the team before the tab is chosen. Otherwise, once the first loading is over,
    // the update below would notice the move itself and replace the kept tab with Chat or Create.
    hasMoved();
    UpdateSideButtons(tab_);
    // Later openings keep the list and the area that were chosen last.
    if (!IsLoadingOnce) TopTabClick(LeaderBoardType::TopPlayers);
    load();
}

/// Team-mates' gifts and the thanks for a help are paid here.
void NewComunityPopup::onClosed() { service<PanelSnapshots>().InitPanelCloseBalance("Community", false); }

/// The first opening covers the screen until there is something to see.
Routine NewComunityPopup::load() {
    auto& api = state<APIHandler>();
    const Answer<bool> loading = api.load();
    if (!IsLoadingOnce && !api.hasFirstLists) AdsMaster::instance->OnAdLoadingScreen(AdsMaster::LeaderBoard);
    // Either is enough. The first lists can be shown while the rest is still loading, and an
    // answer without lists must not leave the screen covered.
    co_await until([&api, loading] { return loading.given() || api.hasFirstLists; });
    uncover();
    co_await loading;
    // This has to wait for the whole loading: before that, a missing record may just not have
    // arrived yet.
    if (Identity::isSignedIn() && !CurrentUser::IsCurrentUserLoaded())
        UserManager::CreateOrUpdateCurrentUserDetails(Identity::saveId());
    if (const Team team = ownTeam()) {
        const auto members = LoadTeamUsersFromFirebase::LoadUsersOfTeam(team->TeamID);
        co_await untilOrAtMost(MembersTimeout, [members] { return members.given(); });
        const auto players = AllTeams::GetTeamMembers(team->TeamID);
        int score = 0;
        for (const Player& member : players) score += member->ReachLevel;
        // The stored score is compared with the sum of the members' levels. Levels 40, 25 and 10
        // make 75, so a stored 80 starts the repair, and so does a list of four ids for these
        // three players.
        if (score != team->TeamScore || players.size() != team->memberIds().size())
            TeamMembership::repair(team->TeamID);
    }
}

void NewComunityPopup::uncover() {
    if (AdsMaster::instance->isShowing(AdsMaster::LeaderBoard)) AdsMaster::instance->OffAdLoadingScreen();
    // Set before the update, which reads it: from here on a missing team shows the invitation, and
    // a change of team switches the tab.
    IsLoadingOnce = true;
    UpdateAccordingToCurrentUser();
    scroller->reload();
}

// Gaining and losing the focus are treated alike; what counts is that the store is off while the
// popup is open.
void NewComunityPopup::onFocus(bool) {
    if (!isOpen() || !InternetConnection::isStoreOff()) return;
    ClosePanel();
    PopupManager::OffAllPopups();
}

// ---- the leaderboards

void NewComunityPopup::TopTabClick(LeaderBoardType list) {
    // showArea reads the type from the scroller, so it has to be set first. Changing the list also
    // goes back to the world.
    scroller->leaderBoardType = list;
    selectTab(tabs, int(list));
    SearchButton->setActive(list == LeaderBoardType::TopTeams);
    showArea(true);
}

void NewComunityPopup::showArea(bool isGlobal) {
    selectTab(areas, isGlobal ? 0 : 1);
    scroller->show(scroller->leaderBoardType, isGlobal);
}

// ---- the side

bool NewComunityPopup::has(CommunityTab tab) const {
    // A member who doesn't lead has Leaderboards, Chat and MyTeam. A signed-in player without a
    // team has Create in place of MyTeam, and a leader has both. Signed out, only Leaderboards and
    // Connect remain.
    const Team team = ownTeam();
    switch (tab) {
        case CommunityTab::Leaderboards:
            return true;
        case CommunityTab::Connect:
            return !Identity::isSignedIn();
        case CommunityTab::Create:
            return Identity::isSignedIn() && (!team || CurrentUser::isMe(team->Leader));
        case CommunityTab::Chat:
            return Identity::isSignedIn();
        case CommunityTab::MyTeam:
            return bool(team);
    }
    // A number without a case, such as 4, counts as a tab the player doesn't have, and
    // UpdateSideButtons then picks another.
    return false;
}

void NewComunityPopup::UpdateSideButtons(CommunityTab tab) {
    // Whatever is chosen here passes has(): Connect fits everybody signed out, and Chat everybody
    // signed in. That ends the mutual calls with UpdateAccordingToCurrentUser. A member who asks
    // for Create, but isn't the leader, lands in Chat.
    tab_ = has(tab)                    ? tab
           : !Identity::isSignedIn()   ? CommunityTab::Connect
           : has(CommunityTab::Create) ? CommunityTab::Create
                                       : CommunityTab::Chat;
    UpdateAccordingToCurrentUser();
}

/// Returns whether the player is in another team than at the last call. A leader may have let them in at once after
/// another has removed them.
bool NewComunityPopup::hasMoved() {
    const Team team = ownTeam();
    // The exchange makes each move count once, so the second pass through
    // UpdateAccordingToCurrentUser goes on to paint.
    const std::string last = std::exchange(team_, team ? team->TeamID : "");
    if (last == team_) return false;
    // The colon ends the id: after leaving T1, a mark for T12 doesn't match.
    if (!last.empty() && CurrentUser::User()->IsUserRemovedBytheLeader.starts_with(last + ":"))
        ToastMessageController::ShowToastMessage("You are no longer a member of this team!");
    return true;
}

void NewComunityPopup::UpdateAccordingToCurrentUser() {
    const Team team = ownTeam();
    // The first loading only finds out which team the player is in.
    if (hasMoved() && IsLoadingOnce) return UpdateSideButtons(team ? CommunityTab::Chat : CommunityTab::Create);
    // Signing in or out, or a new leader, can take the selected tab away. After signing out, Chat
    // becomes Connect.
    if (!has(tab_)) return UpdateSideButtons(tab_);

    TeamIcon->picture = TeamModuleScriptable::pick(socialScreens().TeamIconList, team ? team->TeamIcon : 0);
    const bool hasNoTeam = !team && IsLoadingOnce;  // on a slow line, it takes a while to find out
    TeamName->text = team ? team->TeamName : hasNoTeam ? GetLocalizedString("Team Name") : "";
    stage->setActive(tab_ != CommunityTab::Create);
    facts->setActive(bool(team));
    invitation->setActive(hasNoTeam);
    if (team) {
        TeamMembers->text = memberCount(team->Member);
        TeamScore->text = std::to_string(team->TeamScore);
    }
    for (const SideTab& side : sidetabs) {
        // Without a team, a tab for Others fits because both sides of the comparison are false.
        // Entries may share a tab, one for members and one for others, and the hidden one is
        // selected along with the visible one.
        const bool fits = side.whom == For::Everybody || (side.whom == For::Members) == bool(team);
        side.shown->setActive(fits && has(side.tab));
        side.Select(side.tab == tab_);
    }
    // Chat stands for two panels. The table holds the one that fits, and the other is hidden
    // separately, because the loops don't reach it.
    const std::pair<CommunityTab, Object*> panels[] = {{CommunityTab::Create, &*CreatePanel},
                                                       {CommunityTab::Chat, team ? &*ChatPanel : &*JoinPanel},
                                                       {CommunityTab::Leaderboards, &*RankingPanel},
                                                       {CommunityTab::MyTeam, &*MyTeamPanel},
                                                       {CommunityTab::Connect, &*ConnectPanel}};
    (team ? JoinPanel : ChatPanel)->setActive(false);
    // Everything else is hidden before the chosen panel is shown, so that no two panels are active
    // at once.
    for (const auto& [tab, panel] : panels)
        if (tab != tab_) panel->setActive(false);
    for (const auto& [tab, panel] : panels)
        if (tab == tab_) panel->setActive(true);
}

void NewComunityPopup::TeamIconClick() { PopupManager::TeamIconClick(); }

void NewComunityPopup::AboutMyTeamClick() {
    // The order matters: the user's record is read only once the player is known to be signed in.
    // It asks for TeamID rather than ownTeam(), so it also works while AllTeams doesn't have the
    // team yet.
    if (InternetConnection::isStoreOff())
        ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    else if (!Identity::isSignedIn())
        ToastMessageController::ShowToastMessage("Please Login");
    else if (CurrentUser::User()->TeamID.empty())
        ToastMessageController::ShowToastMessage("Please Create Or Join the Team!");
    else
        PopupManager::openTeam(CurrentUser::User()->TeamID);
}

void NewComunityPopup::InviteClick() { openPopup<FriendsInviteToTeamPopUpController>(); }
void NewComunityPopup::findTeamClick() { openPopup<FindTeamPopup>(); }
void NewComunityPopup::InfoClick() { openPopup<InfoPopup>(); }
void NewComunityPopup::RandomButtonClick() { state<RandomTeam>().RandomButtonClick(); }

void NewComunityPopup::SignInWithGoogleClick() {
    if (!InternetConnection::promptIfStoreIsOff()) service<LoginPrompt>().OpenPopup();
}

}  // namespace vantorel
