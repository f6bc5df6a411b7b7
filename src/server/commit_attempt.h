// One attempt to decide a commit and to store it.
//
// It reads and asks the access rules without any lock, so whoever is refused or takes long keeps nobody waiting. Then
// one round trip to the database, or two for long documents, locks all that the decision depends on, compares the
// versions, and stores. If another commit was faster, the next attempt begins with the new documents.
//
// Documents are locked by their path, because a row that doesn't exist can't be locked. All commits lock in the same
// order.
#pragma once
#include <map>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "server/database_documents.h"
#include "server/device_storage.h"
#include "server/server_store.h"

namespace vantorel {

/// What a commit locks: paths, queries and the run that it belongs to.
class LockedNames {
public:
    void add(const std::string& name, bool isExclusive);
    /// Adds what only commits of the same device lock. It comes first, so whoever waits for it holds up nobody else.
    void addOwn(const std::string& name);
    /// Call it last. Only one commit with many names stores at a time, and one of a guest.
    void takeTurn(bool isGuest);
    Database::Statement lockAll() const;
    bool includes(const LockedNames&) const;
    bool isEmpty() const { return keys_.empty(); }

private:
    using Key = std::pair<bool, int64_t>;  // whether several devices lock it, and the name's hash
    std::map<Key, bool> keys_;             // in the order in which all commits lock, and whether each is exclusive
};

struct CommitRequest {
    const Caller& caller;
    const Batch& batch;
    const std::vector<Document>& unchanged;
    const CommitNumber* number;  // may be null

    /// Returns whose documents count together. Those of a guest, or of another account, must not keep anybody from
    /// signing in on a shared computer.
    std::string creator() const {
        return caller.accounts.empty() ? caller.device : caller.device + " " + limitedAs(caller, "");
    }
    /// Returns whose commits are limited together, or nothing without a limit.
    std::string group() const { return number && !number->address.empty() ? limitedAs(caller, number->address) : ""; }
};

class CommitAttempt : private DatabaseDocuments {
public:
    /// With the names that an earlier attempt has locked, it locks them before it reads. So it can't lose again, but
    /// others wait while it decides. It gives up if that takes long.
    CommitAttempt(Database& database, const CommitRequest& request, const StoreLimits& limits, DeviceStorage& storage,
                  LockedNames names)
        : DatabaseDocuments(database, request.caller),
          request_(request),
          limits_(limits),
          storage_(storage),
          names_(std::move(names)),
          isLocked_(!names_.isEmpty()) {}

    /// Returns nothing when another commit was in the way. It may leave a transaction open then.
    std::optional<Reply> run();
    const LockedNames& names() const { return names_; }
    /// Whether it took too long after it had locked.
    bool hasDelayedOthers() const { return hasDelayedOthers_; }

private:
    struct FoundByQuery {
        std::string name;
        Database::Statement query;
        std::string versions;
    };
    Rows read(const Database::Statement&, const std::string& what, bool isQuery) override;
    void beginConsequences() override;
    std::optional<Reply> store(const std::vector<ChangedDocument>&, const Reply&);
    LockedNames namesFor(const std::vector<ChangedDocument>&, bool addsUp) const;
    void addChecks(bool ofDocuments, std::vector<Database::Statement>&) const;
    void addWrites(const std::vector<ChangedDocument>&, const Reply&, std::vector<Database::Statement>&) const;
    void forgetSignIns(const DocumentPath& deleted, std::vector<Database::Statement>&) const;

    const CommitRequest& request_;
    const StoreLimits& limits_;
    DeviceStorage& storage_;
    LockedNames names_;
    std::vector<FoundByQuery> queries_;  // by the access rules
    int lookedUp_ = 0;
    bool isLocked_, hasDelayedOthers_ = false, isFirstOfRun_ = false;
    bool hasReadOnce_ = false;  // in one statement
};

}  // namespace vantorel
