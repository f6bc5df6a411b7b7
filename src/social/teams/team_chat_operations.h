// Posts, changes and deletes messages of team chats. The store lets players write only what they may.
//
//     MessageTypesClass message("7", id, name, now, MessageType::ChatType, "hello");
//     if (!co_await Team_Chat_Operations::PostMessage(message)) showFailure();
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "records/chat/message_types_class.h"
#include "records/documents/documents.h"
#include "records/players/lb_user_detail.h"

namespace vantorel {

/// Each answers whether it has changed anything.
class Team_Chat_Operations {
public:
    /// If the sender has already posted in this second, the message gets the next free one.
    /// `reply` gets what the store has answered.
    static Answer<bool> PostMessage(const MessageTypesClass&, std::shared_ptr<Reply> reply = {});
    /// Replaces the text, such as that of a request for lives. `change` gets the stored text, which another player may
    /// have changed meanwhile, and returns nothing to leave it.
    using ChangeText = std::function<std::optional<std::string>(const std::string& stored)>;
    static Answer<bool> ModifiedMessage(const std::string& teamID, const MessageTypesClass&, ChangeText change);
    static Answer<bool> DeleteMessage(const std::string& teamID, const MessageTypesClass&);

    static Answer<bool> DeleteRequestingHeartMessages(const std::string& teamID, const std::string& userID);
    static Answer<bool> DeleteAllRequestToJoinMessages(const std::string& teamID);
    /// Clears the conversation. Requests stay, and so do the members' gifts and notice of the team's founding.
    static Answer<bool> DeleteAllChatTypeMessages(const std::string& teamID);
    static Answer<bool> DeleteChat(const std::string& teamID);

    /// Adds a message to a commit. `document` is the sender's, as it was read.
    static void add(Batch&, const Document& document, const MessageTypesClass&);
};

struct MessageSendHalper {
    /// Creates the notice that somebody has founded, joined, left or changed a team, asks to join, or got another role.
    static MessageTypesClass notice(MessageType, const LBUserDetail& player, const std::string& teamId);
    static Answer<bool> send(MessageType type, const LBUserDetail& player, const std::string& teamId) {
        return Team_Chat_Operations::PostMessage(notice(type, player, teamId));
    }
};

}  // namespace vantorel
