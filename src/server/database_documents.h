// The documents in the database, as one reading or one commit sees them.
#pragma once
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/base/work_meter.h"
#include "records/documents/stored_documents.h"
#include "server/database.h"
#include "server/long_documents.h"

namespace vantorel {

/// What limits count for a document whose size the player may not know. Lists of playmates, records and mails are
/// shorter than a step, so they all count the same, like documents that don't exist.
struct RoughSize {
    size_t least, step;  // bytes
};
inline constexpr RoughSize RoughDocument{4'000, 32 << 10};
inline size_t roughBytes(size_t bytes, const RoughSize& rough = RoughDocument) {
    return rough.least + bytes / rough.step * rough.step;
}

/// Remembers all that it has read. Throws DatabaseError, and CostsTooMuch unless an operator asks.
class DatabaseDocuments : public StoredDocuments {
public:
    /// With `longDocuments`, the queries of an index find only what everybody sees of long documents.
    DatabaseDocuments(Database& database, const Caller& caller, LongDocuments* longDocuments = nullptr)
        : database_(database), caller_(caller), isLimited_(!caller.isOperator), longDocuments_(longDocuments) {}

    StoredDocument lookUp(const DocumentPath&) override;
    StoredDocument lookUpShown(const DocumentPath&) override;
    void scan(const CollectionPath& collection, const Examine& examine) override {
        scan(Query(collection), nullptr, examine);
    }
    void scan(const DocumentIndex& index, const Query& query, const Examine& examine) override {
        scan(query, &index, examine);
    }
    std::set<DocumentPath> readGroup(const std::string& collectionName, const std::string& id) override;

    /// Reads those that it doesn't know yet in a few statements.
    void readTogether(std::set<DocumentPath>) override;
    void beginConsequences() override { bytes_ = 0; }
    /// Keeps only what everybody sees of them, for lookUpShown. So nobody's long record makes a request fail that reads
    /// hundreds of others too.
    void readShown(std::set<DocumentPath>);

    /// Takes as many out of the set as one statement may read.
    std::set<DocumentPath> takeSome(std::set<DocumentPath>&) const;
    /// The statement that reads documents, and what to do with its result.
    static Database::Statement select(const std::set<DocumentPath>&);
    void remember(const std::set<DocumentPath>&, const Rows&);

protected:
    /// Returns the size of a document's JSON, or 0 if it doesn't exist. It must have been read.
    size_t storedBytes(const DocumentPath&) const;
    /// Returns the player that the caller has proved to be, or nothing. Limits count the documents of this one exactly,
    /// and would tell the size of hidden ones to whoever only claims to be their player.
    std::string provenPlayer();
    /// The documents that were read by their paths. Some don't exist.
    const std::map<DocumentPath, StoredDocument>& known() const { return known_; }

    /// Runs a statement that reads one document, or documents that match a query. The result begins with their ids and
    /// versions. An access rule may need one for each document that a query finds, and the thread can do nothing else
    /// while it waits, so each counts as many values.
    virtual Rows read(const Database::Statement& statement, const std::string& /*what*/, bool /*isQuery*/) {
        engine::WorkMeter::count(5'000);
        return database_.run(statement);
    }
    Database& database_;

private:
    /// What a query has read so far, in its order.
    struct Scan {
        std::vector<StoredDocument> documents;
        bool isComplete = false;
    };
    void scan(const Query&, const DocumentIndex*, const Examine&);
    std::optional<std::vector<std::string>> membersOf(const CollectionPath&);
    static Database::Statement selectLastWritten(const CollectionPath&, const std::vector<std::string>& members);
    void count(size_t bytes);
    void count(const Rows&);
    std::map<DocumentPath, StoredDocument> longDocumentsIn(const Rows&, const CollectionPath&);

    const Caller& caller_;
    const bool isLimited_;
    LongDocuments* const longDocuments_;
    size_t bytes_ = 0;  // of the documents that were read
    std::map<DocumentPath, StoredDocument> known_, shown_;
    std::map<DocumentPath, size_t> sizes_;  // of those that exist
    std::map<std::string, Scan> scans_;
};

/// Returns the documents that the check of the caller's claimed player looks up.
std::set<DocumentPath> proofsOf(const Caller&);
/// Returns those that the access rules look up first for a read or a write of this document, or for a query of its
/// collection. Reading them together saves a round trip for each. The rules may need others too.
std::set<DocumentPath> neededBy(const Caller&, const DocumentPath&, bool writes);

}  // namespace vantorel
