#include "social/data/current_team.h"

#include "accounts/account_keys.h"
#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/store/past_periods.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "records/players/published_field.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/social_signals.h"

namespace vantorel {
namespace {

SAVE_KEYS(TeamEventsMember)  // the player and the team to which the progress in a team's events belongs

const PastPeriods pastPlayers("TeamMember", {TeamEventsMember, AccountKeys::CurrentUser_TeamID});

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
    if (!InternetConnection::isStoreOff()) state<CurrentTeam>().CurrentTeamDetails = std::move(team);
}

void CurrentTeam::UpdateTeam() {
    if (const auto team = AllTeams::Teams().find(CurrentUser::User()->TeamID)) UpdateTeamWithGivenTeamDetails(team);
}

void CurrentTeam::storeTeamId(const std::string& id) {
    const std::string before = SPrefs::GetString(AccountKeys::CurrentUser_TeamID);
    const std::string player = keyForStore(Identity::saveId()) + "/", member = id.empty() ? "" : player + id;
    const std::string earlier = SPrefs::GetString(TeamEventsMember, before.empty() ? "" : player + before);
    const bool hasSignedOut = id.empty() && !earlier.starts_with(player);  // and may come back
    const bool hasLeft = !earlier.empty() && earlier != member && !hasSignedOut;
    if (hasLeft) state<SocialSignals>().leavingTeam.raise();

    if (id.empty())
        SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    else if (before != id)
        SPrefs::SetString(AccountKeys::CurrentUser_TeamID, id);
    if (!hasSignedOut && SPrefs::GetString(TeamEventsMember) != member) SPrefs::SetString(TeamEventsMember, member);
    if (!hasLeft) return;
    for (const PublishedField* field : PublishedField::all())
        if (field->rules.endsWithTeam) SPrefs::DeleteKey(field->saveKey);
    state<SocialSignals>().leftTeam.raise();
}

void CurrentTeam::changePlayer() {
    const std::string last = SPrefs::GetString(AccountKeys::TeamEventsPlayer), player = keyForStore(Identity::saveId());
    if (last == player || !Identity::isSignedIn()) return;
    SPrefs::transaction([&] {
        SPrefs::SetString(AccountKeys::TeamEventsPlayer, player);
        if (last.empty()) return;
        pastPlayers.changeOrClear(last, player);
        CurrentUserDataManager::forget(Identity::saveId());
        for (const PublishedField* field : PublishedField::all())
            if (field->rules.endsWithPlayer) SPrefs::DeleteKey(field->saveKey);
        state<SocialSignals>().playerChanged.raise(last, player);
    });
}

bool CurrentTeam::I_Am_TeamLeader() { return CurrentUser::isMe(Team()->Leader); }
bool CurrentTeam::I_Am_CoTeamLeader() { return CurrentUser::isMe(Team()->CoLeader); }

std::vector<Player> CurrentTeam::GetMembers() {
    std::vector<Player> members;
    for (const Player& player : AllUsers::Users().all())
        if (AllUsers::CheckIsCurrentTeamID(player->TeamID)) members.push_back(player);
    return members;
}

}  // namespace vantorel
