/*
 * Translates between the stored form of a team's message, a type and a text joined by a colon, and
 * the message a player is shown. readMessage takes the time from the field's name and the rest
 * from StoredMessage::read, and the constructor then puts in the wording for notices. storedText
 * goes the other way through StoredMessage::written.
 */
#include "records/chat/message_types_class.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "records/documents/document_field.h"

namespace vantorel {
namespace {

// Stands in place of the type's name when a message has an id, as in "ChatType#12:hello".
constexpr std::string_view WithId = "ChatType#";

/// What follows the player's name.
struct Notice {
    MessageType type;
    const char *stored, *shown;  // null where the type has none
};
constexpr Notice notices[] = {
    {MessageType::StartNewTeamType, " has started a new Team", " has started a new Team"},
    {MessageType::JoinedTeamType, " has joined the Team", " joined the Team"},
    {MessageType::Typing, nullptr, " is Typing"},
    {MessageType::LeaveType, " has left this Team", " has left the Team"},
    {MessageType::RequestToJoinTeamType, " wants to join the Team", " wants to join the Team"},
    {MessageType::ModifyTeamType, " has modify the Team", " has modify the Team"},
    {MessageType::PromoteType, " has been promoted by the Leader", nullptr},
    {MessageType::DemoteType, " has been demoted by the Leader", nullptr},
};

// The member pointer picks the column. Null means either that the type isn't in the table or that
// it has no such wording, so callers must check.
const char* noticeOf(MessageType type, const char* Notice::* text) {
    const auto* const found = std::ranges::find(notices, type, &Notice::type);
    return found == std::end(notices) ? nullptr : found->*text;
}

}  // namespace

const char* storedNoticeOf(MessageType type) { return noticeOf(type, &Notice::stored); }

MessageTypesClass::MessageTypesClass() : Messagetime(gameClock().utc.unixSeconds()) {}

MessageTypesClass::MessageTypesClass(std::string teamId, std::string userId, std::string username, int64_t messagetime,
                                     MessageType type, std::string message)
    : UserID(std::move(userId)),
      Username(std::move(username)),
      TeamID(std::move(teamId)),
      Messagetime(messagetime),
      Messagetype(nameOf(type)),
      Message(std::move(message)) {
    // A notice replaces the message passed in. Promotions and demotions have no shown wording, so
    // theirs stays as given.
    if (const char* const notice = noticeOf(type, &Notice::shown)) Message = Username + notice;
}

MessageType MessageTypesClass::type() const { return GetMessageTypeFromString(Messagetype); }

std::string MessageTypesClass::storedText() const { return StoredMessage{type(), Message, id}.written(); }

std::string MessageTypesClass::ToString() const {
    return "TeamID:" + TeamID + " , UserID:" + UserID + " , Username:" + Username + " , Messagetime:" + field() +
           " , Messagetype:" + Messagetype + " , message:" + Message;
}

// An unknown name becomes ordinary chat instead of failing.
MessageType GetMessageTypeFromString(std::string_view name) {
    return enumOf<MessageType>(name).value_or(MessageType::ChatType);
}

std::optional<StoredMessage> StoredMessage::read(const Data& value) {
    if (!value.isText()) return {};
    const std::string& text = value.text();
    // Only the first colon separates, so the text may contain more: "ChatType#12:see: this" gives
    // the id 12 and the text "see: this".
    const size_t colon = text.find(':');
    if (colon == text.npos) return {};
    const std::string type = text.substr(0, colon);
    // Zero stands for no id, also when the number after the prefix can't be read.
    const int id = type.starts_with(WithId) ? numberIn<int>(type.substr(WithId.size())).value_or(0) : 0;
    return StoredMessage{GetMessageTypeFromString(type), text.substr(colon + 1), id};
}

// Any id other than 0 writes the prefix and not the name of the type, so such a message is read
// back as chat.
std::string StoredMessage::written() const {
    return (id == 0 ? nameOf(type) : std::string(WithId) + std::to_string(id)) + ":" + text;
}

// Exactly seven days already counts as ended. A field that isn't a number counts as 1970, so such
// a request has ended too.
bool hasRequestToJoinEnded(const std::string& field, Date now) {
    return now - Date::fromUnix(numberIn<int64_t>(field).value_or(0)) >= Span::days(7);
}

std::optional<MessageTypesClass> readMessage(const std::string& field, const Data& value, const std::string& teamId,
                                             const std::string& userId, const std::string& username) {
    const auto time = numberIn<int64_t>(field);
    const auto stored = StoredMessage::read(value);
    // Both the name and the value must be readable, or there is no message at all.
    if (!time || !stored) return {};
    MessageTypesClass message(teamId, userId, username, *time, stored->type, oneLine(stored->text));
    // Set afterwards because the constructor takes no id. Without it, storedText would write the
    // message without its id.
    message.id = stored->id;
    return message;
}

}  // namespace vantorel
