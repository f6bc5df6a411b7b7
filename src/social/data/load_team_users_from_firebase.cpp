/*
 * Loads the records of team members into AllUsers, and reads just those that are unknown or named
 * as outdated. Requests by team are turned into ids and end in LoadUsersData(), which sends at
 * most one request and answers when the records are in place. followTopTeams() uses the same path
 * in the background: teams of the two top lists enter due_ when they arrive or change, and
 * loadDue() takes them from the front, one at a time.
 */
#include "social/data/load_team_users_from_firebase.h"

#include <algorithm>

#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/leaderboard_delegates.h"
#include "social/data/user_manager.h"

namespace vantorel {

Answer<bool> LoadTeamUsersFromFirebase::LoadUsersOfTeam(const std::string& teamId) {
    return LoadUsersOfTeams({teamId});
}
Answer<bool> LoadTeamUsersFromFirebase::LoadUsersOfTeams(const std::vector<std::string>& teamsId) {
    const std::vector<std::string> ids = GetUsersOfTeam(teamsId);
    std::vector<std::string> moved;  // since the game has read their records
    // If a team lists a player whose loaded record names a team outside teamsId, that record is
    // read again. Players who aren't loaded needn't be named here, because LoadUsersData() reads
    // them anyway.
    std::ranges::copy_if(ids, std::back_inserter(moved), [&](const std::string& id) {
        const Player player = AllUsers::GetUserDetail(id);
        return player && std::ranges::count(teamsId, player->TeamID) == 0;
    });
    return LoadUsersData(ids, moved);
}

// Teams that aren't loaded add nothing, and an id that two teams list comes twice.
std::vector<std::string> LoadTeamUsersFromFirebase::GetUsersOfTeam(const std::vector<std::string>& teamsId) {
    std::vector<std::string> ids;
    for (const std::string& teamId : teamsId)
        if (const Team team = AllTeams::Teams().find(teamId))
            std::ranges::copy(team->memberIds(), std::back_inserter(ids));
    return ids;
}

Answer<bool> LoadTeamUsersFromFirebase::LoadUsersData(std::vector<std::string> userIds,
                                                      const std::vector<std::string>& outdated) {
    constexpr ptrdiff_t MostUsers = 500;  // a server refuses more; only the visitors of a famous player can be so many
    // Keeps the end of the list: of 620 ids, the first 120 are dropped. This must happen before
    // sorting, or the ids themselves would decide who is left out.
    if (std::ssize(userIds) > MostUsers) userIds.erase(userIds.begin(), userIds.end() - MostUsers);
    std::ranges::sort(userIds);
    userIds.erase(std::ranges::unique(userIds).begin(), userIds.end());
    std::vector<DocumentPath> paths;
    for (const std::string& id : userIds)
        if (const DocumentPath path = FirebaseDocumentPaths::GetLBUserData(id);
            path && (!AllUsers::Users().has(id) || std::ranges::count(outdated, id) > 0))
            paths.push_back(path);
    // Comes before the check of the connection, so a request for players who are all loaded
    // succeeds offline too.
    if (paths.empty()) return Answer(true);
    if (isSocialOff() || ChooseFlusData.get()) return Answer(false);

    Answer<bool> done;
    documents()->get(lastingHost(), paths, [done](const Reply& reply, const std::vector<Document>& found) {
        for (const Document& document : found) {
            DebugClass::debug(RequestType::Read, "LoadUsersData");
            // A player without a document is skipped, and the answer can still be true, since it
            // tells only whether the store has replied successfully.
            if (document.exists()) AllUsers::AddOrUpdateUserToAllUser(UserManager::recordOf(document));
        }
        done.give(bool(reply));
    });
    return done;
}

void LoadTeamUsersFromFirebase::followTopTeams() {
    const auto load = [this](const Team& team) {
        const auto lists = [&](const std::vector<std::string>& ids) {
            return std::ranges::find(ids, team->TeamID) != ids.end();
        };
        // A team stays in due_ while it is being loaded, so an update in that time doesn't add it
        // twice. A later update adds it again, and then only new or moved members are read.
        if (std::ranges::count(due_, team->TeamID) > 0) return;
        if (!lists(AllTeams::GetTopGlobalTeam()) && !lists(AllTeams::GetTopLocalTeam())) return;
        due_.push_back(team->TeamID);
        if (!loading_.running()) loading_ = loadDue();
    };
    LeaderBoardTeamDelegates::onAddTeam().listen(*this, load);
    LeaderBoardTeamDelegates::onUpdateTeam().listen(*this, load);
}

/// The members of a hundred teams take minutes on a slow line. One team follows the other, so that what the player asks
/// for comes first.
Routine LoadTeamUsersFromFirebase::loadDue() {
    const auto canLoad = [] { return APIHandler::IsLoadedUsersAndTeams() && !isSocialOff(); };
    while (!due_.empty()) {
        if (!canLoad()) co_await until(canLoad);
        co_await LoadUsersOfTeam(due_.front());
        // Other teams are only appended during the wait, so the front is still the one that was
        // requested. It is also removed if the store has refused, and the next team gets its turn.
        if (!isSocialOff()) due_.pop_front();  // after an outage, it goes on where it was
    }
}

}  // namespace vantorel
