#include "social/teams/team_chat_operations.h"

#include <algorithm>
#include <utility>

#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/online/internet.h"
#include "core/waiting.h"
#include "records/documents/document_paths.h"
#include "records/teams/team_detail.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/document_changes.h"
#include "social/teams/current_team_chat_manager.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

using TypesOf = std::function<std::vector<MessageType>(const std::string& sender)>;

/// Returns when the messages were sent.
std::vector<int64_t> timesIn(const Document& sender) {
    std::vector<int64_t> times;
    if (sender.exists())
        for (const auto& [field, value] : sender.fields.map())
            if (const auto time = numberIn<int64_t>(field)) times.push_back(*time);
    return times;
}

/// Removes the messages of these types from the documents. It doesn't matter if one has gone meanwhile: a full document
/// loses its oldest message with each new one, so its sender could keep others from removing any.
Batch removeTypes(const std::vector<Document>& senders, const TypesOf& typesOf) {
    Batch batch;
    for (const Document& sender : senders) {
        if (!sender.exists()) continue;
        FieldValues gone;
        const std::vector<MessageType> types = typesOf(sender.id());
        for (const auto& [field, value] : sender.fields.map()) {
            const auto message = StoredMessage::read(value);
            if (message && std::ranges::find(types, message->type) != types.end()) gone.emplace(field, removed());
        }
        if (!gone.empty()) batch.update(sender.path, gone).dependsOn(sender.path, {});
    }
    return batch;
}

/// The same in one commit. Does nothing if they have none, or none any more.
Answer<bool> removeStored(const char* operation, const std::vector<Document>& senders, const TypesOf& typesOf) {
    const auto hasSome = std::make_shared<bool>(false);
    const auto change = [=](const std::vector<Document>& found) -> std::optional<Batch> {
        Batch batch = removeTypes(found, typesOf);
        *hasSome = !batch.writes.empty();
        return *hasSome ? std::optional(std::move(batch)) : std::nullopt;
    };
    if (!change(senders)) return Answer(true);
    std::vector<DocumentPath> paths;
    for (const Document& sender : senders) paths.push_back(sender.path);
    Answer<bool> done;
    run(lastingHost(),
        [=]() -> Routine { done.give(co_await changeDocuments(operation, paths, change, senders) || !*hasSome); });
    return done;
}

/// Reads a chat that may be megabytes long. It comes in parts, so that the player's other requests are answered
/// meanwhile.
Answer<std::optional<std::vector<Document>>> readChat(const std::string& teamID) {
    constexpr double Longest = 180;  // real seconds; nobody waits for it
    Answer<std::optional<std::vector<Document>>> read;
    run(lastingHost(), [=]() -> Routine {
        const Listening listening =
            documents()->listen(Query(Paths::GetLBTeamChatHistory(teamID)), [read](const Snapshot& snapshot) {
                if (snapshot.loadOlder)
                    snapshot.loadOlder(false);
                else
                    read.give(snapshot.documents);
            });
        co_await untilOrAtMost(Longest, [=] { return read.given() || InternetConnection::isStoreOff(); });
        read.give(std::nullopt);
    });
    return read;
}

/// The same for a whole chat, with more types for senders who have left the team. Hundreds may have, so each commit has
/// the messages of some senders. One follows the other, because what waits too long for its turn fails.
Answer<bool> clear(const char* operation, const std::string& teamID, std::vector<MessageType> types,
                   const std::vector<MessageType>& typesOnlyOfFormerMembers = {}) {
    if (isSocialOff()) return Answer(false);
    std::vector<MessageType> typesOfFormerMembers = typesOnlyOfFormerMembers;
    typesOfFormerMembers.insert(typesOfFormerMembers.end(), types.begin(), types.end());
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        const auto [known, team] = co_await documents()->get(Paths::GetLBTeamData(teamID));
        const auto members = std::make_shared<std::vector<std::string>>(TeamDetail::memberIdsIn(team.fields));
        const auto isMember = [=, isKnown = bool(known)](const std::string& sender) {
            return !isKnown || std::ranges::count(*members, sender) > 0;
        };
        const TypesOf typesOf = [=](const std::string& sender) {
            return isMember(sender) ? types : typesOfFormerMembers;
        };
        // A server shows only the last part of what former members have written. The part before it follows. What
        // members send meanwhile stays.
        constexpr int MostParts = 20;  // somebody may write all the time
        constexpr size_t Together = 50;
        bool isDone = true, hasMore = true;
        int64_t newest = 0;  // of the messages that the chat had at first
        for (int part = 0; part < MostParts && isDone && std::exchange(hasMore, false); part++) {
            const auto read = co_await readChat(teamID);
            DebugClass::debug(RequestType::Read, operation);
            isDone = bool(read);
            std::vector<Document> senders = read.value_or(std::vector<Document>());
            if (part == 0)
                for (const Document& sender : senders)
                    for (const int64_t time : timesIn(sender)) newest = std::max(newest, time);
            // Strangers can enter and leave all the time, and leave notices behind.
            const auto isLater = [&](int64_t time) { return time > newest; };
            std::erase_if(senders, [&](const Document& sender) {
                return (part > 0 && (isMember(sender.id()) || std::ranges::all_of(timesIn(sender), isLater))) ||
                       removeTypes({sender}, typesOf).writes.empty();
            });
            for (size_t from = 0; from < senders.size(); from += Together) {
                const size_t to = std::min(from + Together, senders.size());
                const std::vector<Document> next(senders.begin() + ptrdiff_t(from), senders.begin() + ptrdiff_t(to));
                hasMore = hasMore || !std::ranges::all_of(next, isMember, &Document::id);
                if (co_await removeStored(operation, next, typesOf)) continue;
                // If one of them has entered the team meanwhile, the store refuses it all: a member's gifts stay. So
                // the rest goes first, and then the gifts of each former member.
                const bool isRestGone = co_await removeStored(operation, next, [=](const auto&) { return types; });
                for (const Document& sender : next) {
                    const bool hasGifts = !isMember(sender.id()) && !removeTypes({sender}, [=](const auto&) {
                                                                         return typesOnlyOfFormerMembers;
                                                                     }).writes.empty();
                    if (isRestGone && !hasGifts) continue;
                    if (InternetConnection::isStoreOff()) {  // each would wait in vain
                        isDone = false;
                        break;
                    }
                    if (co_await removeStored(operation, {sender}, typesOf)) continue;
                    const bool wasMember = isMember(sender.id());
                    if (!wasMember) members->push_back(sender.id());  // the next part leaves these gifts alone, too
                    if (wasMember || !co_await removeStored(operation, {sender}, typesOf)) isDone = false;
                }
            }
        }
        done.give(isDone);
    });
    return done;
}

}  // namespace

void Team_Chat_Operations::add(Batch& batch, const Document& document, const MessageTypesClass& message) {
    const std::string field = std::to_string(freeSecond(document, message.Messagetime));
    batch.merge(document.path, {{field, message.storedText()}});
}

Answer<bool> Team_Chat_Operations::PostMessage(const MessageTypesClass& message, std::shared_ptr<Reply> reply) {
    if (message.Message.empty()) {
        DebugClass::DebugNormalMessage("CantPostMsg");
        return Answer(false);
    }
    const Document known = state<CurrentTeam_ChatManager>().messagesOf(message.TeamID, message.UserID);
    return changeDocuments(
        "PostMessage", {Paths::GetChatUserDoc(message.TeamID, message.UserID)},
        [message](const std::vector<Document>& found) {
            Batch batch;
            add(batch, found[0], message);
            return batch;
        },
        known.path ? std::vector{known} : std::vector<Document>(), std::move(reply));
}

Answer<bool> Team_Chat_Operations::ModifiedMessage(const std::string& teamID, const MessageTypesClass& message,
                                                   ChangeText change) {
    return changeDocuments("ModifiedMessage", {Paths::GetChatUserDoc(teamID, message.UserID)},
                           [field = message.field(), change](const auto& found) -> std::optional<Batch> {
                               const auto stored = StoredMessage::read(found[0][field]);
                               const auto text = stored ? change(stored->text) : std::nullopt;
                               if (!text) return {};
                               return Batch().update(found[0].path, {{field, nameOf(stored->type) + ":" + *text}});
                           });
}

Answer<bool> Team_Chat_Operations::DeleteMessage(const std::string& teamID, const MessageTypesClass& message) {
    return changeDocuments("WaitForDeleteMessage", {Paths::GetChatUserDoc(teamID, message.UserID)},
                           [field = message.field()](const auto& found) -> std::optional<Batch> {
                               if (!found[0].fields.has(field)) return {};
                               return Batch().update(found[0].path, {{field, removed()}});
                           });
}

Answer<bool> Team_Chat_Operations::DeleteRequestingHeartMessages(const std::string& teamID, const std::string& userID) {
    return changeDocuments("DeleteRequestingHeartMessages", {Paths::GetChatUserDoc(teamID, userID)},
                           [](const auto& found) -> std::optional<Batch> {
                               const Batch batch = removeTypes(
                                   found, [](const auto&) { return std::vector{MessageType::RequestingHeartType}; });
                               return batch.writes.empty() ? std::nullopt : std::optional(batch);
                           });
}

Answer<bool> Team_Chat_Operations::DeleteAllRequestToJoinMessages(const std::string& teamID) {
    return clear("DeleteAllRequestToJoinMessages", teamID, {MessageType::RequestToJoinTeamType});
}

Answer<bool> Team_Chat_Operations::DeleteAllChatTypeMessages(const std::string& teamID) {
    using enum MessageType;
    return clear("DeleteAllChatTypeMessages", teamID,
                 {ChatType, EmojiType, ModifyTeamType, LeaveType, JoinedTeamType, DemoteType, PromoteType,
                  RequestInviteToJoinTeam},
                 {CookPassType, StartNewTeamType});
}

Answer<bool> Team_Chat_Operations::DeleteChat(const std::string& teamID) {
    return changeDocuments("DeleteChat", {}, [root = Paths::GetLBTeamChatHistoryRoot(teamID)](const auto&) {
        return Batch().remove(root);
    });
}

MessageTypesClass MessageSendHalper::notice(MessageType type, const LBUserDetail& player, const std::string& teamId) {
    MessageTypesClass message;
    message.TeamID = teamId;
    message.UserID = player.ID;
    message.Username = player.DisplayName;
    message.Messagetype = nameOf(type);
    const char* const notice = storedNoticeOf(type);
    message.Message = player.DisplayName + (notice ? notice : "");
    return message;
}

}  // namespace vantorel
