// Exports the cloud saves of all players, for the designers. It needs a client without access rules: see operatorOf.
#pragma once
#include "engine/scene/routine.h"
#include "leveldata/import/csv_parser.h"
#include "records/documents/documents.h"

namespace vantorel {

class GlobalDataExtractor {
public:
    /// Answers with a header and a row for each save, or with nothing after a failure. A row has the player's id and
    /// the fields of "GlobalData". `mostPlayers` limits how many players are looked up; 0 means all.
    static Answer<CsvRows> GetAllUsersGlobalData(Documents& store, int mostPlayers = 0);
};

}  // namespace vantorel
