// The operations of TeamMembership for leaders and co-leaders.
#include <algorithm>

#include "connection/cloud.h"
#include "core/waiting.h"
#include "records/documents/document_paths.h"
#include "social/data/all_teams.h"
#include "social/data/all_users.h"
#include "social/data/api_handler.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/document_changes.h"
#include "social/data/leaderboard_delegates.h"
#include "social/data/user_manager.h"
#include "social/teams/current_team_chat_manager.h"
#include "social/teams/team_change.h"
#include "social/teams/team_chat_operations.h"
#include "social/teams/team_membership.h"
#include "social/teams/team_repair.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

constexpr double LongestLoading = 5;  // real seconds until the chat's first part has come

// Keeps the order of the ids, so callers can append further paths and still know where the players
// are.
std::vector<DocumentPath> playersIn(const std::vector<std::string>& ids) {
    std::vector<DocumentPath> paths;
    for (const std::string& id : ids) paths.push_back(Paths::GetLBUserData(id));
    return paths;
}

/// Removes a player from the team. Its score stays at least the level of the player who removes them.
void removeMember(const TeamDocuments& found, Batch& batch, const TeamDetail& team, const std::string& id,
                  int myLevel) {
    // The count below is taken from the shortened list and not from the stored number, so the two
    // agree after the write.
    auto ids = team.memberIds();
    std::erase(ids, id);
    int score = team.TeamScore;
    // If the player's record is missing or names another team, only the list is put right: their
    // level isn't subtracted and their record gets no removal.
    if (found.hasPlayer(id) && found.player(id).TeamID == team.TeamID) {
        score -= found.player(id).ReachLevel;
        addRemoval(batch, team, id);
    }
    // With a score of 100, a removed player at level 30 and a remover at level 80, 70 would
    // remain, so 80 is written. The role of co-leader is emptied if its holder is no longer in the
    // list, which is how removing the co-leader also ends the role.
    batch.update(Paths::GetLBTeamData(team.TeamID),
                 {{"TeamUserIDs", joinIds(ids)},
                  {"Member", int(ids.size())},
                  {"TeamScore", std::max(score, myLevel)},
                  {"CoLeader", std::ranges::count(ids, team.CoLeader) ? team.CoLeader : ""},
                  {"LastUpdateTime", UserManager::unixNow()}});
}

/// Stays unconfirmed when the member changes these documents all the time.
Answer<Refusal> removeWithNotice(const std::string& id, const std::string& playerId) {
    const std::string me = CurrentUser::User()->ID;
    // The remover's own record is among the documents because removeMember needs their level as
    // the lowest score.
    return changeTeams("KickMember",
                       {Paths::GetLBTeamData(id), Paths::GetLBUserData(me), Paths::GetLBUserData(playerId),
                        Paths::GetChatUserDoc(id, playerId)},
                       [=](const TeamDocuments& found, Batch& batch) {
                           const TeamDetail team = found.team(id);
                           // Leader and co-leader may both remove, but neither themselves nor the
                           // leader. A player who is no longer listed, perhaps because they have
                           // just left, is refused too.
                           if ((team.Leader != me && team.CoLeader != me) || team.Leader == playerId ||
                               playerId == me || !team.lists(playerId))
                               return somethingWentWrong();
                           removeMember(found, batch, team, playerId, found.player(me).ReachLevel);
                           const Document& messages = found.messages(id, playerId);
                           // The notice takes the place of the player's requests for lives:
                           // addNotice gets the fields without them. Who already belongs elsewhere
                           // gets no notice here.
                           if (found.hasPlayer(playerId) && found.player(playerId).TeamID == id)
                               addNotice(batch, messages, MessageType::LeaveType, found.player(playerId), id,
                                         withoutMessages(messages, MessageType::RequestingHeartType));
                           return Refusal();
                       });
}

/// Replaces the co-leader, with a notice for the old and the new one. An empty id takes the role away.
Answer<Refusal> changeCoLeader(const std::string& playerId, const char* notAllowed) {
    // The routine fills this answer later, while the caller already holds it. Each way through the
    // routine has to give it a refusal, which is empty on success.
    Answer<Refusal> answer;
    run(lastingHost(), [=]() -> Routine {
        const std::string me = CurrentUser::User()->ID, id = CurrentUser::User()->TeamID;
        // This first read only finds out who the co-leader is, because the paths for the change
        // must be known before it starts. The change itself checks the team again.
        const auto [reply, document] = co_await documents()->get(Paths::GetLBTeamData(id));
        const std::string old = TeamDetail(document.fields, id).CoLeader;
        std::vector<std::string> changed;
        // Either id may be empty: `old` if there was no co-leader, `playerId` on a demotion. An id
        // without a path is left out, and so is the leader.
        for (const std::string& player : {old, playerId})
            if (player != me && Paths::GetLBUserData(player)) changed.push_back(player);
        std::vector<DocumentPath> paths = playersIn(changed);
        for (const std::string& player : changed) paths.push_back(Paths::GetChatUserDoc(id, player));
        paths.push_back(Paths::GetLBTeamData(id));

        // Shared by both attempts below, so that they write the same fields.
        const auto replace = [=](Batch& batch) {
            batch.update(Paths::GetLBTeamData(id),
                         {{"CoLeader", playerId}, {"LastUpdateTime", UserManager::unixNow()}});
        };
        Refusal refusal = co_await changeTeams("ChangeCoLeader", paths, [=](const TeamDocuments& found, Batch& batch) {
            const TeamDetail team = found.team(id);
            if (team.Leader != me) return GetLocalizedString(notAllowed);
            // The documents were chosen for `old`, so another co-leader by now means that the
            // wrong players would get notices. Choosing the present co-leader again is refused,
            // and so is an empty id when nobody has the role. A new co-leader must be in the
            // team's list.
            if (team.CoLeader != old || playerId == old || playerId == me ||
                (!playerId.empty() && !team.lists(playerId)))
                return somethingWentWrong();
            replace(batch);
            // With old A and new B, A gets the demotion and B the promotion. A player whose record
            // is missing gets no notice, but the role changes all the same.
            for (const std::string& player : changed)
                if (found.hasPlayer(player))
                    addNotice(batch, found.messages(id, player),
                              player == playerId ? MessageType::PromoteType : MessageType::DemoteType,
                              found.player(player), id);
            return Refusal();
        });
        // The notices have names. Who changes the own name all the time can't stay the co-leader.
        if (isUndecided(refusal))
            refusal = co_await changeTeams("ChangeCoLeaderAlone", {}, [=](const TeamDocuments&, Batch& batch) {
                // This attempt names no documents to read, so other players' writes to their
                // records can't hold it up. It also writes no notices.
                replace(batch);
                return Refusal();
            });
        answer.give(refusal);
    });
    return answer;
}

// Each form gives the same five keys. addEdited relies on this when it looks up each field in the
// map of the earlier form.
Data::Map fieldsOf(const TeamForm& form) {
    return {{"TeamName", form.name},
            {"TeamDESC", form.description},
            {"TeamType", nameOf(form.type)},
            {"RequiredLevel", form.requiredLevel},
            {"TeamIcon", form.icon}};
}

/// Writes only what differs from `last`, if there is one.
void addEdited(Batch& batch, const std::string& id, const TeamForm& form, const std::optional<TeamForm>& last = {}) {
    Data::Map fields = fieldsOf(form);
    if (last)
        std::erase_if(fields,
                      [seen = fieldsOf(*last)](const auto& field) { return seen.at(field.first) == field.second; });
    // Added after the comparison, because the earlier form's map has no such key to look up. It
    // also means that an edit without differences still writes the time.
    fields.emplace("LastUpdateTime", UserManager::unixNow());
    batch.update(Paths::GetLBTeamData(id), fields);
}

/// Nobody has to ask for a public team, so it removes the requests in these messages.
Refusal applyForm(const TeamDocuments& found, Batch& batch, const std::string& id, const TeamForm& filledIn,
                  const std::optional<TeamForm>& last, const std::vector<Document>& asking) {
    const TeamDetail team = found.team(id);
    // With `last`, what somebody else has changed in the meantime survives unless this edit
    // touches the same field. Without it, the form replaces all five fields.
    const TeamForm form = last ? filledIn.changesOn(TeamForm(team), *last) : filledIn;
    const std::string& me = CurrentUser::User()->ID;
    if (team.Leader != me) return somethingWentWrong();
    // Compares the merged form with the stored one, so an edit that the store already contains is
    // reported as no change and leaves no notice.
    if (TeamForm(team) == form) return GetLocalizedString("Please Modify TeamDetails!");
    addEdited(batch, id, form);
    // The requests go in the same batch that opens the team. `asking` holds the messages as the
    // chat had loaded them, not as read for this change.
    for (const Document& sender : asking)
        batch.update(sender.path, withoutMessages(sender, MessageType::RequestToJoinTeamType));
    addNotice(batch, found.messages(id, me), MessageType::ModifyTeamType, found.player(me), id);
    return "";
}

/// Returns the messages of those who have asked to join, as far as the chat is loaded. Former members may have written
/// so much that reading all of it would take a slow line half a minute.
std::vector<Document> whoHasAsked() {
    const auto& chat = state<CurrentTeam_ChatManager>();
    const TeamDetail& team = *CurrentTeam::Team();
    std::vector<Document> asking;
    for (const DocumentPath& sender : chat.senders()) {
        // A member needs no request, so what members have written is skipped without a look at
        // their messages.
        if (team.lists(sender.id())) continue;
        const Document messages = chat.messagesOf(team.TeamID, sender.id());
        // withoutMessages gives no fields if there is no message of the type, so a result that
        // isn't empty means that this sender has a request.
        if (!withoutMessages(messages, MessageType::RequestToJoinTeamType).empty()) asking.push_back(messages);
    }
    return asking;
}

/// Nothing follows a team that is neither the player's nor among the best, so it may have changed since it was loaded.
void updateLoaded(const TeamDetail& team, const std::vector<Document>& players) {
    // An empty list gives nothing to compare the loaded members with. The player's own team is
    // left to what follows it.
    if (team.memberIds().empty() || team.TeamID == CurrentUser::User()->TeamID) return;
    // Members who have gone lose the team first, and then the listed players get their records as
    // just read. The current user's record is left out of this second step.
    for (const Player& member : AllTeams::GetTeamMembers(team.TeamID))
        if (!team.lists(member->ID)) member->TeamID.clear();
    for (const Document& player : players)
        if (player.exists() && !CurrentUser::isMe(player.id()))
            AllUsers::AddOrUpdateUserToAllUser(UserManager::recordOf(player));
    // The team is stored before the listeners hear of it, because a listener such as
    // AboutLeaveTeamPopup looks it up in AllTeams and would otherwise show the old facts.
    const auto loaded = std::make_shared<TeamDetail>(team);
    AllTeams::AddOrUpdateTeamToAllTeam(loaded);
    LeaderBoardTeamDelegates::onUpdateTeam().raise(loaded);
}

}  // namespace

// Checks the form before anything is sent, then makes the change in up to two attempts. `last` is
// the form as the leader first saw it, if known, and decides which fields count as edited.
Answer<bool> TeamMembership::edit(const TeamForm& form, const std::optional<TeamForm>& last) {
    if (refusesTeamChanges()) return Answer(false);
    if (const Refusal problem = form.problem(); !problem.empty()) {
        ToastMessageController::ShowToastMessage(problem, false);
        return Answer(false);
    }
    return performTeamChange(translatable("Team has been Modified Sucessfully"), [=] {
        Answer<Refusal> answer;
        run(lastingHost(), [=]() -> Routine {
            const std::string me = CurrentUser::User()->ID, id = CurrentUser::User()->TeamID;
            // Only the step from private to public needs the requests. Any other edit skips the
            // chat and the wait for it.
            const bool opens =
                form.type == SelectTeamType::Public && CurrentTeam::Team()->TeamType == nameOf(SelectTeamType::Private);
            auto& chat = state<CurrentTeam_ChatManager>();
            if (opens) {
                chat.ListenMyTeamChat();  // unless it does already
                // The loading state names what is still to come: All means that nothing has
                // arrived, None that nothing is left.
                const auto isLoaded = [&chat] { return chat.loading() != ChatLoading::All; };
                co_await untilOrAtMost(LongestLoading, [&] { return isLoaded() || isSocialOff(); });
                // If the time runs out while the connection holds, the edit goes on with whatever
                // has arrived, and the clean-up at the end takes care of the rest. It gives up
                // only when offline with no chat at all.
                if (!isLoaded() && isSocialOff()) {
                    answer.give(GetLocalizedString("Server Error, Please Modify After sometimes!"));
                    co_return;
                }
            }
            const std::vector<Document> asking = opens ? whoHasAsked() : std::vector<Document>();
            const bool isPart = opens && chat.loading() != ChatLoading::None;  // as of now: the rest may come meanwhile
            // The leader's own record and messages are read for the notice, and the team for the
            // check of the role and the merge.
            Refusal refusal = co_await changeTeams(
                "ModifyTeam", {Paths::GetLBTeamData(id), Paths::GetLBUserData(me), Paths::GetChatUserDoc(id, me)},
                [=](const TeamDocuments& found, Batch& batch) {
                    return applyForm(found, batch, id, form, last, asking);
                });
            // A server shows only the last hundred requests, and the rest when these are gone.
            constexpr size_t Many = 50;
            // With the chat fully loaded and 49 senders, the batch has covered them all. From 50
            // senders on, or with part of the chat still to come, a separate deletion follows.
            bool requestsStay = isPart || asking.size() >= Many;
            // Strangers who join and leave, or ask and withdraw all the time, can't keep a team open or closed.
            if (isUndecided(refusal)) {
                // The second attempt leaves the requests alone, so if the team opens, all of them
                // are still to be deleted.
                requestsStay = opens;
                refusal = co_await changeTeams("ModifyTeamAlone", {}, [=](const TeamDocuments&, Batch& batch) {
                    // There is no fresh team to merge with here, so the fields that equal `last`
                    // are left out instead and keep their stored values.
                    addEdited(batch, id, form, last);
                    return Refusal();
                });
            }
            // Starts only after the team has changed, since a refused edit must leave the requests
            // in place. The answer doesn't wait for the deletion.
            if (refusal.empty() && requestsStay) Team_Chat_Operations::DeleteAllRequestToJoinMessages(id);
            answer.give(refusal);
        });
        return answer;
    });
}

// Admits a player in one batch: the team's list, count and score, the player's own record, and the
// notice in place of the request. The checks use the documents read for this change, not the
// message that was tapped.
Answer<bool> TeamMembership::accept(const MessageTypesClass& request) {
    return performTeamChange(nullptr, [request] {
        const std::string me = CurrentUser::User()->ID, id = CurrentUser::User()->TeamID, player = request.UserID;
        return changeTeams(
            "AcceptJoinRequest",
            {Paths::GetLBTeamData(id), Paths::GetLBUserData(player), Paths::GetChatUserDoc(id, player)},
            [=](const TeamDocuments& found, Batch& batch) {
                TeamDetail team = found.team(id);
                const Document& messages = found.messages(id, player);
                const FieldValues requests = withoutMessages(messages, MessageType::RequestToJoinTeamType);
                // No request left means that it has been withdrawn or answered since the chat
                // showed it.
                if (team.Leader != me || requests.empty() || !found.hasPlayer(player)) return somethingWentWrong();
                // Tested before the player is added, so a team one short of the limit takes one
                // more and the next is refused.
                if (int(team.memberIds().size()) >= TeamDetail::MaxPlayersCountForTeam_New)
                    return GetLocalizedString("Team is full!");
                const LBUserDetail joining = found.player(player);
                if (!joining.TeamID.empty()) return GetLocalizedString("User has been already Joined other team!");
                auto ids = team.memberIds();
                // Erasing first keeps the id from standing twice in a list that already names the
                // player.
                std::erase(ids, player);
                ids.push_back(player);
                batch
                    .update(Paths::GetLBTeamData(id), {{"TeamUserIDs", joinIds(ids)},
                                                       {"Member", int(ids.size())},
                                                       {"TeamScore", team.TeamScore + joining.ReachLevel},
                                                       {"LastUpdateTime", UserManager::unixNow()}})
                    .update(Paths::GetLBUserData(player), {{"TeamID", id}, {"LastUpdateTime", UserManager::unixNow()}});
                // addNotice starts from the fields without the request, so the chat doesn't show
                // both the request and the notice.
                addNotice(batch, messages, MessageType::JoinedTeamType, joining, id, requests);
                return Refusal();
            });
    });
}

Answer<bool> TeamMembership::refuse(const MessageTypesClass& request) {
    return performTeamChange(nullptr, [request] {
        const std::string id = CurrentUser::User()->TeamID, player = request.UserID;
        return changeTeams(
            "RefuseJoinRequest", {Paths::GetChatUserDoc(id, player)}, [=](const TeamDocuments& found, Batch& batch) {
                const Document& messages = found.messages(id, player);
                const FieldValues requests = withoutMessages(messages, MessageType::RequestToJoinTeamType);
                // If the request has already gone, nothing is written, and this isn't reported as
                // an error: the result is what the leader wanted.
                if (!requests.empty()) batch.update(messages.path, requests);
                return Refusal();
            });
    });
}

// Tries the full removal first, with the new score and a notice. Only if that stays undecided does
// a plain removal follow. A clear refusal ends it.
Answer<bool> TeamMembership::remove(const std::string& playerId) {
    return performTeamChange(translatable("User has been removed"), [=] {
        Answer<Refusal> answer;
        run(lastingHost(), [=]() -> Routine {
            const std::string id = CurrentUser::User()->TeamID;
            Refusal refusal = co_await removeWithNotice(id, playerId);
            if (isUndecided(refusal)) {  // the store can take the player off the list itself
                // Read once, outside the change, so the second attempt depends on no document that
                // the player could keep altering. If this read fails, the undecided result stands.
                const auto [reply, document] = co_await documents()->get(Paths::GetLBTeamData(id));
                const auto byRecord = [=, team = TeamDetail(document.fields, id)](const TeamDocuments&, Batch& batch) {
                    addRemoval(batch, team, playerId);
                    return Refusal();
                };
                // Without the team's name, the store would refuse the notice.
                if (reply) refusal = co_await changeTeams("KickMemberByRecord", {}, byRecord);
            }
            answer.give(refusal);
        });
        return answer;
    });
}

Answer<bool> TeamMembership::promote(const std::string& playerId) {
    return performTeamChange(translatable("User has been promoted by you"),
                             [=] { return changeCoLeader(playerId, translatable("You can't promote!")); });
}

// A team has a single co-leader, so the id isn't needed: an empty one takes the role from whoever
// holds it.
Answer<bool> TeamMembership::demote(const std::string& /*playerId*/) {
    return performTeamChange(translatable("User has been demoted"),
                             [] { return changeCoLeader("", translatable("You can't demote!")); });
}

// Reads the team and its listed players, brings the loaded copies up to date and writes what
// repairOf finds to correct. AboutJoinTeamPopup calls it when it opens a team, without waiting for
// the answer.
Answer<bool> TeamMembership::repair(const std::string& teamId) {
    const std::string me = CurrentUser::User()->ID;
    if (isSocialOff() || !Paths::GetLBTeamData(teamId)) return Answer(false);
    Answer<bool> answer;
    run(lastingHost(), [=]() -> Routine {
        const auto [reply, document] = co_await documents()->get(Paths::GetLBTeamData(teamId));
        const std::vector<std::string> listed = othersIn(TeamDetail(document.fields, teamId), "");
        auto paths = playersIn(listed);
        // repairOf also gets the current user's id, so their record is read even if the list
        // doesn't name them. A listed user isn't read twice.
        if (!me.empty() && !std::ranges::count(listed, me)) paths.push_back(Paths::GetLBUserData(me));
        // The team has to come last: the change below takes the last document as the team and all
        // before it as players.
        paths.push_back(Paths::GetLBTeamData(teamId));
        answer.give(co_await changeDocuments(
            "RepairTeam", paths, [=](const std::vector<Document>& found) -> std::optional<Batch> {
                const std::vector<Document> players(found.begin(), found.end() - 1);
                const TeamDetail team(found.back().fields, teamId);
                // Comes before the checks, so the screen gets the fresh facts even when nothing is
                // written.
                updateLoaded(team, players);
                // The players were chosen from the first read. If the list has changed since,
                // their records no longer match it, and a repair could judge somebody whose record
                // wasn't read.
                if (othersIn(team, "") != listed) return {};
                Batch batch = repairOf(found.back(), players, me);
                return batch.writes.empty() ? std::nullopt : std::optional(std::move(batch));
            }));
    });
    return answer;
}

}  // namespace vantorel
