// Corrects the times of messages and lives before they are stored. The senders' devices choose them, and the clock of
// one may be hours ahead. Such a message would stay below all that others write until then. One from before 1970, or
// named "05" in place of "5", could not be removed.
#pragma once
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "records/documents/documents.h"
#include "records/players/friends_records.h"

namespace vantorel {

/// The clocks of players and servers always differ by some seconds.
constexpr int64_t AllowedSecondsAhead = 60;
/// Games send again what was written up to two minutes before an outage has ended.
constexpr int64_t AllowedSecondsBehind = 180;

/// Moves those with a wrong time to free seconds around now, in the same order. What `before` has already may be old.
/// The messages of a team's sender are named by their times, and so are lives. New ones get a time after `newest`. In a
/// private chat, which isn't sorted by time, a new one gets a second of its own, and now if the other player has
/// written since. Returns whether any was wrong.
bool correctTimes(Document& document, const Document& before, Date now, int64_t newest = 0);
bool correctTimes(GameFriendshipData& chat, const GameFriendshipData& before, Date now);

}  // namespace vantorel
