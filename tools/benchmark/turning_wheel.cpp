/*
 * Opens the wheel's popup on the map and measures the frames while the wheel keeps turning. The
 * unlock level is saved before the game starts. A routine loads the map, opens the popup, adds the
 * Spinning component and then calls measureFrames, which ends the run by quitting the game.
 */
#include "turning_wheel.h"

#include "../../tests/support/temp_folder.h"
#include "app/app.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/wheel/spinner_event_handler.h"
#include "engine/loading/scenes.h"
#include "engine/loop/window.h"
#include "engine/script/script.h"
#include "measure_frames.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;

namespace {

/// Spins again whenever the wheel stands.
class Spinning : public Component {
    COMPONENT(Spinning)
    void onUpdate(float) override {
        const auto& wheel = SpinnerEventHandler::instance->wheel;
        // The number is raised before use, so the spins get 1, 2 and so on up to Slots - 1, then
        // 0. The result of a spin is ignored.
        if (!wheel->isSpinnerRunning()) wheel->StartSpinner(++slice_ % SpinWheelControllerScript::Slots, [](bool) {});
    }
    int slice_ = 0;
};
DEFINE_COMPONENT(Spinning)

}  // namespace

void timeTurningWheel() {
    const TempFolder folder;
    GameOptions options = gameOptions();
    options.data = folder.path;
    Game game(options);
    MyDB::installWhenFresh();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, SpinWheels::UnlockLevel);
    startGame();
    while (game.clock.realTime < 3) playFrame();  // the services start
    run(lastingHost(), []() -> Routine {
        co_await until([] { return state<Scenes>().load("LevelScene"); });
        co_await until([] { return !state<Scenes>().loading(); });
        Sceneloader::instance->showScreen(false);
        auto& popup = openPopup<SpinnerEventHandler>();
        // Waits until the popup is on and its opening has ended, so that the animation isn't
        // measured.
        co_await until([&popup] { return popup.isPopupOn && !popup.isOpenClose; });
        // Added only now because its update dereferences the popup's instance and wheel in every
        // frame.
        world().scene().add("Spinning").add<Spinning>();
        measureFrames();
    });
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
}
