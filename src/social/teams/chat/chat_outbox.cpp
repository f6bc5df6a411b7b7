#include "social/teams/chat/chat_outbox.h"

#include <algorithm>

#include "core/session/player_state.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "records/documents/document_field.h"
#include "social/data/current_user.h"
#include "social/friends/game_friends_manager.h"
#include "social/teams/team_chat_operations.h"

namespace vantorel {
namespace {

SAVE_KEYS(UnsentChatMessages)

constexpr size_t MostKept = 20;
constexpr double LongestSnapshot = 15;  // real seconds from a message's confirmation until the chat has it

struct Saved {
    std::vector<UnsentMessage> messages;
    RECORD(Saved, messages)
};

int equalsIn(const std::vector<ChatMessage>& messages, const UnsentMessage& unsent) {
    const MessageTypesClass& message = unsent.message;
    return int(std::ranges::count_if(messages, [&](const ChatMessage& each) {
        return each->Messagetime >= unsent.since && each->UserID == message.UserID && each->type() == message.type() &&
               oneLine(each->Message) == oneLine(message.Message);
    }));
}

/// Only words and stickers wait to be sent again. The button for a request returns when the request has failed.
bool isKept(const MessageTypesClass& message) {
    return message.type() == MessageType::ChatType || message.type() == MessageType::EmojiType;
}

}  // namespace

ChatOutbox::ChatOutbox() {
    const std::string text = SPrefs::GetString(UnsentChatMessages);
    if (text.empty()) return;
    guard("unsent messages", [&] {
        for (UnsentMessage& unsent : fromData<Saved>(Data::fromJson(text)).messages)
            entries_.push_back({unsent, std::make_shared<MessageTypesClass>(unsent.message), State::Failed});
    });
}

void ChatOutbox::store() const {
    Saved saved;
    for (const Entry& entry : entries_)
        if (entry.state != State::Stored && isKept(entry.unsent.message)) saved.messages.push_back(entry.unsent);
    if (saved.messages.size() > MostKept) saved.messages.erase(saved.messages.begin(), saved.messages.end() - MostKept);
    if (saved.messages.empty())
        SPrefs::DeleteKey(UnsentChatMessages);
    else
        SPrefs::SetString(UnsentChatMessages, toData(saved).toJson());
}

Answer<bool> ChatOutbox::send(UnsentMessage unsent, const std::vector<ChatMessage>& shown) {
    unsent.since = unsent.message.Messagetime - 60;  // the clocks of players and servers differ a little
    for (const ChatMessage& message : shown) unsent.since = std::min(unsent.since, message->Messagetime);
    unsent.equals = equalsIn(shown, unsent);
    const auto message = std::make_shared<MessageTypesClass>(unsent.message);
    entries_.push_back({std::move(unsent), message, State::Sending});
    return post(message);
}

void ChatOutbox::sendAgain(const ChatMessage& message) {
    if (stateOf(message) == State::Failed) post(message);
}

void ChatOutbox::forget() {
    entries_.clear();
    store();
}

Answer<bool> ChatOutbox::post(const ChatMessage& message) {
    Entry& entry = *std::ranges::find(entries_, message, &Entry::shown);
    entry.state = State::Sending;
    const MessageTypesClass& unsent = entry.unsent.message;
    const Answer<bool> posted = entry.unsent.isPrivate ? state<GameFriendsManager>().SendChatToGameFriend(
                                                             entry.unsent.chat, unsent.type(), unsent.Message)
                                                       : Team_Chat_Operations::PostMessage(unsent);
    store();
    state<Changed>().signal.raise();
    run(lastingHost(), [message, posted]() -> Routine {
        const bool isStored = co_await posted;
        playerState<ChatOutbox>().finish(message, isStored);
        if (!isStored) co_return;
        co_await realSeconds(LongestSnapshot);
        std::erase_if(playerState<ChatOutbox>().entries_, [&](const Entry& each) { return each.shown == message; });
    });
    return posted;
}

void ChatOutbox::finish(const ChatMessage& message, bool isStored) {
    const auto entry = std::ranges::find(entries_, message, &Entry::shown);
    if (entry == entries_.end()) return;  // the chat has it already
    entry->state = isStored ? State::Stored : State::Failed;
    if (!isStored && !isKept(*message)) entries_.erase(entry);
    store();
    state<Changed>().signal.raise();
}

void ChatOutbox::addTo(std::vector<ChatMessage>& stored, const std::string& chat) {
    const auto arrived = std::erase_if(entries_, [&](const Entry& entry) {
        return entry.unsent.chat == chat && equalsIn(stored, entry.unsent) > entry.unsent.equals;
    });
    if (arrived) store();
    for (const Entry& entry : entries_)
        if (entry.unsent.chat == chat && CurrentUser::isMe(entry.unsent.message.UserID)) stored.push_back(entry.shown);
}

ChatOutbox::State ChatOutbox::stateOf(const ChatMessage& message) const {
    const auto entry = std::ranges::find(entries_, message, &Entry::shown);
    return entry == entries_.end() ? State::Stored : entry->state;
}

}  // namespace vantorel
