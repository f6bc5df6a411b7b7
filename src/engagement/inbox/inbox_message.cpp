/*
 * Turns a document of the store into a message, and answers who has claimed it and what it pays.
 * Broken input gives an empty result instead of an exception, so one bad document doesn't stop the
 * others from loading.
 */
#include "engagement/inbox/inbox_message.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/store/my_db.h"
#include "records/documents/document_paths.h"

namespace vantorel {
namespace {

std::string withLineBreaks(std::string text) {
    // Replaces a backslash followed by an n, two characters, with one line break, and goes on
    // after it.
    for (size_t at = 0; (at = text.find("\\n", at)) != std::string::npos; at++) text.replace(at, 2, "\n");
    return text;
}

}  // namespace

std::optional<InboxMessage> InboxMessage::read(const Document& document) {
    try {
        auto message = fromData<InboxMessage>(document.fields);
        message.messageText = withLineBreaks(message.messageText);
        // document() builds the path from the send time, so a different id would lead claims to
        // another document.
        if (message.id() == document.id() && !message.sendTo.empty()) return message;
        DebugClass::DebugErrorMessage("The message " + document.id() + " has another time, or is for nobody");
    } catch (const DataError& error) {
        DebugClass::DebugErrorMessage("The message " + document.id() + " can't be read: " + error.what());
    }
    return {};
}

DocumentPath InboxMessage::document() const { return FirebaseDocumentPaths::GetInboxDocument(id()); }

bool InboxMessage::isClaimedBy(const std::string& player) const {
    return std::ranges::find(claimedBy, player) != claimedBy.end();
}

std::vector<RewardDataType> InboxMessage::rewards() const {
    std::vector<RewardDataType> rewards;
    for (const auto& [type, amount] : messageRewardData) {
        // One unknown type or an amount below 1 empties the whole list, so the message is never
        // paid in part.
        if (!MyDB::isAlwaysStocked(RewardType(type)) || amount < 1) return {};
        rewards.push_back({RewardType(type), amount});
    }
    return rewards;
}

}  // namespace vantorel
