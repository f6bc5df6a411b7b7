#include "server/live_queries.h"

#include <algorithm>
#include <array>
#include <limits>
#include <ranges>
#include <set>
#include <utility>

#include "engine/base/guard.h"
#include "records/documents/document_index.h"
#include "records/documents/document_rules.h"
#include "records/documents/messages.h"
#include "server/address_limits.h"

namespace vantorel {

namespace {

using std::chrono::steady_clock;
using namespace std::chrono_literals;
constexpr auto PollInterval = 20ms;   // how late a change may be noticed
constexpr auto IndexedInterval = 1s;  // between readings of a collection that grows with the number of players
constexpr auto TimeForCheck = 500ms;  // which queries such a reading concerns; after that, all others count as affected
constexpr auto RetryInterval = 1s;    // after the database couldn't be reached
// Thousands listen to a leaderboard. Each change of it may take this part of the network thread's time at most, and
// other messages go out in between.
constexpr auto TimeForListener = 2ms;
constexpr size_t ListenersAtOnce = 10;
constexpr int QueriesAtOnce = 100;  // likewise
// All guests at one address, or all devices of an account, start as many live queries as so many clients may have.
constexpr int BusyClients = 50;
// A few players on top of a leaderboard can't fill the lines of all others. Each is on about ten.
constexpr size_t ListBytesPerSecond = 1000;
constexpr std::chrono::seconds LongestPause(120);      // or a hundred who enter and leave one would end its changes
constexpr std::chrono::seconds LongestPauseOfTeam(5);  // whose leader waits to see who has joined
/// How much a live query sends to a listener. What it hasn't used up for a while can come at once.
struct Pace {
    double perSecond;
    std::chrono::seconds atOnce;
    std::chrono::milliseconds longestPause;
};
// Earlier games get a whole private chat with each message, and a playmate can make it long and go on writing.
// Two who talk with each other send 24 KB a second.
constexpr Pace BytesOfWholeTexts{30'000, 30s, LongestPause};
// They also read a whole team's chat again for each change. That takes .1 s for 25,000 stickers and .2 s for as many
// long texts as a team can keep, and five times as long on a slow device. Today's games read only what has changed, but
// sort all messages. The pause is short enough for members who talk with each other. So an earlier game on a slow
// device is busy most of the time while many members write all the time into one of the longest chats.
constexpr Pace BytesOfChats{270'000, 5s, 700ms};
constexpr size_t CostInEarlierGames = 4;
constexpr std::chrono::seconds LongestOwnDebt(15);  // a player's own message needn't wait for a pause that is shorter
constexpr double ShortRun = .1;                     // seconds; it costs too little to matter who pays
// What a live query takes in memory, as measured.
constexpr size_t BytesOfListener = 500;
constexpr size_t BytesOfQuery = 1500;  // once for all its listeners, with three copies of its text
constexpr size_t CopiesOfText = 3;
constexpr size_t BytesOfManyPlayers = 10 << 20;  // as in a school, or of one with fifty playmates and many devices
constexpr double HandicapOfLists = .05;  // hundreds are due at the same moment, and chats shouldn't wait for them

}  // namespace

struct LiveQueries::Listener {
    LiveQueries& owner;
    std::shared_ptr<LiveQuery> live;
    std::shared_ptr<const Caller> caller;
    std::shared_ptr<Connection> connection;
    const MessageStream stream;
    std::shared_ptr<const KnownResult> known;  // null before the first snapshot; only remember() changes it
    const bool inParts;
    int parts;                   // of a chat that the game has asked for, or 0 for all
    bool mayAskForMore = false;  // it has got the last part
    int documents = 0;           // that count against the client
    bool isRefused = false;
    bool isBehind = false;  // it gets the result when the client has read what it has, or after a pause
    Time busyUntil = {};    // see chargeTo()

    const std::string senderName = nameOf(sender());

    ~Listener() { owner.remove(*this); }
    Sender sender() const { return connection->sender(caller.get()); }
    static std::string nameOf(const Sender& sender) { return sender.address.empty() ? sender.player : sender.address; }
};

struct LiveQueries::LiveQuery : std::enable_shared_from_this<LiveQuery> {
    explicit LiveQuery(const Query& of) : query(of), text(toMessage(of).toJson()) {}

    const Query query;
    const std::string text;
    const size_t bytes = BytesOfQuery + CopiesOfText * text.size();
    const std::string watched = query.id.empty() ? query.collection.text() : (query.collection / query.id).text();
    // By the name of the sender, because a stranger may have thousands.
    std::map<std::pair<std::string_view, const Listener*>, std::weak_ptr<Listener>> listeners;
    decltype(listeners) readers;  // those who have found documents; strangers may listen to a chat, too
    /// Asks the one who was drawn to pay, and then one reader of each sender, until the function returns true.
    void findPayer(const std::function<bool(const Listener&)>&) const;
    struct Known {
        int listeners = 0;
        size_t bytes = 0;
    };
    std::map<std::shared_ptr<const KnownResult>, Known> known;
    std::vector<std::weak_ptr<Listener>> newListeners;  // which wait for their first snapshot, or were behind
    // A run counts against one of the listeners, drawn at random, or another one if that one is busy. So a leaderboard
    // costs each player little, and a query that nobody else has costs its player everything.
    std::weak_ptr<Listener> payer;
    std::string startedBy = {};
    std::shared_ptr<const KnownResult> latest;
    double seconds = std::numeric_limits<double>::infinity();  // that the last run took
    bool isChanged = false;                                    // since the last run for all listeners
    const bool isIndexed = query.id.empty() && vantorel::isIndexed(query.collection);
    const bool isLeaderboard = isIndexed && query.maxResults > 0;  // or a search; a team's members have no limit
    // Live queries with the same number take turns together, see MessageStream. 0 is for the answers. Leaderboards, the
    // members of a team and single players are in the same collection, and none of them waits for the others.
    const size_t share = std::max<size_t>(1, std::hash<std::string>()(query.collection.text() + (isLeaderboard ? "/best"
                                                                                                 : isIndexed   ? "/all"
                                                                                                               : "")));
    Time nextRun = {};        // for new listeners
    Time nextRunForAll = {};  // for changes
    Time delayedUntil = {};
    enum class State { Idle, Delayed, Due, Running } state = State::Idle;
    std::set<std::array<std::string, 2>> turns;  // in the queue, by the names of the sender
};

void LiveQueries::LiveQuery::findPayer(const std::function<bool(const Listener&)>& isFound) const {
    constexpr int MostAsked = 1000;  // an account has another name at each address
    const auto& all = readers.empty() ? listeners : readers;
    if (const auto drawn = payer.lock(); drawn && all.contains({drawn->senderName, drawn.get()}) && isFound(*drawn))
        return;
    auto next = all.begin();
    for (int asked = 0; asked < MostAsked && next != all.end() && !isFound(*next->first.second); asked++)
        next = all.lower_bound({std::string(next->first.first) + '\0', nullptr});  // the next sender's first
}

/// What a run has found, on its way to the listeners.
struct LiveQueries::Delivery {
    std::shared_ptr<LiveQuery> live;
    QueryRun run;
    std::vector<std::weak_ptr<Listener>> listeners = {};  // one for each of the run's deliveries
    size_t next = 0;
    bool isForAll = false;
    std::vector<std::weak_ptr<Listener>> unanswered = {};  // because the database couldn't be reached
    Time begin = {};
};

LiveQueries::LiveQueries(Network& network, std::shared_ptr<ServerStore> store, int mostRuns, const ClientLimits& limits)
    : network_(network),
      store_(std::move(store)),
      known_(std::make_shared<KnownTexts>(size_t(limits.knownBytes))),
      due_({.ofAddress = std::max(1, mostRuns / 8)}, [](const auto& live) { return live.expired(); }),
      mostRuns_(mostRuns),
      mostDocuments_(limits.listenedDocuments),
      mostStarted_(BusyClients * limits.listeners),
      mostBytes_(size_t(limits.clientBytes)),
      poller_([this] { pollStore(); }) {}

LiveQueries::~LiveQueries() {
    isEnding_ = true;
    poller_.join();
}

void LiveQueries::pollStore() {
    while (!isEnding_) {
        std::vector<DocumentPath> changed;
        bool isComplete = false;
        guard("the search for changes", [&] { isComplete = store_->poll(changed); });
        if (!changed.empty() || !isComplete)
            network_.post([this, changed = std::move(changed), isComplete] { onChanges(changed, isComplete); });
        std::this_thread::sleep_for(isComplete ? PollInterval : RetryInterval);
    }
}

void LiveQueries::onChanges(const std::vector<DocumentPath>& paths, bool isComplete) {
    if (!isComplete) {
        for (const auto& [text, live] : queries_) markChanged(*live);
        return startRuns();
    }
    const auto markAll = [&](const std::string& watched) {
        if (const auto found = watching_.find(watched); found != watching_.end())
            for (LiveQuery* live : found->second) markChanged(*live);
    };
    std::set<CollectionPath> collections;
    for (const DocumentPath& path : paths) {
        markAll(path.text());
        if (!isIndexed(path.collection())) {
            collections.insert(path.collection());
        } else if (watching_.contains(path.collection().text())) {
            IndexedCollection& collection = indexed_[path.collection()];
            collection.changed.insert(path);
            scheduleCheck(path.collection(), collection);
        }
    }
    for (const CollectionPath& collection : collections) markAll(collection.text());
    startRuns();
}

void LiveQueries::scheduleCheck(const CollectionPath& path, IndexedCollection& collection) {
    if (std::exchange(collection.isScheduled, true)) return;
    const auto delay = std::max(steady_clock::duration(), collection.nextCheck - steady_clock::now());
    network_.after(std::chrono::ceil<std::chrono::milliseconds>(delay), [this, path] { check(path); });
}

/// Each player changes often, but only few changes concern a leaderboard or a certain team.
void LiveQueries::check(const CollectionPath& path) {
    struct Checked {
        std::shared_ptr<LiveQuery> live;
        std::vector<std::shared_ptr<const KnownResult>> known;
        int turn;  // of its sender, because a stranger may have thousands
    };
    struct Check {
        std::vector<DocumentPath> changed;
        std::vector<Checked> queries;
    };
    const auto job = std::make_shared<Check>();
    IndexedCollection& collection = indexed_[path];
    job->changed.assign(collection.changed.begin(), collection.changed.end());
    collection.changed.clear();
    collection.nextCheck = steady_clock::now() + IndexedInterval;

    if (const auto watching = watching_.find(path.text()); watching != watching_.end()) {
        std::unordered_map<std::string_view, int> turns;
        for (LiveQuery* live : watching->second) {
            if (live->isChanged) continue;  // it will run in any case
            // Those who get a result just now may have missed the change. Those who wait for their first will see it.
            if (live->state == LiveQuery::State::Running) {
                markChanged(*live);
                continue;
            }
            const auto known = std::views::keys(live->known);
            job->queries.emplace_back(live->shared_from_this(), std::vector(known.begin(), known.end()),
                                      turns[live->listeners.begin()->first.first]++);
        }
        startRuns();
    }
    const auto read = [this, job] {
        Caller anybody;
        anybody.isOperator = true;
        std::vector<StoredDocument> changed;
        if (!store_->read()->get(anybody, job->changed, changed)) return;  // all queries then count as affected
        std::ranges::sort(job->queries, {}, &Checked::turn);
        const Time end = steady_clock::now() + TimeForCheck;
        std::erase_if(job->queries, [&](const Checked& each) {
            return steady_clock::now() < end &&
                   std::ranges::none_of(
                       each.known, [&](const auto& known) { return canAffect(changed, each.live->query, *known); });
        });
    };
    network_.work({}, read, [this, job, path] {
        for (const Checked& each : job->queries) markChanged(*each.live);
        startRuns();
        IndexedCollection& checked = indexed_[path];
        checked.isScheduled = false;
        if (!checked.changed.empty()) scheduleCheck(path, checked);
    });
}

std::shared_ptr<LiveQueries::LiveQuery> LiveQueries::prepare(const Query& query) {
    return std::make_shared<LiveQuery>(query);
}

std::shared_ptr<void> LiveQueries::listen(const std::shared_ptr<LiveQuery>& prepared, const Form& form,
                                          std::shared_ptr<const Caller> caller, std::shared_ptr<Connection> connection,
                                          int64_t id) {
    const auto [entry, isNew] = queries_.try_emplace(prepared->text, prepared);
    const std::shared_ptr<LiveQuery>& live = entry->second;
    if (isNew) watching_[live->watched].insert(live.get());
    bytes_ += BytesOfListener + (isNew ? live->bytes : 0);
    const bool isInParts = form.inParts && newestOf(live->query.collection);
    const int parts = !isInParts ? 0 : form.known ? partsIn(*form.known) : 1;
    const MessageStream stream{live->share, id};
    const auto listener = std::make_shared<Listener>(*this, live, std::move(caller), std::move(connection), stream,
                                                     nullptr, form.inParts, parts);
    live->listeners[{listener->senderName, listener.get()}] = listener;
    if (isNew && live->isIndexed) started_[live->startedBy = listener->senderName]++;
    // A query may wait long for its first run.
    if (!remember(*listener, form.known)) remember(*listener, nullptr);
    update(listener);
    return listener;
}

const LiveQueries::LiveQuery* LiveQueries::find(const LiveQuery& prepared) const {
    const auto found = queries_.find(prepared.text);
    return found == queries_.end() ? nullptr : found->second.get();
}
bool LiveQueries::mayStart(const LiveQuery& prepared, const Sender& sender) const {
    const auto started = started_.find(Listener::nameOf(sender));
    return !prepared.isIndexed || find(prepared) || started == started_.end() || started->second < mostStarted_;
}
bool LiveQueries::listensTo(const std::shared_ptr<void>& handle, const LiveQuery& live) {
    return std::static_pointer_cast<Listener>(handle)->live.get() == &live;
}

void LiveQueries::endSignIns(const std::shared_ptr<void>& handle, const Caller& client) {
    const auto listener = std::static_pointer_cast<Listener>(handle);
    Caller remaining = *listener->caller;
    const auto hasEnded = [&](const auto& account) {
        return remaining.device != client.device || client.account(account.first) != account.second;
    };
    if (std::erase_if(remaining.accounts, hasEnded) > 0)
        listener->caller = std::make_shared<const Caller>(std::move(remaining));
}

void LiveQueries::sendMore(const std::shared_ptr<void>& handle) {
    const auto listener = std::static_pointer_cast<Listener>(handle);
    if (!std::exchange(listener->mayAskForMore, false) || listener->parts == MostParts) return;
    listener->parts++;
    update(listener);
}

void LiveQueries::onOwnCommit(const std::shared_ptr<void>& handle) {
    const auto listener = std::static_pointer_cast<Listener>(handle);
    const auto pause = listener->busyUntil - steady_clock::now();
    if (listener->isBehind && pause > 0s && pause < LongestOwnDebt) resume(listener);
}

/// Runs the query for this listener, even if nothing has changed.
void LiveQueries::update(const std::shared_ptr<Listener>& listener) {
    LiveQuery& live = *listener->live;
    if (live.newListeners.size() > 2 * live.listeners.size() + 100)
        std::erase_if(live.newListeners, [](const auto& each) { return each.expired(); });
    live.newListeners.push_back(listener);
    enqueue(live);
    if (live.state == LiveQuery::State::Due) takeTurn(live, listener->sender());  // others may have a long queue
    startRuns();
}

void LiveQueries::remove(Listener& listener) {
    remember(listener, nullptr);
    listener.connection->whenRead(nullptr, listener.stream);
    LiveQuery& live = *listener.live;
    bytes_ -= BytesOfListener;
    live.listeners.erase({listener.senderName, &listener});
    if (!live.listeners.empty()) return;
    bytes_ -= live.bytes;
    const auto watching = watching_.find(live.watched);
    watching->second.erase(&live);
    if (watching->second.empty()) watching_.erase(watching);
    if (live.isIndexed && --started_[live.startedBy] == 0) started_.erase(live.startedBy);
    queries_.erase(live.text);
}

/// startRuns() enqueues it later, because a change may concern a hundred thousand queries.
void LiveQueries::markChanged(LiveQuery& live) {
    if (!std::exchange(live.isChanged, true)) changed_.push_back(live.weak_from_this());
}

/// Nobody waits behind the other queries of a stranger who listens to the same documents.
Sender LiveQueries::payerOf(const LiveQuery& live) const {
    Sender payer;
    double least = std::numeric_limits<double>::infinity();
    live.findPayer([&](const Listener& listener) {
        Sender sender = listener.sender();
        const double load = due_.loadOf(sender);
        if (load < least) payer = std::move(sender), least = load;
        return least == 0;
    });
    return payer;
}

/// The query runs in whichever of its turns comes first. Each sender has only one in the queue.
void LiveQueries::takeTurn(LiveQuery& live, Sender sender) {
    if (live.turns.insert({sender.player, sender.address}).second)
        due_.push(std::move(sender), live.weak_from_this(), live.isIndexed ? HandicapOfLists : 0);
}

void LiveQueries::enqueue(LiveQuery& live) {
    using State = LiveQuery::State;
    if (live.state == State::Due || live.state == State::Running || live.listeners.empty()) return;
    const Time due = live.newListeners.empty() ? live.nextRunForAll : live.nextRun;
    const auto delay = due - steady_clock::now();
    if (delay <= 0s) {
        live.state = State::Due;
        return takeTurn(live, payerOf(live));
    }
    if (live.state == State::Delayed && live.delayedUntil <= due) return;
    live.state = State::Delayed;
    live.delayedUntil = due;
    network_.after(std::chrono::ceil<std::chrono::milliseconds>(delay), [this, weak = live.weak_from_this()] {
        const auto delayed = weak.lock();
        if (!delayed || delayed->state != State::Delayed) return;
        delayed->state = State::Idle;
        enqueue(*delayed);
        startRuns();
    });
}

void LiveQueries::startRuns() {
    if (goesOn_) return;
    for (int i = 0; i < QueriesAtOnce && !changed_.empty(); i++) {
        const auto live = changed_.back().lock();
        changed_.pop_back();
        if (live) enqueue(*live);
    }
    int started = 0;
    for (; started < QueriesAtOnce && runs_ < mostRuns_; started++) {
        auto turn = due_.take();
        if (!turn) break;
        start(std::move(*turn));
    }
    if (changed_.empty() && started < QueriesAtOnce) return;
    goesOn_ = true;
    network_.post([this] {
        goesOn_ = false;
        startRuns();
    });
}

/// Who has used up the own room can't keep the others from getting only what has changed.
KnownTexts::Payer LiveQueries::payerWithRoom(const LiveQuery& live) {
    using enum KnownTexts::Payer::Kind;
    KnownTexts::Payer payer;
    std::set<std::string> asked;  // an account counts once for all its networks
    live.findPayer([&](const Listener& listener) {
        const Caller& caller = *listener.caller;
        const std::string& address = listener.connection->address();
        payer.kind = !caller.accounts.empty() ? Account : caller.needsAccount ? Guest : Anybody;
        payer.name = limitedAs(caller, address == Connection::Loopback ? "" : siteOf(address));
        return asked.insert(payer.name).second && known_->hasRoom(payer);
    });
    return payer;
}

void LiveQueries::start(Queue::Turn turn) {
    const std::shared_ptr<LiveQuery> live = turn.work.lock();
    if (live) live->turns.erase(turn.names);
    if (!live || live->state != LiveQuery::State::Due) return due_.finish(turn, 0);
    const Time now = steady_clock::now();
    auto listeners = std::exchange(live->newListeners, {});
    const bool isForAll = live->isChanged && live->nextRunForAll <= now;
    if (isForAll) {
        live->isChanged = false;
        for (const auto& [key, listener] : live->listeners) listeners.push_back(listener);  // behind those who wait
    }
    const auto delivery =
        std::make_shared<Delivery>(live, QueryRun(live->query, live->latest, known_, payerWithRoom(*live)));
    // A run may leave the last ones to the next, so the senders take turns.
    std::unordered_map<std::string_view, int> ofSender;
    std::multimap<int, std::shared_ptr<Listener>> inTurn;
    std::unordered_set<const Listener*> added;  // one may have asked for more twice
    for (const auto& weak : listeners) {
        const auto listener = weak.lock();
        if (!listener || listener->isRefused || !added.insert(listener.get()).second || isBehind(listener)) continue;
        inTurn.emplace(ofSender[listener->senderName]++, listener);
    }
    for (const auto& [turnOfSender, listener] : inTurn) {
        delivery->listeners.push_back(listener);
        delivery->run.deliveries.push_back({listener->caller, listener->known, listener->inParts, listener->parts});
    }
    live->state = LiveQuery::State::Idle;
    if (inTurn.empty()) {
        due_.finish(turn, 0);
        if (isForAll)
            live->isChanged = true;  // until somebody has read what they have, see isBehind()
        else if (live->isChanged)
            enqueue(*live);
        return;
    }
    delivery->isForAll = isForAll;
    delivery->begin = now;
    live->state = LiveQuery::State::Running;
    if (live->isIndexed) live->nextRun = now + IndexedInterval;
    runs_++;
    Sender sender{turn.names[0], turn.names[1], /*isForOthers=*/true};
    // The members of a chat don't wait until a stranger who listens to it too has no long requests any more.
    if (live->seconds < ShortRun) sender.player = sender.address = "";
    network_.work(
        sender,
        [this, delivery] {
            const auto begin = steady_clock::now();
            delivery->run.read(*store_);
            delivery->run.seconds = std::chrono::duration<double>(steady_clock::now() - begin).count();
        },
        [this, turn = std::move(turn), delivery] { finish(turn, delivery); });
}

void LiveQueries::resume(const std::weak_ptr<Listener>& weak) {
    const auto listener = weak.lock();
    if (!listener) return;
    listener->isBehind = false;
    update(listener);
}

/// Leaves out a listener for a while when it has got much lately. It then gets the latest result.
void LiveQueries::chargeTo(const std::shared_ptr<Listener>& listener, const QueryRun::Delivery& sent) {
    const bool isDocument = !listener->live->query.id.empty();
    if (sent.messages.empty() || sent.parts > 0 || listener->live->isIndexed || (isDocument && listener->inParts))
        return;
    size_t bytes = 0;
    if (isDocument)
        for (const auto& message : sent.messages) bytes += message->size();
    else
        for (const auto& document : sent.known->documents) bytes += document.bytes;
    if (listener->inParts) bytes /= CostInEarlierGames;
    const Pace& pace = isDocument ? BytesOfWholeTexts : BytesOfChats;
    const std::chrono::duration<double> cost(double(bytes) / pace.perSecond);
    const Time now = steady_clock::now();
    Time& end = listener->busyUntil;
    end = std::min(std::max(end, now - pace.atOnce) + std::chrono::ceil<steady_clock::duration>(cost),
                   now + pace.longestPause);
    if (end <= now) return;
    listener->isBehind = true;
    network_.after(std::chrono::ceil<std::chrono::milliseconds>(end - now), [this, weak = std::weak_ptr(listener)] {
        // The player's own message may have ended this pause and begun a longer one.
        if (const auto paused = weak.lock(); paused && paused->busyUntil <= steady_clock::now()) resume(paused);
    });
}

/// Leaves out a slow client until it has read what it has. It then gets the latest result, without those between.
bool LiveQueries::isBehind(const std::shared_ptr<Listener>& listener) {
    if (listener->isBehind || !listener->connection->isBehind(listener->stream)) return listener->isBehind;
    listener->isBehind = true;
    listener->connection->whenRead([this, weak = std::weak_ptr(listener)] { resume(weak); }, listener->stream);
    return true;
}

void LiveQueries::finish(const Queue::Turn& turn, std::shared_ptr<Delivery> delivery) {
    LiveQuery& live = *delivery->live;
    live.seconds = delivery->run.seconds;
    due_.finish(turn, live.seconds);
    auto& listeners = delivery->listeners;
    const auto postponed = listeners.end() - ptrdiff_t(delivery->run.postponed);
    live.newListeners.insert(live.newListeners.begin(), postponed, listeners.end());
    listeners.erase(postponed, listeners.end());
    if (delivery->run.postponed > 0) live.nextRun = {};
    live.payer = listeners[random_() % listeners.size()];
    live.latest = delivery->run.latest;
    if (live.isIndexed && delivery->isForAll) {
        // Strangers can listen to the list of a team's members, too, and any number of them.
        const steady_clock::duration pause =
            std::max<steady_clock::duration>(IndexedInterval, TimeForListener * live.listeners.size()) +
            delivery->run.longestChange * 1s / ListBytesPerSecond;
        live.nextRunForAll = delivery->begin + std::min<steady_clock::duration>(
                                                   pause, live.isLeaderboard ? LongestPause : LongestPauseOfTeam);
    }
    runs_--;
    deliver(std::move(delivery));
    startRuns();
}

/// Returns false when the client's live queries know too many documents together.
bool LiveQueries::remember(Listener& listener, std::shared_ptr<const KnownResult> known) {
    LiveQuery& live = *listener.live;
    const std::pair<std::string_view, const Listener*> place(listener.senderName, &listener);
    if (!known || known->documents.empty() || known->isClaimed)
        live.readers.erase(place);
    else if (const auto reader = live.listeners.find(place); reader != live.listeners.end())
        live.readers.insert(*reader);

    int documents = 0;
    if (known) {
        LiveQuery::Known& entry = live.known[known];
        if (entry.listeners++ == 0) bytes_ += entry.bytes = bytesOf(*known);
        documents = int(known->documents.size());
    }
    if (const auto before = live.known.find(std::exchange(listener.known, std::move(known)));
        before != live.known.end() && --before->second.listeners == 0) {
        bytes_ -= before->second.bytes;
        live.known.erase(before);
    }
    const auto found = found_.try_emplace(listener.connection.get()).first;
    found->second += documents - std::exchange(listener.documents, documents);
    const bool hasRoom = found->second <= mostDocuments_;
    if (found->second == 0) found_.erase(found);
    makeRoom();
    return hasRoom;
}

/// Returns what the live queries of each client take. Thousands may share a leaderboard, and each takes a part of it.
std::unordered_map<const Connection*, size_t> LiveQueries::bytesOfClients() const {
    std::unordered_map<const Connection*, size_t> bytes;
    for (const auto& [text, live] : queries_)
        for (const auto& [place, weak] : live->listeners) {
            const Listener& listener = *place.second;
            size_t& ofClient = bytes[listener.connection.get()];
            ofClient += BytesOfListener + live->bytes / live->listeners.size();
            if (const auto known = live->known.find(listener.known); known != live->known.end())
                ofClient += known->second.bytes / size_t(known->second.listeners);
        }
    return bytes;
}

size_t LiveQueries::excess() const {
    const size_t bytes = bytes_ + size_t(network_.connections()) * Connection::Bytes;
    return bytes > mostBytes_ ? bytes - mostBytes_ : 0;
}

/// Many addresses together can have more connections and live queries than the server has memory for. But honest
/// players would only connect again.
void LiveQueries::makeRoom() {
    if (excess() == 0 || std::exchange(makesRoom_, true)) return;
    network_.post([this] {
        const auto ofQueries = bytesOfClients();
        const auto bytesOf = [&](const Connection& connection) {
            const auto found = ofQueries.find(&connection);
            return Connection::Bytes + (found == ofQueries.end() ? 0 : found->second);
        };
        const size_t over = excess(), toFree = over + mostBytes_ / 20;  // because it takes a while to find them
        const bool isDone = over == 0 || !network_.disconnectLargest(bytesOf, BytesOfManyPlayers, toFree,
                                                                     "the clients take too much memory");
        network_.after(isDone ? 1000ms : 0ms, [this] {
            makesRoom_ = false;
            makeRoom();
        });
    });
}

void LiveQueries::deliver(std::shared_ptr<Delivery> delivery) {
    LiveQuery& live = *delivery->live;
    const size_t end = std::min(delivery->next + ListenersAtOnce, delivery->listeners.size());
    for (size_t& i = delivery->next; i < end; i++) {
        const QueryRun::Delivery& result = delivery->run.deliveries[i];
        const auto listener = delivery->listeners[i].lock();
        if (!listener) continue;
        Reply reply = result.reply;
        if (reply.error == Reply::Error::Offline) {
            delivery->unanswered.push_back(listener);
            continue;
        }
        const bool isFirst = !listener->known || listener->known->isClaimed;
        if (reply && !remember(*listener, result.known))
            reply = {Reply::Error::Failed, "the client's live queries find too many documents"};
        if (!reply) {
            remember(*listener, nullptr);
            listener->isRefused = true;  // and would be again
            if (std::ranges::all_of(live.listeners, [](const auto& entry) { return entry.first.second->isRefused; }))
                live.latest = nullptr;  // nobody needs it
            listener->connection->send(Data(Data::Map{{"type", "answer"},
                                                      {"id", listener->stream.id},
                                                      {"error", nameOf(reply.error)},
                                                      {"text", reply.text}})
                                           .toJson(),
                                       {}, listener->stream);
        } else {
            if (result.parts == 0 || isFirst) listener->parts = result.parts;
            // It may have asked for the next part meanwhile, which is still to come.
            listener->mayAskForMore = result.parts > 0 && result.parts == listener->parts;
            for (const auto& message : result.messages) {
                listener->connection->send("{\"type\":\"snapshot\",\"id\":" + std::to_string(listener->stream.id) + ",",
                                           message, listener->stream);
            }
            if (!isFirst) chargeTo(listener, result);
        }
    }
    if (delivery->next < delivery->listeners.size())
        return network_.post([this, delivery = std::move(delivery)] { deliver(delivery); });

    live.state = LiveQuery::State::Idle;
    if (!delivery->unanswered.empty())
        network_.after(RetryInterval, [this, weak = live.weak_from_this(), waiting = delivery->unanswered] {
            if (const auto retried = weak.lock()) {
                retried->newListeners.insert(retried->newListeners.end(), waiting.begin(), waiting.end());
                markChanged(*retried);
                enqueue(*retried);
            }
            startRuns();
        });
    if (live.isChanged || !live.newListeners.empty()) enqueue(live);
    startRuns();
}

}  // namespace vantorel
