/*
 * Derives team lists, member lists and the name search from the teams and players in memory. The
 * capped lists take the first matches in the directory's order, so they are the best ones only
 * after SortAllTeams. The member lists compare two sources, the team's own list and the TeamID of
 * the players, because either can be behind the other.
 */
#include "social/data/all_teams.h"

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/draw/letters.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"

namespace vantorel {
namespace {

std::vector<std::string> firstTeams(const auto& accepts) {
    std::vector<std::string> ids;
    for (const Team& team : AllTeams::Teams().all()) {
        // Only accepted teams count towards the limit, so a strict filter searches further down
        // the directory.
        if (ids.size() == APIHandler::LeaderBoardTeamCount) break;
        if (accepts(*team)) ids.push_back(team->TeamID);
    }
    return ids;
}

// Works on whole letters instead of bytes, since an accented letter takes several bytes in UTF-8.
std::u32string inLowerCase(const std::string& text) {
    std::u32string letters = lettersOf(text);
    for (char32_t& letter : letters) letter = lowerCase(letter);
    return letters;
}

}  // namespace

// An empty part is found in any text.
bool containsIgnoringCase(const std::string& text, const std::string& part) {
    return inLowerCase(text).find(inLowerCase(part)) != std::u32string::npos;
}

std::vector<std::string> AllTeams::GetJoinTeams() {
    // The level is inclusive: at level 20, a team that requires 20 still admits the player.
    return firstTeams([level = SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked)](const TeamDetail& team) {
        return team.RequiredLevel <= level && team.Member < TeamDetail::MaxPlayersCountForTeam_New;
    });
}

std::vector<std::string> AllTeams::GetTopGlobalTeam() {
    return firstTeams([](const TeamDetail&) { return true; });
}
std::vector<std::string> AllTeams::GetTopLocalTeam() {
    return firstTeams(
        [country = APIHandler::GetCurrentCountry()](const TeamDetail& team) { return team.Country == country; });
}

bool AllTeams::IsSubStringExist(const std::string& fullName, const std::string& substr) {
    return !numberIn<double>(trimmed(fullName)) && containsIgnoringCase(fullName, substr);
}

std::vector<Player> AllTeams::GetTeamMembers(const std::string& TeamId) {
    // If the team isn't loaded, the TeamID of the players decides alone. A blank id yields nobody;
    // otherwise the players without a team would appear as one.
    const Team team = Teams().find(TeamId);
    std::vector<Player> members;
    // Nothing follows the members of another team, so some may have left since the player has looked at it.
    for (const Player& player : AllUsers::Users().all())
        if (!trimmed(player->TeamID).empty() && player->TeamID == TeamId && (!team || team->lists(player->ID)))
            members.push_back(player);
    sortBestFirst(members, [](const Player& player) { return player->ReachLevel; });
    return members;
}

std::vector<std::string> AllTeams::GetCurrentTeamMembersIds() {
    // Must come first, because the current team is dereferenced next.
    if (!APIHandler::IsLoadedUsersAndTeams()) return {};
    const TeamDetail& team = *CurrentTeam::Team();
    std::vector<std::string> ids = team.memberIds();
    // Drops the player, and whoever isn't loaded or names another team. A list of the player, A
    // and B, where B has moved on, becomes just A.
    std::erase_if(ids, [&](const std::string& id) {
        const Player player = AllUsers::GetUserDetail(id);
        return !player || player->TeamID != team.TeamID || id == SPrefs::GetString(DBKeys::Login_UserID);
    });
    return ids;
}

}  // namespace vantorel
