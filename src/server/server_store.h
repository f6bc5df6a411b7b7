// The documents in a PostgreSQL database, which any number of server processes share. See docs/server.md.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/online/documents.h"

namespace vantorel {

/// Names a commit, so that a repeat after a lost connection is stored once.
struct CommitNumber {
    std::string device;  // the device's id, never its key
    std::string run;     // drawn at random by the game at each start
    int64_t number = 0;  // grows by one within a run
};

/// Reads at one point in time. It remembers what it has read, so many players may ask for the same documents.
class StoreReading {
public:
    virtual ~StoreReading() = default;
    virtual Reply get(const Caller&, const std::vector<DocumentPath>&, std::vector<Document>& found) = 0;
    virtual Reply find(const Caller&, const Query&, std::vector<Document>& found) = 0;
};

/// All functions block, and any thread may call them. A lost database gives Offline; the next call connects again.
class ServerStore {
public:
    virtual ~ServerStore() = default;

    virtual std::unique_ptr<StoreReading> read() = 0;
    /// Without a number, as for operators, a repeat is a new commit.
    virtual Reply commit(const Caller&, const Batch&, const std::vector<Document>& unchanged, const CommitNumber*) = 0;

    /// Returns the documents that any process has written since the last call, each once. Returns false when some may
    /// have been missed, as after a lost connection; then every live query is due. Only one thread polls.
    virtual bool poll(std::vector<DocumentPath>& changed) = 0;

    // What a device has signed in with. The platforms' account ids, without tokens.
    virtual std::map<std::string, std::string> signIns(const std::string& device) = 0;
    virtual bool rememberSignIns(const std::string& device, const std::map<std::string, std::string>& accounts) = 0;
};

struct ServerStoreOptions {
    std::string database;  // a libpq connection string
    int connections = 8;
};
/// Creates or migrates the tables. Throws when the database can't be reached.
std::unique_ptr<ServerStore> openServerStore(const ServerStoreOptions&);

}  // namespace vantorel
