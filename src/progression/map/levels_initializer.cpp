/*
 * Maps a truck's levels onto one fixed set of buttons and scrolls to the right page.
 * InitializeLevels stores the truck, from which the other methods compute their indexes, so it
 * must run first. Buttons beyond the truck's levels are switched off and kept for longer trucks.
 */
#include "progression/map/levels_initializer.h"

#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/map_camera.h"

namespace vantorel {

DEFINE_COMPONENT(LevelsInitializer)

void LevelsInitializer::onWake() {
    firstWins(instance, *this);
    buttons_ = levels->allInChildren<MyLevelButtonNew>(true);
}

void LevelsInitializer::InitializeLevels(int TruckID) {
    const auto& trucks = state<TrucksLevelMaintain>();
    truck_ = TruckID;
    current_ = currentLevelOf(truck_).level;
    // The start is the level before the truck's first: with start 20 and end 45 there are 25
    // levels, and button 0 shows level 21.
    const int start = trucks.CurrentTruckStart(truck_), count = trucks.CurrentTruckLevelsEnd(truck_) - start;
    for (int i = 0; i < int(buttons_.size()); i++) {
        buttons_[size_t(i)]->object().setActive(i < count);
        if (i < count) buttons_[size_t(i)]->SetLevelButton(statusOfLevel(start + i + 1), start + i + 1 == current_);
    }
    MapCamera& camera = *MapCamera::instance;
    camera.SetCameraBounds(0, float(pages() - 1) * camera.page);
    JumpToLevel(current_);
}

int LevelsInitializer::pages() const {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int count = trucks.CurrentTruckLevelsEnd(truck_) - trucks.CurrentTruckStart(truck_);
    // Rounds up: 25 levels give 34 / 10 = 3 pages.
    return (count + LevelsOfAPage - 1) / LevelsOfAPage;
}

MyLevelButtonNew* LevelsInitializer::buttonOf(int level) const {
    const int index = level - state<TrucksLevelMaintain>().CurrentTruckStart(truck_) - 1;
    // An index can fit the list and still lie past this truck's levels, where the button is
    // switched off.
    if (index < 0 || index >= int(buttons_.size()) || !buttons_[size_t(index)]->object().active()) return nullptr;
    return buttons_[size_t(index)];
}

void LevelsInitializer::JumpToLevel(int level, float seconds) {
    const int index = level - state<TrucksLevelMaintain>().CurrentTruckStart(truck_) - 1;
    const int page = index / LevelsOfAPage;
    MapCamera& camera = *MapCamera::instance;
    camera.FocusCameraToButton(float(page) * camera.page, seconds);
}

}  // namespace vantorel
