#include "levelplay/driver/game_controller.h"

#include "levelplay/driver/level_events.h"

namespace vantorel {

void GameController::onWake() { instance = this; }
void GameController::onStart() {}
void GameController::onUpdate(float) {}
void GameController::FoodBurnt(Object&) { levelEvents().raise({.kind = LevelEvent::Burn}); }
void GameController::FoodThrown(Object&) { levelEvents().raise({.kind = LevelEvent::Throw}); }

}  // namespace vantorel
