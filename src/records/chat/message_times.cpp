#include "records/chat/message_times.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

namespace vantorel {

bool correctTimes(Data::Map& messages, Date now) {
    int64_t free = now.unixSeconds();
    const int64_t latest = free + AllowedSecondsAhead;
    std::multimap<int64_t, Data> wrong;
    for (auto at = messages.begin(); at != messages.end();)
        if (const auto time = numberIn<int64_t>(at->first);
            time && (*time <= 0 || *time > latest || std::to_string(*time) != at->first)) {
            wrong.emplace(*time, std::move(at->second));
            at = messages.erase(at);
        } else {
            ++at;
        }
    for (auto& [time, text] : wrong | std::views::reverse) {
        while (messages.contains(std::to_string(free))) free--;
        messages.emplace(std::to_string(free), std::move(text));
    }
    return !wrong.empty();
}

bool correctTimes(GameFriendshipData& chat, Date now) {
    int64_t free = now.unixSeconds();
    const int64_t latest = free + AllowedSecondsAhead;
    std::set<int64_t> taken;
    for (const GameFriendChatData& message : chat.gameFriendChatDatas) taken.insert(message.chatTime);
    std::map<int64_t, int64_t> corrected;
    for (GameFriendChatData& message : chat.gameFriendChatDatas | std::views::reverse) {
        if (message.chatTime > 0 && message.chatTime <= latest) continue;
        while (taken.contains(free)) free--;
        corrected.try_emplace(message.chatTime, free);
        message.chatTime = free--;
    }
    for (int64_t& time : chat.lastSeenMessageTime)
        if (const auto found = corrected.find(time); time != 0 && found != corrected.end()) time = found->second;
    return !corrected.empty();
}

}  // namespace vantorel
