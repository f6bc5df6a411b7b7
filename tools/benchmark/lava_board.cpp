/*
 * Opens the lava quest's board and keeps its players jumping while frames are measured in a
 * window. timeLavaBoard unlocks levels, puts the quest on the calendar, loads the map and opens
 * the quest, with waits on the game's clock between the steps. Last, it adds a LavaStopwatch to
 * the scene, which starts one jump after another.
 */
#include "lava_board.h"

#include <stdexcept>

#include "app/app.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "engine/loading/scenes.h"
#include "engine/loop/window.h"
#include "engine/script/script.h"
#include "events/framework/event_open_time_controller.h"
#include "events/solo/lava_quest/frozen_quest_controller.h"
#include "events/solo/lava_quest/frozen_quest_event.h"
#include "measure_frames.h"
#include "ui/loading/scene_loader.h"

using namespace vantorel;

namespace {

class LavaStopwatch : public Component {
    COMPONENT(LavaStopwatch)

    Ref<FrozenQuestMainPopupUI> board;

    /// All players are in the air or fall between the first and the sixth second of the animation.
    void onUpdate(float) override {
        // nextJump_ starts at 0, so the first update jumps at once, and later jumps follow five
        // seconds apart.
        if (gameClock().realTime >= nextJump_) {
            board->OnPlayerPlayerTraslateToNextCheckpointAnimation(stone_, stone_ + 1);
            // Goes from 0 to 6 and back to 0, so the last jump of a round is from 6 to 7.
            stone_ = (stone_ + 1) % 7;
            nextJump_ = gameClock().realTime + 5;
        }
    }

private:
    double nextJump_ = 0;
    int stone_ = 0;
};
DEFINE_COMPONENT(LavaStopwatch)

}  // namespace

void timeLavaBoard() {
    Game game(gameOptions());
    startGame();
    while (game.clock.realTime < 3) playFrame();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 40);
    state<GameTimeRecord>().TimeSinceStart = 3600;
    // Monday to Sunday covers the whole week, so the day of the run doesn't matter.
    state<GameCalendar>().reschedule("LavaQuest", Weekday::Monday, Weekday::Sunday);
    state<GameCalendar>().update();
    while (!state<Scenes>().load("LevelScene")) playFrame();
    while (game.clock.realTime < 10) playFrame();
    // The cast is unchecked and holds only while the service is an EventOpenTimeController.
    static_cast<EventOpenTimeController&>(service<EventActivation>()).releaseAll();
    while (game.clock.realTime < 12) playFrame();
    FrozenQuestEvent& quest = lavaQuest();
    quest.InitializeBasicEvent();
    quest.OnCheckForNewMatchMakingData();
    quest.open();
    while (game.clock.realTime < 14) playFrame();
    auto* board = world().scene().getInChildren<FrozenQuestMainPopupUI>();
    if (!board) throw std::runtime_error("the board didn't open");
    // The board is set before any frame runs, as onUpdate uses it without a check.
    world().scene().add("Stopwatch").add<LavaStopwatch>().board = board;
    measureFrames();
    runInWindow({.title = "benchmark", .icon = "icon_coin", .size = WindowSize{2424, 1080}});
}
