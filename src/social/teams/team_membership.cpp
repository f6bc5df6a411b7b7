#include "social/teams/team_membership.h"

#include <algorithm>
#include <optional>

#include "connection/cloud.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "records/documents/document_paths.h"
#include "records/players/published_field.h"
#include "social/data/all_users_listener.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/current_user_data_manager.h"
#include "social/data/directory.h"
#include "social/data/document_changes.h"
#include "social/data/team_module_scriptable.h"
#include "social/data/user_manager.h"
#include "social/teams/shared_payments.h"
#include "social/teams/team_change.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

constexpr int Attempts = 3;
constexpr double LongestAttempts = 5;  // real seconds, before the store does the rest
constexpr double LongestUpdate = 3;    // real seconds until the listeners have brought the player's change

/// Where the player goes from the present team.
struct Move {
    std::string team = {};                // empty to be in no team
    std::optional<TeamForm> founds = {};  // creates the team
    std::string from = {};                // the team that the player saw when moving
    bool isForGood = false;               // deletes the player's record, and the messages in the present team

    /// On a slow line, the player may have entered another team since, which the move must not end.
    bool mayLeave(const std::string& present) const {
        return isForGood || present.empty() || present == from || present == team;
    }
};

Refusal inOtherTeam() { return GetLocalizedString("You Already joined in Other Team!"); }

/// Takes the player out of the team, or deletes it if nobody else is left.
Refusal leaveTeam(const TeamDocuments& found, Batch& batch, const LBUserDetail& me,
                  const std::vector<std::string>& listed, bool deletesMessages) {
    TeamDetail team = found.team(me.TeamID);
    std::vector<LBUserDetail> members;
    for (const std::string& id : othersIn(team, me.ID))
        if (std::ranges::count(listed, id) == 0)
            members.emplace_back(Data(), id);  // has just entered
        else if (found.player(id).TeamID == me.TeamID)
            members.push_back(found.player(id));
    for (const std::string& id : listed)
        batch.dependsOn(Paths::GetLBUserData(id), {});  // the rules see who is still in
    const Document& messages = found.messages(me.TeamID, me.ID);
    if (deletesMessages) batch.remove(messages.path);
    if (members.empty()) {
        batch.remove(Paths::GetLBTeamData(me.TeamID)).remove(Paths::GetLBTeamChatHistoryRoot(me.TeamID));
        return "";
    }
    sortBestFirst(members, [](const LBUserDetail& member) { return member.ReachLevel; });
    std::vector<std::string> ids;
    for (const LBUserDetail& member : members) ids.push_back(member.ID);
    team.leave(me.ReachLevel, me.Request, ids);
    batch.update(Paths::GetLBTeamData(me.TeamID), {{"TeamUserIDs", team.TeamUserIDs},
                                                   {"Member", team.Member},
                                                   {"TeamScore", team.TeamScore},
                                                   {"TeamRequest", team.TeamRequest},
                                                   {"Leader", team.Leader},
                                                   {"CoLeader", team.CoLeader},
                                                   {"LastUpdateTime", UserManager::unixNow()}});
    // The leader can edit the rest all the time.
    batch.dependsOn(Paths::GetLBTeamData(me.TeamID), {"TeamUserIDs", "Member", "TeamRequest", "Leader", "CoLeader"});
    if (!deletesMessages)
        addNotice(batch, messages, MessageType::LeaveType, me, me.TeamID,
                  withoutMessages(messages, MessageType::RequestingHeartType));
    return "";
}

Refusal foundTeam(const TeamDocuments& found, Batch& batch, const LBUserDetail& me, const Move& move) {
    if (found.hasTeam(move.team)) return outdated();  // the id is taken
    TeamDetail team;
    move.founds->applyTo(team);
    team.TeamID = move.team;
    team.Leader = team.TeamUserIDs = me.ID;
    team.Member = 1;
    team.TeamScore = me.ReachLevel;
    team.Country = me.Country;
    team.LastUpdateTime = UserManager::unixNow();
    batch.set(Paths::GetLBTeamData(move.team), team.ToDictionary());
    addNotice(batch, found.messages(move.team, me.ID), MessageType::StartNewTeamType, me, move.team);
    return "";
}

/// Returns why the player can't be in this team, whether it is public or private.
Refusal refusalToJoin(const TeamDetail& team, const LBUserDetail& me) {
    if (team.TeamID == me.TeamID) return GetLocalizedString("It's Your team!");
    if (team.isFull()) return GetLocalizedString("Team is full!");
    if (me.ReachLevel < team.RequiredLevel) return GetLocalizedString("Your level is not enough for this team!");
    return "";
}

Refusal joinTeam(const TeamDocuments& found, Batch& batch, const LBUserDetail& me, const std::string& id) {
    if (!found.hasTeam(id)) return GetLocalizedString("Team has been removed!");
    const TeamDetail team = found.team(id);
    if (const Refusal refusal = refusalToJoin(team, me); !refusal.empty()) return refusal;
    if (team.TeamType == "Private")
        return me.TeamID.empty() ? somethingWentWrong()  // it was public a moment ago
                                 : GetLocalizedString("First You have to Leave Your Current Team");
    auto ids = team.memberIds();
    std::erase(ids, me.ID);
    ids.push_back(me.ID);
    batch.update(Paths::GetLBTeamData(id), {{"TeamUserIDs", joinIds(ids)},
                                            {"Member", int(ids.size())},
                                            {"TeamScore", team.TeamScore + me.ReachLevel},
                                            {"LastUpdateTime", UserManager::unixNow()}});
    batch.dependsOn(Paths::GetLBTeamData(id), {"TeamUserIDs", "Member", "RequiredLevel", "TeamType"});
    addNotice(batch, found.messages(id, me.ID), MessageType::JoinedTeamType, me, id);
    return "";
}

/// Returns the fields that end with a team. They keep only what was won without one, which counts for the next.
FieldValues wonWithoutTeam(LBUserDetail me) {
    const bool hadTeam = !me.TeamID.empty() || CurrentTeam::hasEventsOfOther("");
    std::vector<const PublishedField*> fields;
    std::ranges::copy_if(PublishedField::all(), std::back_inserter(fields),
                         [](const PublishedField* field) { return field->rules.endsWithTeam; });
    if (hadTeam)
        for (const PublishedField* field : fields) field->set(me, {});
    me.TeamID.clear();
    CurrentUserDataManager::publishForTeam(me);
    FieldValues values;
    for (const PublishedField* field : fields) values.insert({field->key, field->in(me)});
    return values;
}

/// Returns what changes in the player's record.
FieldValues ownFields(const std::string& team, const LBUserDetail& me) {
    FieldValues mine = wonWithoutTeam(me);
    mine.insert({{"TeamID", team},
                 {"IsUserRemovedBytheLeader", ""},
                 {"Request", 0},
                 {"LastUpdateTime", UserManager::unixNow()}});
    return mine;
}

/// Changes the player's record and the next team, if there is one. The store takes the player out of the present team.
/// Its members can't prevent that by changing all the time what the game has read.
Answer<Refusal> moveByRecord(const std::string& id, const Move& move) {
    std::vector<DocumentPath> paths{Paths::GetLBUserData(id)};
    if (!move.team.empty()) {
        paths.push_back(Paths::GetLBTeamData(move.team));
        paths.push_back(Paths::GetChatUserDoc(move.team, id));
    }
    return changeTeams("LeaveTeamByRecord", paths, [=](const TeamDocuments& found, Batch& batch) {
        const LBUserDetail me = found.player(id);
        if (!move.mayLeave(me.TeamID)) return inOtherTeam();
        batch.update(Paths::GetLBUserData(id), ownFields(move.team, me))
            .dependsOn(Paths::GetLBUserData(id), {"TeamID"});
        return move.team.empty() ? Refusal() : joinTeam(found, batch, me, move.team);
    });
}

/// Takes over what a commit has changed in the player's record. Its listener may be late, or wait for the first
/// loading.
Answer<bool> readOwnRecord(const std::string& id) {
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        const auto [read, record] = co_await documents()->get(Paths::GetLBUserData(id));
        if (read && record.exists() && id == CurrentUser::User()->ID) state<AllUsersListener>().takeOwn(record);
        done.give(bool(read));
    });
    return done;
}

/// Leaves the present team and enters the next one in one commit.
Answer<Refusal> commitMove(const std::string& id, const Move& move) {
    Answer<Refusal> answer;
    run(lastingHost(), [=]() -> Routine {
        Refusal refusal = outdated();
        std::string old;
        const auto canLeaveByRecord = [&] { return !move.founds && !old.empty(); };
        const double latest = gameClock().realTime + LongestAttempts;
        for (int attempt = 0; attempt < Attempts && refusal == outdated() && gameClock().realTime < latest; attempt++) {
            // The members' documents say who still belongs to the old team, so their ids must be known first.
            const auto [readMe, myDocument] = co_await documents()->get(Paths::GetLBUserData(id));
            old = LBUserDetail(myDocument.fields, id).TeamID;
            if (!readMe || !myDocument.exists()) {
                refusal = somethingWentWrong();
                break;
            }
            if (old.empty() && move.team.empty()) {  // the player is out already, and the game hasn't heard of it yet
                refusal = "";
                break;
            }
            std::vector<DocumentPath> paths{Paths::GetLBUserData(id)};
            std::vector<std::string> listed;
            if (!old.empty()) {
                const auto [readTeam, oldDocument] = co_await documents()->get(Paths::GetLBTeamData(old));
                if (!readTeam) {
                    refusal = somethingWentWrong();
                    break;
                }
                listed = othersIn(TeamDetail(oldDocument.fields, old), id);
                for (const std::string& member : listed) paths.push_back(Paths::GetLBUserData(member));
                paths.push_back(Paths::GetLBTeamData(old));
                paths.push_back(Paths::GetChatUserDoc(old, id));
            }
            if (!move.team.empty() && move.team != old) {
                paths.push_back(Paths::GetLBTeamData(move.team));
                paths.push_back(Paths::GetChatUserDoc(move.team, id));
            }
            const auto decide = [=](const TeamDocuments& found, Batch& batch) {
                const LBUserDetail me = found.player(id);
                if (me.TeamID != old) return outdated();
                const bool leaves = !old.empty() && found.hasTeam(old);
                if (leaves && !move.mayLeave(old)) return inOtherTeam();
                if (move.isForGood)  // or a server would refuse to delete the messages, which others have answered
                    batch.remove(Paths::GetLBUserData(id));
                else  // team-mates who send lives meanwhile change the rest
                    batch.update(Paths::GetLBUserData(id), ownFields(move.team, me))
                        .dependsOn(Paths::GetLBUserData(id), {"TeamID"});

                Refusal refused;
                if (!move.team.empty())
                    refused = move.founds ? foundTeam(found, batch, me, move) : joinTeam(found, batch, me, move.team);
                if (refused.empty() && leaves) refused = leaveTeam(found, batch, me, listed, move.isForGood);
                return refused;
            };
            refusal =
                co_await changeTeams("LeaveTeam", paths, decide, canLeaveByRecord() ? LongestAttempts : LongestChange);
        }
        if (shownText(refusal) == somethingWentWrong() && canLeaveByRecord()) {
            refusal = co_await moveByRecord(id, move);
            if (refusal.empty()) TeamMembership::repair(old);  // a server of an earlier version still lists the player
        }
        if (refusal == inOtherTeam()) co_await readOwnRecord(id);  // or the next move would be refused, too
        if (refusal.empty() && !move.isForGood) {
            if (move.team.empty()) state<APIHandler>().IsUserLeaveTeam = true;
            // Otherwise a slow line would show the form of the old team to whoever has left it.
            co_await readOwnRecord(id);
            co_await untilOrAtMost(LongestUpdate, [&] {
                return CurrentUser::User()->TeamID == move.team && CurrentTeam::Team()->TeamID == move.team &&
                       !CurrentTeam::isLeaving();
            });
            // Team-mates see at once what a member who returns had won for them.
            if (!move.team.empty()) UserManager::UpdatedUserIfRequire();
        }
        answer.give(refusal);
    });
    return answer;
}

/// Draws a new id until it is free. The fee is paid only for a team that is stored.
Answer<Refusal> createFor(const std::string& id, const TeamForm& form) {
    Answer<Refusal> answer;
    run(lastingHost(), [=]() -> Routine {
        const auto refusal = std::make_shared<Refusal>(outdated());
        bool founded = false;
        for (int attempt = 0; attempt < Attempts && !founded && *refusal == outdated(); attempt++) {
            const Move move{TeamModuleScriptable::GetUniqueId(), form};
            SharedPayment fee;
            fee.kind = SharedPaymentKind::TeamFee;
            fee.player = id;
            fee.amount = TeamMembership::FoundingFee;
            fee.team = move.team;
            founded = co_await SharedPayments::payFor(fee, [=] { return resultOf(commitMove(id, move), refusal); });
        }
        answer.give(founded ? "" : *refusal);
    });
    return answer;
}

/// Returns whether the leader can still accept a request to join.
bool hasOpenRequest(const Document& messages) {
    return std::ranges::any_of(withoutMessages(messages, MessageType::RequestToJoinTeamType),
                               [](const auto& request) { return !hasEnded(request.first); });
}

Answer<bool> showRefusal(const Refusal& text) {
    ToastMessageController::ShowToastMessage(text, false);
    return Answer(false);
}

}  // namespace

Answer<bool> TeamMembership::create(const TeamForm& form) {
    UserManager::UpdatedUserIfRequire();  // the team's score begins with the player's level
    if (refusesTeamChanges()) return Answer(false);
    if (!trimmed(CurrentUser::User()->TeamID).empty()) return showRefusal(inOtherTeam());
    if (MyDB::GetRewardData(RewardType::Diamond) < FoundingFee)
        return showRefusal(GetLocalizedString("You don't have enough Diamonds to create Team!"));
    if (SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) < LevelRequireToCreateTeam)
        return showRefusal(GetLocalizedString("Please complete at least {0} level!", LevelRequireToCreateTeam));
    if (const Refusal problem = form.problem(); !problem.empty()) return showRefusal(problem);
    return performTeamChange(translatable("Congratulations, You have created a New team"),
                             [=] { return createFor(CurrentUser::User()->ID, form); });
}

Answer<bool> TeamMembership::join(const Team& team) {
    return performTeamChange(translatable("You Joined the Team"), [id = team->TeamID] {
        const Player& me = CurrentUser::User();
        return commitMove(me->ID, {.team = id, .from = me->TeamID});
    });
}

Answer<bool> TeamMembership::leave() {
    return performTeamChange(nullptr, [] {
        const Player& me = CurrentUser::User();
        return commitMove(me->ID, {.from = me->TeamID});
    });
}

Answer<bool> TeamMembership::forgetRemoval() {
    Answer<bool> done;
    run(lastingHost(), [done]() -> Routine {
        const std::string id = CurrentUser::User()->ID;
        const bool isForgotten = co_await changeDocuments(
            "ForgetRemoval", {Paths::GetLBUserData(id)},
            [id](const std::vector<Document>& found) -> std::optional<Batch> {
                const LBUserDetail me(found.front().fields, id);
                return me.TeamID.empty() ? std::optional(Batch().update(found.front().path, ownFields("", me)))
                                         : std::nullopt;
            });
        if (isForgotten) co_await readOwnRecord(id);
        done.give(isForgotten);
    });
    return done;
}

Routine TeamMembership::leaveForGood(std::string playerId) {
    const auto [read, record] = co_await documents()->get(Paths::GetLBUserData(playerId));
    if (record.exists() && !LBUserDetail(record.fields, playerId).TeamID.empty())
        co_await commitMove(playerId, {.isForGood = true});
}

Answer<bool> TeamMembership::ask(const Team& asked) {
    return performTeamChange(nullptr, [team = asked->TeamID] {
        const std::string id = CurrentUser::User()->ID;
        return changeTeams("SendJoinRequest",
                           {Paths::GetLBUserData(id), Paths::GetLBTeamData(team), Paths::GetChatUserDoc(team, id)},
                           [=](const TeamDocuments& found, Batch& batch) -> Refusal {
                               const LBUserDetail me = found.player(id);
                               const Document& messages = found.messages(team, id);
                               if (!found.hasTeam(team)) return GetLocalizedString("Team has been removed!");
                               if (const Refusal refusal = refusalToJoin(found.team(team), me); !refusal.empty())
                                   return refusal;
                               if (!me.TeamID.empty())
                                   return GetLocalizedString("First You have to Leave Your Current Team");
                               // The leader who accepts it can change nothing but the team in the player's record.
                               batch.update(Paths::GetLBUserData(id), wonWithoutTeam(me));
                               if (!hasOpenRequest(messages))
                                   addNotice(batch, messages, MessageType::RequestToJoinTeamType, me, team,
                                             withoutMessages(messages, MessageType::RequestToJoinTeamType));
                               return "";
                           });
    });
}

Listening TeamMembership::followRequest(const std::string& teamId, std::function<void(bool)> changed) {
    const DocumentPath own = Paths::GetChatUserDoc(teamId, CurrentUser::User()->ID);
    if (isSocialOff() || !own) return {};
    return documents()->listen(Query(own), [changed = std::move(changed)](const Snapshot& snapshot) {
        changed(std::ranges::any_of(snapshot.documents, hasOpenRequest));
    });
}

}  // namespace vantorel
