/*
 * Notes in the save that the first play has been explained as soon as the hint opens, and opens
 * the harvest event when it closes.
 */
#include "events/solo/harvest/dish_harvest_first_time_hint.h"

#include "core/store/sprefs.h"
#include "events/solo/harvest/harvest_event.h"
#include "events/solo/harvest/harvest_keys.h"

namespace vantorel {

DEFINE_COMPONENT(DishHarvestFirstTimeHint)

void DishHarvestFirstTimeHint::onOpening() { SPrefs::SetInt(HarvestKeys::DishHarvestFirstTimePlay, 1); }

void DishHarvestFirstTimeHint::onClosed() { state<StartChecks>().find<HarvestEvent>()->open(); }

}  // namespace vantorel
