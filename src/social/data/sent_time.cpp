#include "social/data/sent_time.h"

#include <algorithm>
#include <map>
#include <utility>

#include "engine/scene/game.h"
#include "social/data/user_manager.h"

namespace vantorel {
namespace {

/// The times in a busy chat run ahead of the store's clock, because each message gets a later one than the last.
constexpr int64_t MostSecondsAhead = 300;

struct TimesInFuture {
    std::map<std::pair<std::string, int64_t>, int64_t> corrected;  // by sender and time
};

}  // namespace

int64_t sentTime(const std::string& sender, int64_t time) {
    auto& corrected = state<TimesInFuture>().corrected;
    const int64_t latest = UserManager::unixNow() + MostSecondsAhead;
    if (time <= latest && corrected.empty()) return std::max<int64_t>(time, 0);
    const auto found = corrected.find({sender, time});
    if (found != corrected.end()) return found->second;
    return time <= latest ? std::max<int64_t>(time, 0) : corrected[{sender, time}] = latest;
}

}  // namespace vantorel
