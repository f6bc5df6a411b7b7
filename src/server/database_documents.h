// The documents in the database, as one reading or one commit sees them.
#pragma once
#include <map>
#include <set>
#include <string>
#include <vector>

#include "core/online/stored_documents.h"
#include "server/database.h"

namespace vantorel {

/// Remembers all that it has read. Throws DatabaseError.
class DatabaseDocuments : public StoredDocuments {
public:
    explicit DatabaseDocuments(Database& database) : database_(database) {}

    StoredDocument lookUp(const DocumentPath&) override;
    void scan(const CollectionPath& collection, const Examine& examine) override {
        scan(Query(collection), nullptr, examine);
    }
    void scan(const DocumentIndex& index, const Query& query, const Examine& examine) override {
        scan(query, &index, examine);
    }

    /// Reads those that it doesn't know yet in one statement.
    void readTogether(std::set<DocumentPath>);

    /// The statement that reads documents, and what to do with its result.
    static Database::Statement select(const std::set<DocumentPath>&);
    void remember(const std::set<DocumentPath>&, const Rows&);

protected:
    /// Runs a statement that reads one document, or documents that match a query. A commit locks it first.
    virtual Rows read(const Database::Statement& statement, const std::string& /*what*/, bool /*isQuery*/) {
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

    std::map<DocumentPath, StoredDocument> known_;
    std::map<std::string, Scan> scans_;
};

/// Returns the documents that the check of the caller's claimed player looks up.
std::set<DocumentPath> proofsOf(const Caller&);

}  // namespace vantorel
