// A bot that plays like a person who comes back every day. It taps only what a player can see: first what has a dot or
// can be collected, then what it can afford, and then the next level.
//
// It remembers nothing that a new process would miss, so it can be created at any moment of the save.
#pragma once
#include <map>
#include <optional>
#include <string>

#include "core/store/reward.h"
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
    /// A chance costs more than the life that it saves, so the player first tries the round again.
    bool paysForChance() const override { return losses() > 0 && PlayerBot::paysForChance(); }

private:
    struct Memory {
        int taps = 0;  // lately
        double last = 0;
    };
    Object* decide();
    Object* prepareLevel();
    Object* buyHelp();
    Object* chooseButton(bool onlyAds);
    float appeal(const ButtonLook&);
    bool wantsToPay(const ButtonLook&);
    bool typeText();
    Memory& memoryOf(const std::string& path);
    /// Returns whether the player is in the mood for this. It stays the same until the session ends.
    bool feelsLike(const std::string& what, float probability) const;

    PlayerPlan plan_;
    uint64_t mood_;
    std::map<std::string, Memory> memories_;  // of buttons, by their path
    std::optional<RewardType> help_;          // the booster to buy for a round that was lost
    double lookedAround_ = 0;                 // when the player last had the map in view
    double idleSince_ = 0;
    int crossesInARow_ = 0;  // that were tapped
    bool isOutOfLives_ = false, hasBought_ = false;
};

}  // namespace vantorel
