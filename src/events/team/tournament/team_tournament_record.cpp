/*
 * Chooses opponents for the player's team, ranks the teams of a saved record by what they have
 * gained, and gathers the prizes. Ranking sorts a copy, and GetTeamRank searches that same sorted
 * list, so a shown order and a rank agree.
 */
#include "events/team/tournament/team_tournament_record.h"

#include <algorithm>

#include "engine/assets/resource.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "social/data/all_teams.h"
#include "social/data/current_user.h"
#include "social/data/directory.h"

namespace vantorel {

void TeamTournamentTeam::UpdateTeamData(const TeamDetail& team) {
    TeamName = team.TeamName;
    TeamBadge = team.TeamIcon;
    Leader = team.Leader;
}

std::vector<std::string> GetRequiredTeam(const EventWindow& window) {
    constexpr size_t MostOpponents = 100;
    std::vector<Team> teams = AllTeams::Teams().all();
    // Unfit teams go before the cut below, so that they take none of the 100 places.
    std::erase_if(teams, [](const Team& team) {
        return team->TeamID.empty() || team->TeamID == CurrentUser::User()->TeamID ||
               team->Member < TeamEventKeys::TeamTournamentEvent_RequiredMembers;
    });
    sortBestFirst(teams, [](const Team& team) { return team->TrmScore; });
    const int64_t start = window.start.unixSeconds(), end = window.end.unixSeconds();
    // This later sort decides first, and relies on equal teams keeping the score order from above.
    // The window includes its start but not its end: from 100 to 200, a change at 100 counts and
    // one at 200 doesn't.
    sortBestFirst(teams, [=](const Team& team) { return team->LastUpdateTime >= start && team->LastUpdateTime < end; });
    if (teams.size() > MostOpponents) teams.resize(MostOpponents);
    std::vector<std::string> ids;
    for (const Team& team : teams) ids.push_back(team->TeamID);
    return ids;
}

std::vector<TeamTournamentTeam> GetSortedParticipantTeams(const TeamTournamentUsersClass& record) {
    std::vector<TeamTournamentTeam> teams = record.eventGrpTeams;
    sortBestFirst(teams, [](const TeamTournamentTeam& team) { return team.gain(); });
    return teams;
}

int GetTeamRank(const TeamTournamentUsersClass& record, const std::string& teamId) {
    const std::vector<TeamTournamentTeam> teams = GetSortedParticipantTeams(record);
    const auto found = std::ranges::find(teams, teamId, &TeamTournamentTeam::TeamID);
    return found == teams.end() ? -1 : int(found - teams.begin());
}

std::vector<RewardDataType> tournamentPrizes() {
    const auto* sheet =
        ABTestingEventsHelper::getWholeEventData<CommonEventReward_GoogleSheet>(EventCalenderName::TeamTournamnet);
    if (!sheet) return resource<EventsCommonRewardData>("events/team/tournament").givenRewards;
    std::vector<RewardDataType> prizes;  // one for each rank, however the rows hold them
    // The index in the result is the rank, not the row: rows with one and two prizes fill ranks 0
    // to 2.
    for (const EventRewardClass& row : sheet->list)
        prizes.insert(prizes.end(), row.rewardList.begin(), row.rewardList.end());
    return prizes;
}

}  // namespace vantorel
