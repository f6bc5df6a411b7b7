#include "server/query_run.h"

#include <algorithm>

#include "core/online/messages.h"

namespace vantorel {

namespace {

bool isSame(const KnownResult& known, const std::vector<StoredDocument>& now) {
    return std::ranges::equal(known.versions, now, [](const auto& entry, const StoredDocument& document) {
        return entry.second == document->version && entry.first == document->id();
    });
}

using Versions = std::unordered_map<std::string_view, int64_t>;
Versions versionsById(const KnownResult* result) {
    return result ? Versions(result->versions.begin(), result->versions.end()) : Versions();
}

}  // namespace

KnownResult::KnownResult(const Query& query, const std::vector<StoredDocument>& found) {
    for (const StoredDocument& document : found) versions.emplace_back(document->id(), document->version);
    if (query.maxResults > 0 && found.size() == size_t(query.maxResults)) last = found.back();
}

bool canAffect(const std::vector<StoredDocument>& changed, const Query& query, const KnownResult& known) {
    const Versions versions = versionsById(&known);
    return std::ranges::any_of(changed, [&](const StoredDocument& document) {
        if (const auto found = versions.find(document->id()); found != versions.end())
            return found->second != document->version;
        return document->exists() && matchesIndexed(query, *document) &&
               (!known.last || comesBefore(query, *document, *known.last));
    });
}

void QueryRun::read(ServerStore& store) {
    std::vector<const Caller*> callers;
    for (const Delivery& delivery : deliveries) callers.push_back(delivery.caller.get());
    const auto reading = store.read(callers);
    for (Delivery& delivery : deliveries) {
        std::vector<StoredDocument> found;
        delivery.reply = reading->find(*delivery.caller, query_, found);
        if (delivery.reply) read(delivery, found);
    }
}

/// Most players may see the same documents and know the same ones, so they share a message too.
void QueryRun::read(Delivery& delivery, const std::vector<StoredDocument>& found) {
    if (!latest || !isSame(*latest, found)) latest = std::make_shared<const KnownResult>(query_, found);
    const Shared before = std::exchange(delivery.known, latest);
    if (before == latest || (before && *before == *latest)) return;
    auto& message = messages_[{before, latest}];
    if (!message) message = std::make_shared<const std::string>(differences(before.get(), found));
    delivery.message = message;
}

std::string QueryRun::differences(const KnownResult* before, const std::vector<StoredDocument>& found) {
    const Versions known = versionsById(before);
    std::string changed;
    for (const StoredDocument& document : found) {
        if (const auto old = known.find(document->id()); old != known.end() && old->second == document->version)
            continue;
        std::string& text = texts_[document];
        if (text.empty()) text = toMessage(*document).toJson();
        changed += (changed.empty() ? "" : ",") + text;
    }
    const auto hasId = [](const auto& entry, const StoredDocument& document) { return entry.first == document->id(); };
    if (before && std::ranges::equal(before->versions, found, hasId)) return "\"documents\":[" + changed + "]}";
    Data::List order;
    for (const StoredDocument& document : found) order.emplace_back(document->id());
    return "\"documents\":[" + changed + "],\"order\":" + Data(std::move(order)).toJson() + "}";
}

}  // namespace vantorel
