#include "server/query_run.h"

#include <algorithm>
#include <cstdlib>
#include <map>
#include <span>

#include "records/documents/document_index.h"
#include "records/documents/document_rules.h"
#include "records/documents/document_views.h"
#include "records/documents/messages.h"
#include "server/request_cost.h"

namespace vantorel {

namespace {

bool isSame(const KnownResult& known, const std::vector<StoredDocument>& now) {
    return std::ranges::equal(known.documents, now, [](const auto& entry, const StoredDocument& document) {
        return entry.version == document->version && entry.id == document->id();
    });
}

// Of the messages of one run. A client can say of each of its live queries that it knows something else, and then each
// gets a message of its own. What has been sent counts against the client.
constexpr size_t MostBytes = 32 << 20;
// Strangers can listen to a chat too, and thousands of them would hold up its messages. A leaderboard runs only once a
// second, and its players get a message each.
constexpr std::chrono::milliseconds MostTime(50), MostTimeOfList(500);
constexpr size_t LongestPart = 16 << 10;  // of a leaderboard or a chat; answers get in between
constexpr size_t MostTogether = 50;       // players for whom the store reads what the access rules need

using Entries = std::map<std::string_view, const KnownResult::Entry*>;  // clients choose the names
Entries entriesById(const KnownResult* result) {
    Entries entries;
    if (result)
        for (const auto& entry : result->documents) entries.emplace(entry.id, &entry);
    return entries;
}

/// A game that says what it knows always gets an answer, and so finds out that this is all.
bool isUpToDate(const std::shared_ptr<const KnownResult>& known, const KnownResult& latest) {
    return known && !known->isClaimed && *known == latest;
}

size_t sizeOf(const std::vector<QueryRun::Text>& messages) {
    size_t size = 0;
    for (const auto& message : messages) size += message->size();
    return size;
}
std::vector<QueryRun::Text> shared(std::vector<std::string> messages) {
    std::vector<QueryRun::Text> all;
    for (std::string& message : messages) all.push_back(std::make_shared<const std::string>(std::move(message)));
    return all;
}

}  // namespace

bool KnownTexts::hasRoom(const Payer& payer) {
    const std::lock_guard lock(mutex_);
    // So many payers can use up three quarters together, and the last quarter is for those who have little. The players
    // of an address share what it has.
    const size_t payers = bytes_ >= most_ / 4 * 3 ? 1000 : payer.kind == Payer::Account ? 32 : 8;
    if (bytes_ >= most_ || (payer.kind == Payer::Guest && ofGuests_ >= most_ / 2)) return false;
    const auto own = ofPayer_.find(payer.name);
    return payer.name.empty() || own == ofPayer_.end() || own->second < most_ / payers;
}

std::shared_ptr<const std::string> KnownTexts::count(std::string text, const Payer& payer) {
    constexpr size_t BytesBesides = 200;  // the pointer's memory, with the payer's name
    const auto add = [known = shared_from_this(), payer](size_t more, size_t less) {
        const std::lock_guard lock(known->mutex_);
        known->bytes_ += more - less;
        if (payer.kind == Payer::Guest) known->ofGuests_ += more - less;
        size_t& own = known->ofPayer_[payer.name];
        if ((own += more - less) == 0) known->ofPayer_.erase(payer.name);
    };
    text.shrink_to_fit();  // it has grown by doubling
    add(text.size() + BytesBesides, 0);
    return {new std::string(std::move(text)), [add](const std::string* old) {
                add(0, old->size() + BytesBesides);
                delete old;
            }};
}

size_t bytesOf(const KnownResult& known) {
    constexpr size_t BytesOfField = 200, BytesOfPiece = 400;
    size_t bytes = sizeof known;
    for (const auto& [id, pieces] : known.pieces) bytes += BytesOfPiece * (1 + pieces.list().size());
    for (const KnownResult::Entry& entry : known.documents) bytes += sizeof entry + entry.id.size();
    if (known.lastOrder.isMap()) bytes += known.lastOrder.map().size() * BytesOfField;
    return bytes;
}

bool canAffect(const std::vector<StoredDocument>& changed, const Query& query, const KnownResult& known) {
    const Entries entries = entriesById(&known);
    const auto comesBeforeLast = [&](const Document& document) {
        return comesBefore(query, document, {query.collection / known.documents.back().id, known.lastOrder});
    };
    return std::ranges::any_of(changed, [&](const StoredDocument& document) {
        if (const auto found = entries.find(document->id()); found != entries.end())
            return found->second->version != document->version;
        return document->exists() && matchesIndexed(query, *document) &&
               (known.lastOrder.isNull() || comesBeforeLast(*document));
    });
}

namespace {

/// Whether a document has changed since the game has lost its connection. It may have had only a part of it.
bool hasChangedMeanwhile(const QueryRun::Delivery& delivery, const std::vector<StoredDocument>& found) {
    if (!delivery.known || !delivery.known->isClaimed) return false;
    const auto isSame = [](const KnownResult::Entry& entry, const StoredDocument& document) {
        return (entry.version < 0 ? entry.version / -(MostParts + 1) : entry.version) == document->version;
    };
    return !std::ranges::equal(delivery.known->documents, found, isSame);
}

}  // namespace

int partsIn(const KnownResult& known) {
    const auto isPart = [](const auto& entry) { return entry.version % (MostParts + 1) < 0; };  // see newestParts()
    const auto found = std::ranges::find_if(known.documents, isPart);
    return found == known.documents.end() ? 0 : int(-(found->version % (MostParts + 1)));
}

QueryRun::QueryRun(const Query& query, std::shared_ptr<const KnownResult> earlier, std::shared_ptr<KnownTexts> known,
                   KnownTexts::Payer payer)
    : latest(std::move(earlier)),
      query_(query),
      isSeenByAll_(isPublic(query.collection) || !hasView(query.collection)),
      known_(std::move(known)),
      payer_(std::move(payer)) {}

/// Whether the other deliveries need another run.
bool QueryRun::isLongEnough() const {
    const auto mostTime = isPublic(query_.collection) ? MostTimeOfList : MostTime;
    return bytes_ > MostBytes || std::chrono::steady_clock::now() - begin_ > mostTime;
}

void QueryRun::read(ServerStore& store) {
    begin_ = std::chrono::steady_clock::now();
    if (isPublic(query_.collection))
        readOnce(store);
    else
        readForEach(store);
    texts_.clear();  // here and not on the network thread, which destroys the run
    messages_.clear();
    withOwn_.clear();
}

/// Thousands listen to a leaderboard, and all see the same, except for the players who are on it themselves.
void QueryRun::readOnce(ServerStore& store) {
    const Caller anybody;
    const auto reading = store.read({});
    std::vector<StoredDocument> found;
    const Reply reply = reading->find(anybody, query_, found);  // at any cost, so nobody's record can end a leaderboard
    std::unordered_map<std::string_view, size_t> places;
    for (size_t i = 0; i < found.size(); i++) places.emplace(found[i]->id(), i);
    for (size_t i = 0; i < deliveries.size(); i++) {
        if (i > 0 && isLongEnough()) {
            postponed = deliveries.size() - i;
            return;
        }
        Delivery& delivery = deliveries[i];
        delivery.reply = reply;
        if (!reply) continue;
        const auto own = places.find(delivery.caller->claimedPlayer);
        if (own == places.end())
            read(delivery, found);
        else
            readWithOwn(delivery, found, own->second, *reading);
    }
}

/// Strangers can listen to a team's chat, too. What is read for them must not end it for the members, so when a reading
/// costs too much, fewer players share the next ones.
void QueryRun::readForEach(ServerStore& store) {
    std::vector<const Caller*> callers;
    for (const Delivery& delivery : deliveries) callers.push_back(delivery.caller.get());
    std::unique_ptr<StoreReading> reading;
    std::map<Caller, std::vector<StoredDocument>> results;  // a stranger may listen a thousand times
    size_t together = MostTogether, end = 0;                // how many share a reading, and the first one of the next
    for (size_t i = 0; i < callers.size();) {
        if (i > 0 && (bytes_ > MostBytes || (i >= end && isLongEnough()))) {
            postponed = callers.size() - i;
            return;
        }
        if (const auto same = results.find(*callers[i]); same != results.end()) {
            deliveries[i].reply = {};
            read(deliveries[i++], same->second);
            continue;
        }
        if (i >= end) {
            reading.reset();  // its connection is free again
            end = std::min(i + together, callers.size());
            reading = store.read(std::span(callers).subspan(i, end - i));
        }
        std::vector<StoredDocument> found;
        Reply& reply = deliveries[i].reply;
        {
            const RequestCost cost;
            reply = reading->find(*callers[i], query_, found);
        }
        if (reply.error == Reply::Error::Failed && together > 1) {
            together = std::max<size_t>(1, together / 8);
            end = i;
            continue;
        }
        if (reply) read(deliveries[i], results[*callers[i]] = std::move(found));
        i++;
    }
}

/// Returns so many of the newest parts of a chat, or nothing if that is all of it. What is incomplete gets a version
/// that no stored document has. So it is sent again with the next part, and nobody can rely on it in a commit.
std::vector<StoredDocument> QueryRun::newestParts(const std::vector<StoredDocument>& found, int parts) const {
    constexpr size_t First = 16'000, Next = 64'000;  // bytes, which take a slow line one to three seconds
    const auto* const keepNewest = newestOf(query_.collection);
    if (!keepNewest) return {};
    std::vector<Document> newest;
    for (const StoredDocument& document : found) newest.push_back(*document);
    if (!(*keepNewest)(newest, First + size_t(parts - 1) * Next)) return {};
    std::vector<StoredDocument> all = found;
    for (size_t i = 0; i < all.size(); i++) {
        if (newest[i].fields == found[i]->fields) continue;
        newest[i].version = -(std::abs(found[i]->version) * (MostParts + 1) + parts);
        all[i] = std::make_shared<const Document>(std::move(newest[i]));
    }
    return all;
}

bool QueryRun::isLatest(const std::vector<StoredDocument>& found) {
    const auto hasSameText = [this](const auto& entry, const StoredDocument& document) {
        return entry.text && *entry.text == *textOf(document);
    };
    return latest && isSame(*latest, found) &&
           (isSeenByAll_ || std::ranges::equal(latest->documents, found, hasSameText));
}

/// Most players may see the same documents and know the same ones, so they share a message too.
void QueryRun::read(Delivery& delivery, const std::vector<StoredDocument>& found) {
    if (delivery.inParts && !query_.id.empty() && newestOf(query_.collection) && hasChangedMeanwhile(delivery, found))
        delivery.parts = 1;  // after an interruption, the game has the older messages of a private chat
    if (delivery.parts > 0) {
        if (const auto newest = newestParts(found, delivery.parts); !newest.empty()) {
            const Shared result = resultOf(newest, delivery.known.get());
            std::vector<std::string> messages = differences(delivery, newest);
            messages.back().insert(messages.back().size() - 1, ",\"isPart\":true");
            delivery.messages = shared(std::move(messages));
            bytes_ += sizeOf(delivery.messages);
            delivery.known = result;
            return;
        }
        delivery.parts = 0;
    }
    if (!isLatest(found)) latest = resultOf(found, isSeenByAll_ ? latest.get() : nullptr);
    const Shared before = delivery.known;
    if (before == latest || isUpToDate(before, *latest)) {
        delivery.known = latest;
        return;
    }
    deliver(delivery, found, latest);
    if (before && !before->isClaimed) longestChange = std::max(longestChange, sizeOf(delivery.messages));
}

void QueryRun::deliver(Delivery& delivery, const std::vector<StoredDocument>& found, const Shared& result) {
    std::vector<Text>& messages = messages_[{delivery.known, result, delivery.inParts}];
    if (messages.empty()) {
        messages = shared(differences(delivery, found));
        bytes_ += sizeOf(messages);
    }
    delivery.messages = messages;
    delivery.known = result;
}

/// The game takes the player's own record from any list, so each list has all of it. That is long for a player with
/// many visitors, so it is read only when it has changed, and once for all equal listeners. Somebody on a leaderboard
/// may listen to it a thousand times, and all others wait for the run.
void QueryRun::readWithOwn(Delivery& delivery, std::vector<StoredDocument> found, size_t place, StoreReading& reading) {
    if (!latest || !isSame(*latest, found)) latest = resultOf(found, latest.get());
    if (isUpToDate(delivery.known, *latest)) return;
    std::optional<Text> known;
    if (delivery.known) {
        const auto& entries = delivery.known->documents;
        const auto old = std::ranges::find(entries, found[place]->id(), &KnownResult::Entry::id);
        if (old != entries.end() && old->version == found[place]->version) known = old->text;
    }
    const auto [entry, isNew] = withOwn_.try_emplace({*delivery.caller, known});
    auto& [reply, own, shared] = entry->second;
    if (isNew) {
        own = found[place];
        if (!known) {
            std::vector<StoredDocument> documents;
            reply = reading.get(*delivery.caller, {own->path}, documents);
            if (reply) own = documents.front();
        }
        shared = latest;
        // Whoever only claims to be this player sees what all others see.
        if (known || own->fields != found[place]->fields) {
            const auto result = std::make_shared<KnownResult>(*latest);
            const bool isKept = query_.id.empty() && known_->hasRoom(payer_);
            result->documents[place].text = known ? *known : isKept ? textOf(own) : nullptr;
            shared = result;
        }
    }
    delivery.reply = reply;
    if (!reply) return;
    found[place] = own;
    // The player's own news can be long, and must not hold up a leaderboard for all others.
    const bool isOfOthers = known && !delivery.known->isClaimed;
    deliver(delivery, found, shared);
    if (isOfOthers) longestChange = std::max(longestChange, sizeOf(delivery.messages));
}

/// A player's document has about a hundred fields, and a won level changes a few. So the texts of what players know are
/// kept, to send only the difference later.
QueryRun::Shared QueryRun::resultOf(const std::vector<StoredDocument>& found, const KnownResult* earlier) {
    const Entries known = entriesById(earlier);
    const bool isGrowing = newestOf(query_.collection);
    auto result = std::make_shared<KnownResult>();
    result->documents.reserve(found.size());  // or it would take up to twice as much as bytesOf() says
    for (const StoredDocument& document : found) {
        auto& entry = result->documents.emplace_back(document->id(), document->version);
        if (!query_.id.empty() && !isGrowing) continue;  // a few players know it, so the memory would cost more
        const auto old = known.find(document->id());
        const bool isSame = old != known.end() && old->second->version == document->version;
        entry.bytes = isSame ? old->second->bytes : textOf(document)->size();
        if (isSame)
            entry.text = old->second->text;
        else if (known_->hasRoom(payer_))
            entry.text = textOf(document);
    }
    if (isIndexed(query_.collection) && found.size() == size_t(query_.maxResults) && !found.empty()) {
        Data::Map fields;  // and not the whole document, which may be long
        for (const Query::Order& by : query_.orders) fields[by.field] = (*found.back())[by.field];
        result->lastOrder = std::move(fields);
    }
    return result;
}

/// Returns one message, or several for a long leaderboard or the changes of a long chat. After each, the player knows
/// more of its documents.
std::vector<std::string> QueryRun::differences(const Delivery& delivery, const std::vector<StoredDocument>& found) {
    const KnownResult* const before = delivery.known.get();
    const Entries known = entriesById(before);
    // Games of earlier versions show the first message as all that there is, so they get everything in it.
    const bool isInParts = before && query_.id.empty() &&
                           (isIndexed(query_.collection) || (delivery.inParts && newestOf(query_.collection)));
    std::vector<std::string> messages;
    std::string changed;
    const auto orderOf = [&](size_t count) {
        Data::List order;
        for (size_t i = 0; i < found.size(); i++)
            if (i < count || known.contains(found[i]->id())) order.emplace_back(found[i]->id());
        return Data(std::move(order)).toJson();
    };
    for (size_t i = 0; i < found.size(); i++) {
        const StoredDocument& document = found[i];
        const auto old = known.find(document->id());
        if (old != known.end() && old->second->version == document->version) continue;
        if (isInParts && changed.size() > LongestPart)
            messages.push_back("\"documents\":[" + std::exchange(changed, {}) + "],\"order\":" + orderOf(i) +
                               ",\"goesOn\":true}");
        if (!changed.empty()) changed += ",";
        if (old != known.end() && old->second->text)
            changed +=
                toMessage(*document, documentFrom(Data::fromJson(*old->second->text)), delivery.inParts).toJson();
        else if (old != known.end() && before->pieces.contains(document->id()))
            changed += toMessage(*document, before->pieces.at(document->id()), old->second->version, delivery.inParts)
                           .toJson();
        else
            changed += *textOf(document);
    }
    const auto hasId = [](const auto& entry, const StoredDocument& document) { return entry.id == document->id(); };
    const bool isSameOrder = before && messages.empty() && std::ranges::equal(before->documents, found, hasId);
    messages.push_back("\"documents\":[" + changed + "]" + (isSameOrder ? "" : ",\"order\":" + orderOf(found.size())) +
                       "}");
    return messages;
}

const QueryRun::Text& QueryRun::textOf(const StoredDocument& document) {
    Text& text = texts_[document];
    if (!text) text = known_->count(toMessage(*document).toJson(), payer_);
    return text;
}

}  // namespace vantorel
