// Gives each new player a save id.
//
// A game reads the counter of save ids, and then stores the next number in the counter together with its save. On slow
// lines, many games would read the same number, and only the first could store it. So the server raises the counter as
// soon as a game reads it, and shows each game another number.
#pragma once
#include <atomic>
#include <cstdint>
#include <mutex>
#include <vector>

#include "server/server_store.h"

namespace vantorel {

/// Draws ids for all clients of this process. Any thread may use it.
class NewSaveIds {
public:
    explicit NewSaveIds(ServerStore& store) : store_(store) {}
    Reply draw(int64_t& id);

private:
    Reply raiseCounter(int64_t by);

    ServerStore& store_;
    std::atomic<int> waiting_ = 0;  // threads in draw()
    std::mutex mutex_;
    int64_t next_ = 1, last_ = 0;  // the ids that these threads will get
};

/// The id that a client may use for its next save, until it disconnects.
class ReservedSaveId {
public:
    /// Changes the counter that the client has read, so that the next id is one that nobody else gets.
    Reply reserve(NewSaveIds&, StoredDocument& counter);
    /// Stores a commit of the client.
    Reply commit(ServerStore&, const Caller&, Batch, std::vector<Document> unchanged, const CommitNumber&);

private:
    int64_t id_ = 0;  // 0 for none
};

}  // namespace vantorel
