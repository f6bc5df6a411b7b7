// A chat message, and how a sender's document stores it: {"1767000000": "ChatType:hello"}.
#pragma once
#include <cstdint>
#include <memory>
#include <optional>
#include <string>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/data/data.h"
#include "engine/data/describe.h"

namespace vantorel {

/// The names are stored.
ENUM(MessageType, StartNewTeamType = 0, JoinedTeamType = 1, ChatType = 2,
     RequestingHeartType = 3,  // a request for lives: see LifeRequest
     EmojiType = 4,            // the text is the sticker's index
     HelpType = 5,             // a life for the player whose id is the text; in private chats only
     Typing = 6, LeaveType = 7, RequestToJoinTeamType = 8, ModifyTeamType = 9,
     CookPassType = 10,  // a season pass gift that the members claim: see PassGift
     PromoteType = 11, DemoteType = 12,
     RequestInviteToJoinTeam = 13)  // the text is the id of the team

struct MessageTypesClass {
    std::string UserID, Username;  // of the sender
    std::string TeamID;
    int64_t Messagetime;  // in Unix seconds; a sender has at most one message in a second
    std::string Messagetype = "ChatType";
    std::string Message;
    int id = 0;  // of words to a team, see StoredMessage
    RECORD(MessageTypesClass, TeamID, UserID, Username, Messagetime, Messagetype, Message, id)

    MessageTypesClass();  // sent now
    /// Notices, such as JoinedTeamType, get their text from the name.
    MessageTypesClass(std::string teamId, std::string userId, std::string username, int64_t messagetime, MessageType,
                      std::string message);
    bool operator==(const MessageTypesClass&) const = default;

    MessageType type() const;
    std::string field() const { return std::to_string(Messagetime); }
    std::string storedText() const;
    std::string ToString() const;  // for the log
};

/// The chat, its list and its rows share each message.
using ChatMessage = std::shared_ptr<MessageTypesClass>;

/// Returns what a stored notice says after the player's name, or null for other types.
const char* storedNoticeOf(MessageType);

/// Unknown names count as ChatType.
MessageType GetMessageTypeFromString(std::string_view name);

/// The parts of a stored text. Words have an id, as in "ChatType#123:hello", by which their sender recognises them: the
/// store may change their time. Earlier games take the unknown type for words, and write none.
struct StoredMessage {
    MessageType type;
    std::string text;
    int id = 0;
    static std::optional<StoredMessage> read(const Data& value);  // nothing if it has no type
    std::string written() const;
};

/// A leader can accept a request to join for a week. The player may have forgotten an older one. `field` is the second
/// in which it was sent.
bool hasRequestToJoinEnded(const std::string& field, Date now);

/// Reads one field of a sender's document. Returns nothing if it is no message.
std::optional<MessageTypesClass> readMessage(const std::string& field, const Data& value, const std::string& teamId,
                                             const std::string& userId, const std::string& username);

}  // namespace vantorel
