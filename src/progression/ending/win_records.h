// What the game remembers of every won level: the streak, the leaderboards, the events that ask how much was played.
#pragma once

namespace vantorel {

void keepWinRecords();  // from now on

}  // namespace vantorel
