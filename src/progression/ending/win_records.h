// Records each won level for the win streak, the leaderboards and the events that count wins.
#pragma once
#include <span>

namespace vantorel {

void keepWinRecords();  // registers the listeners; call it once at start-up

/// Their reports say how many levels were won since the last one, under ByteBrewEventsHeader::PlayedLevelKey.
std::span<const char* const> eventsThatCountLevels();

}  // namespace vantorel
