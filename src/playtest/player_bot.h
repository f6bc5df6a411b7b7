// The bot that plays the whole game, from level to level and truck to truck, using the buttons on the screen.
// It leaves the levels themselves to a Cook.
#pragma once
#include <optional>

#include "core/vantorel.h"
#include "engine/scene/game.h"
#include "engine/script/script.h"
#include "playtest/cook.h"
#include "playtest/tutorial_follower.h"
#include "progression/upgrades/upgrade_item_handler.h"

namespace vantorel {

class PlayerBot {
public:
    /// Both values are passed to the Cook.
    PlayerBot(float reaction, float slips) : reaction_(reaction), slips_(slips) {}
    virtual ~PlayerBot() = default;

    /// Plays one frame. Throws ScriptError when the bot is stuck.
    void step();

    double frame = ScriptFrame;  // seconds

protected:
    /// Returns what to tap now, or null.
    virtual Object* next();
    /// Called when the player has left the offer of more lives without any.
    virtual void rest();
    /// Returns whether the player spends diamonds on an extra chance.
    virtual bool paysForChance() const;
    int losses() const { return losses_; }         // in a row
    bool isWaiting() const { return isWaiting_; }  // next() has returned null on purpose

private:
    bool isCooking() const;
    Object* nextUpgrade();
    Object* otherLevel();

    TutorialFollower follower_;  // outside levels; the Cook has its own
    float reaction_, slips_;
    bool isPressing_ = false, isTired_ = false;
    Ref<Cook> cook_;  // of the running level
    Ref<UpgradeItemHandler> chosenCard_;
    int losses_ = 0, chances_ = 0;        // chances that were taken in this level
    std::optional<double> upgradesSeen_;  // when the upgrade screen appeared
    bool isWaiting_ = false;
    double nextTap_ = 0, lastProgress_ = gameClock().realTime;
};

/// Plays until the level can be started or `seconds` have passed.
void travelTo(int level, float reaction, float slips, double seconds = 1e9);

}  // namespace vantorel
