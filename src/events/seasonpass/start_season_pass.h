#pragma once

namespace vantorel {

/// Connects the season passes to won levels, the store and the map.
void startSeasonPass();

}  // namespace vantorel
