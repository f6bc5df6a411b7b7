// What a player has won in team events for the teams that she has left. Her record keeps it in a list for a return:
//
//     const auto scores = formerScores(list, player, event);
//     if (const auto won = wonFor(scores, team)) points = std::max(points, won->points);
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/data.h"

namespace vantorel {

struct FormerScore {
    int64_t begun = 0;  // the start of the event's window, and a little later for a player who had opened the event
    std::string event, player, team;
    int points = 0;
    int turn = 0;            // the team with the greatest one in a window is the one that she entered last
    int64_t leftBefore = 0;  // the end of the window, if it still ran when a device saw her leave

    std::string text() const;
};

constexpr const char* FormerScoresField = "ScoresInFormerTeams";

/// The events of which a record has such scores, by their ids in the calendar, with the fields of the present team's.
struct TeamEventFields {
    const char *event, *score, *date;
};
constexpr TeamEventFields TeamEventScores[]{{"TeamTreasure", "TeamTrmScore", "TeamTrmScoreDate"},
                                            {"TeamTournamnet", "TrmScrore", "TrmScoreDate"}};

/// Takes texts such as "DATE/EVENT/PLAYER/TEAM/SCORE/TURN/END", joined by "$". Returns those of one player and event.
std::vector<FormerScore> formerScores(std::string_view list, std::string_view player, std::string_view event);
/// Returns those in the player's own record.
std::vector<FormerScore> formerScoresIn(const Data::Map& record, std::string_view event);

// ---- of one player and event

/// Returns what she had won for the team in its latest window.
std::optional<FormerScore> wonFor(const std::vector<FormerScore>&, const std::string& team);
struct LastTurns {
    int inTeam = -1, inOthers = -1;  // the greatest ones
    int wonInOthers = -1;            // of those where she has won something
};
/// Returns those of the window to which the date belongs.
LastTurns lastTurns(const std::vector<FormerScore>&, const std::string& team, int64_t begun);
/// Returns the team for which she has won something last.
std::string lastTeam(const std::vector<FormerScore>&);

/// Notes in a player's record that she has just entered its team. Only the store knows the time for sure, and it also
/// does so when a leader accepts her while her game is closed. Returns whether the record has changed.
bool noteEntry(Data::Map& record, Date now);

/// What is won before the first visit has the start of its window as its date, or none in earlier versions of the game.
bool isBeforeVisit(int64_t date);

}  // namespace vantorel
