/*
 * Passes each operator write as one call to the given document store and returns the store's
 * answer unchanged, so success or failure is for the caller to read.
 */
#include "engagement/inbox/operator_mail.h"

#include "records/documents/document_paths.h"

namespace vantorel {

Answer<Reply> SendInboxMessageTo(Documents& store, const InboxMessage& message) {
    return store.set(message.document(), toData(message).map());
}

Answer<Reply> UpdateMessage(Documents& store, const std::string& id, const std::string& text) {
    return store.update(FirebaseDocumentPaths::GetInboxDocument(id), {{"messageText", text}});
}

Answer<Reply> DeleteMessage(Documents& store, const std::string& id) {
    return store.remove(FirebaseDocumentPaths::GetInboxDocument(id));
}

}  // namespace vantorel
