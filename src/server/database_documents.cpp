#include "server/database_documents.h"

#include <algorithm>
#include <utility>

#include "records/documents/document_rules.h"
#include "records/documents/document_views.h"
#include "records/documents/messages.h"
#include "server/indexed_query.h"
#include "server/query_run.h"
#include "server/request_cost.h"

namespace vantorel {

namespace {

constexpr size_t MostBytes = 16 << 20;
constexpr int DocumentsAtOnce = 64;                            // each may have a megabyte
constexpr RoughSize RoughFound{1'500, LongDocuments::Length};  // a search may read thousands of short documents

// What a query of a shared collection finds at most, the last written documents first. A team has up to 50 members, who
// may write 64 KB each. Of others, documents of different lengths count apart, and so do those with a request. So
// neither what a few former members have written nor the notices of a hundred hide the others, or who asks to join.
// Refused requests leave empty documents, which only get the places that are left.
constexpr int MostBytesOfMembers = 3'500'000;
constexpr int MostOfOthers = 100, MostBytesOfOthers = 500'000, BytesOfNotices = 1'000, BytesOfShortTalk = 5'000;

StoredDocument documentIn(const Rows& rows, int row, const CollectionPath& collection) {
    return std::make_shared<Document>(collection / rows.text(row, 0), Data::fromJson(rows.text(row, 2)),
                                      rows.number(row, 1));
}

size_t roughBytesOf(const Rows& rows, const RoughSize& rough) {
    size_t bytes = 0;
    for (int row = 0; row < rows.size(); row++) bytes += roughBytes(rows.text(row, 2).size(), rough);
    return bytes;
}

}  // namespace

void DatabaseDocuments::count(size_t bytes) {
    bytes_ += bytes;
    if (isLimited_ && bytes_ > MostBytes) throw CostsTooMuch();
}

void DatabaseDocuments::count(const Rows& rows) {
    size_t bytes = 0;
    for (int row = 0; row < rows.size(); row++) bytes += rows.text(row, 2).size();
    count(bytes);
}

std::set<DocumentPath> DatabaseDocuments::takeSome(std::set<DocumentPath>& paths) const {
    if (!isLimited_ || paths.size() <= DocumentsAtOnce) return std::exchange(paths, {});
    std::set<DocumentPath> some;
    while (some.size() < DocumentsAtOnce) some.insert(paths.extract(paths.begin()));
    return some;
}

Database::Statement DatabaseDocuments::select(const std::set<DocumentPath>& paths) {
    std::vector<std::string> collections, ids;
    for (const DocumentPath& path : paths) {
        collections.push_back(path.collection().text());
        ids.push_back(path.id());
    }
    return {
        "SELECT id, version, body, collection FROM unnest($1::text[], $2::text[]) AS wanted (collection, id)"
        " JOIN documents USING (collection, id)",
        {arrayOf(collections), arrayOf(ids)}};
}

void DatabaseDocuments::remember(const std::set<DocumentPath>& paths, const Rows& rows) {
    count((paths.size() - size_t(rows.size())) * roughBytes(0) + roughBytesOf(rows, RoughDocument));
    for (int row = 0; row < rows.size(); row++) {  // a costly one may end this with an exception
        const StoredDocument document = documentIn(rows, row, collectionPath(rows.text(row, 3)));
        known_[document->path] = document;
        sizes_[document->path] = rows.text(row, 2).size();
    }
    for (const DocumentPath& path : paths) known_.try_emplace(path, std::make_shared<Document>(path, Data(), 0));
}

void DatabaseDocuments::readShown(std::set<DocumentPath> paths) {
    while (!paths.empty()) {
        const std::set<DocumentPath> some = takeSome(paths);
        count(some.size() * roughBytes(0));
        const Rows rows = database_.run(select(some));
        for (int row = 0; row < rows.size(); row++) {
            WorkMeter::count(0);         // the time counts
            const UncountedWork values;  // which go before the next document comes
            const StoredDocument document = documentIn(rows, row, collectionPath(rows.text(row, 3)));
            shown_[document->path] = std::make_shared<Document>(shownTo("", *document, {}));
        }
        for (const DocumentPath& path : some) shown_.try_emplace(path, std::make_shared<Document>(path, Data(), 0));
    }
}

size_t DatabaseDocuments::storedBytes(const DocumentPath& path) const {
    const auto size = sizes_.find(path);
    return size == sizes_.end() ? 0 : size->second;
}

std::string DatabaseDocuments::provenPlayer() {
    std::vector<StoredDocument> used;
    return vantorel::provenPlayer(
        caller_, [&](const DocumentPath& path) -> const Document& { return *used.emplace_back(lookUp(path)); });
}

void DatabaseDocuments::readTogether(std::set<DocumentPath> paths) {
    std::erase_if(paths, [&](const DocumentPath& path) { return !path || known_.contains(path); });
    while (!paths.empty()) {
        const std::set<DocumentPath> some = takeSome(paths);
        remember(some, database_.run(select(some)));
    }
}

/// Of documents that are too long together, the result has only the requests. These get a version that no stored
/// document has, so players get the whole document when there is room for it.
Database::Statement DatabaseDocuments::selectLastWritten(const CollectionPath& collection,
                                                         const std::vector<std::string>& members) {
    // Nothing else in the JSON looks like the name and the beginning of a request, because texts escape the quotes.
    const std::string beginning = "\":\"" + requestIn(collection);
    const std::string request = "\"[0-9]+" + beginning + R"((?:[^"\\]|\\.)*")";
    return {
        "SELECT id, CASE WHEN is_whole THEN version ELSE -version * $10 END AS version,"
        " CASE WHEN is_whole THEN body ELSE '{' || request || '}' END AS body FROM documents JOIN"
        " (SELECT id, is_member OR place <= $5 AS is_found,"
        " newer_bytes <= CASE WHEN is_member THEN $3::bigint ELSE $4::bigint END AS is_whole FROM"
        " (SELECT id, id = ANY ($2::text[]) AS is_member, row_number() OVER newest AS place,"
        " sum(octet_length(body)) OVER newest - octet_length(body) AS newer_bytes FROM documents WHERE collection = $1"
        " WINDOW newest AS (PARTITION BY CASE WHEN id = ANY ($2::text[]) THEN 0 WHEN strpos(body, $8) > 0 THEN 1"
        " ELSE 2 + (octet_length(body) > $6)::int + (octet_length(body) > $7)::int END"
        " ORDER BY body = '{}', version DESC, id ROWS UNBOUNDED PRECEDING)) AS sizes) AS places USING (id)"
        " CROSS JOIN LATERAL (SELECT CASE WHEN is_found AND NOT is_whole THEN"
        " substring(substr(body, strpos(body, $8) - 20, 4000) FROM $9) END AS request OFFSET 0) AS requests"
        " WHERE collection = $1 AND is_found AND (is_whole OR request IS NOT NULL) ORDER BY id",
        {collection.text(), arrayOf(members), std::to_string(MostBytesOfMembers), std::to_string(MostBytesOfOthers),
         std::to_string(MostOfOthers), std::to_string(BytesOfNotices), std::to_string(BytesOfShortTalk), beginning,
         request, std::to_string(MostParts + 1)}};
}

StoredDocument DatabaseDocuments::lookUp(const DocumentPath& path) {
    if (!path) return std::make_shared<Document>();
    if (const auto known = known_.find(path); known != known_.end()) return known->second;
    remember({path}, read(select({path}), path.text(), false));
    return known_.at(path);
}

StoredDocument DatabaseDocuments::lookUpShown(const DocumentPath& path) {
    const auto shown = shown_.find(path);
    return shown == shown_.end() ? lookUp(path) : shown->second;
}

/// Players always see what they have written themselves, so they count as members.
std::optional<std::vector<std::string>> DatabaseDocuments::membersOf(const CollectionPath& collection) {
    std::vector<StoredDocument> used;
    auto members = vantorel::membersOf(
        collection, [&](const DocumentPath& path) -> const Document& { return *used.emplace_back(lookUp(path)); });
    if (members) members->push_back(caller_.claimedPlayer);
    return members;
}

/// Returns the documents whose bodies are null, as everybody sees them. That depends on no other document, and showing
/// them again changes nothing.
std::map<DocumentPath, StoredDocument> DatabaseDocuments::longDocumentsIn(const Rows& rows,
                                                                          const CollectionPath& collection) {
    std::map<DocumentPath, StoredDocument> all;
    std::set<DocumentPath> unknown;
    for (int row = 0; row < rows.size(); row++) {
        if (!rows.isNull(row, 2)) continue;
        const DocumentPath path = collection / rows.text(row, 0);
        if (!(all[path] = longDocuments_->find(path, rows.number(row, 1)))) unknown.insert(path);
    }
    if (unknown.empty()) return all;
    const Rows bodies = database_.run(select(unknown));
    for (int row = 0; row < bodies.size(); row++) {
        const StoredDocument document = documentIn(bodies, row, collection);
        longDocuments_->remember(all[document->path] = std::make_shared<Document>(shownTo("", *document, {})));
    }
    return all;
}

void DatabaseDocuments::scan(const Query& query, const DocumentIndex* index, const Examine& examine) {
    const std::string name = toMessage(query).toJson();
    const int indexedPage = isLimited_ || (query.maxResults > 0 && query.maxResults <= 100) ? 100 : 500;
    const int pageSize = index || !isLimited_ ? indexedPage : DocumentsAtOnce;
    const auto members = isLimited_ && !index ? membersOf(query.collection) : std::nullopt;
    std::optional<int> longestBody;
    if (longDocuments_ && isPublic(query.collection)) longestBody = LongDocuments::Length;
    Scan& scan = scans_[name];
    for (size_t next = 0;; next++) {
        // A few players with long records must not make the search for their name fail.
        if (index && isLimited_ && next > 0 && bytes_ > MostBytes / 2) scan.isComplete = true;
        if (next == scan.documents.size() && !scan.isComplete) {
            const std::string lastId = next == 0 ? "" : scan.documents.back()->id();
            const Rows page =
                read(index     ? selectBy(*index, query, pageSize, int(next), longestBody)
                     : members ? selectLastWritten(query.collection, *members)
                               : Database::Statement{"SELECT id, version, body FROM documents"
                                                     " WHERE collection = $1 AND id > $2 ORDER BY id LIMIT " +
                                                         std::to_string(pageSize),
                                                     {query.collection.text(), lastId}},
                     name, true);
            index ? count(roughBytesOf(page, RoughFound)) : count(page);
            const auto shown = longDocumentsIn(page, query.collection);
            for (int row = 0; row < page.size(); row++)
                scan.documents.push_back(page.isNull(row, 2) ? shown.at(query.collection / page.text(row, 0))
                                                             : documentIn(page, row, query.collection));
            scan.isComplete = members || page.size() < pageSize;
        }
        if (next == scan.documents.size() || !examine(scan.documents[next])) return;
    }
}

std::set<DocumentPath> DatabaseDocuments::readGroup(const std::string& collectionName, const std::string& id) {
    // The planner finds the index by the text of this condition.
    const Database::Statement select{
        "SELECT id, version, collection FROM documents WHERE id = $1 AND collection LIKE " +
            sqlText("%/" + collectionName),
        {id}};
    const Rows rows = read(select, collectionName + " of " + id, true);
    std::set<DocumentPath> paths;
    for (int row = 0; row < rows.size(); row++) paths.insert(collectionPath(rows.text(row, 2)) / id);
    readTogether(paths);
    return paths;
}

namespace {

/// Lets `ask` look up documents, and returns their paths. None of them exists.
std::set<DocumentPath> lookedUpBy(const std::function<void(const DocumentLookup&)>& ask) {
    std::set<DocumentPath> paths;
    const Document absent;
    ask([&](const DocumentPath& path) -> const Document& {
        if (path) paths.insert(path);
        return absent;
    });
    return paths;
}

}  // namespace

std::set<DocumentPath> proofsOf(const Caller& caller) {
    return lookedUpBy([&](const DocumentLookup& look) { provenPlayer(caller, look); });
}

std::set<DocumentPath> neededBy(const Caller& caller, const DocumentPath& path, bool writes) {
    Caller trusted = caller;
    trusted.needsAccount = false;  // or the rules would miss the account, and look up nothing else
    return lookedUpBy([&](const DocumentLookup& look) {
        const Document empty{path, Data::Map(), 0};
        isAllowed(
            {trusted, caller.claimedPlayer, writes, empty, empty, look, look, [](const Query&) { return false; }, {}});
        if (!writes) membersOf(path.collection(), look);
        Document written = empty;
        if (const auto* const tidy = writes ? tidyingOf(path) : nullptr) (*tidy)(written, 0, trusted, look, {});
    });
}

}  // namespace vantorel
