/*
 * Compares a team's document with its players' records, and collects the writes that make them
 * agree in a batch, which the caller gets back. Only a player whose record exists, names the team
 * and is listed by it counts as a member. From these members follow the list, the leader, the
 * co-leader and the score. unreadMembers finds the listed players whose records the caller still
 * has to read before that.
 */
#include "social/teams/team_repair.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "records/documents/document_paths.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "social/data/directory.h"
#include "social/data/user_manager.h"
#include "social/teams/team_change.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

/// The co-leader takes the lead. Otherwise chance decides, but never for the player who repairs the team.
std::string newLeader(const TeamDetail& team, std::vector<std::string> members, const std::string& repairer) {
    // Done before the co-leader is looked up, so a co-leader who repairs the team isn't promoted
    // either, unless nobody else is left. Keeping a sole member means that there is still someone
    // to pick.
    if (members.size() > 1) std::erase(members, repairer);
    return std::ranges::count(members, team.CoLeader) ? team.CoLeader : game().random.pick(members);
}

}  // namespace

Batch repairOf(const Document& document, const std::vector<Document>& players, const std::string& repairer) {
    const std::string& id = document.id();
    const TeamDetail team(document.fields, id);
    Batch batch;
    std::vector<LBUserDetail> members;
    for (const Document& player : players) {
        const LBUserDetail record(player.fields, player.id());
        // A listed player who is skipped here isn't added to the members, and so drops out of the
        // new list.
        if (!player.exists() || record.TeamID != id) continue;
        if (document.exists() && team.lists(record.ID))
            members.push_back(record);
        else if (repairer.empty() || repairer == record.ID)  // removed only from the list
            batch.update(player.path, {{"TeamID", ""}, {"LastUpdateTime", UserManager::unixNow()}});
    }
    // Only after the loop, because records that still name a deleted team must be freed as well.
    if (!document.exists()) return batch;
    if (members.empty()) return batch.remove(document.path);

    // Only the leader's own repair shrinks a team that is too large. Those with the lowest
    // ReachLevel go first, but the leader stays at any level.
    if (repairer == team.Leader && int(members.size()) > TeamDetail::MaxPlayersCountForTeam) {
        sortBestFirst(members, [](const LBUserDetail& member) { return member.ReachLevel; });
        std::erase_if(members, [&, place = 0](const LBUserDetail& member) mutable {
            const bool isSurplus = ++place > TeamDetail::MaxPlayersCountForTeam && member.ID != team.Leader;
            if (isSurplus) addRemoval(batch, team, member.ID);
            return isSurplus;
        });
    }
    std::vector<std::string> ids;
    int score = 0;
    for (const LBUserDetail& member : members) ids.push_back(member.ID), score += member.ReachLevel;
    const bool isLed = std::ranges::count(ids, team.Leader) > 0;
    FieldValues changed;
    // Comparing the sizes is enough, because all members are on the list: if it names 5 and 4 are
    // left, someone is gone. This relies on `players` holding nobody twice.
    if (!isLed || ids.size() != team.memberIds().size())
        changed = {{"TeamUserIDs", joinIds(ids)},
                   {"Member", int(ids.size())},
                   {"Leader", isLed ? team.Leader : newLeader(team, ids, repairer)},
                   {"CoLeader", std::ranges::count(ids, team.CoLeader) ? team.CoLeader : ""}};
    // A player from outside the team doesn't write the score alone, only along with another
    // change. Members with levels 40, 25 and 10 give 75, which is written if the document says 90.
    const bool mayCount = repairer.empty() || !changed.empty() || std::ranges::count(ids, repairer) > 0;
    if (mayCount && score != team.TeamScore) changed.insert({"TeamScore", score});
    if (!changed.empty()) batch.update(document.path, changed);
    return batch;
}

std::vector<DocumentPath> unreadMembers(const Document& team, const std::vector<Document>& players) {
    std::vector<DocumentPath> unread;
    // Ids that yield no path are left out. The others are compared by path, so a document that was
    // read but doesn't exist counts as read.
    for (const std::string& id : TeamDetail(team.fields, team.id()).memberIds())
        if (const DocumentPath path = Paths::GetLBUserData(id);
            path && std::ranges::count(players, path, &Document::path) == 0)
            unread.push_back(path);
    return unread;
}

}  // namespace vantorel
