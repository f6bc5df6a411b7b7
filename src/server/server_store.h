// The documents in a PostgreSQL database, which any number of server processes share. See docs/server.md.
#pragma once
#include <map>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "records/documents/documents.h"
#include "records/documents/stored_documents.h"

namespace vantorel {

/// Names a commit, so that a repeat after a lost connection is stored once.
struct CommitNumber {
    std::string device;        // the device's id, never its key
    std::string run;           // drawn at random by the game at each start
    int64_t number = 0;        // grows by one within a run
    std::string address = {};  // the network address whose devices are limited together, or empty
};

/// Reads at one point in time. It remembers what it has read, so many players may ask for the same documents. It holds
/// a connection to the database, so drop it before the next commit.
class StoreReading {
public:
    virtual ~StoreReading() = default;
    virtual Reply get(const Caller&, const std::vector<DocumentPath>&, std::vector<StoredDocument>& found) = 0;
    virtual Reply find(const Caller&, const Query&, std::vector<StoredDocument>& found) = 0;
};

/// All functions block, and any thread may call them. A lost database gives Offline; the next call connects again.
class ServerStore {
public:
    virtual ~ServerStore() = default;

    /// Name the callers whose requests follow, if they are known. Checking who they are then takes one statement.
    virtual std::unique_ptr<StoreReading> read(std::span<const Caller* const> callers = {}) = 0;
    /// The answer Offline says nothing about whether it was stored. Repeat it with its number until there is another
    /// answer. Without a number, as for operators, a repeat is a new commit.
    virtual Reply commit(const Caller&, const Batch&, const std::vector<Document>& unchanged, const CommitNumber*) = 0;

    /// Returns the documents that any process has written since the last call, each once. Returns false when some may
    /// have been missed, as after a lost connection; then every live query is due. Only one thread polls.
    virtual bool poll(std::vector<DocumentPath>& changed) = 0;

    /// Finds the accounts that a device has signed in with in the last 90 days: their ids, by platform.
    virtual Reply signIns(const std::string& device, std::map<std::string, std::string>& accounts) = 0;
    /// Remembers one from now on. An empty account id forgets the platform's.
    virtual Reply rememberSignIn(const std::string& device, const std::string& platform,
                                 const std::string& account) = 0;
};

struct ServerStoreOptions {
    std::string database;  // a libpq connection string
    int connections = 8;
    StoreLimits limits = {};
    bool isForOperator = false;  // then it needs no right to change the tables, and leaves them as they are
};
/// Creates or migrates the tables. Throws when the database can't be reached.
std::unique_ptr<ServerStore> openServerStore(const ServerStoreOptions&);

}  // namespace vantorel
