// Creates the database's tables and indexes, and brings those of an earlier version up to date.
#pragma once
#include "server/database.h"

namespace vantorel {

/// Any number of processes may call it at once. Each returns when all is up to date.
void migrate(Database&);

}  // namespace vantorel
