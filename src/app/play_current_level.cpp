#include "app/play_current_level.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/game.h"
#include "ui/arrival/ui_panel_opener.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

namespace {

constexpr int SubLevels = 3;
int highestLevel() { return MyDB::GetIntData(DBKeys::LastHighestLevelUnlocked); }

}  // namespace

void PlayCurrentLevel::onEnable() { levelText->text = GetLocalizedString("Level {0}", highestLevel()); }

void PlayCurrentLevel::Play() {
    auto& player = *AlwaysAliveScript::instance;
    auto& loader = *Sceneloader::instance;
    if (loader.isSceneLoading || !player.HasLife()) return;
    if (!SPrefs::HasKey(DBKeys::UnlimitedPlayTime))
        MyDB::SETDATA(DBKeys::LifeStorage, MyDB::GetIntData(DBKeys::LifeStorage) - 1);

    int level = highestLevel();
    const TruckData* truck = state<GameDataSave>().GetTruckData(player.CurrentTruckIndex);
    int won = truck ? std::max(truck->GetLevelStatus(level), 0) : 0;
    player.SetCurrentLevelInfo({.ThiscurrentLevel = level, .SubLevel = std::min(won + 1, SubLevels)});

    SoundManager::PlayGameplayAudios(SoundManager::LevelSelectionTap);
    if (UiPanelOpener::Instance) UiPanelOpener::Instance->ClearAllAutoSequence();
    loader.SetCurrentAndTargetScenes(Sceneloader::LevelScene, Sceneloader::GameplayScene);
    loader.LoadGamePlay();
}

}  // namespace vantorel
