#include "server/live_queries.h"

#include <algorithm>
#include <map>
#include <utility>

#include "core/online/document_index.h"
#include "core/online/messages.h"
#include "engine/base/guard.h"

namespace vantorel {

namespace {

using std::chrono::steady_clock;
using namespace std::chrono_literals;
constexpr auto PollInterval = 20ms;   // how late a change may be noticed
constexpr auto IndexedInterval = 1s;  // between runs on a collection that grows with the number of players
constexpr auto RetryInterval = 1s;    // after the database couldn't be reached

/// A query's result, as far as a player remembers it.
using Versions = std::vector<std::pair<std::string, int64_t>>;  // by id, in the query's order

bool isSame(const Versions& known, const std::vector<StoredDocument>& now) {
    return std::ranges::equal(known, now, [](const auto& entry, const StoredDocument& document) {
        return entry.second == document->version && entry.first == document->id();
    });
}

}  // namespace

struct LiveQueries::Listener {
    LiveQueries& owner;
    std::shared_ptr<LiveQuery> live;
    std::shared_ptr<const Caller> caller;
    std::shared_ptr<Connection> connection;
    int64_t id;
    std::shared_ptr<const Versions> known = {};  // null before the first snapshot
    bool isRefused = false;

    ~Listener() { owner.remove(*this); }
};

struct LiveQueries::LiveQuery : std::enable_shared_from_this<LiveQuery> {
    LiveQuery(const Query& of, std::string queryText) : query(of), text(std::move(queryText)) {}

    const Query query;
    const std::string text;
    const std::string watched = query.id.empty() ? query.collection.text() : (query.collection / query.id).text();
    const bool isIndexed = query.id.empty() && vantorel::isIndexed(query.collection);
    std::unordered_map<const Listener*, std::weak_ptr<Listener>> listeners;
    std::vector<std::weak_ptr<Listener>> newListeners;  // which wait for their first snapshot
    std::shared_ptr<const Versions> latest;
    bool hasChanged = false;  // since the last run for all listeners
    Time nextRunForAll = {};
    enum class State { Idle, Delayed, Due, Running } state = State::Idle;
};

/// One reading of a query for some of its listeners. A worker thread runs it, and touches nothing else.
class LiveQueries::Run {
public:
    explicit Run(std::shared_ptr<LiveQuery> of) : live(std::move(of)), latest(live->latest) {}

    struct Delivery {
        std::weak_ptr<Listener> listener;
        std::shared_ptr<const Caller> caller;
        std::shared_ptr<const Versions> known;
        std::shared_ptr<const std::string> message = {};  // without its beginning; null when the result is the same
        Reply reply = {};
    };
    const std::shared_ptr<LiveQuery> live;
    std::shared_ptr<const Versions> latest;
    std::vector<Delivery> deliveries;

    void add(const std::shared_ptr<Listener>& listener) {
        deliveries.push_back({listener, listener->caller, listener->known});
    }

    void read(ServerStore& store) {
        std::vector<const Caller*> callers;
        for (const Delivery& delivery : deliveries) callers.push_back(delivery.caller.get());
        const auto reading = store.read(callers);
        for (Delivery& delivery : deliveries) {
            std::vector<StoredDocument> found;
            delivery.reply = reading->find(*delivery.caller, live->query, found);
            if (delivery.reply) read(delivery, found);
        }
    }

private:
    /// Most players may see the same documents and know the same ones, so they share the memory and the message.
    void read(Delivery& delivery, const std::vector<StoredDocument>& found) {
        if (!latest || !isSame(*latest, found)) {
            Versions versions;
            for (const StoredDocument& document : found) versions.emplace_back(document->id(), document->version);
            latest = std::make_shared<const Versions>(std::move(versions));
        }
        const auto before = std::exchange(delivery.known, latest);
        if (before == latest || (before && *before == *latest)) return;
        auto& message = messages_[{before, latest}];
        if (!message) message = std::make_shared<const std::string>(differences(before.get(), found));
        delivery.message = message;
    }

    std::string differences(const Versions* before, const std::vector<StoredDocument>& found) {
        std::map<std::string_view, int64_t> known;
        if (before) known.insert(before->begin(), before->end());
        std::string changed;
        bool isSameOrder = before && before->size() == found.size();
        for (size_t i = 0; i < found.size(); i++) {
            const Document& document = *found[i];
            isSameOrder = isSameOrder && (*before)[i].first == document.id();
            if (const auto old = known.find(document.id()); old != known.end() && old->second == document.version)
                continue;
            std::string& text = texts_[found[i]];
            if (text.empty()) text = toMessage(document).toJson();
            changed += (changed.empty() ? "" : ",") + text;
        }
        if (isSameOrder) return "\"documents\":[" + changed + "]}";
        Data::List order;
        for (const StoredDocument& document : found) order.emplace_back(document->id());
        return "\"documents\":[" + changed + "],\"order\":" + Data(std::move(order)).toJson() + "}";
    }

    std::map<std::pair<std::shared_ptr<const Versions>, std::shared_ptr<const Versions>>,
             std::shared_ptr<const std::string>>
        messages_;  // by what a player knew and knows now
    std::unordered_map<StoredDocument, std::string> texts_;
};

LiveQueries::LiveQueries(Network& network, std::shared_ptr<ServerStore> store, int mostRuns)
    : network_(network), store_(std::move(store)), mostRuns_(mostRuns), poller_([this] { pollStore(); }) {}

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

void LiveQueries::onChanges(const std::vector<DocumentPath>& changed, bool isComplete) {
    const auto onChange = [&](LiveQuery& live) {
        live.hasChanged = true;
        schedule(live);
    };
    if (isComplete) {
        std::unordered_set<std::string> paths;
        for (const DocumentPath& path : changed) paths.insert({path.text(), path.collection().text()});
        for (const std::string& path : paths)
            if (const auto found = watching_.find(path); found != watching_.end())
                for (LiveQuery* live : found->second) onChange(*live);
    } else {
        for (const auto& [text, live] : queries_) onChange(*live);
    }
    startRuns();
}

std::shared_ptr<void> LiveQueries::listen(const Query& query, std::shared_ptr<const Caller> caller,
                                          std::shared_ptr<Connection> connection, int64_t id) {
    std::string text = toMessage(query).toJson();
    std::shared_ptr<LiveQuery>& live = queries_[text];
    if (!live) {
        live = std::make_shared<LiveQuery>(query, std::move(text));
        watching_[live->watched].insert(live.get());
    }
    const auto listener = std::make_shared<Listener>(*this, live, std::move(caller), std::move(connection), id);
    live->listeners[listener.get()] = listener;
    live->newListeners.push_back(listener);
    schedule(*live);
    startRuns();
    return listener;
}

void LiveQueries::remove(const Listener& listener) {
    LiveQuery& live = *listener.live;
    live.listeners.erase(&listener);
    if (!live.listeners.empty()) return;
    const auto watching = watching_.find(live.watched);
    watching->second.erase(&live);
    if (watching->second.empty()) watching_.erase(watching);
    queries_.erase(live.text);
}

void LiveQueries::schedule(LiveQuery& live) {
    using State = LiveQuery::State;
    const auto delay = live.nextRunForAll - steady_clock::now();
    if (live.state == State::Due || live.state == State::Running) return;
    if (!live.newListeners.empty() || (live.hasChanged && delay <= 0s)) {
        live.state = State::Due;
        due_.push_back(live.shared_from_this());
    } else if (live.hasChanged && live.state == State::Idle) {
        live.state = State::Delayed;
        network_.after(std::chrono::ceil<std::chrono::milliseconds>(delay), [this, weak = live.weak_from_this()] {
            const auto delayed = weak.lock();
            if (!delayed || delayed->state != State::Delayed) return;
            delayed->state = State::Idle;
            schedule(*delayed);
            startRuns();
        });
    }
}

void LiveQueries::startRuns() {
    while (runs_ < mostRuns_ && !due_.empty()) {
        const auto live = std::move(due_.front());
        due_.pop_front();
        start(live);
    }
}

void LiveQueries::start(const std::shared_ptr<LiveQuery>& live) {
    const auto run = std::make_shared<Run>(live);
    if (live->hasChanged && live->nextRunForAll <= steady_clock::now()) {
        for (const auto& [address, weak] : live->listeners)
            if (const auto listener = weak.lock(); !listener->isRefused) run->add(listener);
        live->hasChanged = false;
        if (live->isIndexed) live->nextRunForAll = steady_clock::now() + IndexedInterval;
    } else {
        for (const auto& weak : live->newListeners)
            if (const auto listener = weak.lock()) run->add(listener);
    }
    live->newListeners.clear();
    live->state = LiveQuery::State::Idle;
    if (run->deliveries.empty()) return schedule(*live);
    live->state = LiveQuery::State::Running;
    runs_++;
    network_.work([this, run] { run->read(*store_); }, [this, run] { finish(*run); });
}

void LiveQueries::finish(Run& run) {
    LiveQuery& live = *run.live;
    live.latest = run.latest;
    for (Run::Delivery& delivery : run.deliveries) {
        const auto listener = delivery.listener.lock();
        if (!listener) continue;
        if (delivery.reply.error == Reply::Error::Offline) {
            live.hasChanged = true;
            live.nextRunForAll = steady_clock::now() + RetryInterval;
        } else if (!delivery.reply) {
            listener->isRefused = true;  // and would be again
            listener->connection->send(Data(Data::Map{{"type", "answer"},
                                                      {"id", listener->id},
                                                      {"error", nameOf(delivery.reply.error)},
                                                      {"text", delivery.reply.text}})
                                           .toJson());
        } else {
            listener->known = std::move(delivery.known);
            if (delivery.message)
                listener->connection->send("{\"type\":\"snapshot\",\"id\":" + std::to_string(listener->id) + ",",
                                           delivery.message);
        }
    }
    runs_--;
    live.state = LiveQuery::State::Idle;
    schedule(live);
    startRuns();
}

}  // namespace vantorel
