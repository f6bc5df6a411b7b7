// Corrects messages from the future before they are stored. The senders' devices choose the times, and the clock of one
// may be hours ahead. Such a message would stay below all that others write until then.
#pragma once
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/data.h"
#include "records/players/friends_records.h"

namespace vantorel {

/// The clocks of players and servers always differ by some seconds.
constexpr int64_t AllowedSecondsAhead = 60;

/// Moves them to the last free seconds up to now, in the same order. The messages of a team's sender are named by their
/// times. Returns whether there were any.
bool correctFutureTimes(Data::Map& messages, Date now);
bool correctFutureTimes(GameFriendshipData& chat, Date now);

}  // namespace vantorel
