/*
 * Caps the times of others' messages at the present and remembers each result, so that repeated
 * calls agree.
 */
#include "social/data/sent_time.h"

#include <algorithm>

#include "core/game_utilities.h"
#include "engine/base/recent_cache.h"
#include "engine/scene/game.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

struct SentTimes {
    RecentCache<std::string, int64_t> known{1000};  // by sender and time
};

}  // namespace

int64_t sentTime(const std::string& sender, int64_t time) {
    const auto [sent, isNew] = state<SentTimes>().known.findOrAdd(sender + " " + std::to_string(time));
    // With a time of 1300 asked at 1000, the first call stores 1000, and a call at 1100 still
    // returns 1000.
    return sent = std::clamp<int64_t>(isNew ? time : sent, 0, timeForAges());
}

int64_t timeForAges() {
    const int64_t now = std::min(UserManager::unixNow(), GameUtilities::Now().unixSeconds());
    return std::max<int64_t>(0, now);  // a server may send any date
}

}  // namespace vantorel
