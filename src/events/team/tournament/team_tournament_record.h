// What the save keeps of a Team Tournament: the player's team with its members, and the teams that it plays against.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "events/team/team_event_keys.h"
#include "events/team/team_scores.h"
#include "records/teams/team_detail.h"

namespace vantorel {

struct TeamTournamentTeam {
    std::string TeamID, TeamName;
    int TeamBadge = 0;  // an index into the badges of socialScreens()
    int Member = 0;
    std::string Leader;
    int StartScore = 0, ReachScore = 0;
    int Rank = 0;                       // from 0
    std::map<std::string, int> Scores;  // of an opponent's members who have any, by their ids
    RECORD(TeamTournamentTeam, TeamID, TeamName, TeamBadge, Member, Leader, StartScore, ReachScore, Rank, Scores)

    int gain() const { return gainedScore(StartScore, ReachScore); }
    void UpdateTeamData(const TeamDetail&);
};

struct TeamTournamentUsersClass : TeamRecord {
    bool IsClaimed = false;
    std::vector<TeamTournamentTeam> eventGrpTeams;  // the player's team comes first
    RECORD(TeamTournamentUsersClass, StartDate, CurrentUserID, TeamId, IsClaimed, eventGrpUsers, eventGrpTeams)
};

/// The members' scores: one point for each key that they win.
inline const TeamScores TournamentPoints{
    .event = "TeamTournamnet",
    .score = {TeamEventKeys::TeamTournamentScore, &LBUserDetail::TeamTournamentScore},
    .date = {TeamEventKeys::TeamTournamentScore_Date, &LBUserDetail::TeamTournamentScore_Date}};

/// Returns the ids of the teams that the player's team plays against: at most 100 with enough members. Those that have
/// changed in this window come first, and then those with the most points.
std::vector<std::string> GetRequiredTeam(const EventWindow&);

/// Returns the teams, the best first. The player's team stands above others with the same score.
std::vector<TeamTournamentTeam> GetSortedParticipantTeams(const TeamTournamentUsersClass&);
/// Returns the place from 0, or -1 for a team that takes no part.
int GetTeamRank(const TeamTournamentUsersClass&, const std::string& teamId);

/// Returns what each of the best teams wins. Its members share it.
std::vector<RewardDataType> tournamentPrizes();

}  // namespace vantorel
