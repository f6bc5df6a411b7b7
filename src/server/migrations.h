// Creates the database's tables and indexes, and brings those of an earlier version up to date.
#pragma once
#include "server/database.h"

namespace vantorel {

/// Any number of processes may call it at once. Each returns when all is up to date.
void migrate(Database&);

/// Throws when the database was restored from a dump, in a new cluster. The versions of documents are transaction ids,
/// which begin again there, so a changed document could get a version that games know.
void checkTransactionIds(Database&);

}  // namespace vantorel
