/*
 * Shows the highest unlocked level on a button and opens that level's panel at the next sublevel
 * to win. The level is read anew on enabling and on the tap.
 */
#include "app/play_current_level.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/game.h"
#include "progression/start/new_level_panel.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

namespace {

constexpr int SubLevels = 3;
int highestLevel() { return MyDB::GetIntData(DBKeys::LastHighestLevelUnlocked); }

}  // namespace

void PlayCurrentLevel::onEnable() { levelText->text = GetLocalizedString("Level {0}", highestLevel()); }

void PlayCurrentLevel::Play() {
    int level = highestLevel();
    const TruckData* truck = state<GameDataSave>().GetTruckData(AlwaysAliveScript::instance->CurrentTruckIndex);
    // No truck or a negative status counts as nothing won.
    int won = truck ? std::max(truck->GetLevelStatus(level), 0) : 0;
    SoundManager::PlayGameplayAudios(SoundManager::LevelSelectionTap);
    // With 0 won it opens sublevel 1, with 2 won sublevel 3. With 3 won it stays at 3.
    NewLevelPanel::InitAndOpenPanel({.level = level, .subLevel = std::min(won + 1, SubLevels)});
}

}  // namespace vantorel
