// Records each won level for the win streak, the leaderboards and the events that count wins.
#pragma once

namespace vantorel {

void keepWinRecords();  // registers the listeners; call it once at start-up

}  // namespace vantorel
