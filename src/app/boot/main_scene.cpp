/*
 * Runs the title screen: the play button pops in and then repeats its effects until it is tapped.
 * The tap sets the truck and the scenes for the loader, starts loading either the map or level 1,
 * and finally tells the listeners of BootState that play has begun.
 */
#include "app/boot/main_scene.h"

#include <utility>

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/services/boot.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/motion/tween.h"
#include "progression/lives/heart_refill_timer.h"
#include "ui/loading/scene_loader.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(MainScene)
DEFINE_COMPONENT(MainSceneButtonGlowAndAnim)

void MainScene::PlayButtonClicked() {
    // The first tap gets the old value, false, and goes on. The flag isn't set back, so only a new
    // MainScene accepts another tap.
    if (std::exchange(isClick, true)) return;
    PlayGame();
    auto& boot = state<BootState>();
    // This keeps ObjectsLoaderMainScene from greeting the player with an app-open ad when the boot
    // scene opens again in this run.
    boot.IsShowOnce = true;
    boot.played.raise();
}

void MainScene::PlayGame() {
    SoundManager::PlayGameplayAudios(SoundManager::LevelSelectionTap);
    auto& player = *AlwaysAliveScript::instance;
    auto& loader = *Sceneloader::instance;
    player.ChanceCurrentTruckIndex(SPrefs::GetInt(DBKeys::LastTruckUnlocked));
    // The scenes are set before the calls below, which start the loading without naming a target.
    loader.SetCurrentAndTargetScenes(Sceneloader::MainScene, Sceneloader::LevelScene);

    // Test mode opens the map even when only level 1 is unlocked.
    if (highestLevelUnlocked() > 1 || MyDB::instance->IsGlobalTestMode) {
        loader.LoadLevelScene();
        // A rewarded ad is requested only if none is ready yet.
        if (service<AdsService>().IsShowingAds() && !GameUtilities::IsRewardedVideoAdReady())
            service<AdsService>().LoadRewardedAd();
        return;
    }
    player.SetCurrentLevelInfo({.ThiscurrentLevel = 1, .SubLevel = 1, .ThisContainsKey = true});
    state<HeartRefillTimer>().takeLife();  // the first level also starts when no life is left
    loader.LoadGamePlay();
}

void MainScene::InitialAnimation() {
    // The button starts at size zero so that it can grow to 1. Its effects begin only after that,
    // so the pulse doesn't run during the pop.
    startButton->scale = {};
    scaleTo(*startButton, 1, .2f).ease(Ease::OutBack).realTime().then([this] {
        if (auto* shine = startButton->get<MainSceneButtonGlowAndAnim>()) shine->StartAnimation();
    });
}

void MainSceneButtonGlowAndAnim::StartAnimation() {
    // Each of the three references may be empty, and only its own effect is then left out. One
    // round of this double pulse takes 4 × 0.1 + 0.1 + 1 = 1.5 seconds.
    if (AnimateObject)
        Sequence(*AnimateObject)
            .append(scaleTo(*AnimateObject, 1.06f, .1f))
            .append(scaleTo(*AnimateObject, 1, .1f))
            .wait(.1f)
            .append(scaleTo(*AnimateObject, 1.06f, .1f))
            .append(scaleTo(*AnimateObject, 1, .1f))
            .wait(1)
            .endless();
    // A round of the glow takes 5.2 seconds, so it drifts against the pulse instead of repeating
    // in step with it.
    if (AnimateGlowObject)
        Sequence(*AnimateGlowObject)
            .append(fadeTo(*AnimateGlowObject, 1, 1).ease(Ease::Linear))
            .append(fadeTo(*AnimateGlowObject, .5f, 1).ease(Ease::Linear))
            .wait(.2f)
            .append(fadeTo(*AnimateGlowObject, 1, 1).ease(Ease::Linear))
            .append(fadeTo(*AnimateGlowObject, .5f, 1).ease(Ease::Linear))
            .wait(1)
            .endless();
    if (AnimateShineObject) {
        // The shine crosses 500 units in 2 seconds, jumps back to its start and rests there for 1
        // second. The jump comes before the rest, so it doesn't linger at the right end.
        AnimateShineObject->setLocalPosition({-300, 0});
        Sequence(*AnimateShineObject)
            .append(moveToLocal(*AnimateShineObject, {200, 0}, 2).ease(Ease::Linear))
            .call([shine = AnimateShineObject] { shine->setLocalPosition({-300, 0}); })
            .wait(1)
            .endless();
    }
}

}  // namespace vantorel
