// The whole game without a window: every module is started as in the real program, with a save in a temporary folder.
//
//     TEST_F(WholeGameTest, ...) {
//         skipFirstStart();
//         ASSERT_TRUE(boot());
//         tapStart();
//     }
#pragma once
#include "app/app.h"
#include "app/boot/main_scene.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "engine/view/canvas.h"
#include "support/game_test.h"
#include "support/temp_folder.h"
#include "ui/preference_keys.h"

/// Returns the real program's options, with the save in this folder.
inline engine::GameOptions wholeGameOptions(const std::filesystem::path& saveFolder) {
    engine::GameOptions options = gameOptions();
    options.data = saveFolder;
    return options;
}

/// Store values and provide fake services first, then call boot().
struct WholeGameTest : private TempFolder, GameTest {  // the folder must outlive the game
    WholeGameTest() : GameTest(wholeGameOptions(path)) {}

    /// Installs a new player's save in which the language has been chosen.
    static void skipFirstStart() {
        vantorel::MyDB::installWhenFresh();
        vantorel::SPrefs::SetInt(vantorel::PreferenceKeys::FirstMulti, 1);
        vantorel::SPrefs::SetBool("ResetMultlilanguageKey", true);
    }
    /// Starts the game and runs it for a second. Returns whether the title is then shown.
    bool boot() {
        startGame();
        steps(1);
        return titleShown();
    }
    /// Leaves the title, and runs until the next scene has opened.
    void tapStart() {
        vantorel::MainScene::instance->PlayButtonClicked();
        steps(3);
    }

    /// Returns a canvas for templates whose texts are only measured, so that none of their components starts.
    static engine::Object& inactiveCanvas() {
        engine::Object& canvas = engine::world().scene().add("Canvas");
        canvas.setActive(false);
        canvas.size = engine::DesignedView;
        canvas.add<engine::Canvas>();
        return canvas;
    }

    static bool titleShown() { return vantorel::MainScene::instance && vantorel::MainScene::instance->running(); }
    static std::string scene() { return engine::state<engine::Scenes>().name(); }
};
