/*
 * Looks up the name and the tab picture by the same truck index whenever the map view signals that
 * it is shown, so the two stay in step.
 */
#include "progression/map/truck_name_setter.h"

#include "core/session/always_alive_script.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/map/levels_and_truck_view_controller.h"

namespace vantorel {

DEFINE_COMPONENT(TruckNameSetter)

void TruckNameSetter::onWake() {
    // The controller's instance must exist by the time this component wakes.
    LevelsAndTruckViewController::instance->shown.listen(*this, [this] { SetTruckNameText(); });
}

void TruckNameSetter::SetTruckNameText() {
    const auto& trucks = state<TrucksLevelMaintain>();
    const int truck = AlwaysAliveScript::instance->CurrentTruckIndex;
    TruckNameText->text = trucks.CurrentTruckName(truck);
    picture->picture = trucks.GetTruckTabSprite(truck);
}

}  // namespace vantorel
