// Changes documents that other players change too.
#pragma once
#include <functional>
#include <memory>
#include <optional>
#include <vector>

#include "core/vantorel.h"
#include "records/documents/documents.h"

namespace vantorel {

constexpr double LongestChange = 10;  // real seconds until it is sent

using DecideChange = std::function<std::optional<Batch>(const std::vector<Document>&)>;

/// Reads the documents, and commits the batch that `decide` returns for them. It starts again if somebody else changes
/// in between what the batch writes, who is in a team, or what that team is. Of the rest, only lists of playmates and
/// private chats have to stay as they were, except for the requests in the player's own list. So write what others
/// count as an `increment`. A batch that calls `dependsOn` for a document names all that matters there.
///
/// Answers false if `decide` returns nothing, if the store refuses, or if the change could not be sent within `timeout`
/// seconds. A change that was sent is never reported as failed before the store has said so, or before the connection
/// has been lost for a minute. `operation` names the change in the log.
///
/// `known` may hold the same documents as a live query has last shown them. They are read only if they have changed
/// since. `reply` gets what the store has answered.
Answer<bool> changeDocuments(const char* operation, std::vector<DocumentPath>, DecideChange decide,
                             std::vector<Document> known = {}, std::shared_ptr<Reply> reply = {},
                             double timeout = LongestChange);

/// Returns the first second from `time` on that is no field of the document yet.
int64_t freeSecond(const Document&, int64_t time);

}  // namespace vantorel
