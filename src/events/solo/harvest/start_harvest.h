// Connects the dish harvest with the levels, the map and the store.
#pragma once

namespace vantorel {

void startHarvest();

}  // namespace vantorel
