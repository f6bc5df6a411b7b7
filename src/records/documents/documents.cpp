/*
 * Builds paths, batches and queries, and carries out requests on top of the three send functions
 * of a back-end. Names are checked when a path is built, so an invalid one shows up later as an
 * empty path. Requests with an owner wrap their callback so that it ends with the owner, while the
 * awaitable ones pass the result to an Answer. A transaction runs in a circle: attempt reads,
 * decide makes the batch and commits it together with the documents read, and a conflict leads
 * back to attempt after a pause.
 */
#include "records/documents/documents.h"

#include <algorithm>
#include <unordered_map>

#include "engine/base/guard.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {

// Counts reads, not commits: a transaction that starts from known documents commits once before
// its first read, so it can commit eight times.
constexpr int Attempts = 7;           // thirty players may start their first game at the same time
constexpr float FirstPause = .05f;    // real seconds; doubles with each attempt
constexpr size_t LongestPath = 2000;  // a server's database can't hold much longer keys

// Plain ASCII takes the short way. Other text must come back from a round trip through JSON
// unchanged.
bool isUtf8(std::string_view text) {
    const auto isAscii = [](char c) { return static_cast<unsigned char>(c) < 0x80; };
    return std::ranges::all_of(text, isAscii) || Data::fromJson(Data(text).toJson()).text() == text;
}

// The search for a character other than a space rejects the empty name as well as a blank one. A
// slash would let one name reach into another level of the path.
bool isSingleName(std::string_view name) {
    // The cast matters where char is signed: the byte 0xC3 of an accented letter would be -61
    // there, and count as a control character.
    const auto isControl = [](char c) { return (static_cast<unsigned char>(c) < 0x20) || c == 0x7f; };
    return name.size() <= 1500 && name != "." && name != ".." && name.find_first_not_of(' ') != name.npos &&
           name.find('/') == name.npos && std::ranges::none_of(name, isControl) && isUtf8(name);
}

// Wraps a callback so that it does nothing once the owner is gone. An empty callback is fine too,
// so callers can leave out Done.
template <class... Args>
std::function<void(Args...)> whileAlive(const Mortal& owner, std::function<void(Args...)> callback) {
    return [alive = Ref(&owner), callback = std::move(callback)](Args... args) {
        if (alive && callback) callback(args...);
    };
}

// The lambda holds its own copy of the answer, because the function that made it returns long
// before the result arrives.
template <class T>
auto giveTo(const Answer<ReadResult<T>>& answer) {
    return [answer](const Reply& reply, const T& value) { answer.give({reply, value}); };
}

}  // namespace

// Needs no check against LongestPath, since a single name has at most 1500 bytes.
CollectionPath::CollectionPath(std::string_view name) : text_(isSingleName(name) ? name : "") {}

DocumentPath CollectionPath::operator/(std::string_view id) const {
    DocumentPath path;
    // The 1 is for the slash: a collection of 1500 bytes leaves 499 for the id. An empty
    // collection gives an empty path, so one invalid name empties all that is built on it.
    if (*this && isSingleName(id) && text_.size() + 1 + id.size() <= LongestPath)
        path.collection_ = *this, path.id_ = id;
    return path;
}

CollectionPath DocumentPath::operator/(std::string_view collection) const {
    CollectionPath path;
    if (*this && isSingleName(collection) && text().size() + 1 + collection.size() <= LongestPath)
        path.text_ = text() + "/" + std::string(collection);
    return path;
}

FieldValue increment(Data by) { return {FieldValue::Kind::Increment, std::move(by)}; }
// The kind says everything here, so the data stays null.
FieldValue serverTime() { return {FieldValue::Kind::ServerTime, {}}; }
FieldValue removed() { return {FieldValue::Kind::Removed, {}}; }

Batch& Batch::set(const DocumentPath& document, FieldValues fields) {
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
// A second call for the same document replaces the fields of the first. An empty set is still an
// entry, which differs from having none.
Batch& Batch::dependsOn(const DocumentPath& document, std::set<std::string> fields) {
    dependencies[document] = std::move(fields);
    return *this;
}

// Fields that the document lacks are left out instead of being added as null. The version stays,
// so the result can still be compared with other states of the document.
Document withOnly(const std::set<std::string>& fields, const Document& document) {
    Data::Map found;
    for (const std::string& field : fields)
        if (document.fields.has(field)) found.emplace(field, document[field]);
    return {document.path, std::move(found), document.version};
}

Query& Query::equal(std::string field, Data value) {
    conditions.push_back({std::move(field), Test::Equal, std::move(value)});
    return *this;
}
Query& Query::greater(std::string field, Data than) {
    conditions.push_back({std::move(field), Test::Greater, std::move(than)});
    return *this;
}
Query& Query::less(std::string field, Data than) {
    conditions.push_back({std::move(field), Test::Less, std::move(than)});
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
    maxResults = count;
    return *this;
}
// Replaces the names of an earlier call, as limit does with its count, whereas conditions and
// orders add up.
Query& Query::only(std::set<std::string> names) {
    fields = std::move(names);
    return *this;
}

// Matches documents by id alone, which is enough within one collection. From a, b, c to b, a, d,
// where b has a new version, the result is: c removed, b modified, d added. That a and b changed
// places isn't reported.
std::vector<DocumentChange> changesBetween(const std::vector<Document>& before, const std::vector<Document>& now) {
    // The keys and pointers refer into `before`, which must stay untouched while this map is in
    // use.
    std::unordered_map<std::string_view, const Document*> known;
    for (const Document& document : before) known.emplace(document.id(), &document);

    std::vector<DocumentChange> changes;
    for (const Document& document : now) {
        const auto old = known.find(document.id());
        if (old == known.end()) {
            changes.push_back({DocumentChange::Kind::Added, document});
            continue;
        }
        if (old->second->version != document.version) changes.push_back({DocumentChange::Kind::Modified, document});
        // What is left in the map at the end has been removed.
        known.erase(old);
    }
    // Goes through `before` again, because the hash map has lost the order. Removals thus come in
    // the order of the old result.
    std::vector<DocumentChange> all;
    for (const Document& document : before)
        if (known.contains(document.id())) all.push_back({DocumentChange::Kind::Removed, document});
    std::ranges::move(changes, std::back_inserter(all));
    return all;
}

void Documents::get(const Mortal& owner, const DocumentPath& path, Found found) {
    get(owner, std::vector{path},
        [path, found = std::move(found)](const Reply& reply, const std::vector<Document>& all) {
            // After a failed read the list may be empty, so its front must not be touched. The
            // caller gets a document that has the path but doesn't exist.
            found(reply, reply ? all.front() : Document{path, {}, 0});
        });
}
void Documents::get(const Mortal& owner, const std::vector<DocumentPath>& paths, FoundAll found) {
    sendGet(paths, whileAlive(owner, std::move(found)));
}
void Documents::find(const Mortal& owner, const Query& query, FoundAll found) {
    sendFind(query, whileAlive(owner, std::move(found)));
}

Answer<ReadResult<Document>> Documents::get(const DocumentPath& path) {
    Answer<ReadResult<Document>> answer;
    get(lastingHost(), path, giveTo(answer));
    return answer;
}
Answer<ReadResult<std::vector<Document>>> Documents::get(const std::vector<DocumentPath>& paths) {
    Answer<ReadResult<std::vector<Document>>> answer;
    sendGet(paths, giveTo(answer));
    return answer;
}
Answer<ReadResult<std::vector<Document>>> Documents::find(const Query& query) {
    Answer<ReadResult<std::vector<Document>>> answer;
    sendFind(query, giveTo(answer));
    return answer;
}

void Documents::commit(const Mortal& owner, Batch batch, Done done) {
    commit(owner, std::move(batch), {}, std::move(done));
}
void Documents::commit(const Mortal& owner, Batch batch, std::vector<Document> unchanged, Done done) {
    // The owner guards the callback alone. The batch is sent in any case.
    sendCommit(std::move(batch), std::move(unchanged), whileAlive(owner, std::move(done)));
}

Answer<Reply> Documents::commit(Batch batch) {
    Answer<Reply> answer;
    // The short forms set, merge, update and remove come through here, so their failures are
    // logged too. The overloads with an owner leave that to their callback.
    sendCommit(std::move(batch), {}, [answer](const Reply& reply) {
        if (!reply) log("A write failed: " + reply.text);
        answer.give(reply);
    });
    return answer;
}
Answer<Reply> Documents::set(const DocumentPath& document, FieldValues fields) {
    return commit(Batch().set(document, std::move(fields)));
}
Answer<Reply> Documents::merge(const DocumentPath& document, FieldValues fields) {
    return commit(Batch().merge(document, std::move(fields)));
}
Answer<Reply> Documents::update(const DocumentPath& document, FieldValues fields) {
    return commit(Batch().update(document, std::move(fields)));
}
Answer<Reply> Documents::remove(const DocumentPath& document) { return commit(Batch().remove(document)); }

// The state that all attempts of one transaction share. The pending callbacks hold it by
// shared_ptr, so it lives until the last of them is gone.
struct Documents::Transaction {
    Ref<const Mortal> owner;
    std::vector<DocumentPath> paths;
    Decide decide;
    Done done;
    int attempts = 0;

    void end(const Reply& reply) const {
        if (owner && done) done(reply);
    }
};

void Documents::transact(const Mortal& owner, std::vector<DocumentPath> paths, Decide decide, Done done) {
    attempt(std::make_shared<Transaction>(Transaction{&owner, std::move(paths), std::move(decide), std::move(done)}));
}

PendingTransaction Documents::transact(std::vector<DocumentPath> paths, Decide decide) {
    PendingTransaction pending;
    // The callback gets just the Answer part of `pending`. With a copy of the whole, the
    // transaction would hold its own owner, and destroying the caller's handle would no longer
    // cancel it.
    transact(*pending.owner_, std::move(paths), std::move(decide),
             [answer = Answer<Reply>(pending)](const Reply& reply) { answer.give(reply); });
    return pending;
}

PendingTransaction Documents::transact(std::vector<Document> known, Decide decide) {
    PendingTransaction pending;
    auto transaction = std::make_shared<Transaction>(Transaction{pending.owner_.get(), {}, std::move(decide), {}});
    transaction->done = [answer = Answer<Reply>(pending)](const Reply& reply) { answer.give(reply); };
    for (const Document& document : known) transaction->paths.push_back(document.path);
    // Even without a read, `decide` must not run inside the call, so it waits for a timer of zero
    // seconds. The paths were copied before, as `known` is moved away here.
    afterReal(*this, 0, [this, transaction = std::move(transaction), known = std::move(known)] {
        if (transaction->owner) this->decide(transaction, known);
    });
    return pending;
}

void Documents::attempt(std::shared_ptr<Transaction> transaction) {
    // Counted before the read, so that decide sees the number of the current attempt when it
    // compares and computes the pause.
    transaction->attempts++;
    const Ref<Documents> self = this;
    sendGet(transaction->paths, [self, transaction](const Reply& read, const std::vector<Document>& documents) {
        // The owner may have gone during the pause or the read. Leaving here keeps `decide` from
        // being called with what it captured.
        if (!transaction->owner) return;
        // A failed read ends the transaction at once. Just a conflict on commit starts it again.
        if (!read) return transaction->end(read);
        if (!self) return transaction->end({Reply::Error::Failed, "the connection to the store was closed"});
        self->decide(transaction, documents);
    });
}

void Documents::decide(std::shared_ptr<Transaction> transaction, const std::vector<Document>& documents) {
    Batch batch;
    try {
        batch = transaction->decide(documents);
    } catch (const std::exception& error) {
        // An exception from the caller's function ends the transaction before anything is sent,
        // and its text becomes that of the reply.
        return transaction->end({Reply::Error::Failed, error.what()});
    }
    // Passing on the documents that the decision rests on lets the store detect a write in between
    // and answer with Conflict.
    sendCommit(std::move(batch), documents, [self = Ref(this), transaction](const Reply& written) {
        if (written.error != Reply::Error::Conflict || transaction->attempts == Attempts || !self)
            return transaction->end(written);
        // Random pauses separate clients that want the same document at the same time.
        const float longest = FirstPause * float(1 << transaction->attempts);
        // After the first attempt the longest pause is .05 * 2 = .1 seconds, so it takes .05 to
        // .1; after the sixth, 1.6 to 3.2. A conflict over known documents comes at attempt 0 and
        // waits .025 to .05.
        afterReal(*self, game().random.range(longest / 2, longest),
                  [self, transaction] { self->attempt(transaction); });
    });
}

}  // namespace vantorel
