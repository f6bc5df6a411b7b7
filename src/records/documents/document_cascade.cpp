#include "records/documents/document_cascade.h"

#include <map>
#include <utility>

namespace vantorel {

namespace {

std::map<CollectionPath, DocumentCascade::Follow>& cascades() {
    static std::map<CollectionPath, DocumentCascade::Follow> all;
    return all;
}

}  // namespace

DocumentCascade::DocumentCascade(const CollectionPath& collection, Follow follow) {
    cascades()[collection] = std::move(follow);
}

std::vector<Document> cascadeOf(const DocumentCascade::Change& change, const DocumentLookup& committed,
                                StoredDocuments& stored) {
    const auto cascade = cascades().find(change.after.path.collection());
    return cascade == cascades().end() ? std::vector<Document>() : cascade->second(change, committed, stored);
}

}  // namespace vantorel
