#include "social/data/sent_time.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/scene/game.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

struct TimesInFuture {
    std::map<std::pair<std::string, int64_t>, int64_t> firstSeen;  // by sender and time
};

}  // namespace

int64_t sentTime(const std::string& sender, int64_t time) {
    auto& known = state<TimesInFuture>().firstSeen;
    const int64_t now = UserManager::unixNow();
    if (time <= now && known.empty()) return std::max<int64_t>(time, 0);
    const auto found = known.find({sender, time});
    if (found != known.end()) return found->second;
    return time <= now ? std::max<int64_t>(time, 0) : known[{sender, time}] = now;
}

}  // namespace vantorel
