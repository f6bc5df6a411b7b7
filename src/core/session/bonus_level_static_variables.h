// The endless bonus rounds of a player who has won every level. They are on while StaticGameVariables::BonusLevelOn is
// set.
#pragma once
#include "core/store/save_key.h"
#include "engine/base/signal.h"

namespace vantorel {

class BonusLevelStaticVariables {
public:
    SAVE_KEYS(BonusLevelScore)

    static int GetCurrentScore();  // the rounds won
    static void SetCurrentLevel(int score);
    static int GetCurrentLevel() { return GetCurrentScore() + 1; }  // the number of the round to play

    /// Turns the bonus rounds on or off.
    static void RaiseOnBonusLevelStatusUpdate(bool isOn);
    /// Raised then, for everything that looks different in the bonus rounds.
    static Signal<bool>& onBonusLevelDesignChange();
};

}  // namespace vantorel
