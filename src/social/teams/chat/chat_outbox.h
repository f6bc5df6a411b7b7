// The player's messages that the store hasn't confirmed yet. Their chat shows them at once:
//
//     auto& outbox = playerState<ChatOutbox>();
//     outbox.send({team, false, message}, shown);
//     outbox.addTo(messages, team);    // before the chat shows them
//
// A message that can't be stored stays there until the player taps it to send it again, also after a restart. It isn't
// stored twice, even if the store had it and only the answer got lost. While another player uses the device, it waits.
#pragma once
#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"
#include "records/chat/message_types_class.h"
#include "social/teams/chat/shown_messages.h"

namespace vantorel {

struct UnsentMessage {
    std::string chat;  // the id of a team, or of a friendship
    bool isPrivate = false;
    MessageTypesClass message;
    int64_t since = 0;          // its own time, or that of the oldest message that the chat had when this one was sent
    int equals = 0;             // how many equal messages of the player waited before this one
    std::string playmate = {};  // who reads a private one; empty when an earlier version has saved it
    /// The times of the equal messages that the chat had before. A full chat loses old ones as it gets this one.
    std::vector<int64_t> known = {};
    int64_t seen = 0;  // the time of the newest message that the player has seen in a private chat
    RECORD(UnsentMessage, chat, isPrivate, message, since, equals, playmate, known, seen)

    /// Another playmate, who knows the id of a chat or of the team, can give it to a new private chat.
    bool isIn(const std::string& id, const std::string& with) const {
        return chat == id && isPrivate == !with.empty() && (playmate.empty() || playmate == with);
    }
};

class ChatOutbox {
public:
    ChatOutbox();

    /// Answers whether the message was stored. `shown` is what the chat shows now.
    Answer<bool> send(UnsentMessage, const std::vector<ChatMessage>& shown);
    void sendAgain(const ChatMessage&);
    /// Returns true, and shows a toast, while many wait. A server takes one every two seconds from those who write all
    /// the time.
    bool refusesMore() const;
    void forget(const std::string& player);

    /// Adds the messages that aren't among these, the stored ones. A private chat also names the playmate.
    void addTo(std::vector<ChatMessage>& stored, const std::string& chat, const std::string& playmate = "");
    enum class State { Stored, Sending, Failed };
    State stateOf(const ChatMessage&) const;
    /// Returns when the player has asked for lives, unless the store has answered.
    std::optional<int64_t> lifeRequestOnItsWay(ChatKind) const;

    /// state<ChatOutbox::Changed>().signal
    struct Changed {
        Signal<> signal;
    };

private:
    struct Entry {
        UnsentMessage unsent;
        ChatMessage shown;
        State state;
    };
    enum class Attempt { First, Next, None };
    Answer<bool> post(const ChatMessage&, Attempt);
    /// Answers when it is known whether the store has the message.
    static Routine settle(const Mortal& host, ChatMessage, UnsentMessage, Attempt, Answer<bool> done);
    /// Notes how to recognise the message in the store. `shown` is what its chat has so far.
    void compare(UnsentMessage&, const std::vector<ChatMessage>& shown) const;
    /// Counts a message that the store doesn't have as sent now. Otherwise it would appear among old ones.
    void renew(const ChatMessage&, UnsentMessage&, const std::vector<ChatMessage>& stored);
    /// A chat's messages are stored in turn, or quick ones would change their order and hold each other up.
    bool isFirstInChat(const ChatMessage&) const;
    void finish(const ChatMessage&, bool isStored);
    void store() const;

    std::vector<Entry> entries_;
};

}  // namespace vantorel
