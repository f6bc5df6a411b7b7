// Fills the map with events, to look at it and to time it.
#pragma once

namespace vantorel {

/// Adds an empty event for each row of the calendar that the game has no event for.
void addEventForEveryRow();

}  // namespace vantorel
