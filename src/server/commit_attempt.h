// One transaction that decides a commit and stores it.
//
// Documents are locked by their path, because a row that doesn't exist can't be locked. The documents that a commit
// names are locked together, in one order for all commits. Those that an access rule looks up come later, so waiting
// for them could end in a deadlock. When one is taken, the commit starts again and locks it with the others.
#pragma once
#include <map>
#include <string>

#include "server/database_documents.h"
#include "server/server_store.h"

namespace vantorel {

/// What a commit locks: paths, queries and the run that it belongs to.
class LockedNames {
public:
    void add(const std::string& name, bool isExclusive);
    bool has(const std::string& name, bool isExclusive) const;
    Database::Statement lockAll() const;
    static Database::Statement tryLock(const std::string& name, bool isExclusive);

private:
    std::map<int64_t, bool> keys_;  // whether each is exclusive
};

struct CommitRequest {
    const Caller& caller;
    const Batch& batch;
    const std::vector<Document>& unchanged;
    const CommitNumber* number;  // may be null
};

class CommitAttempt : private DatabaseDocuments {
public:
    struct Busy {};  // thrown when another commit holds a lock; `names` has grown then

    CommitAttempt(Database& database, const CommitRequest& request, LockedNames& names)
        : DatabaseDocuments(database, request.caller), request_(request), names_(names) {}
    Reply run(const StoreLimits&);

private:
    Rows read(const Database::Statement&, const std::string& what, bool isQuery) override;
    bool exceeds(int deviceBytes, const std::vector<ChangedDocument>&);
    void store(const std::vector<ChangedDocument>&, const Reply&, bool isFirstOfRun);

    const CommitRequest& request_;
    LockedNames& names_;
    int lookedUp_ = 0;
};

}  // namespace vantorel
