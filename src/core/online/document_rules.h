// Who may read and write which documents. The store asks these rules, so no screen can forget them.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/online/documents.h"

namespace vantorel {

struct Access {
    const std::string& player;              // who asks; empty: nobody
    const std::vector<std::string>& names;  // what the pattern's stars stand for
    bool writes;
    const Document& before;  // as it is stored
    const Document& after;   // as the write leaves it; the same as `before` for a read
    const std::function<Document(const DocumentPath&)>& other;  // looks up another document: the player's team, say
};

/// Stands beside the description of the documents it opens:
///
///     const DocumentRule saves("Saves/*/Data/*", [](const Access& a) { return a.player == a.names[0]; });
///
/// Documents without a rule are closed to everybody.
class DocumentRule {
public:
    DocumentRule(std::string pattern, std::function<bool(const Access&)> allows);
};

/// What the rules say; for stores.
bool isAllowed(const std::string& player, bool writes, const Document& before, const Document& after,
               const std::function<Document(const DocumentPath&)>& other);

}  // namespace vantorel
