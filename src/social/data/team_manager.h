// Reads and writes the teams' documents:
//
//     if (const Team team = co_await TeamManager::GetTeamFromServerByTeamID(id)) show(*team);
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "records/documents/documents.h"
#include "records/teams/team_detail.h"

namespace vantorel {

class TeamManager {
public:
    /// The team is null if there is none with this id, and then `reply` is still true. A loaded team isn't read again.
    static Answer<ReadResult<Team>> fetch(const std::string& TeamID);
    /// Reads it in any case. Nothing follows a team that is neither the player's nor among the best.
    static Answer<ReadResult<Team>> fetchAgain(const std::string& TeamID);
    /// Like fetch, but null also stands for a failure.
    static Answer<Team> GetTeamFromServerByTeamID(const std::string& TeamID);
    /// Returns the team for a row, or null. One that isn't loaded is fetched, and then onUpdateLeaderBoardTeams is
    /// raised. Only the best teams and those to join are loaded from the start.
    static Team findOrFetch(const std::string& TeamID);
    /// Finds the teams with exactly this name in the store.
    static Answer<std::vector<Team>> GetTeamsFromServerByTeamName(const std::string& TeamName);

    static Team GetTeamDetails(const std::string& TeamId);  // null before users and teams are loaded
    static bool IsJoinedTheTeam();
};

}  // namespace vantorel
