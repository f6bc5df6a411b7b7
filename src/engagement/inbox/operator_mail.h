// Writes to all players' inboxes. Only an operator may do that, so it needs a client without access rules:
//
//     const auto store = operatorOf(openDocumentStore(file));
//     co_await SendInboxMessageTo(*store, {.messageSendTime = now.ticks, .messageText = "Hi!", .sendTo = {"Android"}});
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engagement/inbox/inbox_message.h"
#include "records/documents/documents.h"

namespace vantorel {

/// Writes the document of the message, or replaces it.
Answer<Reply> SendInboxMessageTo(Documents& store, const InboxMessage&);
/// Changes only the text, so that no claim is lost.
Answer<Reply> UpdateMessage(Documents& store, const std::string& id, const std::string& text);
Answer<Reply> DeleteMessage(Documents& store, const std::string& id);

}  // namespace vantorel
