// What players share and what they take to a new device: saves, profiles, teams, mail. Documents are maps of fields
// that lie in collections:
//
//     const CollectionPath Teams("Teams");
//     documents()->merge(Teams / id, {{"Name", name}, {"Members", increment(1)}, {"Changed", serverTime()}});
//     documents()->find(Query(Teams).equal("Country", "India").orderByDescending("Score").limit(100), show);
//
// A point in time is stored as its ticks: Date{document["Changed"].asInt()}.
#pragma once
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/ref.h"
#include "engine/data/data.h"

namespace vantorel {

class DocumentPath;

/// Names that come from outside are safe here: one that isn't a single name (blank, with a slash, "..", control
/// characters, over 1500 bytes) makes an empty path, and what is asked of an empty path is answered with BadPath.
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
    int64_t version = 0;  // another one after each write

    bool exists() const { return fields.isMap(); }
    const std::string& id() const { return path.id(); }
    const Data& operator[](std::string_view field) const { return fields[field]; }
};

/// What a write makes of one field. Any Data stands for itself.
struct FieldValue {
    enum class Kind { Data, Increment, ServerTime, Removed };
    Kind kind = Kind::Data;
    Data data;

    FieldValue(Kind k, Data d) : kind(k), data(std::move(d)) {}
    template <class T>
        requires std::is_convertible_v<T, Data>
    FieldValue(T&& value) : data(std::forward<T>(value)) {}
};
FieldValue increment(Data by);  // no matter how many do so at once, none is lost; an absent field counts as 0
FieldValue serverTime();        // when the store wrote it, by the store's clock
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
    /// Leaves the other fields, and makes the document when there is none.
    Batch& merge(const DocumentPath&, FieldValues);
    /// Leaves the other fields; without the document the batch fails as Missing.
    Batch& update(const DocumentPath&, FieldValues);
    Batch& remove(const DocumentPath&);

    enum class Kind { Set, Merge, Update, Remove };
    struct Write {
        Kind kind;
        DocumentPath document;
        FieldValues fields;
    };
    std::vector<Write> writes;
};

/// Documents of one collection for which all conditions hold; those without a field that is asked for are left out.
struct Query {
    explicit Query(CollectionPath in) : collection(std::move(in)) {}
    explicit Query(const DocumentPath& only) : collection(only.collection()), id(only.id()) {}

    Query& equal(std::string field, Data value);
    Query& greater(std::string field, Data than);
    Query& contains(std::string field, Data element);  // of a list
    Query& orderBy(std::string field);                 // the first one counts most; by id at last
    Query& orderByDescending(std::string field);
    Query& limit(int);

    enum class Test { Equal, Greater, Contains };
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
    std::string id;  // empty: any
    std::vector<Condition> conditions;
    std::vector<Order> orders;
    int most = 0;  // 0: all
};

struct DocumentChange {
    enum class Kind { Added, Modified, Removed };
    Kind kind;
    Document document;  // a removed one as it last was
};
struct Snapshot {
    std::vector<Document> documents;      // all that the query finds now, in its order
    std::vector<DocumentChange> changes;  // since the last snapshot: the removed, then the others in the query's order
};

/// What has to be told to a listener that knew `before`.
std::vector<DocumentChange> changesBetween(const std::vector<Document>& before, const std::vector<Document>& now);

/// Why something was not done.
struct Reply {
    enum class Fault { None, BadPath, Denied, Missing, Conflict, Offline, Failed };
    Fault fault = Fault::None;
    std::string text;  // for the log
    explicit operator bool() const { return fault == Fault::None; }
};

/// A live query; it ends with this handle.
class Listening {
public:
    Listening() = default;
    explicit Listening(std::shared_ptr<void> inside) : inside_(std::move(inside)) {}
    void stop() { inside_.reset(); }
    explicit operator bool() const { return bool(inside_); }

private:
    std::shared_ptr<void> inside_;
};

/// One player's access to the store, wherever that is. Calls take effect in their order; answers come on the main
/// thread in a later frame, never inside the call. What a player may see and change is for the store to say
/// (document_rules.h); a query finds only what the player may see.
class Documents : public Mortal {
public:
    using Done = std::function<void(const Reply&)>;
    using Found = std::function<void(const Reply&, const Document&)>;
    using FoundAll = std::function<void(const Reply&, const std::vector<Document>&)>;
    using Heard = std::function<void(const Snapshot&)>;

    /// Who asks from now on: the id of an account or of a customer; empty: nobody yet.
    virtual void actAs(std::string player) = 0;

    virtual void get(const std::vector<DocumentPath>&, FoundAll) = 0;  // one for each path, existing or not
    void get(const DocumentPath&, Found);
    virtual void find(const Query&, FoundAll) = 0;
    /// With the first snapshot all documents are Added. The next ones come when something in it changed.
    [[nodiscard]] virtual Listening listen(const Query&, Heard) = 0;

    /// Fails with Conflict when one of `unchanged` is no longer as it was read.
    virtual void commit(Batch, std::vector<Document> unchanged, Done) = 0;
    void commit(Batch batch, Done done = {}) { commit(std::move(batch), {}, std::move(done)); }
    void set(const DocumentPath&, FieldValues, Done = {});
    void merge(const DocumentPath&, FieldValues, Done = {});
    void update(const DocumentPath&, FieldValues, Done = {});
    void remove(const DocumentPath&, Done = {});

    /// Reads documents and writes what `decide` makes of them. When another client changed one of them meanwhile, it
    /// decides again, five times at most; then the fault is Conflict.
    void transact(std::vector<DocumentPath>, std::function<Batch(const std::vector<Document>&)> decide, Done = {});

private:
    struct Transaction;
    void attempt(std::shared_ptr<Transaction>);
};

}  // namespace vantorel
