// What a player has won in team events, for each team. Her record has the score of the present team only, so it also
// keeps a list, for a return, and for team-mates who were away when she was removed. Each win notes its team there:
//
//     list = noted(list, {window.end.ticks, event, player, team, begun, points, now});
//     const std::vector<WonForTeam> scores = wonIn(list, player);
//     if (const WonForTeam* won = latestFor(scores, event, team)) count(won->points);
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/data.h"

namespace vantorel {

/// The score in one window of an event.
struct WonForTeam {
    int64_t end = 0;  // of the window
    std::string event, player, team;
    int64_t begun = 0;  // the score's date
    int points = 0;
    int64_t last = 0;  // when the player last won something there, or came back before the end

    /// Names the team and the month.
    std::string name() const { return nameOf(team, Date{begun}); }
    static std::string nameOf(const std::string& team, Date);
};

constexpr const char* WonForTeamsField = "WonForTeams";
constexpr Span UsualWindow = Span::days(7);  // where only a date in it is known

/// Returns the list with the score, or with what it and the known one of the same team and window make together.
std::string noted(std::string_view list, const WonForTeam&);
/// Combines the lists of two devices. Drops the earliest scores, so that the list doesn't grow for ever.
Data uniteWon(const Data&, const Data&);

// ---- of one player

std::vector<WonForTeam> wonIn(std::string_view list, std::string_view player);
const WonForTeam* latestFor(const std::vector<WonForTeam>&, std::string_view event, std::string_view team);
/// Returns whether the player has won as much for another team later in that window. Nobody counts for two teams.
bool countsElsewhere(const std::vector<WonForTeam>&, const WonForTeam&);

// ---- in a player's record

/// The events of which a record has the present team's score, by their ids in the calendar.
struct TeamEventFields {
    const char *event, *score, *date;
    const char* lastTeam;  // the name of the last team's score, by which its members find a player who has left
};
constexpr TeamEventFields TeamEventScores[]{{"TeamTreasure", "TeamTrmScore", "TeamTrmScoreDate", "LastTreasureTeam"},
                                            {"TeamTournamnet", "TrmScrore", "TrmScoreDate", "LastTournamentTeam"}};

std::vector<WonForTeam> wonIn(const Data::Map& record);
/// Returns the score that others see: for the present team, or for the last one while the player has none.
const WonForTeam* shownOf(const Data::Map& record, const std::vector<WonForTeam>&, const TeamEventFields&);
/// Ends the score of a team that the player has left, and notes that she is back in another one. Returns whether the
/// record has changed. The store calls it with each change, because her game may be closed. Only the store writes the
/// fields `lastTeam`.
bool noteTeamChange(Data::Map& record, const Data::Map& before, Date now);

/// What is won before the first visit has the start of its window as its date, or none in earlier versions of the game.
bool isBeforeVisit(int64_t date);

}  // namespace vantorel
