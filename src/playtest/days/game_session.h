// One visit of a daily player to the game. It starts the game on the save in a folder and goes on from the save's date,
// so the process may end at any moment:
//
//     for (;;) {
//         GameSession session(plan, folder);
//         if (session.isAfterTheLast()) break;
//         while (session.step()) {
//         }
//         session.quit();  // leave it out to kill the game
//     }
#pragma once
#include <filesystem>
#include <optional>

#include "engine/scene/game.h"
#include "playtest/days/daily_player.h"
#include "playtest/days/player_plan.h"

namespace vantorel {

class GameSession {
public:
    /// `now` replaces the save's date.
    GameSession(const PlayerPlan&, const std::filesystem::path& folder, std::optional<Date> now = {});

    bool isAfterTheLast() const { return !player_; }
    /// Plays one frame. Returns false when the session is over. Throws ScriptError when the player is stuck.
    bool step();
    /// Shuts the game down as a player does.
    void quit();

    DailyPlayer& player() { return *player_; }

private:
    Game game_;
    std::optional<SessionTime> time_;
    std::optional<DailyPlayer> player_;
};

}  // namespace vantorel
