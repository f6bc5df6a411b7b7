// Loads the players that a screen names but that the directory doesn't have, such as the members of a team:
//
//     co_await LoadTeamUsersFromFirebase::LoadUsersOfTeam(team->TeamID);
//     for (const Player& member : AllTeams::GetTeamMembers(team->TeamID)) show(*member);
#pragma once
#include <deque>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "records/teams/team_detail.h"

namespace vantorel {

class LoadTeamUsersFromFirebase : public Mortal {
public:
    // Each answers false when a player could not be read.
    static Answer<bool> LoadUsersOfTeam(const std::string& teamId);
    static Answer<bool> LoadUsersOfTeams(const std::vector<std::string>& teamsId);
    /// Leaves out those who are loaded, unless their records are outdated.
    static Answer<bool> LoadUsersData(std::vector<std::string> userIds, const std::vector<std::string>& outdated = {});

    /// Returns the members' ids of the loaded teams.
    static std::vector<std::string> GetUsersOfTeam(const std::vector<std::string>& teamsId);

    /// From now on, the members of each team that enters the leaderboards are loaded too.
    void followTopTeams();

    bool IsUsersOfTeamsDataLoaded = false;  // the player's team-mates have been loaded

private:
    Routine loadDue();

    std::deque<std::string> due_;  // the ids of teams
    Routine loading_;
};

}  // namespace vantorel
