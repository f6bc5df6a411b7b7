#include "records/documents/document_cascade.h"

#include <algorithm>
#include <iterator>
#include <map>
#include <utility>

namespace vantorel {

namespace {

std::multimap<CollectionPath, DocumentCascade::Follow>& cascades() {
    static std::multimap<CollectionPath, DocumentCascade::Follow> all;
    return all;
}

}  // namespace

DocumentCascade::DocumentCascade(const CollectionPath& collection, Follow follow) {
    cascades().emplace(collection, std::move(follow));
}

std::vector<Document> cascadeOf(const DocumentCascade::Change& change, const DocumentLookup& committed,
                                StoredDocuments& stored) {
    std::vector<Document> changed;
    const auto [first, last] = cascades().equal_range(change.after.path.collection());
    for (auto cascade = first; cascade != last; ++cascade)
        std::ranges::move(cascade->second(change, committed, stored), std::back_inserter(changed));
    return changed;
}

}  // namespace vantorel
