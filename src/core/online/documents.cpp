/*
 * Builds the paths, field values, batches and queries that callers hand to a document store, and
 * adds those parts of Documents that are the same for every store. Calls for a single document are
 * passed on to the virtual get and commit, which an implementation provides. A transaction reads,
 * lets the caller decide and commits on condition that nothing it read has changed; on a conflict
 * it starts again with a new read. The changes between two results of a query are worked out here
 * as well.
 */
#include "core/online/documents.h"

#include <algorithm>
#include <unordered_map>

namespace vantorel {

namespace {

constexpr int Attempts = 5;

// An empty name fails too, as it has no character other than a space. The cast keeps UTF-8 bytes
// above 0x7f, which are negative where char is signed, from counting as control characters.
bool isSingleName(std::string_view name) {
    const auto isControl = [](char c) { return (static_cast<unsigned char>(c) < 0x20) || c == 0x7f; };
    return name.size() <= 1500 && name != "." && name != ".." && name.find_first_not_of(' ') != name.npos &&
           name.find('/') == name.npos && std::ranges::none_of(name, isControl);
}

}  // namespace

CollectionPath::CollectionPath(std::string_view name) : text_(isSingleName(name) ? name : "") {}

DocumentPath CollectionPath::operator/(std::string_view id) const {
    DocumentPath path;
    // Both parts are set or neither, so a DocumentPath can tell from its collection alone whether
    // it is valid. A path that is empty stays empty through all further steps.
    if (*this && isSingleName(id)) path.collection_ = *this, path.id_ = id;
    return path;
}

CollectionPath DocumentPath::operator/(std::string_view collection) const {
    CollectionPath path;
    // Goes straight into text_, because the constructor would refuse the slashes.
    if (*this && isSingleName(collection)) path.text_ = text() + "/" + std::string(collection);
    return path;
}

FieldValue increment(Data by) { return {FieldValue::Kind::Increment, std::move(by)}; }
// The data stays null, as the kind alone tells the store to put in its time.
FieldValue serverTime() { return {FieldValue::Kind::ServerTime, {}}; }
FieldValue removed() { return {FieldValue::Kind::Removed, {}}; }

Batch& Batch::set(const DocumentPath& document, FieldValues fields) {
    // Writes keep the order of the calls, and a second one for the same document is added rather
    // than replacing the first.
    writes.push_back({Kind::Set, document, std::move(fields)});
    return *this;
}
Batch& Batch::merge(const DocumentPath& document, FieldValues fields) {
    writes.push_back({Kind::Merge, document, std::move(fields)});
    return *this;
}
Batch& Batch::update(const DocumentPath& document, FieldValues fields) {
    writes.push_back({Kind::Update, document, std::move(fields)});
    return *this;
}
Batch& Batch::remove(const DocumentPath& document) {
    writes.push_back({Kind::Remove, document, {}});
    return *this;
}

Query& Query::equal(std::string field, Data value) {
    conditions.push_back({std::move(field), Test::Equal, std::move(value)});
    return *this;
}
Query& Query::greater(std::string field, Data than) {
    conditions.push_back({std::move(field), Test::Greater, std::move(than)});
    return *this;
}
Query& Query::contains(std::string field, Data element) {
    conditions.push_back({std::move(field), Test::Contains, std::move(element)});
    return *this;
}
Query& Query::orderBy(std::string field) {
    orders.push_back({std::move(field), false});
    return *this;
}
Query& Query::orderByDescending(std::string field) {
    orders.push_back({std::move(field), true});
    return *this;
}
Query& Query::limit(int count) {
    // A later call replaces the limit, whereas conditions and orders add up.
    most = count;
    return *this;
}

// Matches documents by id alone, so both lists must come from the same collection, and compares
// versions instead of fields. With a and b before, and c and a newer b now, the result is a
// Removed, c Added, b Modified. A document that only moved within the order gives no change.
std::vector<DocumentChange> changesBetween(const std::vector<Document>& before, const std::vector<Document>& now) {
    std::unordered_map<std::string_view, const Document*> known;
    // The keys are views of the ids in `before`, so that list must not change while the map is in
    // use.
    for (const Document& document : before) known.emplace(document.id(), &document);

    std::vector<DocumentChange> changes;
    for (const Document& document : now) {
        const auto old = known.find(document.id());
        if (old == known.end()) {
            changes.push_back({DocumentChange::Kind::Added, document});
            continue;
        }
        if (old->second->version != document.version) changes.push_back({DocumentChange::Kind::Modified, document});
        // What is left in the map after the loop is no longer found by the query.
        known.erase(old);
    }
    std::vector<DocumentChange> all;
    // Goes through the old list rather than the map, which has no order of its own.
    for (const Document& document : before)
        if (known.contains(document.id())) all.push_back({DocumentChange::Kind::Removed, document});
    std::ranges::move(changes, std::back_inserter(all));
    return all;
}

void Documents::get(const DocumentPath& path, Found found) {
    get(std::vector{path}, [path, found = std::move(found)](const Reply& reply, const std::vector<Document>& all) {
        // The list is read only after a success. On a failure the caller gets a document with the
        // path, null fields and version 0.
        found(reply, reply ? all.front() : Document{path, {}, 0});
    });
}

void Documents::set(const DocumentPath& document, FieldValues fields, Done done) {
    commit(Batch().set(document, std::move(fields)), std::move(done));
}
void Documents::merge(const DocumentPath& document, FieldValues fields, Done done) {
    commit(Batch().merge(document, std::move(fields)), std::move(done));
}
void Documents::update(const DocumentPath& document, FieldValues fields, Done done) {
    commit(Batch().update(document, std::move(fields)), std::move(done));
}
void Documents::remove(const DocumentPath& document, Done done) { commit(Batch().remove(document), std::move(done)); }

struct Documents::Transaction {
    std::vector<DocumentPath> paths;
    std::function<Batch(const std::vector<Document>&)> decide;
    Done done;
    int attempts = 0;

    void end(const Reply& reply) const {
        if (done) done(reply);
    }
};

void Documents::transact(std::vector<DocumentPath> paths, std::function<Batch(const std::vector<Document>&)> decide,
                         Done done) {
    attempt(std::make_shared<Transaction>(Transaction{std::move(paths), std::move(decide), std::move(done)}));
}

void Documents::attempt(std::shared_ptr<Transaction> transaction) {
    // Counted before the read, so the fifth conflict finds 5 attempts, which is not below the
    // limit, and goes to the caller.
    transaction->attempts++;
    // The answers arrive later, when this object may be gone, so the callbacks test self before
    // they use it.
    const Ref<Documents> self = this;
    get(transaction->paths, [self, transaction](const Reply& read, const std::vector<Document>& documents) {
        if (!read) return transaction->end(read);
        Batch batch;
        try {
            // May run once per attempt, each time with newly read documents, so `decide` should
            // have no effect beyond the batch it returns.
            batch = transaction->decide(documents);
        } catch (const std::exception& error) {
            return transaction->end({Reply::Fault::Failed, error.what()});
        }
        if (!self) return transaction->end({Reply::Fault::Failed, "the access to the documents has ended"});
        // Passing on the documents as read is what makes another client's write in between show up
        // as a Conflict. Other faults end the transaction at once.
        self->commit(std::move(batch), documents, [self, transaction](const Reply& written) {
            if (written.fault == Reply::Fault::Conflict && transaction->attempts < Attempts && self)
                self->attempt(transaction);
            else
                transaction->end(written);
        });
    });
}

}  // namespace vantorel
