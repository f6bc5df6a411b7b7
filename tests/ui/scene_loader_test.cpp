// Tests scene changes.
#include "ui/loading/scene_loader.h"
#include "core/game_delegates.h"
#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/session/static_game_variables.h"
#include "core/store/my_db.h"
#include "engine/assets/media.h"
#include "engine/loading/scenes.h"
#include "engine/scene/frame_rate.h"
#include "support/game_test.h"
#include "support/written_files.h"
#include "ui/sound/sound_manager.h"

using namespace vantorel;

namespace {

// Keeps the loader outside the current scene, because it has to outlive the scenes it replaces.
// `arrivals` counts how often it reports that it has been deactivated.
struct Loading : GameTest {
    Sceneloader& loader = create("ui/scene_loader", world().kept()).need<Sceneloader>();
    int arrivals = 0;

    Loading() {
        GameDelegates::onSceneLoaderDeActivate().listen([this] { arrivals++; });
        MyDB::installWhenFresh();
        world().kept().add("Player").add<AlwaysAliveScript>();
    }
    std::string scene() const { return state<Scenes>().name(); }
    bool covered() const { return loader.LoadingCanvas->alpha > 0; }
    // Names the target first and then calls the load method. Refused calls take the same two
    // steps, so they also show that naming a new target does no harm to a change under way.
    void go(Sceneloader::AllScenes to, bool (Sceneloader::*load)(), bool accepted = true) {
        loader.SetCurrentAndTargetScenes(loader.CurrentScene, to);
        EXPECT_EQ((loader.*load)(), accepted);
    }
};

}  // namespace

TEST_F(Loading, OnlyOneSceneLoadsAtATime) {
    go(Sceneloader::LevelScene, &Sceneloader::LoadLevelScene);
    // Tries to start another change in each frame until the first is done. 600 frames of 1/60 s
    // are ten seconds, after which a loader that hangs fails the test instead of blocking it.
    for (int frame = 0; loader.isSceneLoading; frame++) {  // at every moment, the empty scene in between included
        go(Sceneloader::GameplayScene, &Sceneloader::LoadGamePlay, false);
        EXPECT_EQ(loader.CurrentScene, Sceneloader::LevelScene);
        game.step(1. / 60);
        ASSERT_LT(frame, 600);
    }
    EXPECT_EQ(scene(), "LevelScene");
    EXPECT_TRUE(covered()) << "it isn't ready yet";
    steps(2);
    EXPECT_FALSE(covered());
    EXPECT_EQ(arrivals, 1);
}

TEST_F(Loading, TheBarRisesAtTheFullFrameRate) {  // with fewer frames, it would rise for longer
    go(Sceneloader::GameplayScene, &Sceneloader::LoadGamePlay);
    steps(.5);
    // The bar must still be moving here; otherwise the frame rate would be read after the rise
    // rather than during it.
    EXPECT_FALSE(loader.bar->hasArrived());
    EXPECT_TRUE(isFullFrameRate());
}

TEST_F(Loading, NoEffectSoundsBehindTheScreen) {
    go(Sceneloader::LevelScene, &Sceneloader::LoadLevelScene);
    for (int frame = 0; Sceneloader::isScreenShown(); frame++) {
        SoundManager::PlayGameplayAudios(SoundManager::BoosterTap);
        ASSERT_FALSE(sounds().playing(SoundManager::BoosterTap)) << frame;
        game.step(1. / 60);
        ASSERT_LT(frame, 600);
    }
    // The same clip sounds once the screen is gone, which shows that the silence before came from
    // the screen.
    SoundManager::PlayGameplayAudios(SoundManager::BoosterTap);
    EXPECT_TRUE(sounds().playing(SoundManager::BoosterTap));
}

TEST_F(Loading, APausedLevelLeavesNoSilence) {
    SoundManager::PauseGameplayAudioAndMusic();
    go(Sceneloader::LevelScene, &Sceneloader::LoadLevelScene);
    steps(4);
    EXPECT_FALSE(sounds().paused());
}

TEST_F(Loading, TheGameBeginsAnewAfterWhatLoadsNow) {
    go(Sceneloader::LevelScene, &Sceneloader::LoadLevelScene);
    steps(.1);
    // Two requests during a change must lead to one restart. They wait for the running change, and
    // the gameplay request made after them is refused.
    loader.LoadFirstScene();
    loader.LoadFirstScene();
    go(Sceneloader::GameplayScene, &Sceneloader::LoadGamePlay, false);
    steps(4);
    EXPECT_EQ(scene(), "MainScene");
    EXPECT_EQ(loader.CurrentScene, Sceneloader::MainScene);
    EXPECT_EQ(arrivals, 0) << "nobody saw the main screen";
    // An ordinary change has to work again, so nothing of the restart may stay pending.
    go(Sceneloader::LevelScene, &Sceneloader::LoadLevelScene);
    steps(2);
    EXPECT_EQ(scene(), "LevelScene");
}

TEST_F(Loading, ALateDownloadHoldsTheMainScreenUpOnlyForAWhile) {
    struct Upgrades : UpgradeScreen {
        int opened = 0;
        void ChangeToUpgradeScene() override { opened++; }
    };
    auto upgrades = std::make_unique<Upgrades>();
    Upgrades& kitchen = *upgrades;
    provide<UpgradeScreen>(std::move(upgrades));

    state<StaticGameVariables>().ForceOpenUpgrade = true;
    // With the game clock stopped, the change still has to go through, and the loader has to set
    // the speed back to 1.
    game.clock.speed = 0;
    loader.autoDownloadTruck = 2;  // never arrives
    go(Sceneloader::LevelScene, &Sceneloader::LoadLevelScene);
    // The missing download still holds the change up after 4 seconds, but no longer after 4 + 3 =
    // 7.
    steps(4);
    EXPECT_NE(scene(), "LevelScene");
    steps(3);
    EXPECT_EQ(scene(), "LevelScene");
    EXPECT_EQ(game.clock.speed, 1);
    EXPECT_FALSE(covered());
    EXPECT_EQ(kitchen.opened, 1);
}

TEST_F(Loading, WhereASceneHasErrorsThePlayerGoesOnElsewhere) {
    loader.gameplayScene = "not_there";
    go(Sceneloader::GameplayScene, &Sceneloader::LoadGamePlay);
    steps(5);
    EXPECT_EQ(scene(), "LevelScene");
    EXPECT_EQ(loader.CurrentScene, Sceneloader::LevelScene);
    EXPECT_FALSE(covered());
    EXPECT_EQ(arrivals, 1);
    expectedErrors = 1;  // the failure is reported
}

TEST(BrokenMap, LeadsBackToTheTitle) {
    GameOptions options = withFiles({});
    const std::filesystem::path assets = options.assets;
    std::filesystem::copy("assets", assets, std::filesystem::copy_options::recursive);
    // Has to come after the copying: without an overwrite option, std::filesystem::copy reports an
    // error for a file that already exists.
    writeFile(assets / "scenes/LevelScene.xml", "<scene><object/></scene>");
    {
        // The inner block destroys the game before its folder of assets is deleted.
        Game game(options);
        auto& loader = create("ui/scene_loader", world().kept()).need<Sceneloader>();
        loader.LoadLevelScene();
        for (int frame = 0; frame < 300; frame++) game.step(1. / 60);
        EXPECT_EQ(state<Scenes>().name(), "MainScene");
        EXPECT_FALSE(loader.isSceneLoading);
        EXPECT_GE(game.errors(), 1);
    }
    std::filesystem::remove_all(assets);
}

TEST_F(Loading, AChangeInsideASceneIsCovered) {
    bool changed = false, done = false;
    loader.FakeLoadingScreen(run(loader,
                                 [&]() -> Routine {
                                     // The change comes at 2 s, between the looks at 1.5 s and 1.5
                                     // + 1 = 2.5 s. `done` copies `changed`, so it becomes true
                                     // only if the callback runs after the change.
                                     co_await seconds(2);
                                     changed = true;
                                 }),
                             [&] { done = changed; });
    steps(1.5);
    EXPECT_TRUE(covered() && !changed);
    steps(1);
    EXPECT_TRUE(!covered() && done);
}

TEST(Tips, FitTheLevel) {
    const TipsTable table{{{TypesForTip::LevelEnter, {{1, {"enter 1"}}, {8, {"enter 8"}}}},
                           {TypesForTip::LevelComplete, {{7, {"won 7"}}}},
                           {TypesForTip::MainScreen, {}},
                           {TypesForTip::MainScreen, {{5, {"main"}}, {8, {"not this"}}}},
                           {TypesForTip::LevelComplete, {{90, {"otherwise"}}}}}};
    // With 8 unlocked, entering takes key 8, but completing takes key 7, and the main screen takes
    // key 5 from its second group, as the first is empty. 0 unlocked gives key 1. For 9, entering
    // has no fitting key, so the last entry of the table answers.
    const struct {
        TypesForTip type;
        int unlocked;
        const char* tip;
    } cases[]{
        {TypesForTip::LevelEnter, 8, "enter 8"},   {TypesForTip::LevelEnter, 0, "enter 1"},
        {TypesForTip::LevelComplete, 8, "won 7"},  {TypesForTip::MainScreen, 8, "main"},
        {TypesForTip::LevelEnter, 9, "otherwise"},
    };
    for (const auto& each : cases) EXPECT_EQ(table.entryFor(each.type, each.unlocked).tips[0], each.tip);
}
