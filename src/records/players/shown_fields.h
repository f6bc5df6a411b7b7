// What lists and profiles show of other players. A leaderboard sends a hundred of them to everybody. So all else stays
// with the player's own devices, and each text has the length that the screens have room for.
#pragma once
#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

constexpr size_t LongestShownName = 15;  // letters; the profile's editor takes no more

/// Takes the fields of a document. A field that a new version of the game shows of others has to be listed there.
Data::Map shownOfPlayer(const Data::Map& fields);

/// The same, with what a player has won in team events for the team to which she has come back. Without a team, it is
/// what she has won for the last one.
Data::Map shownInTeam(const Data::Map& fields);

}  // namespace vantorel
