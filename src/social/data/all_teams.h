// All teams that the game has loaded.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/game.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "social/data/directory.h"

namespace vantorel {

/// Ignores the case of the Latin letters, with and without accents.
bool containsIgnoringCase(const std::string& text, const std::string& part);

class AllTeams {
public:
    /// The teams, the highest TeamScore first. Those added since the last SortAllTeams come last.
    static Directory<TeamDetail>& Teams() { return state<AllTeams>().teams_; }
    static void AddOrUpdateTeamToAllTeam(const Team& team) { Teams().put(team->TeamID, team); }
    static void RemoveTeam(const TeamDetail& team) { Teams().remove(team.TeamID); }
    static void SortAllTeams() { Teams().sortDescending(&TeamDetail::TeamScore); }

    // Each of these returns the ids of at most 100 teams, the best first.
    static std::vector<std::string> GetJoinTeams();  // those with room that admit the player's level
    static std::vector<std::string> GetTopGlobalTeam();
    static std::vector<std::string> GetTopLocalTeam();  // of the player's country

    /// Ignores case. A number never contains anything, because ids are searched in the document store.
    static bool IsSubStringExist(const std::string& fullName, const std::string& substr);

    /// Returns the loaded players of the team, the highest ReachLevel first.
    static std::vector<Player> GetTeamMembers(const std::string& TeamId);
    /// Returns the loaded team-mates in the team's order, or nothing before users and teams are loaded.
    static std::vector<std::string> GetCurrentTeamMembersIds();

    bool isTeamsLoaded = false;      // the first load has finished
    bool IsNeedTeamsUpdate = false;  // teams have arrived since a list last called SortAllTeams

private:
    Directory<TeamDetail> teams_;
};

}  // namespace vantorel
