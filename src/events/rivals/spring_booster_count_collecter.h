// Counts the spring flowers that boosters bring in a level.
#pragma once
#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "engine/scene/game.h"

namespace vantorel {

/// state<SpringBoosterCountCollecter>()
class SpringBoosterCountCollecter : public Mortal {
public:
    void start();
    /// Returns the flowers of the running or last level: 10 for each booster that served somebody, and 20 for each of
    /// those that are on for the whole level. It is 0 unless the player has started the race.
    int GetScore() const;

private:
    int uses_ = 0;
};

}  // namespace vantorel
