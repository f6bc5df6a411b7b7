/*
 * Keeps the documents in PostgreSQL. A reading holds one connection while it lives and answers its
 * requests from one read-only transaction, while a commit makes several attempts until one gives a
 * reply or the limits of tries and processor time are reached. Polling has a connection of its own
 * and compares transaction snapshots to find the paths that commits have changed. A background
 * thread deletes old rows. Database errors in requests become replies through failureOf(); polling
 * and cleaning log theirs and go on.
 */
#include "server/server_store.h"

#include <atomic>
#include <chrono>
#include <ctime>
#include <thread>

#include "core/store/cryptor.h"
#include "engine/base/guard.h"
#include "records/documents/document_views.h"
#include "records/documents/messages.h"
#include "server/commit_attempt.h"
#include "server/connection_pool.h"
#include "server/database_documents.h"
#include "server/migrations.h"
#include "server/request_cost.h"

namespace vantorel {

namespace {

using Clock = std::chrono::steady_clock;
using Loan = ConnectionPool::Loan;

/// After Offline, the game repeats a commit until it gets another answer. The error itself is only for the log, because
/// it may name the database's host and user.
Reply failureOf(const DatabaseError& error) {
    static std::atomic<std::time_t> lastLog = 0;  // without a database, thousands of requests fail
    const std::time_t now = std::time(nullptr);
    // Of all threads that fail within the same second, the one that first stores this second
    // writes to the log. The others find it there already and stay silent.
    if (lastLog.exchange(now) != now) log("A request to the database failed: " + std::string(error.what()));
    // A refusal must not be reported as Offline, or the game would repeat a commit that is refused
    // again and again.
    if (error.isRefusal) return {Reply::Error::Failed, "the database refused the request"};
    return {Reply::Error::Offline, "the database can't be reached"};
}

const Reply TooMuch{Reply::Error::Failed, "the request needs too many documents"};

// ---- reading

class Reading : public StoreReading {
public:
    // Takes no connection yet; the first request does. The pointers to the callers are copied but
    // not the callers themselves, so these must outlive the reading, as must the pool, the limits
    // and the long documents.
    Reading(ConnectionPool& pool, const StoreLimits& limits, LongDocuments& longDocuments,
            std::span<const Caller* const> callers)
        : pool_(pool), limits_(limits), longDocuments_(longDocuments), callers_(callers.begin(), callers.end()) {}
    // Ends the transaction while the reading still holds the connection. When that is lost, there
    // is nothing to end.
    ~Reading() override {
        if (connection_ && (*connection_)->isConnected()) (*connection_)->endReading();
    }

    Reply get(const Caller& caller, const std::vector<DocumentPath>& paths,
              std::vector<StoredDocument>& found) override {
        return answer([&] {
            std::set<DocumentPath> whole, shown;
            // Documents that all see alike go through readShown(), the others are read together
            // with the proofs of who the caller is. The sets drop duplicates, but getDocuments()
            // still gets the paths as they were asked for.
            for (const DocumentPath& path : paths) (isSeenLikeByAll(caller, path) ? shown : whole).insert(path);
            DatabaseDocuments& stored = documents(caller, std::move(whole));
            stored.readShown(std::move(shown));
            return getDocuments(caller, paths, stored, found);
        });
    }
    Reply find(const Caller& caller, const Query& query, std::vector<StoredDocument>& found) override {
        return answer([&] {
            const bool isFirst = !documents_;
            // Without an id there is no single document to read ahead, but neededBy() wants a
            // path. So "any" takes the place of the id, and the path is inserted below only when
            // the id is real.
            const DocumentPath path = query.collection / (query.id.empty() ? "any" : query.id);
            std::set<DocumentPath> needed;
            if (!query.id.empty()) needed.insert(path);
            // The first query also reads what the other callers need for the same path. With three
            // callers, the proofs and the needed documents of all three are requested at once,
            // instead of in three rounds.
            if (isFirst) {
                needed.merge(neededBy(caller, path, false));
                for (const Caller* other : callers_) {
                    needed.merge(proofsOf(*other));
                    needed.merge(neededBy(*other, path, false));
                }
            }
            return findDocuments(caller, query, documents(caller, std::move(needed)), limits_, found);
        });
    }

private:
    Reply answer(const std::function<Reply()>& request) {
        // After a database error the transaction can't be relied on, and documents_ may be set up
        // only halfway. So all later requests of this reading get the same failure. TooMuch isn't
        // kept here.
        if (!failure_) return failure_;
        try {
            return request();
        } catch (const DatabaseError& error) {
            return failure_ = failureOf(error);
        } catch (const CostsTooMuch&) {
            return TooMuch;
        }
    }
    /// Reads the wanted documents, and those that prove who the caller is, in one statement.
    DatabaseDocuments& documents(const Caller& caller, std::set<DocumentPath> wanted) {
        wanted.merge(proofsOf(caller));
        if (documents_) {
            documents_->readTogether(wanted);
            return *documents_;
        }
        connection_.emplace(pool_);
        const bool isAnybody = caller == Caller();  // who sees the same of each document as all others
        documents_.emplace(**connection_, caller, isAnybody ? &longDocuments_ : nullptr);
        const std::set<DocumentPath> first = documents_->takeSome(wanted);
        // BEGIN travels with the first documents, which saves a round trip; results[0] belongs to
        // it and results[1] to the select. Under REPEATABLE READ, later statements see the
        // database as this select did, so documents that are read one after the other still fit
        // together.
        const auto results = (*connection_)
                                 ->runTogether({{"BEGIN ISOLATION LEVEL REPEATABLE READ READ ONLY", {}},
                                                DatabaseDocuments::select(first)});
        documents_->remember(first, results[1]);
        documents_->readTogether(std::move(wanted));
        return *documents_;
    }

    ConnectionPool& pool_;
    const StoreLimits& limits_;
    LongDocuments& longDocuments_;
    const std::vector<const Caller*> callers_;
    // Declared before documents_, which refers to the connection and so must be destroyed first.
    std::optional<Loan> connection_;
    std::optional<DatabaseDocuments> documents_;
    Reply failure_;
};

// ---- the store

class PostgresStore : public ServerStore {
public:
    explicit PostgresStore(const ServerStoreOptions& options)
        : options_(options), pool_(options.database, options.connections), storage_(options.limits) {
        Database database(options.database);
        // An operator's store neither migrates the database nor cleans it. Otherwise the thread
        // starts last, after the migration and when all other members exist.
        if (options.isForOperator) {
            checkTransactionIds(database);
            return;
        }
        migrate(database);
        cleaner_ = std::jthread([this](const std::stop_token& stop) { clean(stop); });
    }

    std::unique_ptr<StoreReading> read(std::span<const Caller* const> callers) override {
        return std::make_unique<Reading>(pool_, options_.limits, longDocuments_, callers);
    }
    Reply commit(const Caller&, const Batch&, const std::vector<Document>& unchanged, const CommitNumber*) override;
    bool poll(std::vector<DocumentPath>& changed) override;
    Reply signIns(const std::string& device, std::map<std::string, std::string>& accounts) override;
    Reply rememberSignIn(const std::string& device, const std::string& platform, const std::string& account) override;

private:
    void clean(const std::stop_token&);

    const ServerStoreOptions options_;
    ConnectionPool pool_;
    DeviceStorage storage_;
    LongDocuments longDocuments_;

    // Used by poll only.
    std::unique_ptr<Database> poller_;
    std::string snapshot_;  // which transactions the last poll could see
    Clock::time_point lastPoll_;

    std::mutex cleaning_;
    std::condition_variable_any stopsCleaning_;
    // The last member, so it is destroyed first: jthread asks clean() to stop and waits for it,
    // while the pool, the mutex and the condition that it uses are still there.
    std::jthread cleaner_;
};

Reply PostgresStore::commit(const Caller& caller, const Batch& batch, const std::vector<Document>& unchanged,
                            const CommitNumber* number) {
    constexpr int MostAttempts = 20, MostWithoutLocks = 3;
    constexpr double Quick = 0.02, Longest = 0.3;  // seconds of the processor, for one attempt and for all before it
    LockedNames names;
    bool mayLockFirst = true;
    try {
        const Batch stored = storedFor(caller, batch);  // before it is known what to read
        const CommitRequest request{caller, stored, unchanged, number};
        // Asked before a connection is borrowed, so a paused player takes none from the pool.
        if (!caller.isOperator && storage_.isPaused(request.creator(), request.group())) return WritesTooMuch;
        const Loan database(pool_);
        const double first = processorSeconds();
        // The processor's time is checked before an attempt and not within it, so the last one may
        // go beyond the limit. Waiting for the database doesn't count.
        for (int attempts = 1; attempts <= MostAttempts && processorSeconds() - first < Longest; attempts++) {
            const double begin = processorSeconds();
            CommitAttempt attempt(*database, request, options_.limits, storage_, std::move(names));
            if (const auto reply = attempt.run()) return *reply;
            // An attempt without a reply may leave its transaction open, and the next one must not
            // run inside it.
            if (database->isInTransaction()) database->runScript("ROLLBACK");
            // A busy computer makes an attempt slow now and then, so only the last one counts.
            const bool isQuick = processorSeconds() - begin < Quick;
            // Once an attempt has delayed others, this stays false for the rest of the commit.
            mayLockFirst = mayLockFirst && !attempt.hasDelayedOthers();
            // Attempts 1 to 3 start without names. If the third was quick, the fourth gets the
            // names from it; if the fourth takes 0.02 seconds or more, the fifth starts without
            // any again.
            names = mayLockFirst && isQuick && attempts >= MostWithoutLocks ? attempt.names() : LockedNames();
        }
        return {Reply::Error::Failed, "other commits were in the way"};
    } catch (const DatabaseError& error) {
        return failureOf(error);
    } catch (const CostsTooMuch&) {
        return TooMuch;
    }
}

// Returns true with the paths changed since the last poll, perhaps none. False means that changes
// may have been missed: at the first poll, after a pause of more than a minute, or after an error.
bool PostgresStore::poll(std::vector<DocumentPath>& changed) {
    changed.clear();
    const auto now = Clock::now();
    const bool isLate = now - std::exchange(lastPoll_, now) > std::chrono::minutes(1);
    try {
        if (!poller_ || !poller_->isConnected()) {
            snapshot_.clear();
            poller_ = pool_.connect();
        }
        // The cleaner deletes commits after 10 minutes, so an old snapshot could miss some. A late
        // poll starts over long before that.
        if (snapshot_.empty() || isLate) {
            snapshot_ = poller_->run({"SELECT pg_current_snapshot()", {}}).text(0, 0);
            return false;
        }
        // A transaction that was in progress may be older than others that the last poll has seen.
        const Rows rows =
            poller_->run({"SELECT pg_current_snapshot(), array_to_json(ARRAY("
                          "SELECT DISTINCT unnest(paths) FROM commits"
                          " WHERE transaction >= pg_snapshot_xmax($1::pg_snapshot)"
                          " OR transaction = ANY (ARRAY(SELECT pg_snapshot_xip($1::pg_snapshot)))))",
                          {snapshot_}});
        // If the last snapshot was 100:105:100,102, the query finds transactions 100 and 102,
        // which were still running then, and all from 105 on, but not 101, 103 and 104. The new
        // snapshot comes from the same statement, so no commit falls between two polls.
        snapshot_ = rows.text(0, 0);
        const Data paths = Data::fromJson(rows.text(0, 1));
        for (const Data& path : paths.list()) changed.push_back(documentPath(path.text()));
        return true;
    } catch (const DatabaseError& error) {
        // While connecting keeps failing, poller_ is null from the second failure on, so an outage
        // is logged once.
        if (poller_) log("The changes of other processes can't be read: " + std::string(error.what()));
        poller_.reset();
        return false;
    }
}

Reply PostgresStore::signIns(const std::string& device, std::map<std::string, std::string>& accounts) {
    try {
        const Loan database(pool_);
        const Rows rows =
            database->run({"SELECT platform, account FROM sign_ins"
                           " WHERE device = $1 AND at > now() - interval '90 days'",
                           {device}});
        // An account that is already in the map for a platform stays, because emplace() doesn't
        // overwrite.
        for (int row = 0; row < rows.size(); row++)
            accounts.emplace(std::string(rows.text(row, 0)), std::string(rows.text(row, 1)));
        return {};
    } catch (const DatabaseError& error) {
        return failureOf(error);
    }
}

Reply PostgresStore::rememberSignIn(const std::string& device, const std::string& platform,
                                    const std::string& account) {
    try {
        const Loan database(pool_);
        // An empty account means to forget the sign-in. Storing one again renews its time, so its
        // 90 days begin anew.
        if (account.empty())
            database->run({"DELETE FROM sign_ins WHERE device = $1 AND platform = $2", {device, platform}});
        else
            database->run(
                {"INSERT INTO sign_ins VALUES ($1, $2, $3) ON CONFLICT (device, platform)"
                 " DO UPDATE SET account = excluded.account, at = now()",
                 {device, platform, account}});
        return {};
    } catch (const DatabaseError& error) {
        return failureOf(error);
    }
}

/// Deletes what is no longer needed, once a minute. Any process may do it.
void PostgresStore::clean(const std::stop_token& stop) {
    std::unique_lock lock(cleaning_);
    // The condition never holds, so each wait ends after a minute or as soon as a stop is
    // requested. Both return false, which is why the stop is checked again inside.
    for (int minute = 0; !stopsCleaning_.wait_for(lock, stop, std::chrono::minutes(1), [] { return false; });
         minute++) {
        if (stop.stop_requested()) return;
        try {
            const Loan database(pool_);
            const auto run = [&](const std::string& sql) {
                // LOCAL lifts the time limit for this transaction only, so the connection goes
                // back to the pool with its usual one.
                database->runScript("BEGIN; SET LOCAL statement_timeout = 0; " + sql + "; COMMIT");
            };
            const auto removeOld = [&](const std::string& table, const std::string& age) {
                run("DELETE FROM " + table + " WHERE at < now() - interval '" + age + "'");
            };
            removeOld("commits", "10 minutes");
            // Whoever asks for the time reads it at once. What is older than all commits tells only who has played
            // when.
            database->runScript(
                "DELETE FROM documents WHERE collection = 'TestTime' AND version <"
                " (SELECT coalesce(min(transaction), pg_snapshot_xmin(pg_current_snapshot()))::text::bigint"
                " FROM commits)");
            // Counting starts at 0, so the hourly part runs in the first round, a minute after the
            // start, and then in rounds 60, 120 and so on.
            if (minute % 60 != 0) continue;
            removeOld("receipts", "7 days");
            removeOld("sign_ins", "90 days");
            run("ANALYZE documents, sign_ins");  // its statistics quote rows, and some are of players who have left
        } catch (const DatabaseError& error) {
            // The thread goes on after a failure. The next round tries again in a minute, but the
            // hourly part waits for its next turn.
            log("Old rows could not be deleted: " + std::string(error.what()));
        }
    }
}

}  // namespace

std::unique_ptr<ServerStore> openServerStore(const ServerStoreOptions& options) {
    return std::make_unique<PostgresStore>(options);
}

}  // namespace vantorel
