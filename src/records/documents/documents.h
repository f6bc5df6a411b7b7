// The online document store, which holds cloud saves, profiles, teams and mail. A document is a map of fields and
// belongs to a collection:
//
//     const CollectionPath Teams("Teams");
//     documents()->merge(Teams / id, {{"Name", name}, {"Members", increment(1)}, {"Changed", serverTime()}});
//     auto [reply, team] = co_await documents()->get(Teams / id);
//     documents()->find(*this, Query(Teams).equal("Country", "India").orderByDescending("Score").limit(100), show);
//
// A point in time is stored as its ticks: Date{document["Changed"].asInt()}.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "engine/data/data.h"
#include "engine/scene/routine.h"
#include "records/documents/credentials.h"

namespace vantorel {

class DocumentPath;

/// Paths are safe to build from untrusted names. An invalid name (blank, "..", with a slash, control characters or
/// invalid UTF-8, over 1500 bytes) gives an empty path, and so does a path of over 2000 bytes. A request for an empty
/// path fails with BadPath.
class CollectionPath {
public:
    CollectionPath() = default;
    explicit CollectionPath(std::string_view name);
    DocumentPath operator/(std::string_view id) const;
    explicit operator bool() const { return !text_.empty(); }
    const std::string& text() const { return text_; }  // "Teams/t7/Messages"
    auto operator<=>(const CollectionPath&) const = default;

private:
    friend class DocumentPath;
    std::string text_;
};

class DocumentPath {
public:
    DocumentPath() = default;
    CollectionPath operator/(std::string_view collection) const;
    explicit operator bool() const { return !collection_.text_.empty(); }
    const CollectionPath& collection() const { return collection_; }
    const std::string& id() const { return id_; }
    std::string text() const { return *this ? collection_.text_ + "/" + id_ : ""; }
    auto operator<=>(const DocumentPath&) const = default;

private:
    friend class CollectionPath;
    CollectionPath collection_;
    std::string id_;
};

struct Document {
    DocumentPath path;
    Data fields;          // a map; null when there is no such document
    int64_t version = 0;  // changes with each write

    bool exists() const { return fields.isMap(); }
    const std::string& id() const { return path.id(); }
    const Data& operator[](std::string_view field) const { return fields[field]; }
};

/// The new value of a field: plain Data, or one of the operations below.
struct FieldValue {
    enum class Kind { Data, Increment, ServerTime, Removed };
    Kind kind = Kind::Data;
    Data data;

    FieldValue(Kind k, Data d) : kind(k), data(std::move(d)) {}
    template <class T>
        requires std::is_convertible_v<T, Data>
    FieldValue(T&& value) : data(std::forward<T>(value)) {}
};
FieldValue increment(Data by);  // adds atomically; a missing field counts as 0
FieldValue serverTime();        // the time of the write on the store's clock
FieldValue removed();

class FieldValues : public std::map<std::string, FieldValue, std::less<>> {
public:
    using map::map;
    FieldValues(const Data::Map& fields) : map(fields.begin(), fields.end()) {}
};

/// Writes that happen together or not at all.
struct Batch {
    /// Replaces the document.
    Batch& set(const DocumentPath&, FieldValues);
    /// Keeps the other fields, and creates the document if it doesn't exist.
    Batch& merge(const DocumentPath&, FieldValues);
    /// Keeps the other fields. The batch fails with Missing if the document doesn't exist.
    Batch& update(const DocumentPath&, FieldValues);
    Batch& remove(const DocumentPath&);
    /// For a transaction that has read the document: only changes of these fields are in its way. Others could change
    /// the rest all the time, and a game on a slow line would start again and again.
    Batch& dependsOn(const DocumentPath&, std::set<std::string> fields);

    enum class Kind { Set, Merge, Update, Remove };
    struct Write {
        Kind kind;
        DocumentPath document;
        FieldValues fields;
    };
    std::vector<Write> writes;
    std::map<DocumentPath, std::set<std::string>> dependencies;  // without an entry, on the whole document
};

/// Returns the document without all other fields.
Document withOnly(const std::set<std::string>& fields, const Document&);

/// Selects the documents of a collection that meet all conditions and have every field that the query names.
struct Query {
    explicit Query(CollectionPath in) : collection(std::move(in)) {}
    explicit Query(const DocumentPath& only) : collection(only.collection()), id(only.id()) {}

    Query& equal(std::string field, Data value);
    Query& greater(std::string field, Data than);
    Query& less(std::string field, Data than);
    Query& contains(std::string field, Data element);  // the field must be a list
    Query& orderBy(std::string field);                 // earlier calls take precedence; the id breaks ties
    Query& orderByDescending(std::string field);
    Query& limit(int);
    /// Lets `find` leave out all other fields, which is much shorter on a slow line. Earlier servers send them all.
    Query& only(std::set<std::string>);

    enum class Test { Equal, Greater, Less, Contains };
    struct Condition {
        std::string field;
        Test test;
        Data value;
    };
    struct Order {
        std::string field;
        bool descending;
    };
    CollectionPath collection;
    std::string id;  // empty matches any id
    std::vector<Condition> conditions;
    std::vector<Order> orders;
    int maxResults = 0;                 // 0 means no limit
    std::set<std::string> fields = {};  // that `find` returns; empty for all

    /// Whether it has no condition, order or limit. Players may listen to what is hidden from them only with such a
    /// query. A thousand different ones would all run again when it changes, and the delay would tell of that.
    bool isPlain() const { return conditions.empty() && orders.empty() && maxResults == 0; }
};

struct DocumentChange {
    enum class Kind { Added, Modified, Removed };
    Kind kind;
    Document document;  // for Removed, the document's last state
};
struct Snapshot {
    std::vector<Document> documents;      // the query's current result
    std::vector<DocumentChange> changes;  // since the last snapshot: removals first, then in the query's order
    /// Loads more of a long chat, which comes with another snapshot. What a screen shows comes before all else. Null
    /// when nothing older is missing.
    std::function<void(bool isShown)> loadOlder = {};
    bool goesOn = false;  // further documents of a long list are on their way
};

/// Returns the differences between two results of a query.
std::vector<DocumentChange> changesBetween(const std::vector<Document>& before, const std::vector<Document>& now);

/// The result of a request; false when it failed.
struct Reply {
    enum class Error { None, BadPath, Denied, Missing, Conflict, Offline, Failed };
    Error error = Error::None;
    std::string text;                        // for the log
    std::vector<DocumentPath> changed = {};  // by a commit, if a server's store answers
    explicit operator bool() const { return error == Error::None; }
};

/// The handle of a live query. The query stops when the handle is destroyed.
class Listening {
public:
    Listening() = default;
    explicit Listening(std::shared_ptr<void> inside) : inside_(std::move(inside)) {}
    void stop() { inside_.reset(); }
    explicit operator bool() const { return bool(inside_); }

private:
    std::shared_ptr<void> inside_;
};

/// What an awaited read returns. If the read failed, `value` is a document that doesn't exist, or an empty list.
template <class T>
struct ReadResult {
    Reply reply;
    T value;
};

/// The awaitable result of a transaction. Destroying it, as a stopped routine does, cancels an undecided transaction.
class [[nodiscard]] PendingTransaction : public Answer<Reply> {
    friend class Documents;
    std::shared_ptr<Mortal> owner_ = std::make_shared<Mortal>();
};

/// One player's connection to the store. Requests take effect in the order of the calls. Results arrive on the main
/// thread in a later frame, never inside the call. The store decides what the player may read and write (see
/// document_rules.h), and a query finds only what the player may read.
///
/// A request either returns something to `co_await`, or takes an owner and a callback. The callback is dropped if the
/// owner has been destroyed; a write still happens.
class Documents : public Mortal {
public:
    using Done = std::function<void(const Reply&)>;
    using Found = std::function<void(const Reply&, const Document&)>;
    using FoundAll = std::function<void(const Reply&, const std::vector<Document>&)>;
    using OnSnapshot = std::function<void(const Snapshot&)>;
    using Decide = std::function<Batch(const std::vector<Document>&)>;

    /// Sets who makes the following requests. In the game, only `Identity` calls this.
    virtual void actAs(const Credentials&) = 0;
    /// True while a server can't be reached. Reads then fail at once, and writes wait.
    virtual bool isAway() const { return false; }

    // ---- reading
    [[nodiscard]] Answer<ReadResult<Document>> get(const DocumentPath&);
    void get(const Mortal& owner, const DocumentPath&, Found);
    /// Returns one document for each path, whether it exists or not.
    [[nodiscard]] Answer<ReadResult<std::vector<Document>>> get(const std::vector<DocumentPath>&);
    void get(const Mortal& owner, const std::vector<DocumentPath>&, FoundAll);
    [[nodiscard]] Answer<ReadResult<std::vector<Document>>> find(const Query&);
    void find(const Mortal& owner, const Query&, FoundAll);
    /// The first snapshot lists all documents as Added. Another follows whenever the query's result changes.
    [[nodiscard]] virtual Listening listen(const Query&, OnSnapshot) = 0;

    // ---- writing. The caller may ignore the Answer; a failed write is logged.
    Answer<Reply> set(const DocumentPath&, FieldValues);
    Answer<Reply> merge(const DocumentPath&, FieldValues);
    Answer<Reply> update(const DocumentPath&, FieldValues);
    Answer<Reply> remove(const DocumentPath&);
    Answer<Reply> commit(Batch);
    void commit(const Mortal& owner, Batch, Done);
    /// Fails with Conflict if one of the `unchanged` documents has been written since it was read, unless the batch
    /// doesn't depend on what has changed.
    void commit(const Mortal& owner, Batch, std::vector<Document> unchanged, Done);

    /// Reads the documents and commits the batch that `decide` returns. If another client wrote one of them in between,
    /// it starts again after a pause, and fails with Conflict after seven attempts.
    ///
    /// `decide` is a callback too: once the owner or the awaiting routine is gone it is not called, and nothing more is
    /// written. Use `lastingHost()` for a transaction that must finish.
    PendingTransaction transact(std::vector<DocumentPath>, Decide);
    void transact(const Mortal& owner, std::vector<DocumentPath>, Decide, Done = {});
    /// Tries it first with the documents as the game knows them, for example from a live query, and reads them only if
    /// they have changed since.
    PendingTransaction transact(std::vector<Document> known, Decide);

private:
    // A back-end implements these. Each calls its callback once, in a later frame.
    virtual void sendGet(const std::vector<DocumentPath>&, FoundAll) = 0;
    virtual void sendFind(const Query&, FoundAll) = 0;
    virtual void sendCommit(Batch, std::vector<Document> unchanged, Done) = 0;

    struct Transaction;
    void attempt(std::shared_ptr<Transaction>);
    void decide(std::shared_ptr<Transaction>, const std::vector<Document>&);
};

}  // namespace vantorel
