/*
 * Keeps documents in memory, backed by a file of JSON texts, and serves them to clients on the
 * same device. A client's reads and commits reach DocumentStore in a later call, where
 * getDocuments, findDocuments and decideCommit judge them, reading through the StoredDocuments
 * methods. A commit goes to disk first, then into memory, and then marks the listeners of the
 * collections it touched as due. A posted call sends those listeners what differs from their last
 * snapshot. Clients share the store, and each passes its own Caller.
 */
#include "connection/document_store.h"

#include <algorithm>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "core/game_delegates.h"
#include "engine/base/thread_pool.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "engine/scene/setting.h"
#include "records/documents/document_paths.h"
#include "records/documents/messages.h"
#include "records/documents/stored_documents.h"

namespace vantorel {

namespace {

void inNextFrame(std::function<void()> call) { state<ThreadPool>().post(std::move(call)); }

const Setting<int> LargestDocument("core.largestDocument", StoreLimits().documentBytes,
                                   "The size of a shared document in bytes, as JSON.");
const Setting<int> MostWrites("core.mostWrites", StoreLimits().writes, "The number of writes in a commit.");

}  // namespace

// Must be owned by a shared_ptr before anyone listens, because notifyListeners calls
// shared_from_this(). It passes itself to the deciding functions as their view of what is stored.
class DocumentStore : public std::enable_shared_from_this<DocumentStore>, private StoredDocuments {
public:
    explicit DocumentStore(const std::filesystem::path& file);

    Reply get(const Caller&, const std::vector<DocumentPath>&, std::vector<Document>& found);
    Reply find(const Caller&, const Query&, std::vector<Document>& found);
    Reply commit(const Caller&, const Batch&, const std::vector<Document>& unchanged);
    Listening listen(const Caller&, const Query&, Documents::OnSnapshot);

private:
    // The Listening that listen() returns owns this, and the store keeps a weak pointer. Dropping
    // the Listening ends the updates.
    struct Listener {
        Caller caller;
        Query query;
        Documents::OnSnapshot onSnapshot;
        // Without a value until the first snapshot. That differs from an empty list, which means
        // that a snapshot without documents was delivered.
        std::optional<std::vector<Document>> known;
        bool due = true;
    };

    StoredDocument lookUp(const DocumentPath&) override;
    void showMore(const Document& stored, Document& shown) const override;
    void scan(const CollectionPath&, const Examine&) override;
    void scan(const DocumentIndex&, const Query&, const Examine&) override;
    std::set<DocumentPath> readGroup(const std::string& collectionName, const std::string& id) override;
    void keep(Document);
    bool persist(const std::vector<ChangedDocument>&);
    void notifyListeners();
    void update(Listener&);

    // All documents are in memory: reads never wait for the disk.
    std::map<CollectionPath, std::map<std::string, StoredDocument, std::less<>>> collections_;
    std::unique_ptr<Preferences> file_;  // by path, as JSON
    // Rises by one with each change and isn't saved: loading numbers the documents afresh from 1.
    // Version 0 is left for documents that don't exist.
    int64_t lastVersion_ = 0;
    // The listening for deleted user data is tied to this, so that it ends with the store whose
    // `this` it captured.
    const Mortal owner_;
    std::vector<std::weak_ptr<Listener>> listeners_;
    bool notificationPosted_ = false;
};

DocumentStore::DocumentStore(const std::filesystem::path& file)
    : file_(file.empty() ? std::make_unique<Preferences>() : std::make_unique<Preferences>(file)) {
    if (!file_->setAside().empty())
        log("The documents could not be read. They were set aside as " + file_->setAside().string());
    file_->each([this](const std::string& key, const std::string& text) {
        // Guarded one by one, so that a text that can't be parsed costs one document and not the
        // whole load.
        guard("the stored document " + key, [&] {
            if (const DocumentPath path = documentPath(key)) keep({path, Data::fromJson(text), ++lastVersion_});
        });
    });
    if (file.empty()) return;
    // What a player has deleted stays readable beside the file until it is closed.
    GameDelegates::deleteUserDataInvoke().listen(owner_, [this, file] {
        // The old file is closed before the same path is opened again; a plain assignment would
        // open the new one first. The documents in memory aren't touched.
        file_.reset();
        file_ = std::make_unique<Preferences>(file);
    });
}

void DocumentStore::keep(Document document) {
    // Copied, because the move below empties the document's own path. The new object replaces the
    // old one in the map, so whoever still holds the old document keeps it unchanged.
    const DocumentPath path = document.path;
    collections_[path.collection()][path.id()] = std::make_shared<Document>(std::move(document));
}

// The result isn't null: a missing document comes back with its path, no data and version 0, and
// exists() tells the difference.
StoredDocument DocumentStore::lookUp(const DocumentPath& path) {
    if (const auto collection = collections_.find(path.collection()); collection != collections_.end())
        if (const auto document = collection->second.find(path.id()); document != collection->second.end())
            return document->second;
    return std::make_shared<Document>(path, Data(), 0);
}

/// Friends on the social network find each other by these ids. They tell who a player is, so a server keeps them to
/// itself.
void DocumentStore::showMore(const Document& stored, Document& shown) const {
    constexpr const char* SocialId = "FBUserID";
    if (stored.path.collection() == FirebaseDocumentPaths::GetLBDataPath() && stored.fields.has(SocialId))
        shown.fields[SocialId] = stored[SocialId];
}

void DocumentStore::scan(const CollectionPath& path, const Examine& examine) {
    if (const auto collection = collections_.find(path); collection != collections_.end())
        for (const auto& [id, document] : collection->second)
            if (!examine(document)) return;
}

// Needs no real index: it gathers what matches and passes it on in the query's order until
// `examine` returns false.
void DocumentStore::scan(const DocumentIndex&, const Query& query, const Examine& examine) {
    std::vector<StoredDocument> matching;
    scan(query.collection, [&](const StoredDocument& document) {
        if (matchesIndexed(query, *document)) matching.push_back(document);
        return true;
    });
    // A heap is quicker than sorting, because few of many documents are examined.
    const auto comesAfter = [&](const auto& a, const auto& b) { return comesBefore(query, *b, *a); };
    std::ranges::make_heap(matching, comesAfter);
    // The front is examined while still in place. Then pop_heap moves it to the back, and pop_back
    // drops it there.
    for (; !matching.empty() && examine(matching.front()); matching.pop_back())
        std::ranges::pop_heap(matching, comesAfter);
}

std::set<DocumentPath> DocumentStore::readGroup(const std::string& collectionName, const std::string& id) {
    std::set<DocumentPath> paths;
    // The slash makes the name match as a whole: for "members", "teams/7/members" counts and
    // "teams/7/oldmembers" doesn't.
    for (const auto& [path, documents] : collections_)
        if (path.text().ends_with("/" + collectionName) && documents.contains(id)) paths.insert(path / id);
    return paths;
}

Reply DocumentStore::get(const Caller& caller, const std::vector<DocumentPath>& paths, std::vector<Document>& found) {
    std::vector<StoredDocument> all;
    const Reply reply = getDocuments(caller, paths, *this, all);
    for (const auto& document : all) found.push_back(*document);
    return reply;
}

Reply DocumentStore::find(const Caller& caller, const Query& query, std::vector<Document>& found) {
    std::vector<StoredDocument> all;
    const Reply reply = findDocuments(caller, query, *this, {}, all);
    for (const auto& document : all) found.push_back(*document);
    return reply;
}

// Until persist() succeeds, the documents in memory are unchanged, so a refused or unwritten
// commit leaves nothing to undo there. persist() also relies on this to find the old contents.
Reply DocumentStore::commit(const Caller& caller, const Batch& batch, const std::vector<Document>& unchanged) {
    const StoreLimits limits{.documentBytes = LargestDocument.get(), .writes = MostWrites.get()};
    std::vector<ChangedDocument> changes;
    Reply decided = decideCommit(caller, batch, unchanged, *this, game().clock.utc, limits, changes);
    if (!decided) return decided;
    if (!persist(changes)) return {Reply::Error::Failed, "it could not be written to disk"};

    for (auto& [document, json] : changes) {
        // Marks by collection, even if the document doesn't match the listener's query; update()
        // then finds no difference and stays silent. This must come before keep(), which takes the
        // document and its path.
        for (const auto& weak : listeners_)
            if (const auto listener = weak.lock(); listener && listener->query.collection == document.path.collection())
                listener->due = true;
        document.version = ++lastVersion_;
        if (document.exists())
            keep(std::move(document));
        else
            collections_[document.path.collection()].erase(document.id());
    }
    notifyListeners();
    return {};
}

bool DocumentStore::persist(const std::vector<ChangedDocument>& changes) {
    for (const auto& [document, json] : changes) {
        if (document.exists())
            file_->set(document.path.text(), json);
        else
            file_->remove(document.path.text());
    }
    if (file_->flush()) return true;
    // A write that was reported as failed must not reach the disk with a later write.
    for (const auto& change : changes) {
        const DocumentPath& path = change.document.path;
        // Memory still holds the state before the commit. If {"a":1} was to become {"a":2},
        // {"a":1} is put back; a document that the commit would have created is removed again.
        if (const StoredDocument old = lookUp(path); old->exists())
            file_->set(path.text(), old->fields.toJson());
        else
            file_->remove(path.text());
    }
    return false;
}

Listening DocumentStore::listen(const Caller& caller, const Query& query, Documents::OnSnapshot onSnapshot) {
    // Starts as due, so the first snapshot comes without waiting for a commit. The caller is
    // copied: a later actAs() doesn't change whom this listener reads for.
    auto listener = std::make_shared<Listener>(Listener{caller, query, std::move(onSnapshot), {}, true});
    listeners_.push_back(listener);
    notifyListeners();
    return Listening(listener);
}

void DocumentStore::notifyListeners() {
    std::erase_if(listeners_, [](const auto& listener) { return listener.expired(); });
    // One posted call serves all changes made until it runs: after three commits, a listener gets
    // one snapshot with their combined effect.
    if (notificationPosted_ || listeners_.empty()) return;
    notificationPosted_ = true;
    // Holding the store by shared_ptr keeps it alive until the call has run, even if its clients
    // are gone.
    inNextFrame([self = shared_from_this()] {
        // Reset before the updates, so that a commit made by a listener can post another call.
        self->notificationPosted_ = false;
        // Goes through a copy, because a listener may call listen(), which changes the list during
        // the loop.
        for (const auto& weak : std::vector(self->listeners_)) {
            const auto listener = weak.lock();
            // The mark is cleared before the update. A commit made inside the callback can then
            // set it again without being lost.
            if (listener && std::exchange(listener->due, false)) self->update(*listener);
        }
    });
}

void DocumentStore::update(Listener& listener) {
    Snapshot snapshot;
    // A refused listener stays registered and is tried again after the next change in its
    // collection.
    if (const Reply reply = find(listener.caller, listener.query, snapshot.documents); !reply)
        return log("A listener to documents was refused: " + reply.text);
    snapshot.changes = changesBetween(listener.known.value_or(std::vector<Document>()), snapshot.documents);
    // The first snapshot is delivered even if it is empty, so that the listener learns that there
    // is nothing.
    if (listener.known && snapshot.changes.empty()) return;
    // Noted before the callback, so that the same changes aren't reported again if it throws.
    listener.known = snapshot.documents;
    guard("a listener to documents", [&] { listener.onSnapshot(snapshot); });
}

namespace {

/// Its requests wait for the next frame, because the save is written in between and must never be behind the documents.
class Client : public Documents {
public:
    Client(std::shared_ptr<DocumentStore> store, bool isOperator) : store_(std::move(store)) {
        caller_.isOperator = isOperator;
    }
    /// Makes the commits of the game's last frame.
    ~Client() override {
        // Commits already made are skipped by perform(). The others run here in the order in which
        // they were sent, and their posted calls later just report the kept reply.
        for (const auto& commit : commits_) commit->perform();
    }

    /// A store on the player's own device has nobody to ask, so it believes the accounts without their tokens.
    void actAs(const Credentials& credentials) override {
        // The right side is built first, so isOperator survives from the old caller, while
        // accounts of the previous credentials are dropped. Requests already sent keep their own
        // copy of the old caller.
        caller_ = {deviceIdOf(credentials.deviceKey), {}, credentials.player, caller_.isOperator};
        for (const auto& account : credentials.accounts) caller_.accounts[account.platform] = account.id;
    }

    Listening listen(const Query& query, OnSnapshot onSnapshot) override {
        return store_->listen(caller_, query, std::move(onSnapshot));
    }

private:
    // Shared by the client and the posted call, whichever comes first. It holds the store itself,
    // so it can still be performed after the client is gone.
    struct Commit {
        std::shared_ptr<DocumentStore> store;
        Caller caller;
        Batch batch;
        std::vector<Document> unchanged;
        std::optional<Reply> reply = {};

        const Reply& perform() {
            // The kept reply makes sure that the batch is committed once, however often this is
            // called.
            if (!reply) reply = store->commit(caller, batch, unchanged);
            return *reply;
        }
    };

    void sendGet(const std::vector<DocumentPath>& paths, FoundAll found) override {
        // Captures copies and not the client, which may be destroyed before the call runs. The
        // caller is the one at the time of the request.
        inNextFrame([=, store = store_, caller = caller_] {
            std::vector<Document> documents;
            const Reply reply = store->get(caller, paths, documents);
            found(reply, documents);
        });
    }
    void sendFind(const Query& query, FoundAll found) override {
        inNextFrame([=, store = store_, caller = caller_] {
            std::vector<Document> documents;
            const Reply reply = store->find(caller, query, documents);
            // The store finds whole documents; the cut to the requested fields happens here, after
            // the search.
            if (!query.fields.empty())
                for (Document& document : documents) document = withOnly(query.fields, document);
            found(reply, documents);
        });
    }
    void sendCommit(Batch batch, std::vector<Document> unchanged, Done done) override {
        // Commits with a reply have nothing left for the destructor to do, so they are removed
        // before the new one joins.
        std::erase_if(commits_, [](const auto& commit) { return commit->reply.has_value(); });
        commits_.push_back(std::make_shared<Commit>(Commit{store_, caller_, std::move(batch), std::move(unchanged)}));
        inNextFrame([commit = commits_.back(), done = std::move(done)] { done(commit->perform()); });
    }

    std::shared_ptr<DocumentStore> store_;
    Caller caller_;
    std::vector<std::shared_ptr<Commit>> commits_;
};

}  // namespace

std::shared_ptr<DocumentStore> openDocumentStore(const std::filesystem::path& file) {
    return std::make_shared<DocumentStore>(file);
}

std::unique_ptr<Documents> clientOf(std::shared_ptr<DocumentStore> store) {
    return std::make_unique<Client>(std::move(store), false);
}
// Shares the store with ordinary clients, so its commits reach their listeners too.
std::unique_ptr<Documents> operatorOf(std::shared_ptr<DocumentStore> store) {
    return std::make_unique<Client>(std::move(store), true);
}

}  // namespace vantorel
