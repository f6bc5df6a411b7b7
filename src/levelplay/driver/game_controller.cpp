#include "levelplay/driver/game_controller.h"

#include "levelplay/driver/level_events.h"

namespace vantorel {

void GameController::onWake() { instance = this; }
void GameController::onStart() {}
void GameController::onUpdate(float) {}

void GameController::SetBooster(SelectBoosterKey booster, bool on) {
    switch (booster) {
        case SelectBoosterKey::NoBurnBoosterStorage:
            NoBurnBooster = on;
            break;
        case SelectBoosterKey::TwoXBoosterStorage:
            TwoXBooster = on;
            break;
        case SelectBoosterKey::InstaCookBoosterStorage:
            InstaCookBooster = on;
            break;
        case SelectBoosterKey::AutoServeBoosterStorage:
            AutoServeBooster = on;
            break;
    }
    boostersChanged.raise();
}

void GameController::FoodBurnt(Object&) { levelEvents().raise({.kind = LevelEvent::Burn}); }
void GameController::FoodThrown(Object&) { levelEvents().raise({.kind = LevelEvent::Throw}); }
void GameController::CustomerLeaves(CustomerMaster&) {}

}  // namespace vantorel
