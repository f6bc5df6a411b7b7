/*
 * Shows the key count of the truck on the map, and holds back a newly won key until it has flown
 * to the counter. onStart collects the waiting keys and notes the level of the last one in won_,
 * which makes SetKeysToText show one key less. The arrival effect then flies the key, clears won_
 * and sets the text again.
 */
#include "progression/map/key_storage_controller.h"

#include <algorithm>
#include <utility>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/keys/keys_of_active_truck.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/levels_initializer.h"
#include "progression/progress_sounds.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(KeyStorageController)

namespace {

constexpr float FlightSeconds = .7f, SizeAtStart = 1.6f;

// The cap keeps the result among the existing trucks: 13 stored with 12 trucks gives 12.
int lastTruck() {
    return std::min(SPrefs::GetInt(DBKeys::LastTruckUnlocked), state<TrucksLevelMaintain>().TruckLength());
}

std::string count(int won, int all) { return std::to_string(won) + " / " + std::to_string(all); }

// The stored counters run on across trucks, so the truck's start is taken off both. With a start
// of 10, 17 keys won, a total of 20 and one key on its way, the text is "6 / 10".
std::string keysOfLastTruck(int onTheirWay) {
    const int start = state<TrucksLevelMaintain>().CurrentTruckStart(lastTruck());
    return count(SPrefs::GetInt(DBKeys::BoxKeyCounter) - start - onTheirWay,
                 SPrefs::GetInt(DBKeys::TotalKeysToCollect) - start);
}

}  // namespace

std::string KeyStorageController::keysTextOfLastTruck() { return keysOfLastTruck(0); }

void KeyStorageController::onWake() {
    firstWins(instance, *this);
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] { SetKeysToText(); });
    state<ArrivalPanels>().addEffect(ArrivalEffect::WonKey, *this,
                                     [this](std::function<void()> done) { arrive(std::move(done)); });
}

void KeyStorageController::onStart() {
    auto& keys = state<KeysOfActiveTruck>();
    // Key numbers count within the truck: number 3 with a start of 10 is level 13. If several keys
    // wait, won_ keeps the last, so one key flies and the others count at once.
    while (const auto number = keys.IsAnyKeyActiveThenGet()) {
        won_ = state<TrucksLevelMaintain>().CurrentTruckStart(lastTruck()) + *number;
        keys.CollectActiveKey(lastTruck(), won_);
    }
    const auto& trucks = state<TrucksLevelMaintain>();
    // Without a new key won_ is 0, which is no truck's last level.
    const bool isEnd = won_ == trucks.CurrentTruckLevelsEnd(trucks.TruckLength());  // the last key of the game
    if (isEnd) state<ArrivalPanels>().none.take(*this);
    SetKeysToText();
}

void KeyStorageController::SetKeysToText() {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int truck = LevelsInitializer::instance->currentTruck();
    const int all = trucks.CurrentTruckLevelsEnd(truck) - trucks.CurrentTruckStart(truck);
    // A truck other than the last unlocked one shows all its keys as won. won_ is a level number,
    // so it is turned into one key here.
    CurrentKeyStorage->text = truck == lastTruck() ? keysOfLastTruck(won_ ? 1 : 0) : count(all, all);
}

Routine KeyStorageController::arrive(std::function<void()> done) {
    // The time limit lets the arrival go on, and done be called, even if the map doesn't come into
    // view.
    co_await untilOrAtMost(LevelsAndTruckViewController::InViewTimeout, LevelsAndTruckViewController::isInView);
    co_await Fly();
    // Must come before SetKeysToText, which would otherwise still leave the key out.
    won_ = 0;
    SetKeysToText();
    done();
}

Routine KeyStorageController::Fly() {
    const MyLevelButtonNew* level = LevelsInitializer::instance->buttonOf(won_);
    // Without a button there is nowhere to fly from. arrive still brings the counter up to date.
    if (!level) co_return;
    Object& key = *flyingKey;
    key.setActive(true);
    key.scale = Vec2{1, 1} * SizeAtStart;
    key.setWorldPosition(level->object().worldPosition());
    // Not awaited, so the key shrinks during its flight, which takes equally long.
    scaleTo(key, 1, FlightSeconds).realTime();
    co_await moveToWorld(key, icon->worldPosition(), FlightSeconds).ease(Ease::InOutQuad).realTime();
    key.setActive(false);
    SoundManager::PlayGameplayAudios(ProgressSounds::KEY_ADD_SPARKLE);
    if (SPrefs::GetInt(DBKeys::BoxKeyCounter) >= SPrefs::GetInt(DBKeys::TotalKeysToCollect))
        create("progression/key_burst", *icon);
    Sequence(*icon).append(scaleTo(*icon, 1.3f, .12f)).append(scaleTo(*icon, 1, .2f).ease(Ease::OutBack)).realTime();
}

}  // namespace vantorel
