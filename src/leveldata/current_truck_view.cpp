/*
 * When it is enabled, the component takes the current truck's index from AlwaysAliveScript and
 * copies that truck's picture, name and street into the references that are set.
 */
#include "leveldata/current_truck_view.h"

#include "core/session/always_alive_script.h"
#include "engine/scene/game.h"
#include "leveldata/trucks_level_maintain.h"

namespace vantorel {

DEFINE_COMPONENT(CurrentTruckView)

void CurrentTruckView::onEnable() {
    // Without this object there is no index, so the view keeps what it shows.
    if (!AlwaysAliveScript::instance) return;
    const auto& trucks = state<TrucksLevelMaintain>();
    const int current = AlwaysAliveScript::instance->CurrentTruckIndex;
    if (truck) truck->picture = trucks.GetTruckTabSprite(current);
    if (name) name->text = trucks.CurrentTruckName(current);
    if (!street) return;
    for (Image* image : street->allInChildren<Image>(true)) image->picture = trucks.streetOf(current);
}

}  // namespace vantorel
