/*
 * Turns records of private and global chats into messages for the rows, and decides which messages
 * get a row. The decision uses the sender, the kind of chat and, for requests, the content.
 */
#include "social/teams/chat/shown_messages.h"

#include "records/chat/chat_payloads.h"
#include "records/documents/document_field.h"
#include "social/data/all_users.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/team_manager.h"

namespace vantorel {

ChatMessage messageOf(const GameFriendChatData& data) {
    return std::make_shared<MessageTypesClass>("", data.chatUserID, "", data.chatTime, data.type(),
                                               oneLine(data.chatMessage));
}

bool canShowMessage(const MessageTypesClass& message, ChatKind kind) {
    // Past the next check, the sender can be null only in a private chat. The team's branch below
    // relies on that.
    const Player sender = AllUsers::GetUserDetail(message.UserID);
    // The playmates' screen loads the friend; the row of a private message then has a picture too.
    if (!sender && kind != ChatKind::Private) return false;
    switch (message.type()) {
        case MessageType::RequestingHeartType: {
            // Checked before the text is read as a request.
            if (!LifeRequest::isValid(message.Message)) return false;
            const LifeRequest lives = LifeRequest::read(message.Message);
            if (kind != ChatKind::Team) return !lives.isFull();
            return !lives.isCompleteForTeam() && sender->TeamID == CurrentUser::User()->TeamID;
        }
        case MessageType::RequestToJoinTeamType:
            return CurrentTeam::I_Am_TeamLeader() && CurrentTeam::Team()->TeamType == "Private";
        case MessageType::RequestInviteToJoinTeam:
            // The kind is tested first, so a team chat doesn't fetch teams for nothing.
            return kind != ChatKind::Team && TeamManager::findOrFetch(message.Message);
        case MessageType::HelpType:
        case MessageType::Typing:
            return false;
        // A new type gets a row unless it is listed above.
        default:
            return true;
    }
}

}  // namespace vantorel
