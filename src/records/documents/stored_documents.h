// What every document store decides in the same way: what a request finds, and whether and how a commit changes it.
// The store on the player's device and the server both call these functions, from any thread and without a Game.
#pragma once
#include <functional>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "engine/base/date.h"
#include "engine/data/codecs.h"
#include "records/documents/document_index.h"
#include "records/documents/documents.h"

namespace vantorel {

/// Shared, because on a server one document may go to thousands of players.
using StoredDocument = std::shared_ptr<const Document>;

/// A store's documents at one point in time, without access rules.
class StoredDocuments {
public:
    using Examine = std::function<bool(const StoredDocument&)>;  // returns false to stop

    virtual ~StoredDocuments() = default;
    virtual StoredDocument lookUp(const DocumentPath&) = 0;  // never null
    /// Returns at least what everybody sees of it. Never null.
    virtual StoredDocument lookUpShown(const DocumentPath& path) { return lookUp(path); }
    /// Adds what only this store shows of a document to what a player sees of it.
    virtual void showMore(const Document& /*stored*/, Document& /*shown*/) const {}
    /// Saves a database a round trip for each of the documents that are looked up next.
    virtual void readTogether(std::set<DocumentPath>) {}
    /// Says that the caller's own changes are decided, and only what follows from them is still looked up. That counts
    /// apart, or a commit that almost reaches a limit by itself would tell which hidden documents it changes.
    virtual void beginConsequences() {}
    /// Passes on the collection's documents, in the order of their ids.
    virtual void scan(const CollectionPath&, const Examine&) = 0;
    /// Passes on the documents that match the query, in its order. The index serves the query.
    virtual void scan(const DocumentIndex&, const Query&, const Examine&) = 0;
    /// Reads the documents with this id in all collections of this name, such as what a player has written in the chats
    /// of all teams, and returns their paths. For a new name, add an index to src/server/migrations.cpp.
    virtual std::set<DocumentPath> readGroup(const std::string& collectionName, const std::string& id) = 0;
};

/// They don't restrict operators.
struct StoreLimits {
    int documentValues = 20'000;  // with those of JSON in its texts; a document as JSON hides how much memory it takes
    int documentBytes = 1'000'000;          // as JSON
    int listedBytes = 64'000;               // a document of an indexed collection, such as a player
    int deviceBytes = 32'000'000;           // all documents that one device has created; only servers count them
    int writtenBytesPerHour = 200'000'000;  // by the commits of one device; only servers count them
    int writes = 500;                       // in a commit
    int found = 500;                        // by a query of an indexed collection
    int examined = 5'000;                   // documents that a query may read, whether the player may see them or not
    RECORD(StoreLimits, documentValues, documentBytes, listedBytes, deviceBytes, writtenBytesPerHour, writes, found,
           examined)
};

Reply getDocuments(const Caller&, const std::vector<DocumentPath>&, StoredDocuments&,
                   std::vector<StoredDocument>& found);
Reply findDocuments(const Caller&, Query, StoredDocuments&, const StoreLimits&, std::vector<StoredDocument>& found);

/// Whether the caller sees of the document what everybody sees, such as of another player's record.
bool isSeenLikeByAll(const Caller&, const DocumentPath&);

struct ChangedDocument {
    Document document;
    std::string json;  // its fields; empty when the commit removes it
};
/// Decides a commit. `changed` gets each document that it writes once, if the commit is accepted. Until the access
/// rules have accepted it, the answer depends only on what the caller sends and may see.
Reply decideCommit(const Caller&, const Batch&, const std::vector<Document>& unchanged, StoredDocuments&, Date time,
                   const StoreLimits&, std::vector<ChangedDocument>& changed);

/// Whether the index finds the document, and which of two comes first. For a store that keeps its documents in memory.
bool matchesIndexed(const Query&, const Document&);
bool comesBefore(const Query&, const Document&, const Document&);

}  // namespace vantorel
