// What a store changes together with a document, in the same commit. No rule asks who made the commit, so nothing stays
// behind that nobody may delete any more. Declare a cascade beside the access rule of the collection:
//
//     const DocumentCascade letters(Players, [](const auto& player, const auto&, auto&) {
//         return player.after.exists() ? std::vector<Document>() : std::vector{Document{Letters / player.after.id()}};
//     });
#pragma once
#include <functional>
#include <vector>

#include "records/documents/document_rules.h"
#include "records/documents/stored_documents.h"

namespace vantorel {

class DocumentCascade {
public:
    struct Change {
        const Document &before, &after;
        bool isByOperator;
        Date time;
    };
    /// Returns the other documents as they become. One without fields is deleted. The lookup finds documents as the
    /// commit leaves them.
    using Follow =
        std::function<std::vector<Document>(const Change&, const DocumentLookup& committed, StoredDocuments& stored)>;
    /// A star in the path stands for any name.
    DocumentCascade(const CollectionPath&, Follow);
};

/// Stores call it.
std::vector<Document> cascadeOf(const DocumentCascade::Change&, const DocumentLookup& committed, StoredDocuments&);

}  // namespace vantorel
