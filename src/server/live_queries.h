// Sends players the results of the queries that they listen to, again whenever they change. Players with equal queries
// share a reading of the store, but each gets only what the access rules allow at that time.
#pragma once
#include <atomic>
#include <chrono>
#include <map>
#include <memory>
#include <random>
#include <set>
#include <string>
#include <string_view>
#include <thread>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "records/documents/credentials.h"
#include "server/fair_queue.h"
#include "server/network.h"
#include "server/query_run.h"
#include "server/server_store.h"

namespace vantorel {

/// Only the network thread may use it.
class LiveQueries {
public:
    /// How a game wants the results, see "listen" in records/documents/messages.h.
    struct Form {
        bool inParts = false;
        std::shared_ptr<const KnownResult> known = {};
    };

    /// `mostRuns` queries are under way at a time. They spend half of it waiting for one of the threads, so other
    /// requests still find a free worker.
    LiveQueries(Network&, std::shared_ptr<ServerStore>, int mostRuns, const ClientLimits&);
    ~LiveQueries();

    struct LiveQuery;
    /// Any thread may call it. It saves the network thread most of the work.
    static std::shared_ptr<LiveQuery> prepare(const Query&);
    /// Sends snapshots with this id until the returned handle is destroyed, or an error if the store refuses the query.
    std::shared_ptr<void> listen(const std::shared_ptr<LiveQuery>& prepared, const Form&, std::shared_ptr<const Caller>,
                                 std::shared_ptr<Connection>, int64_t id);
    /// Takes from this listener the accounts with which the client isn't signed in any more.
    static void endSignIns(const std::shared_ptr<void>& handle, const Caller& client);
    /// Disconnects clients when all together take too much memory. Call it for each new one.
    void makeRoom();
    /// Returns the equal query that somebody listens to, or null.
    const LiveQuery* find(const LiveQuery& prepared) const;
    /// Returns false when the sender has started too many that nobody else had. Each costs time when any player
    /// changes.
    bool mayStart(const LiveQuery& prepared, const Sender&) const;
    static bool listensTo(const std::shared_ptr<void>& handle, const LiveQuery&);
    /// Sends the next part of a chat to this listener.
    void sendMore(const std::shared_ptr<void>& handle);
    /// Shows players their own changes soon, even if the live query sends little at the moment.
    void onOwnCommit(const std::shared_ptr<void>& handle);

private:
    using Time = std::chrono::steady_clock::time_point;
    struct Listener;
    struct Delivery;
    using Queue = FairQueue<std::weak_ptr<LiveQuery>>;  // expired when nobody listens any more
    /// A collection that grows with the number of players.
    struct IndexedCollection {
        std::set<DocumentPath> changed = {};
        bool isScheduled = false;
        Time nextCheck = {};
    };

    void pollStore();
    void onChanges(const std::vector<DocumentPath>&, bool isComplete);
    void scheduleCheck(const CollectionPath&, IndexedCollection&);
    void check(const CollectionPath&);
    void markChanged(LiveQuery&);
    void enqueue(LiveQuery&);
    void takeTurn(LiveQuery&, Sender);
    Sender payerOf(const LiveQuery&) const;
    void update(const std::shared_ptr<Listener>&);
    void startRuns();
    void start(Queue::Turn);
    bool isBehind(const std::shared_ptr<Listener>&);
    void chargeTo(const std::shared_ptr<Listener>&, const QueryRun::Delivery& sent);
    void resume(const std::weak_ptr<Listener>&);
    void finish(const Queue::Turn&, std::shared_ptr<Delivery>);
    void deliver(std::shared_ptr<Delivery>);
    bool remember(Listener&, std::shared_ptr<const KnownResult>);
    std::unordered_map<const Connection*, size_t> bytesOfClients() const;
    size_t excess() const;
    KnownTexts::Payer payerWithRoom(const LiveQuery&);
    void remove(Listener&);

    Network& network_;
    const std::shared_ptr<ServerStore> store_;
    const std::shared_ptr<KnownTexts> known_;
    // Clients choose these texts, so a hash table could become a list.
    std::map<std::string_view, std::shared_ptr<LiveQuery>> queries_;  // by the query's text
    std::map<std::string, std::unordered_set<LiveQuery*>> watching_;  // by path of document or collection
    std::map<CollectionPath, IndexedCollection> indexed_;
    std::unordered_map<std::string, int> started_;   // queries of these collections, by who was the first to listen
    std::vector<std::weak_ptr<LiveQuery>> changed_;  // that aren't in the queue yet
    Queue due_;
    const int mostRuns_, mostDocuments_, mostStarted_;
    const size_t mostBytes_;
    std::unordered_map<const Connection*, int> found_;  // documents, by the client's live queries
    size_t bytes_ = 0;                                  // that all live queries take, without the texts in known_
    bool makesRoom_ = false;
    int runs_ = 0;
    bool goesOn_ = false;  // startRuns() does, after other messages
    std::minstd_rand random_;

    std::atomic<bool> isEnding_ = false;
    std::thread poller_;
};

}  // namespace vantorel
