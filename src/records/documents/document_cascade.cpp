/*
 * Collects the declared cascades in one list and, for a change, runs those whose pattern matches
 * the document's collection. Their results are joined in order of declaration and aren't
 * themselves followed by further cascades here.
 */
#include "records/documents/document_cascade.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace vantorel {

namespace {

// Created at first use, so that global declarations in other source files can register whatever
// their order of initialisation.
std::vector<std::pair<CollectionPath, DocumentCascade::Follow>>& cascades() {
    static std::vector<std::pair<CollectionPath, DocumentCascade::Follow>> all;
    return all;
}

}  // namespace

DocumentCascade::DocumentCascade(const CollectionPath& collection, Follow follow) {
    cascades().emplace_back(collection, std::move(follow));
}

std::vector<Document> cascadeOf(const DocumentCascade::Change& change, const DocumentLookup& committed,
                                StoredDocuments& stored) {
    std::vector<Document> changed;
    for (const auto& [collection, follow] : cascades())
        if (matches(collection.text(), change.after.path.collection().text()))
            std::ranges::move(follow(change, committed, stored), std::back_inserter(changed));
    return changed;
}

}  // namespace vantorel
