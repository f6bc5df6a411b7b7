/*
 * Chooses which button stands at either side of the map, and carries out its tap. Whenever the map
 * is shown, the listener sets the pictures and locks of the truck buttons and decides whether the
 * right one leads to the bonus rounds. onUpdate then shows or hides the buttons by the camera's
 * page, and NextTruckClicked follows the same stored decision.
 */
#include "progression/map/level_next_previous_controller.h"

#include <cmath>

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "engine/ui/image.h"
#include "leveldata/truck_packs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/levels_and_truck_view_controller.h"
#include "progression/map/levels_initializer.h"
#include "progression/map/main_ui_holder.h"
#include "progression/map/map_camera.h"
#include "progression/truck_level_configs.h"

namespace vantorel {

DEFINE_COMPONENT(LevelNextPreviousController)

namespace {

constexpr float PageSeconds = .5f;

// Rounds to the nearest page, so a camera slightly off its mark still counts: with a page of 1000,
// x = 1990 is page 2, where cutting off would give 1.
int shownPage() {
    const MapCamera& camera = *MapCamera::instance;
    return int(std::lround(camera.cam->position.x / camera.page));
}

}  // namespace

void LevelNextPreviousController::onWake() {
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] {
        const auto& trucks = state<TrucksLevelMaintain>();
        const int truck = LevelsInitializer::instance->currentTruck();
        const auto show = [&](Object& button, int other) {
            button.need("Picture").need<Image>().picture = trucks.GetTruckTabSprite(other);
            button.need("Lock").setActive(other > SPrefs::GetInt(DBKeys::LastTruckUnlocked));
        };
        // For truck 1 this asks for truck 0, but onUpdate keeps that button hidden.
        show(*previousTruckBtn, truck - 1);
        // Kept in a field so that the picture, the button's visibility and its tap agree until the
        // map is shown again.
        leadsToBonusRounds_ = truck == trucks.TruckLength() && TruckLevelConfigs::CheckAllLevelCompletedStatus();
        if (!leadsToBonusRounds_) return show(*nextTruckBtn, truck + 1);
        nextTruckBtn->need("Picture").need<Image>().picture = "icon_bonus_round";
        nextTruckBtn->need("Lock").setActive(false);
    });
}

/// Hides the arrows while the map scrolls, because they belong to the page at rest.
void LevelNextPreviousController::onUpdate(float) {
    const LevelsInitializer& map = *LevelsInitializer::instance;
    const bool rests = !MapCamera::instance->isMoving() && MainUIHolder::instance->isShown();
    const int page = shownPage(), truck = map.currentTruck();
    // On a map of a single page both are true, so both truck buttons can show at once.
    const bool first = page == 0, last = page >= map.pages() - 1;
    leftButton->setActive(rests && !first);
    previousTruckBtn->setActive(rests && first && truck > 1);
    rightButton->setActive(rests && !last);
    nextTruckBtn->setActive(rests && last && (leadsToBonusRounds_ || service<TruckPacks>().isPublished(truck + 1)));
}

// Has no range check of its own: onUpdate hides the arrow that would lead off the map. Taps during
// a scroll are dropped, since shownPage would then depend on how far the camera has come.
void LevelNextPreviousController::turn(int pages) {
    MapCamera& camera = *MapCamera::instance;
    if (camera.isMoving()) return;
    camera.FocusCameraToButton(float(shownPage() + pages) * camera.page, PageSeconds);
}

void LevelNextPreviousController::PrevTruckClicked() {
    LevelsAndTruckViewController::instance->OpenTruck(LevelsInitializer::instance->currentTruck() - 1);
}
void LevelNextPreviousController::NextTruckClicked() {
    // Tested first, because no truck follows the last one.
    if (leadsToBonusRounds_) return LevelsAndTruckViewController::instance->StartLoadingBonusLevel();
    LevelsAndTruckViewController::instance->OpenTruck(LevelsInitializer::instance->currentTruck() + 1);
}

}  // namespace vantorel
