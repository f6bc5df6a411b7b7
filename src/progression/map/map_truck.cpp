/*
 * Places the truck on the map and animates it to the current level on arrival. Until the arrival
 * effect has run, Park puts it at the level last seen if that is on this map, so that driveOn has
 * a way to cover; afterwards Park goes straight to the current level. arrive waits for a clear
 * view, but not for ever, then awaits driveOn and calls done last.
 */
#include "progression/map/map_truck.h"

#include <utility>

#include "core/progress/game_data_save.h"
#include "core/session/player_state.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/levels_initializer.h"
#include "progression/progress_keys.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

DEFINE_COMPONENT(MapTruck)

namespace {

constexpr float DriveSeconds = 1.2f, WheelTurn = -900, Bounce = 10;

// Level 0 has no button, so without a record the truck parks at the current level and no drive
// takes place.
struct LastSeen {
    int level = 0;
};

}  // namespace

void MapTruck::onWake() {
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] { Park(); });
    state<ArrivalPanels>().addEffect(ArrivalEffect::NewLevel, *this,
                                     [this](std::function<void()> done) { arrive(std::move(done)); });
}

void MapTruck::Park() {
    const LevelsInitializer& map = *LevelsInitializer::instance;
    const MyLevelButtonNew* last = arrived_ ? nullptr : map.buttonOf(playerState<LastSeen>().level);
    const MyLevelButtonNew& level = last ? *last : *map.current();
    body->picture = state<TrucksLevelMaintain>().GetTruckTabSprite(map.currentTruck());
    object().setWorldPosition(level.parking->worldPosition());
}

Routine MapTruck::arrive(std::function<void()> done) {
    co_await untilOrAtMost(LevelsAndTruckViewController::InViewTimeout, LevelsAndTruckViewController::isInView);
    co_await driveOn();
    done();
}

Routine MapTruck::driveOn() {
    const LevelsInitializer& map = *LevelsInitializer::instance;
    MyLevelButtonNew& level = *map.current();
    arrived_ = true;
    // The new level is stored before the drive, so a drive that is cut short is not repeated.
    const int before = std::exchange(playerState<LastSeen>().level, level.status().level);
    if (map.buttonOf(before) && before != level.status().level) {
        for (Object* wheel : wheels->children()) turnBy(*wheel, WheelTurn, DriveSeconds).ease(Ease::InOutSine);
        const Tween bouncing = moveToY(body->object(), body->object().position.y + Bounce, DriveSeconds / 8);
        // Eight moves of .15 s fill the 1.2 s drive, and the even number brings the body back to
        // its own height.
        bouncing.ease(Ease::InOutSine).loops(8).yoyo();
        co_await moveToWorld(object(), level.parking->worldPosition(), DriveSeconds).ease(Ease::InOutSine);
    }
    const int newest = highestLevelUnlocked();
    if (SPrefs::GetInt(ProgressKeys::FirstTimeUnlockedLevel) == newest) co_return;
    // If the newest level belongs to another truck, it has no button here.
    if (MyLevelButtonNew* opened = map.buttonOf(newest)) opened->SetFirstTimeUnlocked();
}

}  // namespace vantorel
