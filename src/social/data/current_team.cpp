#include "social/data/current_team.h"

#include <algorithm>

#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/store/past_periods.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/input/recent_buttons.h"
#include "engine/scene/game.h"
#include "records/documents/document_paths.h"
#include "records/players/published_field.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/former_members.h"
#include "social/data/load_team_users_from_firebase.h"
#include "social/data/social_signals.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

constexpr double LongestResult = 60;  // real seconds, for a hundred rivals on a slow line

SAVE_KEYS(TeamEventsMember)  // the player and the team to which the progress in a team's events belongs

const PastPeriods pastPlayers("TeamMember", {TeamEventsMember, AccountKeys::CurrentUser_TeamID});

/// Returns the player as a member of the team, or nothing without a team.
std::string memberOf(const std::string& team) {
    return team.empty() ? "" : keyForStore(Identity::saveId()) + "/" + team;
}

std::string eventsMember() {
    return SPrefs::GetString(TeamEventsMember, memberOf(SPrefs::GetString(AccountKeys::CurrentUser_TeamID)));
}

}  // namespace

const vantorel::Team& CurrentTeam::Team() {
    vantorel::Team& team = state<CurrentTeam>().CurrentTeamDetails;
    if (!team) team = std::make_shared<TeamDetail>();
    return team;
}

bool CurrentTeam::IsInitialized() { return bool(state<CurrentTeam>().CurrentTeamDetails); }

void CurrentTeam::Initialize() {
    state<CurrentTeam>().CurrentTeamDetails = std::make_shared<TeamDetail>();
    DebugClass::DebugNormalMessage("CurrentTeam Initlized!");
}

void CurrentTeam::UpdateTeamWithGivenTeamDetails(vantorel::Team team) {
    if (InternetConnection::isStoreOff()) return;
    const TeamDetail& known = *Team();
    const bool hasOtherLeaders = team->Leader != known.Leader || team->CoLeader != known.CoLeader;
    if (team->TeamID == known.TeamID && hasOtherLeaders) state<RecentButtons>().othersAct();
    state<CurrentTeam>().CurrentTeamDetails = std::move(team);
}

void CurrentTeam::UpdateTeam() {
    if (const auto team = AllTeams::Teams().find(CurrentUser::User()->TeamID)) UpdateTeamWithGivenTeamDetails(team);
}

bool CurrentTeam::hasEventsOfOther(const std::string& team) {
    const std::string member = eventsMember();
    // Whoever has only signed out may come back.
    const bool hasSignedOut = team.empty() && !member.starts_with(keyForStore(Identity::saveId()) + "/");
    return !member.empty() && member != memberOf(team) && !hasSignedOut;
}

void CurrentTeam::storeTeamId(const std::string& id) {
    auto& self = state<CurrentTeam>();
    self.nextTeam_ = id;
    if (hasEventsOfOther(id)) {
        if (!self.isLeaving_) leave(lastingHost(), eventsMember());
        return;
    }

    if (id.empty()) return SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    if (SPrefs::GetString(AccountKeys::CurrentUser_TeamID) != id)
        SPrefs::SetString(AccountKeys::CurrentUser_TeamID, id);
    if (const std::string member = memberOf(id); SPrefs::GetString(TeamEventsMember) != member)
        SPrefs::SetString(TeamEventsMember, member);
}

/// The leader may have removed the player while she was away, alone or with others. So the events first learn what all
/// of them have reached since her last visit. If the connection breaks or the game is killed meanwhile, the next call
/// begins anew.
Routine CurrentTeam::leave(const Mortal& /*host*/, std::string member) {
    auto& self = state<CurrentTeam>();
    const std::string player = Identity::saveId(), team = member.substr(member.rfind('/') + 1);
    // The events need the team's id until they have paid, and a sign-out deletes it.
    const auto keepTeam = [team] { SPrefs::SetString(AccountKeys::CurrentUser_TeamID, team); };
    keepTeam();
    state<SocialSignals>().membershipEnded.raise();
    std::vector<Player> followers;  // into the next team, who still count for the last one's prizes
    if (!isSocialOff()) {
        self.isLeaving_ = true;
        const std::vector<Player> before = AllUsers::Users().all();
        const auto [reply, members] =
            co_await documents()->find(Query(FirebaseDocumentPaths::GetLBDataPath()).equal("TeamID", team));
        // The loaded team may not list who has joined since. Names that no team can have are in some old records.
        ReadResult<Document> listing;
        if (const DocumentPath path = FirebaseDocumentPaths::GetLBTeamData(team))
            listing = co_await documents()->get(path);
        std::vector<std::string> former;
        state<SocialSignals>().listingEventPlayers.raise(former);
        std::erase(former, player);  // the own record is newer here
        for (const Document& document : members) std::erase(former, document.id());
        const bool isLoaded =
            co_await LoadTeamUsersFromFirebase::LoadUsersData(former, former) && co_await FormerMembers::load();
        std::vector<Answer<bool>> results;
        state<SocialSignals>().readingLastResults.raise(results);
        const auto hasReturned = [&] { return memberOf(self.nextTeam_) == member; };
        co_await untilOrAtMost(LongestResult,
                               [&] { return hasReturned() || std::ranges::all_of(results, &Answer<bool>::given); });
        self.isLeaving_ = false;
        if (!reply || !listing.reply || !isLoaded || isSocialOff() || hasReturned() || player != Identity::saveId())
            co_return;
        for (const Document& document : members) {
            const Player later = AllUsers::GetUserDetail(document.id());
            const bool isFollower = later && !later->TeamID.empty() && later->TeamID == self.nextTeam_;
            if (isFollower) followers.push_back(later);
            // What has arrived meanwhile is newer, and doesn't come again.
            const bool isNewer = later && std::ranges::count(before, later) == 0;
            if (isFollower || !isNewer) AllUsers::AddOrUpdateUserToAllUser(UserManager::recordOf(document));
        }
        if (const Document& current = listing.value; current.exists())
            AllTeams::AddOrUpdateTeamToAllTeam(std::make_shared<TeamDetail>(current.fields, current.id()));
    }

    keepTeam();
    state<RecentButtons>().othersAct();  // the boards of the team's events close
    state<SocialSignals>().leavingTeam.raise();
    for (const Player& follower : followers) AllUsers::AddOrUpdateUserToAllUser(follower);
    SPrefs::DeleteKey(TeamEventsMember);
    SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    CurrentUserDataManager::changeTeam(*CurrentUser::User(), self.nextTeam_);
    storeTeamId(std::string(self.nextTeam_));
    state<SocialSignals>().leftTeam.raise();
    UserManager::UpdatedUserIfRequire();
}

bool CurrentTeam::isLeaving() { return state<CurrentTeam>().isLeaving_; }

void CurrentTeam::changePlayer() {
    const std::string last = SPrefs::GetString(AccountKeys::TeamEventsPlayer), player = keyForStore(Identity::saveId());
    if (last == player || !Identity::isSignedIn()) return;
    // A new account goes on with the guest's save, and the record keeps for it what the guest has just claimed.
    const bool isGuests = CurrentUser::isMe(Identity::saveId());
    SPrefs::transaction([&] {
        SPrefs::SetString(AccountKeys::TeamEventsPlayer, player);
        if (last.empty()) return;
        if (isGuests) CurrentUserDataManager::merge(*CurrentUser::User());
        pastPlayers.changeOrClear(last, player);
        CurrentUserDataManager::forget(Identity::saveId());
        for (const PublishedField* field : PublishedField::all())
            if (field->rules.endsWithPlayer) SPrefs::DeleteKey(field->saveKey);
        state<SocialSignals>().playerChanged.raise(last, player);
        if (isGuests) CurrentUserDataManager::merge(*CurrentUser::User());
    });
}

bool CurrentTeam::I_Am_TeamLeader() { return CurrentUser::isMe(Team()->Leader); }
bool CurrentTeam::I_Am_CoTeamLeader() { return CurrentUser::isMe(Team()->CoLeader); }

std::vector<Player> CurrentTeam::GetMembers() {
    const std::string team = SPrefs::GetString(AccountKeys::CurrentUser_TeamID);
    std::vector<Player> members;
    if (team.empty()) return members;
    const vantorel::Team loaded = AllTeams::Teams().find(team);
    for (const Player& player : AllUsers::Users().all()) {
        const bool isMember = player->TeamID == team && (!loaded || loaded->lists(player->ID));
        if (isMember || CurrentUser::isMe(player->ID)) members.push_back(player);
    }
    return members;
}

}  // namespace vantorel
