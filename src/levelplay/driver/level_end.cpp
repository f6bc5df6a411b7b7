/*
 * Leaving a level, or failing to start one, names both scenes to the loader before it starts
 * loading.
 */
#include "levelplay/driver/level_end.h"

#include "ui/loading/scene_loader.h"

namespace vantorel {

void LevelEnd::QuitGame() {
    auto& loader = *Sceneloader::instance;
    loader.SetCurrentAndTargetScenes(Sceneloader::GameplayScene, Sceneloader::LevelScene);
    loader.LoadLevelScene();
}

void LevelEnd::levelUnavailable() { QuitGame(); }

}  // namespace vantorel
