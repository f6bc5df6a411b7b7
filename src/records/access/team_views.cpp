// What players see of teams, and how the store merges what several of them change at the same time.
#include <algorithm>
#include <string>
#include <vector>

#include "records/documents/document_paths.h"
#include "records/documents/document_views.h"
#include "records/teams/team_detail.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

/// Others get only the day on which a member has last changed something, as in the members' records.
Document shownTeam(const Document& team, const std::string&, const DocumentLookup&) {
    constexpr int64_t Day = Span::days(1).ticks / Span::Second;
    Data::Map shown = TeamDetail::fitting(team.fields, team.id());
    if (const auto time = shown.find("LastUpdateTime"); time != shown.end())
        time->second = time->second.asInt() - time->second.asInt() % Day;
    return {team.path, std::move(shown), team.version};
}

/// Anybody can claim to have read a list of any length, and the store compares each id with each.
bool isShort(const Document& team) {
    const Data& ids = team["TeamUserIDs"];
    return !ids.isText() || ids.text().size() <= TeamDetail::LongestList;
}

/// Whoever enters and leaves a team all the time can't keep others from it, or a leader from leading it. The access
/// rules judge the outcome.
bool mergesMembers(const Document& read, const Document& now, const std::string&) {
    constexpr const char* Merged[] = {"TeamUserIDs", "Member", "CoLeader", "TeamRequest"};
    return isShort(read) && std::ranges::all_of(read.fields.map(), [&](const auto& field) {
               return std::ranges::count(Merged, field.first) > 0 || field.second == now[field.first];
           });
}

/// Games write the whole list as they have read it, with the players who enter or leave. Only these change.
void mergeMembers(Document& written, const Document& stored, const std::string&, const Document* read) {
    if (!read || !written.exists() || !isShort(written) || !isShort(stored)) return;
    const auto isIn = [](const std::vector<std::string>& ids, const std::string& id) {
        return std::ranges::count(ids, id) > 0;
    };
    Data::Map& fields = written.fields.map();
    if (written["TeamUserIDs"] != stored["TeamUserIDs"]) {
        const auto before = TeamDetail::memberIdsIn(read->fields), after = TeamDetail::memberIdsIn(written.fields);
        auto members = TeamDetail::memberIdsIn(stored.fields);
        std::erase_if(members, [&](const std::string& id) { return isIn(before, id) && !isIn(after, id); });
        for (const std::string& id : after) {
            if (isIn(before, id)) continue;
            std::erase(members, id);  // an earlier server may have listed the player already
            members.push_back(id);
        }
        fields["TeamUserIDs"] = joinIds(members);
        fields["Member"] = int(members.size());
    }
    for (const char* field : {"CoLeader", "TeamRequest"})
        if (read->fields.has(field) && written[field] == (*read)[field]) fields[field] = stored[field];
}

const DocumentView teams(Paths::GetLBTeamPath(),
                         {.show = shownTeam, .complete = mergeMembers, .merges = mergesMembers});

}  // namespace
}  // namespace vantorel
