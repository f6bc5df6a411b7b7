// One process of the game, in which a bot plays until the process is killed.
#pragma once
#include <cstdint>
#include <filesystem>
#include <string>

#include "playtest/days/player_plan.h"

namespace vantorel {

struct VisitPlan {
    PlayerPlan player;
    std::filesystem::path folder;
    uint64_t seed = 0;   // of the moment of the kill
    double seconds = 0;  // of play until the kill, on average
    bool isOnline = true;
    bool loadsSheets = false;  // the rewards of most events then come from the content server
    Date lastSeen;             // when the last visit ended that had got past the title
};

/// What a visit leaves to the process that watches it.
struct VisitRecord {
    enum class State { Starting, Arrived, Ended } state = State::Starting;
    int64_t date = 0;  // the game's clock, in ticks
    double seconds = 0;
    bool hasWonAll = false;       // all levels
    int starts = 0, futures = 0;  // how many were compared with the time before the kill
    int downloads = 0;            // that a kill has interrupted
    char problem[4000] = {};
    char taps[1000] = {};         // the last ones, one a line
    char earlierTaps[1000] = {};  // of the last visit
    char waiting[1000] = {};      // the rewards that waited for a tap in the last frame, one a line
    int money = 0;                // in the last frame
    char future[100'000] = {};    // what the player would own a little later if there had been no kill, as JSON

    void report(const std::string& what);
};

/// Makes the save of a player who has just reached this level.
void prepareSave(const VisitPlan&, int level);

/// Never returns. It ends with a signal, or with an exit status: 0 when the session was over before the kill, and 1
/// after a problem.
[[noreturn]] void playUntilKilled(const VisitPlan&, VisitRecord&);

}  // namespace vantorel
