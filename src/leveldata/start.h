#pragma once

namespace vantorel {

/// Provides the TruckTable, through which the core module looks up each truck's levels and kitchen items.
/// Also mounts the downloaded packs.
void startLevelData();

}  // namespace vantorel
