#include "server/database_documents.h"

#include <algorithm>

#include "core/online/document_rules.h"
#include "core/online/messages.h"
#include "server/indexed_query.h"

namespace vantorel {

namespace {

StoredDocument documentIn(const Rows& rows, int row, const CollectionPath& collection) {
    return std::make_shared<Document>(collection / rows.text(row, 0), Data::fromJson(rows.text(row, 2)),
                                      rows.number(row, 1));
}

}  // namespace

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
    for (const DocumentPath& path : paths) known_[path] = std::make_shared<Document>(path, Data(), 0);
    for (int row = 0; row < rows.size(); row++) {
        const StoredDocument document = documentIn(rows, row, collectionPath(rows.text(row, 3)));
        known_[document->path] = document;
    }
}

void DatabaseDocuments::readTogether(std::set<DocumentPath> paths) {
    std::erase_if(paths, [&](const DocumentPath& path) { return !path || known_.contains(path); });
    if (!paths.empty()) remember(paths, database_.run(select(paths)));
}

StoredDocument DatabaseDocuments::lookUp(const DocumentPath& path) {
    if (!path) return std::make_shared<Document>();
    if (const auto known = known_.find(path); known != known_.end()) return known->second;
    remember({path}, read(select({path}), path.text(), false));
    return known_.at(path);
}

void DatabaseDocuments::scan(const Query& query, const DocumentIndex* index, const Examine& examine) {
    const std::string name = toMessage(query).toJson();
    const int pageSize = index && query.maxResults > 0 && query.maxResults <= 100 ? 100 : 500;
    Scan& scan = scans_[name];
    for (size_t next = 0;; next++) {
        if (next == scan.documents.size() && !scan.isComplete) {
            const std::string lastId = next == 0 ? "" : scan.documents.back()->id();
            const Rows page = read(index ? selectBy(*index, query, pageSize, int(next))
                                         : Database::Statement{"SELECT id, version, body FROM documents"
                                                               " WHERE collection = $1 AND id > $2 ORDER BY id LIMIT " +
                                                                   std::to_string(pageSize),
                                                               {query.collection.text(), lastId}},
                                   name, true);
            for (int row = 0; row < page.size(); row++)
                scan.documents.push_back(documentIn(page, row, query.collection));
            scan.isComplete = page.size() < pageSize;
        }
        if (next == scan.documents.size() || !examine(scan.documents[next])) return;
    }
}

std::set<DocumentPath> proofsOf(const Caller& caller) {
    std::set<DocumentPath> proofs;
    const Document absent;
    provenPlayer(caller, [&](const DocumentPath& path) -> const Document& {
        if (path) proofs.insert(path);
        return absent;
    });
    return proofs;
}

}  // namespace vantorel
