#include "records/chat/future_times.h"

#include <algorithm>
#include <map>
#include <ranges>

namespace vantorel {

bool correctFutureTimes(Data::Map& messages, Date now) {
    int64_t free = now.unixSeconds();
    std::multimap<int64_t, Data> early;
    for (auto at = messages.begin(); at != messages.end();)
        if (const auto time = numberIn<int64_t>(at->first); time > free + AllowedSecondsAhead) {
            early.emplace(*time, std::move(at->second));
            at = messages.erase(at);
        } else {
            ++at;
        }
    for (auto& [time, text] : early | std::views::reverse) {
        while (messages.contains(std::to_string(free))) free--;
        messages.emplace(std::to_string(free), std::move(text));
    }
    return !early.empty();
}

bool correctFutureTimes(GameFriendshipData& chat, Date now) {
    const int64_t latest = now.unixSeconds();
    auto& messages = chat.gameFriendChatDatas;
    bool found = false;
    int64_t free = latest;
    for (GameFriendChatData& message : messages | std::views::reverse) {
        if (message.chatTime <= latest + AllowedSecondsAhead) continue;
        while (std::ranges::count(messages, free, &GameFriendChatData::chatTime)) free--;
        std::ranges::replace(chat.lastSeenMessageTime, message.chatTime, free);
        message.chatTime = free;
        found = true;
    }
    return found;
}

}  // namespace vantorel
