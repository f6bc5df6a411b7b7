#include "records/chat/message_times.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>

namespace vantorel {

bool correctTimes(Document& document, const Document& before, Date now, int64_t newest) {
    Data::Map& messages = document.fields.map();
    int64_t free = now.unixSeconds();
    const int64_t earliest = std::max(free - AllowedSecondsBehind, newest + 1),
                  latest = std::max(free + AllowedSecondsAhead, newest);
    const auto isWrong = [&](int64_t time, const std::string& field) {
        return time <= 0 || time > latest || std::to_string(time) != field ||
               (time < earliest && !before.fields.has(field));
    };
    std::multimap<int64_t, Data> wrong;
    for (auto at = messages.begin(); at != messages.end();)
        if (const auto time = numberIn<int64_t>(at->first); time && isWrong(*time, at->first)) {
            wrong.emplace(*time, std::move(at->second));
            at = messages.erase(at);
        } else {
            ++at;
        }
    free = std::max(free, newest + std::ssize(wrong));
    if (!messages.empty())  // a sender's quick messages keep their order
        free = std::clamp(numberIn<int64_t>(messages.rbegin()->first).value_or(0) + std::ssize(wrong), free,
                          std::max(free, latest));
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
