// The SQL of a DocumentIndex: the database's own index, and the statement that uses it.
#pragma once
#include <optional>
#include <string>

#include "records/documents/document_index.h"
#include "server/database.h"

namespace vantorel {

/// Returns what follows the name in CREATE INDEX.
std::string definitionOf(const DocumentIndex&);

/// Finds the documents of a query that the index serves: their id, version and body. A body of more than `longestBody`
/// bytes is null.
Database::Statement selectBy(const DocumentIndex&, const Query&, int count, int skipped,
                             std::optional<int> longestBody = {});

}  // namespace vantorel
