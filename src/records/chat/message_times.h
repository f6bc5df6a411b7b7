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

/// Moves those with a wrong time to free seconds around now, in the same order. The messages of a team's sender
/// are named by their times, and so are lives. What `before` has already may be old. The others get a time after
/// `newest`. Returns whether there were any.
bool correctTimes(Document& document, const Document& before, Date now, int64_t newest = 0);
bool correctTimes(GameFriendshipData& chat, Date now);

}  // namespace vantorel
