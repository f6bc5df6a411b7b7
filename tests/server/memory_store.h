// A server's store without a database, for tests of what lies above it. It can fail like a lost database.
#pragma once
#include <algorithm>
#include <atomic>
#include <map>
#include <mutex>
#include <optional>
#include <set>
#include <utility>

#include "records/documents/stored_documents.h"
#include "server/server_store.h"

namespace vantorel {

// Keeps documents, changes and sign-ins in maps under one mutex. A commit puts a new Document in
// place of the old one and never edits a stored one, so a pointer handed out earlier keeps showing
// the old state.
class MemoryStore : public ServerStore, private StoredDocuments {
public:
    std::unique_ptr<StoreReading> read(std::span<const Caller* const> = {}) override {
        const std::lock_guard guard(lock_);
        readings++;
        // The reading holds a reference and no copy of the documents. Each get or find locks
        // again, so it sees the commits made since, and the store must outlive it.
        return std::make_unique<Reading>(*this);
    }
    Reply commit(const Caller& caller, const Batch& batch, const std::vector<Document>& unchanged,
                 const CommitNumber*) override {
        const std::lock_guard guard(lock_);
        // Comes before the decision, so a commit to a lost database uses up no version.
        if (isOffline) return Offline;
        std::vector<ChangedDocument> changes;
        Reply reply = decide(caller, batch, unchanged, changes);
        for (auto& [document, json] : changes) {
            // A copy, because the document is moved away below and its path is still needed for
            // the list of changes.
            const DocumentPath path = document.path;
            reply.changed.push_back(path);
            // Each changed document takes a number of its own, even a removed one. After version
            // 4, a commit that sets one document and removes another uses 5 and 6.
            document.version = ++lastVersion_;
            if (document.exists())
                documents_[path.collection()][path.id()] = std::make_shared<Document>(std::move(document));
            else
                documents_[path.collection()].erase(path.id());
            changed_.push_back(path);
        }
        return reply;
    }
    /// Says what a commit would change, and changes nothing.
    Reply decide(const Caller& caller, const Batch& batch, const std::vector<Document>& unchanged,
                 std::vector<ChangedDocument>& changes) {
        // Takes no lock, as commit calls it with the mutex held and a std::mutex can't be locked
        // twice by one thread.
        return decideCommit(caller, batch, unchanged, *this, time.value_or(Date::now()), {}, changes);
    }
    /// Writes without rules.
    void write(const Batch& batch) {
        // The reply is dropped, so a write while the store is offline leaves no trace.
        Caller anybody;
        anybody.isOperator = true;
        commit(anybody, batch, {}, nullptr);
    }

    bool poll(std::vector<DocumentPath>& changed) override {
        const std::lock_guard guard(lock_);
        // Forgets the changes that nobody has polled, as a lost connection would. The first poll
        // after the outage therefore returns false as well, although it delivers what was
        // committed since; the one after it returns true again.
        if (isOffline) return changed_.clear(), wasOffline_ = true, false;
        changed = std::exchange(changed_, {});
        return !std::exchange(wasOffline_, false);
    }

    Reply signIns(const std::string& device, std::map<std::string, std::string>& accounts) override {
        const std::lock_guard guard(lock_);
        accounts = signIns_[device];
        return isOffline ? Offline : Reply();
    }
    Reply rememberSignIn(const std::string& device, const std::string& platform, const std::string& account) override {
        const std::lock_guard guard(lock_);
        // An empty account forgets the sign-in. The casts give both branches one type, since erase
        // returns a count and the assignment a string.
        account.empty() ? void(signIns_[device].erase(platform)) : void(signIns_[device][platform] = account);
        return isOffline ? Offline : Reply();
    }

    std::atomic<bool> isOffline = false;
    // A get counts once for all its paths, even offline. A find counts only through its scans.
    std::atomic<int> readings = 0, gets = 0, scans = 0;
    std::optional<Date> time;  // of the next commits

private:
    inline static const Reply Offline{Reply::Error::Offline, "the database is away"};

    struct Reading : StoreReading {
        explicit Reading(MemoryStore& of) : store(of) {}
        Reply get(const Caller& caller, const std::vector<DocumentPath>& paths,
                  std::vector<StoredDocument>& found) override {
            // Held for the whole call, so all documents of one answer come from the same state.
            const std::lock_guard guard(store.lock_);
            store.gets++;
            return store.isOffline ? Offline : getDocuments(caller, paths, store, found);
        }
        Reply find(const Caller& caller, const Query& query, std::vector<StoredDocument>& found) override {
            const std::lock_guard guard(store.lock_);
            return store.isOffline ? Offline : findDocuments(caller, query, store, {}, found);
        }
        MemoryStore& store;
    };

    StoredDocument lookUp(const DocumentPath& path) override {
        // Adds an empty collection when the path is new, so even a lookup writes to the map and
        // needs the lock.
        const auto& collection = documents_[path.collection()];
        const auto found = collection.find(path.id());
        // A missing document is returned as an empty one and not as null.
        return found == collection.end() ? std::make_shared<Document>(path, Data(), 0) : found->second;
    }
    void scan(const CollectionPath& path, const Examine& examine) override {
        scans++;
        // Goes by id as text, so "10" comes before "9". The callback runs under the lock and must
        // not call the store's public methods.
        for (const auto& [id, document] : documents_[path])
            if (!examine(document)) return;
    }
    void scan(const DocumentIndex&, const Query& query, const Examine& examine) override {
        scans++;
        // Collects and sorts all matches before the first is examined, in place of an index.
        std::vector<StoredDocument> matching;
        for (const auto& [id, document] : documents_[query.collection])
            if (matchesIndexed(query, *document)) matching.push_back(document);
        std::ranges::sort(matching, [&](const auto& a, const auto& b) { return comesBefore(query, *a, *b); });
        for (const StoredDocument& document : matching)
            if (!examine(document)) return;
    }
    std::set<DocumentPath> readGroup(const std::string& collectionName, const std::string& id) override {
        std::set<DocumentPath> paths;
        for (const auto& [path, documents] : documents_)
            if (path.text().ends_with("/" + collectionName) && documents.contains(id)) paths.insert(path / id);
        return paths;
    }

    std::mutex lock_;
    std::map<CollectionPath, std::map<std::string, StoredDocument>> documents_;
    std::vector<DocumentPath> changed_;
    std::map<std::string, std::map<std::string, std::string>> signIns_;
    int64_t lastVersion_ = 0;
    bool wasOffline_ = false;
};

}  // namespace vantorel
