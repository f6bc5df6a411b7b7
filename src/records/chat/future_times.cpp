/*
 * Takes messages dated too far ahead of now and gives them the latest free seconds, counting down
 * from now. Both overloads go from the latest message to the earliest, which keeps their order.
 */
#include "records/chat/future_times.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

namespace vantorel {

bool correctFutureTimes(Data::Map& messages, Date now) {
    int64_t free = now.unixSeconds();
    std::multimap<int64_t, Data> early;
    // A field that isn't a number gives an empty optional, which compares as less than any time,
    // so it stays.
    for (auto at = messages.begin(); at != messages.end();)
        if (const auto time = numberIn<int64_t>(at->first); time > free + AllowedSecondsAhead) {
            early.emplace(*time, std::move(at->second));
            at = messages.erase(at);
        } else {
            ++at;
        }
    // With now at 1000 and nothing else there, messages at 5000 and 6000 move to 999 and 1000.
    for (auto& [time, text] : early | std::views::reverse) {
        while (messages.contains(std::to_string(free))) free--;
        messages.emplace(std::to_string(free), std::move(text));
    }
    return !early.empty();
}

bool correctFutureTimes(GameFriendshipData& chat, Date now) {
    int64_t free = now.unixSeconds();
    const int64_t latest = free + AllowedSecondsAhead;
    std::set<int64_t> taken;
    for (const GameFriendChatData& message : chat.gameFriendChatDatas) taken.insert(message.chatTime);
    std::map<int64_t, int64_t> corrected;
    for (GameFriendChatData& message : chat.gameFriendChatDatas | std::views::reverse) {
        if (message.chatTime <= latest) continue;
        while (taken.contains(free)) free--;
        // Remembers where each time went, so that the last seen times below can follow their
        // messages.
        corrected.try_emplace(message.chatTime, free);
        message.chatTime = free--;
    }
    for (int64_t& time : chat.lastSeenMessageTime)
        if (const auto found = corrected.find(time); found != corrected.end()) time = found->second;
    return !corrected.empty();
}

}  // namespace vantorel
