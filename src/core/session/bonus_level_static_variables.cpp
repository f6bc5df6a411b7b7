/*
 * Stores the number of bonus rounds won and switches the rounds on or off for the run.
 */
#include "core/session/bonus_level_static_variables.h"

#include "core/session/static_game_variables.h"
#include "core/store/sprefs.h"

namespace vantorel {

int BonusLevelStaticVariables::GetCurrentScore() { return SPrefs::GetInt(BonusLevelScore); }
// Takes the rounds won, not the number of a round: after SetCurrentLevel(4), GetCurrentLevel
// returns 5.
void BonusLevelStaticVariables::SetCurrentLevel(int score) { SPrefs::SetInt(BonusLevelScore, score); }

void BonusLevelStaticVariables::RaiseOnBonusLevelStatusUpdate(bool isOn) {
    // Set before the signal, so that listeners who read the flag find the new value.
    state<StaticGameVariables>().BonusLevelOn = isOn;
    onBonusLevelDesignChange().raise(isOn);
}

Signal<bool>& BonusLevelStaticVariables::onBonusLevelDesignChange() {
    struct DesignChange : Signal<bool> {};
    return state<DesignChange>();
}

}  // namespace vantorel
