#include "social/data/sent_time.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/scene/game.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

/// The times in a busy chat run ahead of the store's clock, because each message gets a later one than the last.
constexpr int64_t CredibleSecondsAhead = 3600;

struct TimesInFuture {
    std::map<std::pair<std::string, int64_t>, int64_t> firstSeen;  // by sender and time
};

}  // namespace

int64_t sentTime(const std::string& sender, int64_t time) {
    auto& known = state<TimesInFuture>().firstSeen;
    const int64_t now = UserManager::unixNow();
    const bool isCredible = time <= now + CredibleSecondsAhead;
    if (isCredible && known.empty()) return std::max<int64_t>(time, 0);
    const auto found = known.find({sender, time});
    if (found != known.end()) return found->second;
    return isCredible ? std::max<int64_t>(time, 0) : known[{sender, time}] = now;
}

}  // namespace vantorel
