// The JSON messages between the game and vantorel-server, one in each frame of a WebSocket.
//
// The server:
//     {"type": "welcome", "protocol": 1, "nonce": ..., "signIn": {PLATFORM: a SignInIssuer, ...},
//      "selectsFields": true}
//     {"type": "answer", "id": 3, "error": "Denied", "text": ..., "documents": [...]}
//     {"type": "snapshot", "id": 5, "documents": [the changed ones], "order": [all ids, if they changed]}
//         A document with "since" has only the fields that have changed since that version, and the names of "removed"
//         ones. Long texts are "edited": [[0, 900], "new", [950, 80]] keeps these bytes of the earlier text.
//         With "isPart", older fields are missing, and the game may ask for "more". With "goesOn", the rest of a long
//         leaderboard or chat follows.
// The game:
//     {"type": "identify", "id": 1, "protocol": 1, "run": ..., "deviceKey": ..., "accounts": [...], "player": ...}
//     {"type": "get", "id": 2, "paths": [...]}
//     {"type": "find", "id": 3, "query": {...}, "fields": [...]}
//         Only these fields are in the answer, or all if the list is missing or empty. Servers whose "welcome" lacks
//         "selectsFields" don't know it.
//     {"type": "commit", "id": 4, "number": 1, "writes": [...], "unchanged": [{"path", "version"}]}
//         With "fields", another version will do that has the same values in them, or where the store can merge the
//         changes. Null stands for a missing one.
//     {"type": "listen", "id": 5, "query": {...}}, and later {"type": "stop", "id": 5}
//         With "inParts", the newest part of a chat comes first, and changes of long texts are "edited". "known" lists
//         the ids and versions of documents that the game has from an earlier connection or from other queries. For
//         long ones of a chat, "pieces" says more, and a document of the answer "keeps" the pieces with these numbers.
//     {"type": "more", "id": 5}
// `requestFormats` describes the game's requests in full. A server knows no others, and no other fields.
//
// Requests take effect in the order in which they arrive. The answer to "identify" has the list "accounts" of the
// platforms whose accounts the server has accepted. A commit's number grows by one within a run; see docs/server.md.
#pragma once
#include <map>
#include <string>
#include <vector>

#include "engine/data/describe.h"
#include "records/documents/documents.h"
#include "records/documents/message_format.h"

namespace vantorel {

inline constexpr int ProtocolVersion = 1;

/// What each request may contain beside its type and id, by type.
const std::map<std::string, MessageFormat, std::less<>>& requestFormats();

/// Parses "Teams/t7" or "Teams/t7/Messages/m1". Returns an empty path if it isn't valid.
DocumentPath documentPath(std::string_view text);
CollectionPath collectionPath(std::string_view text);

// The reading functions throw DataError for anything that the writing ones don't write.
Data toMessage(const Document&);
Document documentFrom(const Data&);
/// Writes and reads only the differences from a version that the other side knows.
Data toMessage(const Document&, const Document& known, bool editsTexts = false);
Document documentFrom(const Data&, const Document& known);
/// Describes what a client has of a long document: the last field and a fingerprint of each piece. The server then
/// sends only what has changed.
Data piecesOf(const Document&);
Data toMessage(const Document&, const Data& pieces, int64_t version, bool editsTexts);
Data toMessage(const Query&);
Query queryFrom(const Data&);
Data toMessage(const Batch&);  // the list "writes"
Batch batchFrom(const Data&);
Data toMessage(const std::vector<Document>& unchanged, const Batch&);
std::vector<Document> unchangedFrom(const Data&, Batch&);  // adds the dependencies to the batch
Data toMessage(const Credentials&);
Credentials credentialsFrom(const Data&);

using engine::nameOf;                   // which the next line would hide
std::string_view nameOf(Reply::Error);  // "" for None
Reply::Error errorNamed(std::string_view);

}  // namespace vantorel
