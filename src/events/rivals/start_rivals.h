#pragma once

namespace vantorel {

/// Lets the races count what the player earns in levels.
void startRivals();

}  // namespace vantorel
