// Corrects the times of messages and lives before they are stored. The senders' devices choose them, and the clock of
// one may be hours ahead. Such a message would stay below all that others write until then. One from before 1970, or
// named "05" in place of "5", could not be removed.
#pragma once
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/data.h"
#include "records/players/friends_records.h"

namespace vantorel {

/// The clocks of players and servers always differ by some seconds.
constexpr int64_t AllowedSecondsAhead = 60;

/// Moves those with a wrong time to the last free seconds up to now, in the same order. The messages of a team's sender
/// are named by their times, and so are lives. Returns whether there were any.
bool correctTimes(Data::Map& messages, Date now);
bool correctTimes(GameFriendshipData& chat, Date now);

}  // namespace vantorel
