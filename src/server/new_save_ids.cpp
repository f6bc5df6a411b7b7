#include "server/new_save_ids.h"

#include <algorithm>
#include <memory>
#include <string>

#include "records/access/save_access.h"

namespace vantorel {

/// Only one commit at a time can raise the counter, so it does so for all threads that wait.
Reply NewSaveIds::draw(int64_t& id) {
    waiting_++;
    const std::lock_guard lock(mutex_);
    const Reply reply = next_ > last_ ? raiseCounter(waiting_) : Reply();
    waiting_--;
    if (reply) id = next_++;
    return reply;
}

Reply NewSaveIds::raiseCounter(int64_t by) {
    Caller server;
    server.isOperator = true;
    while (true) {
        std::vector<StoredDocument> counter;
        if (const Reply reply = store_.read()->get(server, {saveIdCounter()}, counter); !reply) return reply;
        const int64_t before = lastSaveId(*counter[0]), after = before + by;
        const Batch raise = Batch().set(saveIdCounter(), {{SaveIdCounterField, after}});
        const Reply reply = store_.commit(server, raise, {*counter[0]}, nullptr);
        if (reply.error == Reply::Error::Conflict) continue;  // another process was faster
        if (reply) next_ = before + 1, last_ = after;
        return reply;
    }
}

/// No stored document has the version 0. So if the game loses the connection and with it the id, its commit is a
/// conflict, and it reads the counter again.
Reply ReservedSaveId::reserve(NewSaveIds& ids, StoredDocument& counter) {
    if (!id_)
        if (const Reply reply = ids.draw(id_); !reply) return reply;
    counter = std::make_shared<Document>(saveIdCounter(), Data::Map{{SaveIdCounterField, id_ - 1}}, 0);
    return {};
}

/// The stored counter is already past the reserved id, so a commit that uses it leaves the counter alone.
Reply ReservedSaveId::commit(ServerStore& store, const Caller& caller, Batch batch, std::vector<Document> unchanged,
                             const CommitNumber& number) {
    const bool usesId =
        id_ && std::erase_if(batch.writes, [&](const Batch::Write& write) {
                   const auto drawn = write.fields.find(SaveIdCounterField);
                   return write.document == saveIdCounter() && drawn != write.fields.end() && drawn->second.data == id_;
               }) > 0;
    if (!usesId) return store.commit(caller, batch, unchanged, &number);
    std::erase_if(unchanged, [](const Document& document) { return document.path == saveIdCounter(); });
    Caller owner = caller;
    owner.reservedSaveId = std::to_string(id_);
    const Reply reply = store.commit(owner, batch, unchanged, &number);
    if (reply || reply.error == Reply::Error::Offline) id_ = 0;  // it is used, or may be
    return reply;
}

}  // namespace vantorel
