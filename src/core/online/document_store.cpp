/*
 * Keeps all documents in memory, mirrors them to a preferences file and answers reads, queries,
 * writes and listeners under the access rules. A Client holds the caller's identity and passes it
 * with each request to the shared store, which does the work at once; the answer follows through a
 * posted call. A commit is checked and applied to copies, then written to disk, and only then
 * moved into memory. Listeners to the touched collections are marked and served together in a
 * later pass.
 */
#include "core/online/document_store.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "core/online/document_rules.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {

using Error = Reply::Error;

// Replies and snapshots go through here, so that callbacks don't run inside the request that
// caused them.
void inNextFrame(std::function<void()> call) { state<ThreadPool>().post(std::move(call)); }

// Names alternate between collection and document. "Saves/7/Data/main" gives document 7 in Saves,
// then main in its collection Data. A text that ends on a collection, such as "Saves/7/Data",
// gives an empty path.
DocumentPath readPath(std::string_view text) {
    const size_t slash = text.find('/');
    if (slash == text.npos) return {};
    CollectionPath collection(text.substr(0, slash));
    text.remove_prefix(slash + 1);
    while (true) {
        const size_t idEnd = text.find('/');
        DocumentPath document = collection / text.substr(0, idEnd);
        if (idEnd == text.npos) return document;
        text.remove_prefix(idEnd + 1);
        const size_t nameEnd = text.find('/');
        if (nameEnd == text.npos) return {};
        collection = document / text.substr(0, nameEnd);
        text.remove_prefix(nameEnd + 1);
    }
}

/// Values of different types are unordered, except for integers and floating-point numbers.
std::partial_ordering compare(const Data& a, const Data& b) {
    // Two integers are compared as integers, because floating point can't tell 2^53 from 2^53 + 1.
    if (a.isInt() && b.isInt()) return a.asInt() <=> b.asInt();
    if (a.isNumber() && b.isNumber()) return a.asNumber() <=> b.asNumber();
    if (a.isText() && b.isText()) return a.text() <=> b.text();
    if (a.isBool() && b.isBool()) return a.asBool() <=> b.asBool();
    // Lists, maps, nulls and mixed types can only be equal or unordered, and unordered fails all
    // three tests in holds().
    return a == b ? std::partial_ordering::equivalent : std::partial_ordering::unordered;
}

bool holds(const Query::Condition& condition, const Document& document) {
    // A missing field fails every test, even Equal with null.
    if (!document.fields.has(condition.field)) return false;
    const Data& value = document[condition.field];
    switch (condition.test) {
        case Query::Test::Equal:
            return compare(value, condition.value) == 0;
        case Query::Test::Greater:
            return compare(value, condition.value) > 0;
        case Query::Test::Less:
            return compare(value, condition.value) < 0;
        case Query::Test::Contains:
            return value.isList() && std::ranges::any_of(value.list(), [&](const Data& element) {
                       return compare(element, condition.value) == 0;
                   });
    }
    return false;
}

bool matches(const Query& query, const Document& document) {
    // A document without a field that the query orders by is left out, so find() can take the
    // address of each sort key.
    return std::ranges::all_of(query.conditions, [&](const auto& c) { return holds(c, document); }) &&
           std::ranges::all_of(query.orders, [&](const auto& o) { return document.fields.has(o.field); });
}

/// Ranks the types, so that a field with mixed types can still be sorted.
int kind(const Data& value) {
    if (value.isBool()) return 1;
    if (value.isNumber()) return 2;
    if (value.isText()) return 3;
    return value.isNull() ? 0 : 4;
}

// The pointers lead into the stored documents, so a candidate is valid only until the store
// changes.
struct Candidate {
    const Document* document;
    std::vector<const Data*> keys;  // what the query orders by, looked up once
};

// The first order that tells the two apart decides. For 3 and 5 in descending order, `order < 0`
// is true and `!descending` is false, so 3 doesn't come first. Equal or unordered values fall
// through to the next order and finally to the id, which is unique within a collection and keeps
// limited results repeatable.
bool comesBefore(const Query& query, const Candidate& a, const Candidate& b) {
    for (size_t i = 0; i < query.orders.size(); i++) {
        const Data &left = *a.keys[i], &right = *b.keys[i];
        const std::partial_ordering order =
            kind(left) != kind(right) ? kind(left) <=> kind(right) : compare(left, right);
        if (order != 0 && order != std::partial_ordering::unordered) return (order < 0) == !query.orders[i].descending;
    }
    return a.document->id() < b.document->id();
}

// A missing field arrives as null and starts from the increment itself. Two integers stay an
// integer, while 2 and 0.5 give 2.5. An integer overflow throws instead of wrapping round.
Data sum(const Data& value, const Data& by) {
    if (value.isNull()) return by;
    if (!value.isNumber() || !by.isNumber()) throw DataError("only numbers can be incremented");
    if (!value.isInt() || !by.isInt()) return value.asNumber() + by.asNumber();
    int64_t result;
    if (__builtin_add_overflow(value.asInt(), by.asInt(), &result)) throw DataError("the number grows too large");
    return result;
}

// Changes a copy of the document. Remove leaves no map, which commit() then sees as a document
// that doesn't exist; Set starts from an empty map; Update keeps the fields it doesn't name. A
// throw can leave the copy half changed, and commit() then refuses the whole batch.
void apply(const Batch::Write& write, Document& document) {
    if (write.kind == Batch::Kind::Remove) {
        document.fields = {};
        return;
    }
    if (write.kind == Batch::Kind::Set || !document.exists()) document.fields = Data::Map();
    Data::Map& fields = document.fields.map();
    for (const auto& [name, value] : write.fields) {
        switch (value.kind) {
            case FieldValue::Kind::Data:
                fields[name] = value.data;
                break;
            case FieldValue::Kind::Increment:
                fields[name] = sum(fields[name], value.data);
                break;
            case FieldValue::Kind::ServerTime:
                fields[name] = game().clock.utc.ticks;
                break;
            case FieldValue::Kind::Removed:
                fields.erase(name);
                break;
        }
    }
}

}  // namespace

class DocumentStore : public std::enable_shared_from_this<DocumentStore> {
public:
    explicit DocumentStore(const std::filesystem::path& file);

    Reply get(const Caller&, const std::vector<DocumentPath>&, std::vector<Document>& found) const;
    std::vector<Document> find(const Caller&, const Query&) const;
    Reply commit(const Caller&, const Batch&, const std::vector<Document>& unchanged);
    Listening listen(const Caller&, const Query&, Documents::OnSnapshot);

private:
    struct Listener {
        Caller caller;
        Query query;
        Documents::OnSnapshot onSnapshot;
        // Empty until the first snapshot is delivered, which is how an empty first result differs
        // from an unchanged one.
        std::optional<std::vector<Document>> known;
        // Set by a commit to the query's collection. It starts true so that a new listener gets
        // its first snapshot.
        bool due = true;
    };

    Document lookUp(const DocumentPath&) const;
    bool anyMatches(const Query&) const;
    bool mayRead(const Caller&, const std::string& player, const Document&) const;
    Reply checkUnchanged(const Caller&, const std::vector<Document>& unchanged) const;
    Reply checkWrites(const Caller&, const std::map<DocumentPath, Document>& changed) const;
    bool persist(std::map<DocumentPath, Document>& changed);
    void notifyListeners();

    // All documents are in memory: reads never wait for the disk.
    std::map<CollectionPath, std::map<std::string, Document, std::less<>>> collections_;
    std::unique_ptr<Preferences> file_;  // by path, as JSON
    // One counter serves the whole store, so a document that is removed and created again doesn't
    // get an old version back. Versions aren't saved: loading hands out new ones. Zero stands for
    // a document that isn't stored.
    int64_t lastVersion_ = 0;
    std::vector<std::weak_ptr<Listener>> listeners_;
    // True while a pass is waiting, so several commits before it share one pass.
    bool notificationPosted_ = false;
    const DocumentLookup stored_ = [this](const DocumentPath& path) { return lookUp(path); };
    const std::function<bool(const Query&)> anyStored_ = [this](const Query& query) { return anyMatches(query); };
};

DocumentStore::DocumentStore(const std::filesystem::path& file)
    : file_(file.empty() ? std::make_unique<Preferences>() : std::make_unique<Preferences>(file)) {
    if (!file_->setAside().empty())
        log("The documents could not be read. They were set aside as " + file_->setAside().string());
    // Each entry is guarded on its own, so one unreadable document doesn't stop the rest from
    // loading. Keys that aren't a document's path are passed over.
    file_->each([this](const std::string& key, const std::string& text) {
        guard("the stored document " + key, [&] {
            const DocumentPath path = readPath(key);
            if (path) collections_[path.collection()][path.id()] = {path, Data::fromJson(text), ++lastVersion_};
        });
    });
}

// A document that isn't stored comes back with its path, no fields and version 0, so "still
// absent" can be checked like any other version.
Document DocumentStore::lookUp(const DocumentPath& path) const {
    if (const auto collection = collections_.find(path.collection()); collection != collections_.end())
        if (const auto document = collection->second.find(path.id()); document != collection->second.end())
            return document->second;
    return {path, {}, 0};
}

// Serves the rules through anyStored_, so it looks at the stored documents without asking the
// rules itself.
bool DocumentStore::anyMatches(const Query& query) const {
    const auto collection = collections_.find(query.collection);
    return collection != collections_.end() && std::ranges::any_of(collection->second, [&](const auto& entry) {
               return (query.id.empty() || query.id == entry.first) && matches(query, entry.second);
           });
}

bool DocumentStore::mayRead(const Caller& caller, const std::string& player, const Document& document) const {
    return isAllowed({caller, player, false, document, document, stored_, stored_, anyStored_, {}});
}

/// A conflict reveals whether a document exists and when it is written, so only a caller who may read it gets one.
Reply DocumentStore::checkUnchanged(const Caller& caller, const std::vector<Document>& unchanged) const {
    const std::string player = provenPlayer(caller, stored_);
    for (const Document& document : unchanged) {
        const Document now = lookUp(document.path);
        if (!mayRead(caller, player, now)) return {Error::Denied, "'" + player + "' may not read " + now.path.text()};
        // A document read at version 7 and now at 9 is a conflict. One that was absent and still
        // is compares 0 with 0 and passes.
        if (now.version != document.version) return {Error::Conflict, now.path.text() + " was changed meanwhile"};
    }
    return {};
}

Reply DocumentStore::checkWrites(const Caller& caller, const std::map<DocumentPath, Document>& changed) const {
    const std::string player = provenPlayer(caller, stored_);
    // Shows the rules the state after the batch: its own documents first, the stored ones
    // otherwise. Documents that depend on each other can thus be written together. The player is
    // still proven from what is stored, not from the batch.
    const DocumentLookup committed = [&](const DocumentPath& path) {
        const auto found = changed.find(path);
        return found == changed.end() ? lookUp(path) : found->second;
    };
    for (const auto& [path, after] : changed)
        if (!isAllowed({caller, player, true, lookUp(path), after, committed, stored_, anyStored_, {}}))
            return {Error::Denied, "'" + player + "' may not write " + path.text()};
    return {};
}

Reply DocumentStore::get(const Caller& caller, const std::vector<DocumentPath>& paths,
                         std::vector<Document>& found) const {
    const std::string player = provenPlayer(caller, stored_);
    // Collected apart, so `found` stays untouched unless every path is valid and readable.
    std::vector<Document> all;
    for (const DocumentPath& path : paths) {
        if (!path) return {Error::BadPath, "a document's name is not valid"};
        all.push_back(lookUp(path));
        if (!mayRead(caller, player, all.back()))
            return {Error::Denied, "'" + player + "' may not read " + path.text()};
    }
    found = std::move(all);
    return {};
}

// Documents that the caller may not read are left out silently, where get() refuses the request.
// This happens before the limit, so maxResults counts readable documents only.
std::vector<Document> DocumentStore::find(const Caller& caller, const Query& query) const {
    std::vector<Document> found;
    const auto collection = collections_.find(query.collection);
    if (collection == collections_.end()) return found;

    const std::string player = provenPlayer(caller, stored_);
    const auto fits = [&](const Document& document) {
        return matches(query, document) && mayRead(caller, player, document);
    };
    if (!query.id.empty()) {
        const auto document = collection->second.find(query.id);
        if (document != collection->second.end() && fits(document->second)) found.push_back(document->second);
        return found;
    }
    std::vector<Candidate> fitting;
    for (const auto& [id, document] : collection->second) {
        if (!fits(document)) continue;
        fitting.push_back({&document, {}});
        for (const auto& order : query.orders) fitting.back().keys.push_back(&document[order.field]);
    }
    // A limit of zero or less means no limit. With 10 fitting documents and a limit of 3, only the
    // first 3 places are sorted.
    const size_t count = query.maxResults > 0 ? std::min(fitting.size(), size_t(query.maxResults)) : fitting.size();
    std::ranges::partial_sort(fitting, fitting.begin() + ptrdiff_t(count),
                              [&](const Candidate& a, const Candidate& b) { return comesBefore(query, a, b); });
    for (size_t i = 0; i < count; i++) found.push_back(*fitting[i].document);
    return found;
}

// Works in a fixed order: unchanged documents, the writes on copies, access, disk, memory,
// listeners. A return before the memory step leaves the stored documents and their versions as
// they were.
Reply DocumentStore::commit(const Caller& caller, const Batch& batch, const std::vector<Document>& unchanged) {
    if (Reply checked = checkUnchanged(caller, unchanged); !checked) return checked;

    std::map<DocumentPath, Document> changed;
    Reply applied;  // its error reveals what is stored, so only a caller who may write gets it
    for (const Batch::Write& write : batch.writes) {
        const DocumentPath& path = write.document;
        if (!path) return {Error::BadPath, "a document's name is not valid"};
        // The first write to a path copies the stored document and later ones build on that copy:
        // 5 coins with two increments of 2 become 9, checked and stored once.
        Document& document = changed.try_emplace(path, lookUp(path)).first->second;
        // Only the first error is kept, and the loop goes on so that the rules can judge the
        // complete set of changes.
        if (applied && write.kind == Batch::Kind::Update && !document.exists())
            applied = {Error::Missing, "there is no " + path.text()};
        try {
            apply(write, document);
        } catch (const DataError& error) {
            if (applied) applied = {Error::Failed, path.text() + ": " + error.what()};
        }
    }
    if (Reply checked = checkWrites(caller, changed); !checked) return checked;
    if (!applied) return applied;
    if (!persist(changed)) return {Error::Failed, "it could not be written to disk"};

    for (auto& [path, document] : changed) {
        // Any change in the collection marks the listener; whether its result really differs is
        // found out in the pass.
        for (const auto& weak : listeners_)
            if (const auto listener = weak.lock(); listener && listener->query.collection == path.collection())
                listener->due = true;
        document.version = ++lastVersion_;
        if (document.exists())
            collections_[path.collection()][path.id()] = std::move(document);
        else
            collections_[path.collection()].erase(path.id());
    }
    notifyListeners();
    return {};
}

bool DocumentStore::persist(std::map<DocumentPath, Document>& changed) {
    for (auto& [path, document] : changed) {
        if (document.exists()) {
            const std::string text = document.fields.toJson();
            file_->set(path.text(), text);
            // Memory takes over the value as it reads back from JSON, so a run doesn't see values
            // that the next one would lose.
            document.fields = Data::fromJson(text);  // what the next run will find
        } else {
            file_->remove(path.text());
        }
    }
    if (file_->flush()) return true;
    // A write that was reported as failed must not reach the disk with a later write.
    for (const auto& [path, document] : changed) {
        // lookUp() still gives the old documents here, because commit() changes the collections
        // only after this method succeeds.
        if (const Document old = lookUp(path); old.exists())
            file_->set(path.text(), old.fields.toJson());
        else
            file_->remove(path.text());
    }
    return false;
}

// The store holds the listener weakly and the returned Listening owns it, so dropping that ends
// the listening. The caller is copied: a later actAs() doesn't change whose rights this query
// uses.
Listening DocumentStore::listen(const Caller& caller, const Query& query, Documents::OnSnapshot onSnapshot) {
    auto listener = std::make_shared<Listener>(Listener{caller, query, std::move(onSnapshot), {}, true});
    listeners_.push_back(listener);
    notifyListeners();
    return Listening(listener);
}

void DocumentStore::notifyListeners() {
    std::erase_if(listeners_, [](const auto& listener) { return listener.expired(); });
    if (notificationPosted_ || listeners_.empty()) return;
    notificationPosted_ = true;
    // The captured pointer keeps the store alive until the pass has run.
    inNextFrame([self = shared_from_this()] {
        // Cleared before the callbacks, so a commit made by one of them can post another pass.
        self->notificationPosted_ = false;
        // Goes through a copy, since a callback may call listen() and grow the list.
        for (const auto& weak : std::vector(self->listeners_)) {
            const auto listener = weak.lock();
            // The mark is taken off before the query runs, so a commit from the callback sets it
            // again for the next pass.
            if (!listener || !std::exchange(listener->due, false)) continue;
            Snapshot snapshot{self->find(listener->caller, listener->query), {}};
            // The first snapshot is compared with an empty list, so each document in it counts as
            // a change.
            snapshot.changes = changesBetween(listener->known.value_or(std::vector<Document>()), snapshot.documents);
            // An empty first result is still delivered; later passes without a difference stay
            // silent.
            if (listener->known && snapshot.changes.empty()) continue;
            listener->known = snapshot.documents;
            guard("a listener to documents", [&] { listener->onSnapshot(snapshot); });
        }
    });
}

namespace {

class Client : public Documents {
public:
    Client(std::shared_ptr<DocumentStore> store, bool isOperator) : store_(std::move(store)) {
        caller_.isOperator = isOperator;
    }

    /// A store on the player's own device has nobody to ask, so it believes the accounts without their tokens.
    void actAs(const Credentials& credentials) override {
        // The whole identity is replaced, so accounts of earlier credentials don't linger; only
        // isOperator carries over.
        caller_ = {deviceIdOf(credentials.deviceKey), {}, credentials.player, caller_.isOperator};
        for (const auto& account : credentials.accounts) caller_.accounts[account.platform] = account.id;
    }

    Listening listen(const Query& query, OnSnapshot onSnapshot) override {
        return store_->listen(caller_, query, std::move(onSnapshot));
    }

private:
    void sendGet(const std::vector<DocumentPath>& paths, FoundAll found) override {
        std::vector<Document> documents;
        const Reply reply = store_->get(caller_, paths, documents);
        inNextFrame([=] { found(reply, documents); });
    }
    void sendFind(const Query& query, FoundAll found) override {
        Reply reply;
        if (!query.collection) reply = {Error::BadPath, "a collection's name is not valid"};
        inNextFrame([reply, found, documents = store_->find(caller_, query)] { found(reply, documents); });
    }
    void sendCommit(Batch batch, std::vector<Document> unchanged, Done done) override {
        // The commit has taken effect when this call returns, and only the reply waits. Requests
        // therefore see the writes made before them, even if `done` hasn't run yet.
        const Reply reply = store_->commit(caller_, batch, unchanged);
        inNextFrame([=] { done(reply); });
    }

    std::shared_ptr<DocumentStore> store_;
    Caller caller_;
};

}  // namespace

std::shared_ptr<DocumentStore> openDocumentStore(const std::filesystem::path& file) {
    return std::make_shared<DocumentStore>(file);
}

// Clients made from the same store share its documents and listeners, but each has its own caller.
std::unique_ptr<Documents> clientOf(std::shared_ptr<DocumentStore> store) {
    return std::make_unique<Client>(std::move(store), false);
}
std::unique_ptr<Documents> operatorOf(std::shared_ptr<DocumentStore> store) {
    return std::make_unique<Client>(std::move(store), true);
}

}  // namespace vantorel
