// Records how the game unfolds for a daily player: which levels are won and lost, when each feature is first seen, and
// which popups open by themselves each time the player arrives on the map.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "levelplay/driver/level_events.h"
#include "playtest/days/game_session.h"

namespace vantorel {

class DayLog {
public:
    struct Sight {
        std::string what;  // "Left/SeasonPass", or the id of a popup that opened by itself
        Date date;
        int level = 0;  // the highest that is unlocked
    };
    struct Arrival {
        Date date;
        int level = 0;
        std::vector<std::string> popups;  // that opened by themselves
        int essentialCost = 0;            // of the upgrade that the game calls essential now, if any
        int coins = 0;
    };
    struct Rounds {
        int won = 0, lost = 0;
        int chances = 0;                      // that were offered to a player who was about to lose
        int streak = 0, longestStreak = 0;    // losses in a row
        std::string hardest;                  // where the longest streak was, such as "67-2"
        std::map<std::string, int> losses{};  // of each sub-level that was lost
        std::map<std::string, int> inVain{};  // losses of a sub-level since it was last won
        std::pair<int, std::string> wall;     // the most of them, and where
    };

    /// Records this session. The log must outlive it.
    void watch(GameSession&);

    const std::vector<Sight>& sights() const { return sights_; }
    const std::vector<Arrival>& arrivals() const { return arrivals_; }
    const Rounds& rounds() const { return rounds_; }

private:
    void count(const LevelEvent&);
    void look();
    void lookAtMap();
    void see(const std::string& what);

    std::vector<Sight> sights_;
    std::set<std::string> known_;
    std::vector<Arrival> arrivals_;
    Rounds rounds_;
    std::set<std::string> open_;  // the popups of the last frame
    bool isOnMap_ = false;
    bool hasTapped_ = false;  // what opens now is the player's doing
};

}  // namespace vantorel
