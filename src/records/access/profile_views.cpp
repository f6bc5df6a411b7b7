// What players see of each other's records, and who has visited a profile.
//
// A record lists its visitors in ViewedUsers. Famous players have thousands, so the visitors are in a document of their
// own, which only the visited player's view of the record includes.
#include <algorithm>
#include <string>
#include <string_view>
#include <vector>

#include "core/vantorel.h"
#include "records/access/social_rules.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_views.h"
#include "records/players/shown_fields.h"
#include "records/teams/team_detail.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

constexpr size_t MostVisitors = 5000;  // later ones aren't counted

std::vector<std::string> idsIn(const Data& text) {
    return text.isText() ? splitIds(text.text()) : std::vector<std::string>();
}

Document withVisitors(const Document& record, const DocumentLookup& stored) {
    const Document& visitors = stored(Paths::getLBVisitors(record.id()));
    if (!visitors.exists()) return record;
    std::vector<std::string> ids = idsIn(record["ViewedUsers"]);  // from earlier versions
    for (const auto& [id, value] : visitors.fields.map()) ids.push_back(id);
    std::ranges::sort(ids);
    ids.erase(std::ranges::unique(ids).begin(), ids.end());
    Document shown = record;
    shown.fields["ViewedUsers"] = joinIds(ids);
    return shown;
}

Document shownPlayer(const Document& record, const std::string& player, const DocumentLookup& stored) {
    if (player == record.id()) return withVisitors(record, stored);
    return {record.path, shownInTeam(record.fields.map()), record.version};
}

std::string_view lastOf(const Data& ids) {
    std::string_view text = ids.isText() ? std::string_view(ids.text()) : "";
    text = text.substr(0, text.find_last_not_of(", ") + 1);
    return text.substr(text.find_last_of(", ") + 1);
}

/// A visit adds the own id to another player's list.
void toVisitors(const Batch::Write& write, const Caller& caller, Batch& stored) {
    const DocumentPath visitors = Paths::getLBVisitors(write.document.id());
    const auto viewed = write.fields.find("ViewedUsers");
    const bool isVisit = write.document.id() != caller.claimedPlayer && viewed != write.fields.end() &&
                         write.fields.size() == 1 + write.fields.count("LastUpdateTime");
    if (isVisit && !caller.claimedPlayer.empty() && lastOf(viewed->second.data) == caller.claimedPlayer) {
        stored.merge(visitors, {{caller.claimedPlayer, true}});
        return;
    }
    stored.writes.push_back(write);
    if (write.kind == Batch::Kind::Remove) stored.remove(visitors);
}

const DocumentView players(Paths::GetLBDataPath(), {shownPlayer, toVisitors});

const DocumentView hiddenVisitors(Paths::getLBVisitors("*").collection(), {.write = addToHidden});

/// Each visitor counts once. A second visit changes nothing.
bool mayVisit(const Access& access) {
    const std::string &visited = access.names[0], &visitor = access.player;
    if (visitor.empty() || !access.writes) return false;
    if (!access.after.exists()) return visitor == visited;
    if (!mayWriteToOthers(access)) return false;
    return access.otherBefore(Paths::GetLBUserData(visited)).exists() && visitor != visited &&
           access.after[visitor] == true &&
           std::ranges::all_of(changedFields(access), [&](const std::string& field) { return field == visitor; });
}
/// A refusal would tell how many there are.
bool keepMostVisitors(Document& visitors, size_t, const Caller& visitor, const DocumentLookup&, Date) {
    return visitors.fields.map().size() > MostVisitors && visitors.fields.map().erase(visitor.claimedPlayer) > 0;
}
const DocumentRule visits("FBLeaderBoardNew/LeaderBoard/LBVisitors/{player}", mayVisit, keepMostVisitors);

}  // namespace
}  // namespace vantorel
