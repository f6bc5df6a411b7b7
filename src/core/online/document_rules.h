// Access rules for documents. The store checks them on every request, so no screen can bypass them.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/online/documents.h"

namespace vantorel {

struct Access {
    const std::string& player;              // the id of the requesting player, or empty
    const std::vector<std::string>& names;  // the names that the pattern's stars matched
    bool writes;
    const Document& before;  // the stored document
    const Document& after;   // the document after the write; equals `before` for a read
    const std::function<Document(const DocumentPath&)>& other;  // looks up another document
};

/// Grants access to the documents that match a pattern. Define it beside the code that uses them:
///
///     const DocumentRule saves("Saves/*/Data/*", [](const Access& a) { return a.player == a.names[0]; });
///
/// Nobody can access a document that no rule matches.
class DocumentRule {
public:
    DocumentRule(std::string pattern, std::function<bool(const Access&)> allows);
};

/// Returns whether any rule allows the access. Stores call this.
bool isAllowed(const std::string& player, bool writes, const Document& before, const Document& after,
               const std::function<Document(const DocumentPath&)>& other);

}  // namespace vantorel
