// Moves the players of the old layout, whose documents are named by their accounts, to the present one.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "records/documents/documents.h"

namespace vantorel {

/// What the store has: see FirebaseDocumentPaths::GetOldLBUser and saveMappings.
struct MigrationSource {
    std::vector<Document> oldPlayers, oldMappings, players, mappings;
    Document counter;          // of the save ids
    std::string onlySaveId{};  // migrates only the player with this id in the old layout
};

/// Returns the writes that are still missing, and nothing after they were made. It replaces no document. New save ids
/// are higher than all that were ever used, and the counter is raised with them.
Batch migratePlayers(const MigrationSource&);

}  // namespace vantorel
