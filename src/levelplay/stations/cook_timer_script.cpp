/*
 * Counts down one piece of food at a time: the green bar empties over CookTime, then the red one
 * over BurnTime, and signals tell the station about each stage. start resets everything for new
 * food, and stop ends the count without raising a signal.
 */
#include "levelplay/stations/cook_timer_script.h"

#include <algorithm>

#include "levelplay/driver/game_controller.h"
#include "levelplay/stations/auto_machine.h"
#include "levelplay/stations/station_sounds.h"
#include "levelplay/tutorial/food_burn_tutorial.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(CookTimerScript)

namespace {

bool hasNoBurnBooster() { return GameController::instance && GameController::instance->NoBurnBooster; }

// Half a second of a five-second time takes .1 off the bar. A time of zero or less empties it at
// once.
void drain(float& bar, float seconds, float time) { bar = time > 0 ? std::max(0.f, bar - seconds / time) : 0; }

}  // namespace

void CookTimerScript::start(float cookTime, float burnTime) {
    CookTime = cookTime;
    BurnTime = burnTime;
    green = red = 1;
    CookState = Cook::Fry;
    IsBurned = false;
    isSpared_ = false;
    isNoBurn = hasNoBurnBooster();
    running_ = true;
    // AutoMachine applies the instant-cook booster itself.
    const auto& level = GameController::instance;
    // Comes last because a listener to cooked may call stop, and nothing here may undo that. The
    // green bar stays full, so the cooked food still has all of CookTime before the red bar moves.
    if (level && level->InstaCookBooster && !object().getInParents<AutoMachine>()) becomeCooked();
}

void CookTimerScript::stop() {
    running_ = false;
    IsBurned = false;
    green = red = 0;
}

void CookTimerScript::onUpdate(float seconds) {
    if (!running_ || IsBurned) return;
    isNoBurn |= hasNoBurnBooster();
    const auto& hint = FoodBurnTutorial::instance;
    // Green is exactly 1 only until its first drain, so food that is already cooking goes on
    // during the hint.
    if (green == 1 && hint && hint->isFoodBurnHintRunning) return;  // no timer begins during the hint
    if (green > 0) {
        drain(green, seconds, CookTime);
        if (green > 0) return;
        if (CookState == Cook::Fry)
            becomeCooked();
        else if (canBurn())
            SoundManager::PlayGameplayAudios(StationSounds::FoodReadyBell);  // a booster had cooked it; now it can burn
        return;
    }
    if (!canBurn()) {
        red = 1;  // also resets food that began to burn before the booster was activated
        return;
    }

    // Comparing before and after raises smokes only in the update that takes red below .3, for
    // example from .31 to .29.
    bool smoked = isSmoking();
    drain(red, seconds, BurnTime);
    if (isSmoking() && !smoked) smokes.raise();
    if (red > 0) return;
    IsBurned = true;
    SoundManager::PlayGameplayAudios(StationSounds::FoodBurn);
    burnt.raise();
}

void CookTimerScript::becomeCooked() {
    CookState = Cook::Burn;
    SoundManager::PlayGameplayAudios(StationSounds::FoodReadyBell);
    cooked.raise();
}

}  // namespace vantorel
