/*
 * Finds messages whose times can't be right and moves them to free seconds near now, in two
 * passes: the first sets the wrong ones apart, the second hands out seconds from the highest down.
 * The number of wrong messages is added to the start, which leaves room to count down without
 * falling behind what is already there.
 */
#include "records/chat/message_times.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <set>
#include <vector>

namespace vantorel {

bool correctTimes(Document& document, const Document& before, Date now, int64_t newest) {
    Data::Map& messages = document.fields.map();
    int64_t free = now.unixSeconds();
    // A `newest` ahead of the clock raises both bounds, so a new message must still come after it.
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
    // With now at 1000, newest at 1005 and three wrong ones, free starts at 1008, and they get
    // 1006 to 1008.
    free = std::max(free, newest + std::ssize(wrong));
    // The upper bound includes free because the line above may have raised it past latest, and
    // std::clamp needs its bounds in order.
    if (!messages.empty())  // a sender's quick messages keep their order
        free = std::clamp(numberIn<int64_t>(messages.rbegin()->first).value_or(0) + std::ssize(wrong), free,
                          std::max(free, latest));
    for (auto& [time, text] : wrong | std::views::reverse) {
        while (messages.contains(std::to_string(free))) free--;
        messages.emplace(std::to_string(free), std::move(text));
    }
    return !wrong.empty();
}

bool correctTimes(GameFriendshipData& chat, const GameFriendshipData& before, Date now) {
    int64_t free = now.unixSeconds();
    const int64_t earliest = free - AllowedSecondsBehind, latest = free + AllowedSecondsAhead;
    std::set<int64_t> taken;
    // These point into the chat's own list, which must not grow or be reordered until the times
    // are set.
    std::vector<GameFriendChatData*> wrong;
    const auto known = chat.messagesIn(before);
    const auto hasOtherWrittenSince = [&](const GameFriendChatData& message) {
        return std::ranges::any_of(before.gameFriendChatDatas, [&](const GameFriendChatData& each) {
            // A message of the other player that is itself too far ahead doesn't count as written
            // since.
            return each.chatUserID != message.chatUserID && each.chatTime > message.chatTime && each.chatTime <= latest;
        });
    };
    for (size_t i = 0; i < known.size(); i++) {
        GameFriendChatData& message = chat.gameFriendChatDatas[i];
        const int64_t time = message.chatTime;
        // Messages that were there before are checked only for the range. For new ones, taken
        // holds the times accepted so far, so the first of two with the same second keeps it.
        if (time <= 0 || time > latest ||
            (!known[i] && (time < earliest || taken.contains(time) || hasOtherWrittenSince(message))))
            wrong.push_back(&message);
        else
            taken.insert(time);
    }
    // With now at 1000, the last accepted time at 1010 and two wrong ones, they get 1011 and 1012.
    if (!taken.empty()) free = std::clamp(*taken.rbegin() + std::ssize(wrong), free, latest);
    std::map<int64_t, int64_t> corrected;
    for (GameFriendChatData* const message : wrong | std::views::reverse) {
        while (taken.contains(free)) free--;
        corrected.try_emplace(message->chatTime, free);
        message->chatTime = free--;
    }
    // A last seen time follows a moved message, unless a message that stayed still has that time.
    // Zero stays zero.
    for (int64_t& time : chat.lastSeenMessageTime)
        if (const auto found = corrected.find(time); time != 0 && found != corrected.end() && !taken.contains(time))
            time = found->second;
    return !wrong.empty();
}

}  // namespace vantorel
