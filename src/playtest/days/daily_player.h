// A bot that plays like a person who comes back every day. It taps only what a player can see: first what has a dot or
// can be collected, then what it can afford, and then the next level.
//
// It remembers nothing that a new process would miss, so it can be created at any moment of the save.
#pragma once
#include <map>
#include <string>

#include "playtest/days/button_look.h"
#include "playtest/days/player_plan.h"
#include "playtest/player_bot.h"

namespace vantorel {

class DailyPlayer : public PlayerBot {
public:
    explicit DailyPlayer(const PlayerPlan&);

    /// Raised before each tap.
    Signal<const Object&> tapping;
    /// True when the player has run out of lives, and would rather come back later.
    bool isOutOfLives() const { return isOutOfLives_; }

protected:
    Object* next() override;
    void rest() override { isOutOfLives_ = true; }

private:
    struct Habituation {
        int taps = 0;
        double last = 0;
    };
    Object* choose();
    float appeal(const ButtonLook&);
    bool wantsToPay(const ButtonLook&) const;

    PlayerPlan plan_;
    std::map<std::string, Habituation> known_;  // by path
    bool isOutOfLives_ = false;
};

}  // namespace vantorel
