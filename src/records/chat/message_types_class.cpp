#include "records/chat/message_types_class.h"

#include "engine/scene/game.h"
#include "records/documents/document_field.h"

namespace vantorel {
namespace {

const char* noticeOf(MessageType type) {
    switch (type) {
        case MessageType::StartNewTeamType:
            return " has started a new Team";
        case MessageType::JoinedTeamType:
            return " joined the Team";
        case MessageType::Typing:
            return " is Typing";
        case MessageType::LeaveType:
            return " has left the Team";
        case MessageType::RequestToJoinTeamType:
            return " wants to join the Team";
        case MessageType::ModifyTeamType:
            return " has modify the Team";
        default:
            return nullptr;
    }
}

}  // namespace

MessageTypesClass::MessageTypesClass() : Messagetime(gameClock().utc.unixSeconds()) {}

MessageTypesClass::MessageTypesClass(std::string teamId, std::string userId, std::string username, int64_t messagetime,
                                     MessageType type, std::string message)
    : UserID(std::move(userId)),
      Username(std::move(username)),
      TeamID(std::move(teamId)),
      Messagetime(messagetime),
      Messagetype(nameOf(type)),
      Message(noticeOf(type) ? Username + noticeOf(type) : std::move(message)) {}

MessageType MessageTypesClass::type() const { return GetMessageTypeFromString(Messagetype); }

std::string MessageTypesClass::ToString() const {
    return "TeamID:" + TeamID + " , UserID:" + UserID + " , Username:" + Username + " , Messagetime:" + field() +
           " , Messagetype:" + Messagetype + " , message:" + Message;
}

MessageType GetMessageTypeFromString(std::string_view name) {
    return enumOf<MessageType>(name).value_or(MessageType::ChatType);
}

std::optional<StoredMessage> StoredMessage::read(const Data& value) {
    if (!value.isText()) return {};
    const std::string& text = value.text();
    const size_t colon = text.find(':');
    if (colon == text.npos) return {};
    return StoredMessage{GetMessageTypeFromString(text.substr(0, colon)), text.substr(colon + 1)};
}

std::optional<MessageTypesClass> readMessage(const std::string& field, const Data& value, const std::string& teamId,
                                             const std::string& userId, const std::string& username) {
    const auto time = numberIn<int64_t>(field);
    const auto stored = StoredMessage::read(value);
    if (!time || !stored) return {};
    return MessageTypesClass(teamId, userId, username, *time, stored->type, oneLine(stored->text));
}

}  // namespace vantorel
