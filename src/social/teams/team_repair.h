// Puts a team right whose members have deleted their accounts, or whose documents don't agree about who is in it.
// Players do this when they look at a team, and operators for all teams.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "records/documents/documents.h"

namespace vantorel {

/// Returns what to write, which may be nothing. `players` are the records of all whom the team lists, and of others who
/// may name it. Of the latter, players free only themselves. `repairer` is empty for an operator.
Batch repairOf(const Document& team, const std::vector<Document>& players, const std::string& repairer);

/// Returns those whom the team lists and who are not among `players`, such as those who have joined since these were
/// read. Without their records, a repair would take them for players who have deleted their accounts.
std::vector<DocumentPath> unreadMembers(const Document& team, const std::vector<Document>& players);

}  // namespace vantorel
