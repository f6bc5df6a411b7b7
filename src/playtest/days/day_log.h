// Records how the game unfolds for a daily player: when each feature is first seen, and which popups open by themselves
// each time the player arrives on the map.
#pragma once
#include <set>
#include <string>
#include <vector>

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

    /// Records this session. The log must outlive it.
    void watch(GameSession&);

    const std::vector<Sight>& sights() const { return sights_; }
    const std::vector<Arrival>& arrivals() const { return arrivals_; }

private:
    void look();
    void lookAtMap();
    void see(const std::string& what);

    std::vector<Sight> sights_;
    std::set<std::string> known_;
    std::vector<Arrival> arrivals_;
    std::set<std::string> open_;  // the popups of the last frame
    bool isOnMap_ = false;
    bool hasTapped_ = false;  // what opens now is the player's doing
};

}  // namespace vantorel
