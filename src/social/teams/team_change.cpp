/*
 * Gives team operations one way to read documents, decide and commit, and helpers that fill the
 * batch. changeTeams() lets the caller's function decide on the documents through TeamDocuments,
 * and reports the outcome as a Refusal. resultOf() translates that for a payment, while
 * performTeamChange() shows it to the player. Special refusals travel as plain strings until
 * shownText() replaces them with a readable text.
 */
#include "social/teams/team_change.h"

#include <algorithm>
#include <stdexcept>

#include "core/game_utilities.h"
#include "core/time/server_time_check_controller.h"
#include "engine/scene/game.h"
#include "records/documents/document_paths.h"
#include "social/data/api_handler.h"
#include "social/data/current_user.h"
#include "social/data/document_changes.h"
#include "social/data/user_manager.h"
#include "social/friends/player_row.h"
#include "social/teams/loader_controller.h"
#include "social/teams/team_chat_operations.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

using Paths = FirebaseDocumentPaths;

// An operation must list each path that its decision asks for, or this throws. A document that was
// read but doesn't exist is still found here, which is what hasTeam() and hasPlayer() rely on.
const Document& TeamDocuments::at(const DocumentPath& path) const {
    const auto found = std::ranges::find(found_, path, &Document::path);
    if (found == found_.end()) throw std::logic_error(path.text() + " was not read");
    return *found;
}
bool TeamDocuments::hasTeam(const std::string& id) const { return at(Paths::GetLBTeamData(id)).exists(); }
TeamDetail TeamDocuments::team(const std::string& id) const { return {at(Paths::GetLBTeamData(id)).fields, id}; }
const Document& TeamDocuments::record(const std::string& player) const { return at(Paths::GetLBUserData(player)); }
bool TeamDocuments::hasPlayer(const std::string& id) const { return record(id).exists(); }
LBUserDetail TeamDocuments::player(const std::string& id) const { return {record(id).fields, id}; }
const Document& TeamDocuments::messages(const std::string& team, const std::string& sender) const {
    return at(Paths::GetChatUserDoc(team, sender));
}

const Document& TeamDocuments::mail(const std::string& player) const { return at(Paths::GetLBLifeUserData(player)); }

// The three special refusals are told apart by their text alone. They must differ from each other
// and from any message meant for the player.
const Refusal& outdated() {
    static const Refusal text = "outdated";
    return text;
}
const Refusal& unconfirmed() {
    static const Refusal text = "unconfirmed";
    return text;
}
const Refusal& unread() {
    static const Refusal text = "unread";
    return text;
}
bool isUndecided(const Refusal& refusal) { return refusal == unconfirmed() || refusal == unread(); }
std::string shownText(const Refusal& refusal) {
    return refusal == outdated() || isUndecided(refusal) ? somethingWentWrong() : refusal;
}
Refusal somethingWentWrong() { return GetLocalizedString("Something Went Wrong ! Please Try Again Later !"); }

Answer<Refusal> changeTeams(const char* operation, std::vector<DocumentPath> paths, DecideTeamChange decide,
                            double timeout) {
    Answer<Refusal> answer;
    // This stays "unread" if the reading fails and `decide` is never called.
    const auto refusal = std::make_shared<Refusal>(unread());
    const Answer<bool> changed = changeDocuments(
        operation, std::move(paths),
        [decide, refusal](const std::vector<Document>& found) -> std::optional<Batch> {
            // TeamDocuments only refers to `found`, so `decide` must not keep it for later. If
            // `decide` runs again, its last refusal counts.
            Batch batch;
            *refusal = decide(TeamDocuments(found), batch);
            return refusal->empty() ? std::optional(batch) : std::nullopt;
        },
        {}, {}, timeout);
    // An empty refusal after a failed change means that `decide` had agreed, so the write may have
    // been sent. Hence it becomes "unconfirmed" and not a plain refusal.
    run(lastingHost(), [=]() -> Routine {
        if (co_await changed)
            answer.give("");
        else
            answer.give(refusal->empty() ? unconfirmed() : *refusal);
    });
    return answer;
}

Answer<WriteResult> resultOf(Answer<Refusal> answer, std::shared_ptr<Refusal> refusal) {
    Answer<WriteResult> done;
    run(lastingHost(), [=]() -> Routine {
        *refusal = co_await answer;
        // The refusal is set before this wakes the payment. "unread" counts as Refused, because
        // without the documents no write was sent, so the note can be dropped.
        done.give(refusal->empty()            ? WriteResult::Done
                  : *refusal == unconfirmed() ? WriteResult::Unknown
                                              : WriteResult::Refused);
    });
    return done;
}

bool refusesTeamChanges() {
    if (refusesFriends()) return true;
    if (!isSocialOff() && !CurrentUser::User()->ID.empty()) return false;
    ToastMessageController::ShowToastMessage("Please wait!");
    return true;
}

Answer<bool> performTeamChange(const char* success, std::function<Answer<Refusal>()> operation) {
    // The operation isn't even started then, and the spinner doesn't show.
    if (refusesTeamChanges()) return Answer(false);
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        // The spinner stays until the operation answers, so it has to answer on failure too. With
        // a null `success`, a change that worked shows no toast.
        state<LoaderController>().On();
        const Refusal refusal = co_await operation();
        state<LoaderController>().Off();
        if (!refusal.empty())
            ToastMessageController::ShowToastMessage(shownText(refusal), false);
        else if (success)
            ToastMessageController::ShowToastMessage(success);
        done.give(refusal.empty());
    });
    return done;
}

void addNotice(Batch& batch, const Document& messages, MessageType type, const LBUserDetail& sender,
               const std::string& team, FieldValues fields) {
    // The removals and the new notice go into one batch, so they are committed together. add()
    // still gets the document as it was read, with the old messages in it.
    if (!fields.empty()) batch.merge(messages.path, std::move(fields));
    Team_Chat_Operations::add(batch, messages, MessageSendHalper::notice(type, sender, team));
}

FieldValues withoutMessages(const Document& messages, MessageType type) {
    // Fields that can't be read as a message are left alone. A missing document gives an empty
    // result, for which addNotice() merges nothing.
    FieldValues gone;
    if (messages.exists())
        for (const auto& [field, value] : messages.fields.map())
            if (const auto message = StoredMessage::read(value); message && message->type == type)
                gone.emplace(field, removed());
    return gone;
}

bool hasEnded(const std::string& requestToJoin) {
    return ServerTimeCheckController::isDateSure() && hasRequestToJoinEnded(requestToJoin, GameUtilities::Now());
}

void addRemoval(Batch& batch, const TeamDetail& team, const std::string& player) {
    // This changes the player's record only, so the caller has to take them off the team's list.
    // Team t1 named Foxes is noted as "t1:Foxes".
    batch.update(Paths::GetLBUserData(player), {{"TeamID", ""},
                                                {"IsUserRemovedBytheLeader", team.TeamID + ":" + team.TeamName},
                                                {"LastUpdateTime", UserManager::unixNow()}});
}

std::vector<std::string> othersIn(const TeamDetail& team, const std::string& id) {
    std::vector<std::string> others;
    // The order of the list is kept: a, b, b, c without a gives b, c. An id that makes no valid
    // path is skipped, as its record could not be read.
    for (const std::string& each : team.memberIds())
        if (each != id && Paths::GetLBUserData(each) && !std::ranges::count(others, each)) others.push_back(each);
    return others;
}

}  // namespace vantorel
