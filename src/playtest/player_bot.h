// A player without eyes who plays the whole game: from level to level and truck to truck, by the buttons on the screen.
// Levels are worked by a Cook (kitchens/cook).
#pragma once
#include "core/vantorel.h"
#include "engine/scene/game.h"
#include "progression/upgrades/upgrade_item_handler.h"

namespace vantorel {

class PlayerBot {
public:
    /// Of the cook: seconds from tap to tap, and the part of taps that go wrong.
    PlayerBot(float reaction, float slips) : reaction_(reaction), slips_(slips) {}

    /// Plays one frame. Throws when nothing on the screen leads on any more.
    void step();

private:
    bool isCooking() const;
    Object* next();
    Object* nextUpgrade();
    Object* otherLevel();
    void rest();

    float reaction_, slips_;
    bool isPressing_ = false, isTired_ = false;
    Ref<UpgradeItemHandler> chosenCard_;
    int losses_ = 0;  // one after another
    double nextTap_ = 0, lastProgress_ = gameClock().realTime;
};

/// Plays until that level can be started, or the time is over.
void travelTo(int level, float reaction, float slips, double seconds = 1e9);

}  // namespace vantorel
