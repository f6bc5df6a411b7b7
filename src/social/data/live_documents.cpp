#include "social/data/live_documents.h"

#include <utility>

#include "connection/cloud.h"
#include "core/online/internet.h"
#include "engine/scene/game.h"
#include "engine/scene/routine.h"

namespace vantorel {

namespace {
constexpr double RetryInterval = 1, ReportInterval = 1;  // real seconds
}

using Kind = DocumentChange::Kind;

void LiveDocuments::follow(const std::string& name, const std::string& version, const Query& query) {
    if (!query.collection) return stop(name);  // the name in another player's document isn't valid
    const auto known = followed_.find(name);
    if (!documents() || (known != followed_.end() && known->second.version == version)) return;
    const auto receive = [self = Ref(this), name](const Snapshot& snapshot) {
        if (self) self->receive(name, snapshot);
    };
    followed_[name] = {version, documents()->listen(query, receive), query.maxResults > 0};
}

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

void LiveDocuments::enqueue(const DocumentChange& change) {
    waiting_.push_back(change);
    received_++;
}

void LiveDocuments::receive(const std::string& name, const Snapshot& snapshot) {
    const auto followed = followed_.find(name);
    if (followed == followed_.end()) return;
    Followed& query = followed->second;
    query.found.clear();
    for (const Document& document : snapshot.documents) query.found.insert(document.id());
    for (const DocumentChange& change : snapshot.changes) {
        // Who leaves a leaderboard is often on another one, and still the same. Who leaves a team isn't.
        const auto isFound = [&](const auto& entry) { return entry.second.found.contains(change.document.id()); };
        const bool isSame = change.kind == Kind::Removed && query.isLimited && std::ranges::any_of(followed_, isFound);
        if (!isSame && !handler_.ignores(name, change.document)) enqueue(change);
    }
    if (!query.firstEnd && !snapshot.goesOn) query.firstEnd = received_;
    if (!working_) work();
}

Routine LiveDocuments::work() {
    working_ = true;
    double reported = gameClock().realTime;
    do {
        co_await applySome();
        const double now = gameClock().realTime;
        if (!waiting_.empty() && now - reported < ReportInterval) continue;
        reported = now;
        applied_ = received_ - waiting_.size();
        handler_.applied();
    } while (!waiting_.empty());
    working_ = false;
}

/// Applies the next changes. It reads all documents that have left a query together.
Routine LiveDocuments::applySome() {
    co_await until([] { return !InternetConnection::isStoreOff(); });
    std::vector<DocumentChange> changes;
    std::vector<DocumentPath> left;
    for (; !waiting_.empty() && changes.size() < PerFrame; waiting_.pop_front()) {
        changes.push_back(std::move(waiting_.front()));
        if (changes.back().kind == Kind::Removed) left.push_back(changes.back().document.path);
    }
    ReadResult<std::vector<Document>> read;
    if (!left.empty()) read = co_await documents()->get(left);
    auto now = read.value.begin();
    for (DocumentChange& change : changes) {
        if (change.kind == Kind::Removed) {
            if (!read.reply) {  // keep the record until it is known whether the document is gone
                enqueue(change);
                continue;
            }
            if (const Document& found = *now++; found.exists()) change = {Kind::Added, found};
        }
        guard("a changed document", [&] { applyOnce(change); });
    }
    if (!read.reply)
        co_await realSeconds(RetryInterval);
    else if (!waiting_.empty())
        co_await nextFrame();
}

void LiveDocuments::applyOnce(const DocumentChange& change) {
    const Document& document = change.document;
    if (change.kind == Kind::Removed) {
        versions_.erase(document.id());
        return handler_.apply(change);
    }
    const auto [known, isNew] = versions_.try_emplace(document.id(), document.version);
    if (!isNew && known->second >= document.version) return;  // long lists come later than other answers
    known->second = document.version;
    handler_.apply({isNew ? Kind::Added : Kind::Modified, document});
}

}  // namespace vantorel
