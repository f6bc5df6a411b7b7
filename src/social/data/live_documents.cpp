#include "social/data/live_documents.h"

#include <utility>

#include "connection/cloud.h"
#include "core/online/internet.h"
#include "engine/scene/routine.h"

namespace vantorel {

namespace {
constexpr double RetryInterval = 1;  // real seconds
}

using Kind = DocumentChange::Kind;

void LiveDocuments::follow(const std::string& name, const std::string& version, const Query& query) {
    if (!query.collection) return stop(name);  // the name in another player's document isn't valid
    const auto known = followed_.find(name);
    if (!documents() || (known != followed_.end() && known->second.version == version)) return;
    followed_[name] = {version, documents()->listen(query, [self = Ref(this), name](const Snapshot& snapshot) {
                           if (self) self->receive(name, snapshot);
                       })};
}

void LiveDocuments::stopAll(const std::string& prefix, const std::vector<std::string>& except) {
    std::erase_if(followed_, [&](const auto& entry) {
        const std::string& name = entry.first;
        return name.starts_with(prefix) && std::ranges::find(except, name.substr(prefix.size())) == except.end();
    });
}

bool LiveDocuments::hasLoaded() const {
    return !working_ && !followed_.empty() &&
           std::ranges::all_of(followed_, [](const auto& entry) { return entry.second.answered; });
}

void LiveDocuments::receive(const std::string& name, const Snapshot& snapshot) {
    if (const auto followed = followed_.find(name); followed != followed_.end()) followed->second.answered = true;
    waiting_.insert(waiting_.end(), snapshot.changes.begin(), snapshot.changes.end());
    if (!working_) work();
}

Routine LiveDocuments::work() {
    working_ = true;
    int applied = 0;
    while (!waiting_.empty()) {
        co_await until([] { return !InternetConnection::isStoreOff(); });
        DocumentChange change = std::move(waiting_.front());
        waiting_.pop_front();
        if (change.kind == Kind::Removed) {
            const auto [reply, now] = co_await documents()->get(change.document.path);
            if (!reply) {  // keep the record until it is known whether the document is gone
                waiting_.push_back(std::move(change));
                co_await realSeconds(RetryInterval);
                continue;
            }
            if (now.exists()) change = {Kind::Added, now};
        }
        guard("a changed document", [&] { applyOnce(change); });
        if (++applied % PerFrame == 0) co_await nextFrame();
    }
    working_ = false;
    handler_.applied();
}

void LiveDocuments::applyOnce(const DocumentChange& change) {
    const Document& document = change.document;
    if (change.kind == Kind::Removed) {
        versions_.erase(document.id());
        return handler_.apply(change);
    }
    const auto [known, isNew] = versions_.try_emplace(document.id(), document.version);
    if (!isNew && known->second == document.version) return;
    known->second = document.version;
    handler_.apply({isNew ? Kind::Added : Kind::Modified, document});
}

}  // namespace vantorel
