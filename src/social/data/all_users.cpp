/*
 * Stores the loaded players and ranks them for the leaderboards. The directory is ordered by
 * ReachLevel, so the level lists just take its first matches and depend on an earlier SortList.
 * The weekly and daily lists can't use that order: they pick the players with a current date and
 * sort them by the score of that period. The lists of ids are made from these lists and keep their
 * order.
 */
#include "social/data/all_users.h"

#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/time/time_rules.h"
#include "social/data/all_teams.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"

namespace vantorel {
namespace {

constexpr size_t Shown = APIHandler::LeaderBoardUsersCount;

// Stops at the limit, so players added since the last sort may be missed although they would rank
// high.
std::vector<Player> firstPlayers(const auto& accepts) {
    std::vector<Player> players;
    for (const Player& player : AllUsers::Users().all()) {
        if (players.size() == Shown) break;
        if (accepts(*player)) players.push_back(player);
    }
    return players;
}

/// Returns the best of those whose score is from the current day or week.
std::vector<Player> best(int LBUserDetail::* score, int64_t LBUserDetail::* date, bool (*isCurrent)(int64_t, Date),
                         bool local) {
    // Read once, so that one moment decides for the whole list, even around midnight.
    const Date now = GameUtilities::Now();
    const std::string country = APIHandler::GetCurrentCountry();
    std::vector<Player> players;
    for (const Player& player : AllUsers::Users().all())
        if (isCurrent(player.get()->*date, now) && (!local || player->Country == country)) players.push_back(player);
    // Sorts before the cut, which would otherwise keep the highest levels instead of the highest
    // scores.
    sortBestFirst(players, [&](const Player& player) { return player.get()->*score; });
    // Only ever shortens: 130 players become 100, but 40 stay 40, since resize would fill up with
    // null players.
    if (players.size() > Shown) players.resize(Shown);
    return players;
}
// The score, its date and the test of the period must belong together; a mixed set would rank old
// scores as current.
std::vector<Player> weekly(bool local) {
    return best(&LBUserDetail::WeeklyLeaderBoardScore, &LBUserDetail::WeeklyLeaderBoardDate, isCurrentWeek, local);
}
std::vector<Player> daily(bool local) {
    return best(&LBUserDetail::DailyLeaderBoardScore, &LBUserDetail::DailyLeaderBoardDate, isCurrentDay, local);
}

std::vector<std::string> idsOf(const std::vector<Player>& players) {
    std::vector<std::string> ids;
    for (const Player& player : players) ids.push_back(player->ID);
    return ids;
}

}  // namespace

void AllUsers::AddOrUpdateUserToAllUser(const Player& player) {
    // Null is tested first, as the id is read through the pointer.
    if (player && !player->ID.empty() && !InternetConnection::isStoreOff()) Users().put(player->ID, player);
}

bool AllUsers::IsUserOnline(const std::string& userId) { return std::ranges::count(OnlineUsers(), userId) > 0; }
// Keeps the ids unique, so a player who changes often is listed once.
void AllUsers::RegisterOnlineUser(const std::string& userId) {
    if (!IsUserOnline(userId)) OnlineUsers().push_back(userId);
}

std::vector<Player> AllUsers::GetGlobalUsersList() {
    return firstPlayers([](const LBUserDetail&) { return true; });
}
std::vector<Player> AllUsers::GetLocalUsersList() {
    return firstPlayers(
        [country = APIHandler::GetCurrentCountry()](const LBUserDetail& player) { return player.Country == country; });
}
std::vector<std::string> AllUsers::GetGlobalUsersListIds() { return idsOf(GetGlobalUsersList()); }
std::vector<std::string> AllUsers::GetLocalUsersListIds() { return idsOf(GetLocalUsersList()); }
std::vector<std::string> AllUsers::GetGlobalWeeklyUsersListIds() { return idsOf(weekly(false)); }
std::vector<std::string> AllUsers::GetLocalWeeklyUsersListIds() { return idsOf(weekly(true)); }
std::vector<std::string> AllUsers::GetGlobalDailyUsersListIds() { return idsOf(daily(false)); }
std::vector<std::string> AllUsers::GetLocalDailyUsersListIds() { return idsOf(daily(true)); }
std::vector<std::string> AllUsers::GetMyTeamMembersListIds() {
    // Includes the player, unlike AllTeams::GetCurrentTeamMembersIds, and is empty for a player
    // without a team.
    return idsOf(AllTeams::GetTeamMembers(CurrentUser::User()->TeamID));
}

bool AllUsers::CheckIsCurrentTeamID(const std::string& TeamID) {
    // Until the player's record is loaded, the answer is false for any id.
    return !TeamID.empty() && CurrentUser::IsCurrentUserLoaded() && CurrentUser::User()->TeamID == TeamID;
}

}  // namespace vantorel
