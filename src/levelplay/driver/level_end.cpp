#include "levelplay/driver/level_end.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "core/progress/truck_table.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "levelplay/driver/game_controller.h"
#include "ui/language/localization.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/confirmation_popups.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {
namespace {

constexpr int SubLevels = 3;

void giveLifeBack() {
    int lives = MyDB::GetIntData(DBKeys::LifeStorage);
    if (!SPrefs::HasKey(DBKeys::UnlimitedPlayTime) && lives < StaticGameVariables::currentMaxHeartStorage())
        MyDB::SETDATA(DBKeys::LifeStorage, lives + 1);
}

/// The next level opens when all three parts of this one are won.
void saveProgress(int level) {
    state<GameDataSave>().SaveLevel(level);
    const auto& trucks = service<TruckTable>();
    int truck = trucks.truckOf(level);
    const TruckData* won = state<GameDataSave>().GetTruckData(truck);
    if (!won || won->GetLevelStatus(level) < SubLevels || level < MyDB::GetIntData(DBKeys::LastHighestLevelUnlocked))
        return;
    MyDB::SETDATA(DBKeys::LastHighestLevelUnlocked, level + 1);
    if (level < trucks.levels(truck).last || truck == trucks.count()) return;
    MyDB::SETDATA(DBKeys::LastTruckUnlocked, truck + 1);
    AlwaysAliveScript::instance->ChanceCurrentTruckIndex(truck + 1);
}

}  // namespace

Answer<bool> LevelEnd::OpenExtraChancePanel(ExtraChanceType) {
    Answer<bool> none;
    none.give(false);
    return none;
}

void LevelEnd::GameCompleted(bool won) {
    const GameController& level = *GameController::instance;
    int coins = won ? level.AchievedTargetValueF() : 0;
    if (won) {
        giveLifeBack();
        MyDB::SaveRewardData(RewardType::Coin, coins);
        MyDB::SaveRewardData(RewardType::Diamond, level.MyLevel->_gemsReward());
        saveProgress(level.MyLevel->GlobleLevel);
    }
    SoundManager::PlayGameplayAudios(won ? SoundManager::LevelCompleteSparks : SoundManager::LevelFail);
    auto& result = *DynamicConfirmationPopupController::instance;
    result.CloseAction = [this] { QuitGame(); };
    result.OpenPopup(won ? translatable("Level Complete!") : translatable("Level Failed"),
                     won ? GetLocalizedString("You have earned {0} coins.", coins) : translatable("Try again!"),
                     {[] {}});
}

void LevelEnd::QuitGame() {
    auto& loader = *Sceneloader::instance;
    loader.SetCurrentAndTargetScenes(Sceneloader::GameplayScene, Sceneloader::LevelScene);
    loader.LoadLevelScene();
}

void LevelEnd::LevelUnavailable() {
    giveLifeBack();
    QuitGame();
}

}  // namespace vantorel
