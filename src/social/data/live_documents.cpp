/*
 * Turns the snapshots of several live queries into single changes for one handler. receive()
 * queues additions and modifications, and work() applies up to PerFrame of them in a frame.
 * Removals wait in left_ until readLeft() has read the documents again, and then join the same
 * queue, unless a limited query has dropped a document that another one still finds. received_ and
 * applied_ count the changes in the order of the queue, and hasLoaded() compares applied_ with the
 * count at which each query's first documents had come.
 */
#include "social/data/live_documents.h"

#include <algorithm>
#include <utility>

#include "connection/cloud.h"
#include "core/online/internet.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {

namespace {
constexpr double RetryInterval = 1, ReportInterval = 1;  // real seconds
constexpr size_t MostRead = 500;                         // a server refuses more
}  // namespace

using Kind = DocumentChange::Kind;

void LiveDocuments::follow(const std::string& name, const std::string& version, const Query& query) {
    if (!query.collection) return stop(name);  // the name in another player's document isn't valid
    const auto known = followed_.find(name);
    if (!documents() || (known != followed_.end() && known->second.version == version)) return;
    // A snapshot may come after this object is gone or the query was stopped. The Ref covers the
    // first case, and the search for the name in receive() the second.
    const auto receive = [self = Ref(this), name](const Snapshot& snapshot) {
        if (self) self->receive(name, snapshot);
    };
    // The new entry has no firstEnd, so hasLoaded() is false again until the first documents of
    // this query are applied.
    followed_[name] = {version, documents()->listen(query, receive), query.maxResults > 0};
}

// With the prefix "chat-" and the id "7" in `except`, "chat-7" goes on and "chat-8" stops.
void LiveDocuments::stopAll(const std::string& prefix, const std::vector<std::string>& except) {
    std::erase_if(followed_, [&](const auto& entry) {
        const std::string& name = entry.first;
        return name.starts_with(prefix) && std::ranges::find(except, name.substr(prefix.size())) == except.end();
    });
}

bool LiveDocuments::hasLoaded() const {
    return !followed_.empty() && std::ranges::all_of(followed_, [&](const auto& entry) {
        return entry.second.firstEnd && *entry.second.firstEnd <= applied_;
    });
}

bool LiveDocuments::isFound(const std::string& id) const {
    return std::ranges::any_of(followed_, [&](const auto& entry) { return entry.second.found.contains(id); });
}

void LiveDocuments::enqueue(const DocumentChange& change) {
    waiting_.push_back(change);
    received_++;
}

void LiveDocuments::receive(const std::string& name, const Snapshot& snapshot) {
    const auto followed = followed_.find(name);
    if (followed == followed_.end()) return;
    Followed& query = followed->second;
    // This has to come before the changes are handled, because isFound() must no longer see a
    // document in the query that it has just left.
    query.found.clear();
    for (const Document& document : snapshot.documents) query.found.insert(document.id());
    for (const DocumentChange& change : snapshot.changes) {
        if (handler_.ignores(name, change.document)) continue;
        // Who leaves a leaderboard is often on another one, and still the same. Who leaves a team isn't.
        if (change.kind != Kind::Removed)
            enqueue(change);
        else if (!query.isLimited || !isFound(change.document.id()))
            left_.push_back(change);
    }
    // If 30 changes had come before and this snapshot queues 50, firstEnd is 80, and the query
    // counts as loaded once applied_ reaches 80.
    if (!query.firstEnd && !snapshot.goesOn) query.firstEnd = received_;
    if (!working_) work();
    if (!reading_.running()) reading_ = readLeft();
}

Routine LiveDocuments::work() {
    working_ = true;
    double reported = gameClock().realTime;
    // The body runs at least once, so that a snapshot without any changes also leads to applied().
    do {
        co_await until([] { return !InternetConnection::isStoreOff(); });
        for (int i = 0; i < PerFrame && !waiting_.empty(); i++) {
            const DocumentChange change = std::move(waiting_.front());
            waiting_.pop_front();
            guard("a changed document", [&] { applyOnce(change); });
        }
        if (!waiting_.empty()) co_await nextFrame();
        const double now = gameClock().realTime;
        if (!waiting_.empty() && now - reported < ReportInterval) continue;
        reported = now;
        // Changes leave the queue in the order in which they came. With 100 received and 40
        // waiting, the first 60 are done.
        applied_ = received_ - waiting_.size();
        handler_.applied();
    } while (!waiting_.empty());
    working_ = false;
}

/// Finds out which of the documents that have left a query are gone. Until then, their records stay.
Routine LiveDocuments::readLeft() {
    while (!left_.empty()) {
        co_await until([] { return !InternetConnection::isStoreOff(); });
        std::vector<DocumentPath> paths;
        for (size_t i = 0; i < std::min(left_.size(), MostRead); i++) paths.push_back(left_[i].document.path);
        const auto [reply, found] = co_await documents()->get(paths);
        if (!reply) {
            co_await realSeconds(RetryInterval);
            continue;
        }
        // The answers are matched with left_ by their position. A document that still exists is
        // queued as Added, and applyOnce() drops it if this version is already known.
        for (size_t i = 0; i < found.size(); i++)
            if (found[i].exists())
                enqueue({Kind::Added, found[i]});
            else if (!isFound(found[i].id()))  // it may have been created again meanwhile
                enqueue(left_[i]);
        // receive() may have appended more removals during the wait, so only those that were
        // answered are taken from the front. Of 600, the first round handles 500.
        left_.erase(left_.begin(), left_.begin() + ptrdiff_t(found.size()));
        if (!working_) work();
    }
}

void LiveDocuments::applyOnce(const DocumentChange& change) {
    const Document& document = change.document;
    if (change.kind == Kind::Removed) {
        // Without this, a document that is created again would be compared with its old version
        // and reported as Modified.
        versions_.erase(document.id());
        return handler_.apply(change);
    }
    const auto [known, isNew] = versions_.try_emplace(document.id(), document.version);
    if (!isNew && known->second >= document.version) return;  // long lists come later than other answers
    known->second = document.version;
    // The kind that the query gave isn't used here, because a second query reports a document as
    // Added that the first one has already brought.
    handler_.apply({isNew ? Kind::Added : Kind::Modified, document});
}

}  // namespace vantorel
