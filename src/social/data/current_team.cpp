#include "social/data/current_team.h"

#include "accounts/account_keys.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/store/sprefs.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/social_signals.h"

namespace vantorel {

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
    if (!InternetConnection::IsStoreOff()) state<CurrentTeam>().CurrentTeamDetails = std::move(team);
}

void CurrentTeam::UpdateTeam() {
    if (const auto team = AllTeams::Teams().find(CurrentUser::User()->TeamID)) UpdateTeamWithGivenTeamDetails(team);
}

void CurrentTeam::StoreTeamId(const std::string& id) {
    const std::string before = SPrefs::GetString(AccountKeys::CurrentUser_TeamID);
    if (before == id) return;
    if (id.empty())
        SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    else
        SPrefs::SetString(AccountKeys::CurrentUser_TeamID, id);
    if (before.empty()) return;
    for (const char* key : {"TeamTrmScore", "TeamTournamentScore", "TeamTournamentDataKey", "TeamTreasureDataKey",
                            "WeeklyContestDataKey"})
        SPrefs::DeleteKey(key);
    state<SocialSignals>().leftTeam.raise();
}

bool CurrentTeam::I_Am_TeamLeader() { return CurrentUser::isMe(Team()->Leader); }
bool CurrentTeam::I_Am_CoTeamLeader() { return CurrentUser::isMe(Team()->CoLeader); }
bool CurrentTeam::IsCurrentTeamHasCoLeader() { return !trimmed(Team()->CoLeader).empty(); }
bool CurrentTeam::IsCurrentTeamCoLeaderLoaded() { return AllUsers::Users().has(Team()->CoLeader); }

std::vector<Player> CurrentTeam::GetMembers() {
    std::vector<Player> members;
    for (const Player& player : AllUsers::Users().all())
        if (player->TeamID == CurrentUser::User()->TeamID) members.push_back(player);
    return members;
}

}  // namespace vantorel
