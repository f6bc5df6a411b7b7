// What lists and profiles show of other players and of teams. A leaderboard sends a hundred of them to everybody. So
// all else stays with the player's own devices, and each text has the length that the screens have room for.
#pragma once
#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

/// These take the fields of a document. Fields that aren't known here may come from a newer game, and are shown if they
/// are short.
Data::Map shownOfPlayer(const Data::Map& fields);
Data::Map shownOfTeam(const Data::Map& fields);

}  // namespace vantorel
