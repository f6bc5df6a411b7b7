#include "server/connection_pool.h"

#include "engine/base/guard.h"

namespace vantorel {

std::unique_ptr<Database> ConnectionPool::connect() const {
    auto database = std::make_unique<Database>(connection_);
    // Each request has an index that finds its documents in order. The planner doubts it, because it can't estimate how
    // many documents a partial index holds, and planning takes longer than most requests. A process that hangs must not
    // keep its locks. With PostgreSQL's own compression, a text of 1 MB can take half a second while they are held.
    database->runScript(
        "SET enable_seqscan = off; SET enable_sort = off; SET enable_incremental_sort = off;"
        "SET plan_cache_mode = force_generic_plan; SET max_parallel_workers_per_gather = 0; SET jit = off;"
        "SET statement_timeout = '8s'; SET idle_in_transaction_session_timeout = '8s';"
        "SELECT set_config(name, 'lz4', false) FROM pg_settings"
        " WHERE name = 'default_toast_compression' AND 'lz4' = ANY (enumvals)");
    // PostgreSQL's process would return its memory to the system after each longer statement, and ask for it again with
    // the next, which takes a third of its time. With the GNU C library, it keeps a megabyte once a text was that long.
    database->runScript("SELECT length(repeat('-', 1000000))");
    return database;
}

std::unique_ptr<Database> ConnectionPool::take() {
    std::unique_lock lock(mutex_);
    oneIsFree_.wait(lock, [&] { return free_ > 0; });
    free_--;
    while (!idle_.empty()) {
        std::unique_ptr<Database> database = std::move(idle_.back());
        idle_.pop_back();
        // The database may have ended it, after an earlier request took too long.
        if (database->isStillConnected()) return database;
    }
    lock.unlock();
    try {
        return connect();
    } catch (const DatabaseError&) {
        giveBack(nullptr);
        throw;
    }
}

void ConnectionPool::giveBack(std::unique_ptr<Database> database) {
    if (database && database->isConnected() && database->isInTransaction())  // an exception has ended the request
        engine::guard("the end of a transaction", [&] { database->runScript("ROLLBACK"); });
    const std::lock_guard lock(mutex_);
    free_++;
    if (database && database->isConnected())
        idle_.push_back(std::move(database));
    else
        idle_.clear();  // the others are lost too
    oneIsFree_.notify_one();
}

}  // namespace vantorel
