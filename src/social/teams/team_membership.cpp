#include "social/teams/team_membership.h"

#include <algorithm>

#include "accounts/account_keys.h"
#include "core/online/cloud.h"
#include "core/store/sprefs.h"
#include "social/data/all_teams.h"
#include "social/data/all_users_listener.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/directory.h"
#include "social/data/document_changes.h"
#include "social/data/document_paths.h"
#include "social/data/social_signals.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/teams/team_chat_operations.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

constexpr int Attempts = 3;

/// Finds a document that was read. It must be among them.
const Document& of(const std::vector<Document>& found, const DocumentPath& path) {
    return *std::ranges::find(found, path, &Document::path);
}

/// Returns the listed players without this one, each of them once. Ids that can't belong to a player are left out.
std::vector<std::string> othersIn(const TeamDetail& team, const std::string& id) {
    std::vector<std::string> others;
    for (const std::string& each : team.memberIds())
        if (each != id && Paths::GetLBUserData(each) && !std::ranges::count(others, each)) others.push_back(each);
    return others;
}

/// Returns who leads the team when only these members are left.
std::string leaderAmong(const TeamDetail& team, const std::vector<LBUserDetail>& members) {
    for (const std::string& id : {team.Leader, team.CoLeader})
        if (std::ranges::count(members, id, &LBUserDetail::ID)) return id;
    return members.front().ID;
}

/// Takes the player out of the team, or deletes it if nobody else is left. `members` are the others, the best first.
void leaveTeam(Batch& batch, const std::vector<Document>& found, const LBUserDetail& me, const TeamDetail& team,
               const std::vector<LBUserDetail>& members) {
    const Document& messages = of(found, Paths::GetChatUserDoc(team.TeamID, me.ID));
    if (members.empty()) {
        batch.remove(Paths::GetLBTeamData(team.TeamID)).remove(Paths::GetLBTeamChatHistoryRoot(team.TeamID));
        return;
    }
    std::vector<std::string> ids;
    for (const LBUserDetail& member : members) ids.push_back(member.ID);
    batch.update(Paths::GetLBTeamData(team.TeamID),
                 {{"TeamUserIDs", joinIds(ids)},
                  {"Member", int(ids.size())},
                  {"TeamScore", std::max(0, team.TeamScore - me.ReachLevel)},
                  {"TeamRequest", std::max(0, team.TeamRequest - me.Request)},
                  {"Leader", leaderAmong(team, members)},
                  {"CoLeader", std::ranges::count(ids, team.CoLeader) ? team.CoLeader : ""},
                  {"LastUpdateTime", UserManager::unixNow()}});
    FieldValues requests;
    if (messages.exists())
        for (const auto& [field, value] : messages.fields.map())
            if (const auto message = StoredMessage::read(value);
                message && message->type == MessageType::RequestingHeartType)
                requests.emplace(field, removed());
    batch.merge(messages.path, requests);
    Team_Chat_Operations::add(batch, messages, MessageSendHalper::notice(MessageType::LeaveType, me, team.TeamID));
}

/// Forgets what belongs to the old team.
void finish(const std::string& team, bool hasLeft) {
    if (hasLeft) {
        for (const char* key : {"TeamTrmScore", "TeamTournamentScore", "TeamTournamentDataKey", "TeamTreasureDataKey",
                                "WeeklyContestDataKey"})
            SPrefs::DeleteKey(key);
        state<APIHandler>().IsUserLeaveTeam = true;
        state<SocialSignals>().leftTeam.raise();
    }
    if (team.empty())
        SPrefs::DeleteKey(AccountKeys::CurrentUser_TeamID);
    else
        SPrefs::SetString(AccountKeys::CurrentUser_TeamID, team);
}

}  // namespace

Answer<bool> TeamMembership::found(TeamDetail team) {
    if (trimmed(team.TeamName).empty()) return Answer(false);
    team.TeamID = TeamModuleScriptable::GetUniqueId();
    return change(std::move(team), "");
}
Answer<bool> TeamMembership::join(const Team& team) { return change({}, team->TeamID); }
Answer<bool> TeamMembership::leave() { return change({}, ""); }

Answer<bool> TeamMembership::change(TeamDetail founded, std::string joined) {
    Answer<bool> done;
    if (isSocialOff() || trimmed(CurrentUser::User()->ID).empty())
        done.give(false);
    else
        work(lastingHost(), std::move(founded), std::move(joined), done);
    return done;
}

Routine TeamMembership::work(const Mortal& /*host*/, TeamDetail founded, std::string joined, Answer<bool> done) {
    const std::string id = CurrentUser::User()->ID, next = founded.TeamID.empty() ? joined : founded.TeamID;
    bool changed = false, hasLeft = false;
    for (int attempt = 0; attempt < Attempts && !changed; attempt++) {
        // The members' documents say who still belongs to the old team, so their ids must be known first.
        const auto [readMe, myDocument] = co_await documents()->get(Paths::GetLBUserData(id));
        const std::string old = LBUserDetail(myDocument.fields, id).TeamID;
        if (!readMe || !myDocument.exists() || old == next) break;
        std::vector<DocumentPath> paths{Paths::GetLBUserData(id)};
        std::vector<std::string> listed;
        if (!old.empty()) {
            const auto [readTeam, oldDocument] = co_await documents()->get(Paths::GetLBTeamData(old));
            if (!readTeam) break;
            listed = othersIn(TeamDetail(oldDocument.fields, old), id);
            for (const std::string& member : listed) paths.push_back(Paths::GetLBUserData(member));
            paths.push_back(Paths::GetLBTeamData(old));
            paths.push_back(Paths::GetChatUserDoc(old, id));
        }
        if (!next.empty()) {
            paths.push_back(Paths::GetLBTeamData(next));
            paths.push_back(Paths::GetChatUserDoc(next, id));
        }
        hasLeft = !old.empty();
        changed = co_await changeDocuments(
            "LeaveTeam", paths, [=](const std::vector<Document>& found) -> std::optional<Batch> {
                const LBUserDetail me(of(found, Paths::GetLBUserData(id)).fields, id);
                if (me.TeamID != old) return {};
                Batch batch;
                if (!old.empty() && of(found, Paths::GetLBTeamData(old)).exists()) {
                    const TeamDetail team(of(found, Paths::GetLBTeamData(old)).fields, old);
                    const auto ids = othersIn(team, id);
                    if (ids != listed) return {};  // somebody has joined since; the next attempt counts them
                    std::vector<LBUserDetail> members;
                    for (const std::string& member : ids) {
                        members.emplace_back(of(found, Paths::GetLBUserData(member)).fields, member);
                        if (members.back().TeamID != old) members.pop_back();
                    }
                    sortBestFirst(members, [](const LBUserDetail& member) { return member.ReachLevel; });
                    leaveTeam(batch, found, me, team, members);
                }
                FieldValues mine{{"TeamID", next}, {"LastUpdateTime", UserManager::unixNow()}};
                if (!old.empty())
                    mine.insert(
                        {{"Request", 0}, {"TrmScrore", 0}, {"TeamTrmScore", 0}, {"WeeklyContestPrefsDataString", ""}});
                mine.insert({"IsUserRemovedBytheLeader", ""});
                batch.update(Paths::GetLBUserData(id), mine);
                if (next.empty()) return batch;

                const Document& teamDocument = of(found, Paths::GetLBTeamData(next));
                if (founded.TeamID.empty() != teamDocument.exists()) return {};
                TeamDetail team = founded.TeamID.empty() ? TeamDetail(teamDocument.fields, next) : founded;
                auto ids = team.memberIds();
                std::erase(ids, id);
                ids.push_back(id);
                team.TeamUserIDs = joinIds(ids);
                team.Member = int(ids.size());
                team.TeamScore += me.ReachLevel;
                team.LastUpdateTime = UserManager::unixNow();
                if (founded.TeamID.empty()) {
                    batch.update(teamDocument.path, {{"TeamUserIDs", team.TeamUserIDs},
                                                     {"Member", team.Member},
                                                     {"TeamScore", team.TeamScore},
                                                     {"LastUpdateTime", team.LastUpdateTime}});
                } else {
                    team.Leader = id;
                    batch.set(teamDocument.path, team.ToDictionary());
                }
                const MessageType notice =
                    founded.TeamID.empty() ? MessageType::JoinedTeamType : MessageType::StartNewTeamType;
                Team_Chat_Operations::add(batch, of(found, Paths::GetChatUserDoc(next, id)),
                                          MessageSendHalper::notice(notice, me, next));
                return batch;
            });
    }
    if (changed) finish(next, hasLeft);
    done.give(changed);
}

}  // namespace vantorel
