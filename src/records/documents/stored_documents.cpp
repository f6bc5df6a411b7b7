#include "records/documents/stored_documents.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <utility>

#include "engine/base/work_meter.h"
#include "records/documents/document_cascade.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_views.h"

namespace vantorel {

namespace {

using Error = Reply::Error;

// ---- queries

/// Compares without rounding the whole number.
std::partial_ordering compare(int64_t a, double b) {
    if (std::isnan(b)) return std::partial_ordering::unordered;
    if (b >= 0x1p63) return std::partial_ordering::less;
    if (b < -0x1p63) return std::partial_ordering::greater;
    const auto whole = int64_t(b);
    return a == whole ? 0. <=> b - double(whole) : a <=> whole;
}

/// Values of different types are unordered, except for integers and floating-point numbers.
std::partial_ordering compare(const Data& a, const Data& b) {
    if (a.isInt() && b.isInt()) return a.asInt() <=> b.asInt();
    if (a.isInt() && b.isNumber()) return compare(a.asInt(), b.asNumber());
    if (a.isNumber() && b.isInt()) return 0 <=> compare(b.asInt(), a.asNumber());
    if (a.isNumber() && b.isNumber()) return a.asNumber() <=> b.asNumber();
    if (a.isText() && b.isText()) return a.text() <=> b.text();
    if (a.isBool() && b.isBool()) return a.asBool() <=> b.asBool();
    return a == b ? std::partial_ordering::equivalent : std::partial_ordering::unordered;
}

bool holds(const Query::Condition& condition, const Document& document) {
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
            if (value.isList()) WorkMeter::count(value.list().size());
            return value.isList() && std::ranges::any_of(value.list(), [&](const Data& element) {
                       return compare(element, condition.value) == 0;
                   });
    }
    return false;
}

bool matches(const Query& query, const Document& document) {
    return document.exists() &&
           std::ranges::all_of(query.conditions, [&](const auto& c) { return holds(c, document); }) &&
           std::ranges::all_of(query.orders, [&](const auto& o) { return document.fields.has(o.field); });
}

/// Ranks the types, so that a field with mixed types can still be sorted.
int kind(const Data& value) {
    if (value.isBool()) return 1;
    if (value.isNumber()) return 2;
    if (value.isText()) return 3;
    return value.isNull() ? 0 : 4;
}

/// Returns the value as a client would read it back. Some doubles and texts have no form in JSON.
Data stored(const Data& value) { return Data::fromJson(value.toJson()); }

// ---- writes

/// Counts the values of JSON that is within a text, such as a private chat.
size_t valuesInText(std::string_view text) {
    const size_t first = text.find_first_not_of(" \t\r\n\xEF\xBB\xBF");  // the parser skips these
    if (first == text.npos || (text[first] != '{' && text[first] != '[')) return 0;
    size_t count = 0;
    bool isQuoted = false;
    for (size_t i = 0; i < text.size(); i++) {
        const char c = text[i];
        if (c == '"') isQuoted = !isQuoted;
        if (c == '\\') i++;
        count += !isQuoted && (c == ',' || c == '[' || c == '{');
    }
    return count;
}
struct Size {
    size_t fields = 0, inFields = 0;  // values in lists, in maps and in JSON
    size_t bytes = 0;                 // of the texts

    Size() = default;
    explicit Size(const Document& document) {
        if (!document.exists()) return;
        for (const auto& [name, value] : document.fields.map()) add(name, value);
    }
    Size(const Document& document, const std::set<std::string>& names) {
        if (!document.exists()) return;
        for (const std::string& name : names)
            if (document.fields.has(name)) add(name, document[name]);
    }
    size_t values() const { return fields + inFields; }

private:
    void add(const std::string& name, const Data& value) {
        fields++;
        bytes += name.size();
        add(value);
    }
    void add(const Data& data) {
        if (data.isText()) {
            bytes += data.text().size();
            inFields += valuesInText(data.text());
        }
        if (data.isList()) {
            inFields += data.list().size();
            for (const Data& element : data.list()) add(element);
        }
        if (data.isMap()) {
            inFields += data.map().size();
            for (const auto& [name, value] : data.map()) {
                bytes += name.size();
                add(value);
            }
        }
    }
};

/// Adds to the value. Returns why that fails, or null. It throws nothing, and a value that can't grow becomes what is
/// added, so that the next sums don't fail too. Otherwise the time of a refused commit would tell what is stored.
const char* add(const Data& by, Data& value) {
    const Data before = std::exchange(value, by);
    if (before.isNull()) return nullptr;
    if (!before.isNumber() || !by.isNumber()) return "only numbers can be incremented";
    constexpr const char* TooLarge = "the number grows too large";
    if (before.isInt() && by.isInt()) {
        int64_t whole;
        if (__builtin_add_overflow(before.asInt(), by.asInt(), &whole)) return TooLarge;
        value = whole;
        return nullptr;
    }
    const double sum = before.asNumber() + by.asNumber();
    if (!std::isfinite(sum)) return TooLarge;
    value = sum;
    return nullptr;
}

/// Whether it adds so much that a sum could grow too large, which would tell the stored number. Games add little.
bool addsTooMuch(const Batch::Write& write) {
    constexpr double Most = 1e9;
    return std::ranges::any_of(write.fields, [](const auto& field) {
        if (field.second.kind != FieldValue::Kind::Increment) return false;
        const Data by = stored(field.second.data);
        return by.isNumber() && std::abs(by.asNumber()) > Most;
    });
}

/// Adds the names of the fields to `written`, also if their values stay the same. A field that can't be written stops
/// no other, or the size of the document would tell what it holds. Returns why one can't be written, or null.
const char* apply(const Batch::Write& write, Document& document, Date time, std::set<std::string>& written) {
    if (write.kind == Batch::Kind::Remove) {
        document.fields = {};
        return nullptr;
    }
    if (write.kind == Batch::Kind::Set || !document.exists()) document.fields = Data::Map();
    Data::Map& fields = document.fields.map();
    const char* failure = nullptr;
    for (const auto& [sentName, value] : write.fields) {
        const Data field = stored(Data::Map{{sentName, value.data}});
        const auto& [name, data] = *field.map().begin();
        written.insert(name);
        switch (value.kind) {
            case FieldValue::Kind::Data:
                fields[name] = data;
                break;
            case FieldValue::Kind::Increment:
                if (const char* const reason = add(data, fields[name])) failure = reason;
                break;
            case FieldValue::Kind::ServerTime:
                fields[name] = time.ticks;
                break;
            case FieldValue::Kind::Removed:
                fields.erase(name);
                break;
        }
    }
    return failure;
}

/// Whether the document still is as the caller has read it, as far as the commit depends on it. Who deletes a chat
/// doesn't care what others have written meanwhile, or a playmate who goes on writing couldn't be removed.
bool isAsRead(const Document& now, const Document& read, const Batch& batch) {
    if (now.version == read.version) return true;
    const auto isRemoved = [&](const Batch::Write& write) {
        return write.kind == Batch::Kind::Remove && write.document == read.path;
    };
    if (newestOf(read.path.collection()) && std::ranges::any_of(batch.writes, isRemoved)) return true;
    const auto fields = batch.dependencies.find(read.path);
    if (fields == batch.dependencies.end()) return false;
    const auto isWritten = [&](const Batch::Write& write) { return write.document == read.path; };
    if (fields->second.empty() && std::ranges::none_of(batch.writes, isWritten)) return true;  // it may have gone
    return now.exists() && read.exists() &&
           std::ranges::all_of(fields->second, [&](const std::string& field) { return now[field] == read[field]; });
}

/// Returns what the commit depends on in a document that it has read. Earlier games don't say it.
Document dependenciesIn(const Document& read, const Batch& batch) {
    Document part{read.path, {}, read.version};
    const auto fields = batch.dependencies.find(read.path);
    if (!read.exists() || fields == batch.dependencies.end()) return part;
    part.fields = Data::Map();
    for (const std::string& field : fields->second) part.fields[field] = read[field];
    return part;
}

/// Earlier games name no fields on which their commit depends. But the members of a team change it, its chat and their
/// records all the time. What the access rules accept for the present documents is no conflict.
bool isLeftToRules(const Caller& caller, const Document& read, const Batch& batch) {
    if (caller.isOperator || batch.dependencies.contains(read.path)) return false;  // operators have no rules
    using Paths = FirebaseDocumentPaths;
    const CollectionPath& collection = read.path.collection();
    return collection == Paths::GetLBTeamPath() ||
           (collection == Paths::GetLBDataPath() && read.path.id() != caller.claimedPlayer) ||
           vantorel::matches("FBLeaderBoardNew/LeaderBoard/LBChat/*/Messages", collection.text());
}

void tidy(Document& document, std::string& json, const Caller& writer, const DocumentLookup& stored, Date now) {
    const DocumentRule::Tidy* const tidying = tidyingOf(document.path);
    if (tidying && document.exists() && (*tidying)(document, json.size(), writer, stored, now))
        json = document.fields.toJson();
}

/// Asks the access rules about a caller's requests.
class Requester {
public:
    Requester(const Caller& caller, StoredDocuments& documents)
        : caller_(caller), documents_(documents), player_(provenPlayer(caller, lookUp_)) {}

    bool mayRead(const Document& document) const {
        return isAllowed({caller_, player_, false, document, document, lookUp_, lookUp_, anyStored_, {}});
    }
    bool mayWrite(const StoredDocument& before, const Document& after, const std::set<std::string>& written,
                  const DocumentLookup& committed, const std::function<int64_t(const Query&)>& countWritten,
                  Date now) const {
        return isAllowed({caller_,
                          player_,
                          true,
                          *before,
                          after,
                          committed,
                          lookUp_,
                          anyStored_,
                          {},
                          countWritten,
                          now,
                          guessed(before, after, written)});
    }
    /// Returns the document as the player sees it, or null for one that the player may not read. If only its content
    /// forbids that, as in a private chat, it looks missing. Otherwise the answer would tell that it exists. Its time
    /// would tell how long the rule takes, if a request that names the document many times asked it as often.
    StoredDocument read(const StoredDocument& stored) const {
        const auto [entry, isNew] = read_.try_emplace(stored);
        if (isNew) {
            const auto missing = std::make_shared<Document>(stored->path, Data(), 0);
            entry->second = mayRead(*stored) ? shown(stored) : mayRead(*missing) ? missing : nullptr;
        }
        return entry->second;
    }
    StoredDocument shown(const StoredDocument& stored) const {
        if (caller_.isOperator || !hasView(stored->path.collection())) return stored;
        StoredDocument& shown = shown_[stored];  // a request may name a long document many times
        if (!shown) {
            Document seen = shownTo(player_, *stored, lookUp_);
            documents_.showMore(*stored, seen);
            shown = std::make_shared<Document>(std::move(seen));
        }
        return shown;
    }
    /// Whether the store merges the player's change with that of others. `read` has what the change depends on.
    bool canMerge(const Document& now, const Document& read) const {
        return !caller_.isOperator && now.exists() && read.exists() && merges(read, now, player_);
    }
    const std::string& player() const { return player_; }
    const DocumentLookup& lookUpStored() const { return lookUp_; }
    const Document& lookUp(const DocumentPath& path) const {
        WorkMeter::count(0);  // a rule looks up documents wherever it takes long
        return *used_.emplace_back(documents_.lookUp(path));
    }
    Reply denied(const char* verb, const DocumentPath& path) const {
        return {Error::Denied, "'" + player_ + "' may not " + verb + " " + path.text()};
    }

private:
    /// Returns the written fields that stay the same, unless the player sees that they do. What the player sees is
    /// found out in any case, or the cost would tell that there are such fields.
    std::set<std::string> guessed(const StoredDocument& before, const Document& after,
                                  const std::set<std::string>& written) const {
        if (caller_.isOperator || isOwn(before->path, player_)) return {};
        const StoredDocument seen = mayRead(*before) ? shown(before) : nullptr;
        if (seen == before) return {};
        const auto isSeen = [&](const std::string& name) {
            return seen && seen->fields.has(name) && (*seen)[name] == (*before)[name];
        };
        std::set<std::string> same;
        for (const std::string& name : written)
            if (after[name] == (*before)[name] && !isSeen(name)) same.insert(name);
        return same;
    }
    bool anyMatches(const Query& query) const {
        bool found = false;
        if (const DocumentIndex* index = indexFor(query))
            documents_.scan(*index, query, [&](const auto&) { return !(found = true); });
        else
            documents_.scan(query.collection, [&](const auto& each) { return !(found = matches(query, *each)); });
        return found;
    }

    const Caller& caller_;
    StoredDocuments& documents_;
    mutable std::vector<StoredDocument> used_;  // by the rules, which hold references to them
    mutable std::map<StoredDocument, StoredDocument> shown_;
    mutable std::map<StoredDocument, StoredDocument> read_;  // null for those that the player may not read
    const DocumentLookup lookUp_ = [this](const DocumentPath& path) -> const Document& { return lookUp(path); };
    const std::function<bool(const Query&)> anyStored_ = [this](const Query& query) { return anyMatches(query); };
    const std::string player_;
};

const Reply BadPath{Error::BadPath, "a document's name is not valid"};

}  // namespace

bool isSeenLikeByAll(const Caller& caller, const DocumentPath& path) {
    return !caller.isOperator && isPublic(path.collection()) && !isOwn(path, caller.claimedPlayer);
}

bool matchesIndexed(const Query& query, const Document& document) {
    const auto holdsIndexed = [&](const Query::Condition& condition) {
        const bool isRange = condition.test == Query::Test::Greater || condition.test == Query::Test::Less;
        return (!isRange || document[condition.field].isInt()) && holds(condition, document);
    };
    return std::ranges::all_of(query.conditions, holdsIndexed) &&
           std::ranges::all_of(query.orders, [&](const auto& order) { return document[order.field].isInt(); });
}

bool comesBefore(const Query& query, const Document& a, const Document& b) {
    for (const Query::Order& by : query.orders) {
        const Data &left = a[by.field], &right = b[by.field];
        const std::partial_ordering order =
            kind(left) != kind(right) ? kind(left) <=> kind(right) : compare(left, right);
        if (order != 0 && order != std::partial_ordering::unordered) return (order < 0) == !by.descending;
    }
    return a.id() < b.id();
}

Reply getDocuments(const Caller& caller, const std::vector<DocumentPath>& paths, StoredDocuments& documents,
                   std::vector<StoredDocument>& found) {
    const Requester requester(caller, documents);
    std::vector<StoredDocument> all;
    for (const DocumentPath& path : paths) {
        if (!path) return BadPath;
        all.push_back(
            requester.read(isSeenLikeByAll(caller, path) ? documents.lookUpShown(path) : documents.lookUp(path)));
        if (!all.back()) return requester.denied("read", path);
    }
    found = std::move(all);
    return {};
}

Reply findDocuments(const Caller& caller, Query query, StoredDocuments& documents, const StoreLimits& limits,
                    std::vector<StoredDocument>& found) {
    if (!query.collection) return {Error::BadPath, "a collection's name is not valid"};
    for (auto& condition : query.conditions) condition.value = stored(condition.value);

    const Requester requester(caller, documents);
    if (!query.id.empty()) {
        if (!query.isPlain()) return {Error::Denied, "a query for one document has a condition, an order or a limit"};
        const StoredDocument document = documents.lookUp(query.collection / query.id);
        const StoredDocument shown = document->exists() ? requester.read(document) : document;
        if (shown && shown->exists()) found.push_back(shown);
        return {};
    }
    const bool isLimited = !caller.isOperator;
    const DocumentIndex* const index = indexFor(query);
    const std::string& name = query.collection.text();
    if (!maySearch(caller, query, requester.lookUpStored()))
        return {Error::Denied, "the access rules don't allow this query of " + name};
    if (isLimited && isIndexed(query.collection)) {
        if (!index) return {Error::Failed, "no index serves this query of " + name};
        if (query.maxResults > limits.found) return {Error::Failed, "a query of " + name + " asks for too many"};
    }
    if (index && !std::ranges::all_of(query.conditions, [](const auto& c) { return isIndexable(c.value); })) return {};

    std::vector<StoredDocument> fitting;
    int examined = 0;
    const auto examine = [&](const StoredDocument& document) {
        if (isLimited && ++examined > limits.examined) return false;
        // Conditions and orders of the stored documents would reveal what the player doesn't see. The rules come first,
        // or the time of the answer would tell whether a condition holds for a chat of others.
        if (requester.mayRead(*document) && (index || matches(query, *requester.shown(document))))
            fitting.push_back(requester.shown(document));
        if (!index) return true;
        if (query.maxResults > 0) return int(fitting.size()) < query.maxResults;
        return !isLimited || int(fitting.size()) < limits.found;  // hundreds may have the same name
    };
    if (index)
        documents.scan(*index, query, examine);
    else
        documents.scan(query.collection, examine);
    if (isLimited && examined > limits.examined) return {Error::Failed, "a query of " + name + " reads too many"};

    if (!index) {
        std::ranges::sort(fitting, [&](const auto& a, const auto& b) { return comesBefore(query, *a, *b); });
        if (query.maxResults > 0 && int(fitting.size()) > query.maxResults)
            fitting.erase(fitting.begin() + query.maxResults, fitting.end());
    }
    found = std::move(fitting);
    return {};
}

Reply decideCommit(const Caller& claiming, const Batch& sent, const std::vector<Document>& unchanged,
                   StoredDocuments& documents, Date time, const StoreLimits& limits,
                   std::vector<ChangedDocument>& changed) {
    const Requester requester(claiming, documents);
    Caller caller = claiming;
    caller.claimedPlayer = requester.player();  // a mere claim allows nothing
    const Batch batch = storedFor(caller, sent);
    for (const Batch::Write& write : batch.writes)
        if (!write.document) return BadPath;
    for (const Document& document : unchanged)
        if (!document.path) return BadPath;
    if (!caller.isOperator && int(batch.writes.size()) > limits.writes)
        return {Error::Failed, "a commit has too many writes"};
    for (const Batch::Write& write : batch.writes)
        if (!caller.isOperator && !isOwn(write.document, caller.claimedPlayer) && addsTooMuch(write))
            return {Error::Failed, write.document.text() + ": too much is added to a number"};

    Reply result;    // only a caller who may do all this learns more than Denied
    Reply conflict;  // the answer if the access rules refuse a commit that was decided for earlier documents
    std::map<DocumentPath, Document> merged;  // as the caller has read them
    for (const Document& document : unchanged) {
        const StoredDocument now = requester.read(documents.lookUp(document.path));
        if (!now) return requester.denied("read", document.path);
        if (!result || isAsRead(*now, document, batch)) continue;
        Document read = dependenciesIn(document, batch);
        const bool isMerged = requester.canMerge(*now, read);
        if (isMerged) merged.emplace(document.path, std::move(read));
        (isMerged || isLeftToRules(caller, document, batch) ? conflict : result) = {
            Error::Conflict, document.path.text() + " was changed meanwhile"};
    }
    if (!result) return result;  // the writes were decided for other documents, so the rules would refuse good ones

    struct Change {
        StoredDocument before;
        Document after;
        std::string json;
        std::set<std::string> written;
        bool isTooLarge = false;
    };
    std::vector<ChangedDocument> accepted;
    std::map<DocumentPath, Change> changes;
    for (const Batch::Write& write : batch.writes) {
        const auto [entry, isNew] = changes.try_emplace(write.document);
        Change& change = entry->second;
        if (isNew) change.after = *(change.before = documents.lookUp(write.document));
        if (result && write.kind == Batch::Kind::Update && !change.after.exists())
            result = {Error::Missing, "there is no " + write.document.text()};
        const char* const failure = apply(write, change.after, time, change.written);
        if (failure && result) result = {Error::Failed, write.document.text() + ": " + failure};
    }
    const auto tooLarge = [](const DocumentPath& path) {
        return Reply{Error::Failed, path.text() + " grows too large"};
    };
    const auto mostBytes = [&](const DocumentPath& path) {
        return size_t(isIndexed(path.collection()) ? limits.listedBytes : limits.documentBytes);
    };
    for (auto& [path, change] : changes) {
        if (!change.after.exists()) continue;
        // Before the rules read all of it, and it is written as JSON. Tidying may still shorten it by what is new.
        const Size size(change.after);
        // Players leave room in their own documents, or a full one would keep a leader from removing its owner.
        const size_t room = isOwn(path, caller.claimedPlayer) ? 0 : size_t(limits.documentValues) / 4;
        const auto isTooLarge = [&](const Size& after, const Size& before) {
            return after.bytes > 2 * mostBytes(path) ||
                   (after.values() > size_t(limits.documentValues) + room &&
                    (after.inFields > before.inFields || after.fields > std::max(before.fields, room)));
        };
        // Earlier servers accepted more, and nobody must be stuck with it.
        change.isTooLarge = !caller.isOperator && isTooLarge(size, {}) && isTooLarge(size, Size(*change.before));
        // What is stored there would reveal its size, so it counts only when the rules have allowed the change.
        if (change.isTooLarge && isTooLarge(Size(change.after, change.written), {}))
            return requester.mayRead(*change.before) ? tooLarge(path) : requester.denied("write", path);
        WorkMeter::count(size.values());
        const auto read = merged.find(path);
        if (!caller.isOperator)
            complete(change.after, *change.before, requester.player(), read == merged.end() ? nullptr : &read->second);
    }
    const DocumentLookup committed = [&](const DocumentPath& path) -> const Document& {
        WorkMeter::count(0);
        const auto change = changes.find(path);
        return change == changes.end() ? requester.lookUp(path) : change->second.after;
    };
    const auto countWritten = [&](const Query& query) {
        return std::ranges::count_if(changes, [&](const auto& each) {
            return each.first.collection() == query.collection && matches(query, each.second.after);
        });
    };
    const auto mayWrite = [&](const auto& entry) {
        const Change& change = entry.second;
        return requester.mayWrite(change.before, change.after, change.written, committed, countWritten, time);
    };
    // All are asked, or the time would tell which one is refused.
    if (std::ranges::count_if(changes, mayWrite) < std::ssize(changes)) {
        Reply denied = requester.denied("write", changes.begin()->first);
        // Which one is refused may depend on what the player doesn't see, such as the accounts of a save.
        if (changes.size() > 1) denied.text += " with the rest of the commit";
        return conflict ? denied : conflict;
    }
    if (!result) return conflict ? result : conflict;
    for (auto& [path, change] : changes) {
        if (change.isTooLarge) return tooLarge(path);
        if (change.after.exists()) change.json = change.after.fields.toJson();
    }
    documents.beginConsequences();
    // One change may cause another of the same document, so each cause knows what the document was before it.
    std::vector<std::pair<DocumentPath, StoredDocument>> causes;
    for (const auto& [path, change] : changes) causes.emplace_back(path, change.before);
    for (size_t i = 0; i < causes.size(); i++) {  // which grows
        const auto [cause, before] = causes[i];
        for (Document& document :
             cascadeOf({*before, changes.at(cause).after, caller.isOperator, time}, committed, documents)) {
            if (committed(document.path).fields == document.fields) continue;
            const auto [entry, isNew] = changes.try_emplace(document.path);
            Change& change = entry->second;
            if (isNew) change.after = *(change.before = documents.lookUp(document.path));
            causes.emplace_back(document.path, std::make_shared<const Document>(std::move(change.after)));
            change.json = document.exists() ? document.fields.toJson() : "";
            change.after = std::move(document);
        }
    }
    for (auto& [path, change] : changes) {
        if (!caller.isOperator) tidy(change.after, change.json, caller, requester.lookUpStored(), time);
        // What stays as it was keeps its version. Otherwise, whoever may write nothing new could still make the games
        // of others read it again and start their own changes anew.
        if (change.after.fields == change.before->fields) continue;
        if (!caller.isOperator && change.json.size() > mostBytes(path)) return tooLarge(path);
        accepted.push_back({std::move(change.after), std::move(change.json)});
    }
    changed = std::move(accepted);
    return {};
}

}  // namespace vantorel
