/*
 * Refreshes the level and key texts whenever the overlay is enabled, so they match the progress at
 * that moment.
 */
#include "progression/map/key_hint.h"

#include "core/progress/game_data_save.h"
#include "progression/map/key_storage_controller.h"

namespace vantorel {

DEFINE_COMPONENT(KeyHint)

void KeyHint::onEnable() {
    LevelText->text = std::to_string(highestLevelUnlocked());
    KeyStorageText->text = KeyStorageController::keysTextOfLastTruck();
}

}  // namespace vantorel
