/*
 * Pays a player for helping a team-mate or claiming a gift, and clears away requests that no
 * longer matter. Both payments work alike: a routine describes the payment with a fresh write ID
 * and hands it to SharedPayments together with a change of the shared documents. That change
 * checks the documents as they are found, then either fills the batch or returns a refusal, which
 * the routine shows to the player. The two share one turn, so only one of them pays at a time.
 * Removal needs no turn, but it also judges by the documents found, not by what this device has
 * loaded.
 */
#include "social/teams/chat/chat_answers.h"

#include <algorithm>

#include "connection/cloud.h"
#include "core/game_utilities.h"
#include "core/waiting.h"
#include "progression/lives/heart_refill_timer.h"
#include "records/chat/chat_payloads.h"
#include "records/documents/document_paths.h"
#include "social/data/all_users.h"
#include "social/data/current_team.h"
#include "social/data/current_user.h"
#include "social/data/document_changes.h"
#include "social/data/social_signals.h"
#include "social/data/write_ids.h"
#include "social/teams/lives_mail.h"
#include "social/teams/shared_payments.h"
#include "social/teams/team_change.h"
#include "social/teams/team_chat_operations.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

// Rounds that help may take when its figures turn out to be outdated. Other refusals end it at
// once.
constexpr int Attempts = 3;

/// Each answer notes its id in the player's record, so a second one waits for the first. Otherwise they would hold each
/// other up on a slow line.
struct AnswerTurn {
    // Shared by help and claimGift. Whoever sets it must reach the line that clears it, or all
    // later answers wait forever. That is why the loop in help leaves with break and doesn't end
    // the routine.
    bool isTaken = false;
};

/// Adds the help to the request, the life to the mail, and one to the counts of both players and the team.
Refusal sendLife(const TeamDocuments& found, Batch& batch, const MessageTypesClass& request,
                 const SharedPayment& reward) {
    // All checks come before the first update, so a refusal leaves the batch empty. An empty
    // refusal means that the change may be written.
    const std::string& me = reward.player;
    const Document& messages = found.messages(request.TeamID, request.UserID);
    const auto stored = StoredMessage::read(messages[request.field()]);
    // The count was read before the payment began. If it was 7 then and is 8 now, another answer
    // has come between, and help must start again with the new count.
    if (found.player(me).Help != reward.helpsBefore) return outdated();
    if (!stored || stored->type != MessageType::RequestingHeartType || !found.hasPlayer(request.UserID))
        return somethingWentWrong();
    LifeRequest lives = LifeRequest::read(stored->text);
    // One reading of the clock serves both the check for today's help and the entry, so midnight
    // can't fall between them.
    const Date now = GameUtilities::Now();
    if (lives.isCompleteForTeam() || lives.isHelpedToday(me, now))
        return GetLocalizedString("This request has been answered already.");
    lives.addHelp(me, now.ticks);
    // The player's own count is written as a plain number, since it has just been compared: 7
    // becomes 8. The counts of the team-mate and the team are incremented instead, because others
    // may change them meanwhile and their present values aren't needed here.
    batch.update(messages.path, {{request.field(), nameOf(stored->type) + ":" + lives.text()}})
        .update(Paths::GetLBUserData(me),
                {{"Help", reward.helpsBefore + 1}, WriteIds::noted(found.record(me), reward.id)})
        .update(Paths::GetLBUserData(request.UserID), {{"Request", increment(1)}})
        .update(Paths::GetLBTeamData(request.TeamID), {{"Help", increment(1)}});
    // The life goes into the same batch as the entry in the request, so neither is written without
    // the other.
    LifeReqSendGetFunctionality::addLife(batch, found.mail(request.UserID), me);
    return "";
}

Refusal takeShare(const TeamDocuments& found, Batch& batch, const MessageTypesClass& gift, const SharedPayment& share) {
    const std::string& me = share.player;
    const Document& messages = found.messages(gift.TeamID, gift.UserID);
    const auto stored = StoredMessage::read(messages[gift.field()]);
    if (!stored || stored->type != MessageType::CookPassType) return somethingWentWrong();
    PassGift content = PassGift::read(stored->text);
    // The share was worked out from an earlier reading of the gift. If it differs now, the payment
    // would have the wrong amount.
    if (content.claimable() != share.amount) return outdated();
    if (std::ranges::count(content.claimers, me)) return GetLocalizedString("Already Claimed");
    // The claim in the gift and the write ID in the player's record go into one batch. The entry
    // among the claimers is what stops a second claim.
    content.claimers.push_back(me);
    batch.update(messages.path, {{gift.field(), nameOf(stored->type) + ":" + content.text()}})
        .update(Paths::GetLBUserData(me), {WriteIds::noted(found.record(me), share.id)});
    return "";
}

/// A public team needs no requests to join. Only leaders may delete them. Earlier games ask again only when the old
/// request is gone.
bool isObsoleteIn(const TeamDetail& team, const LBUserDetail& sender, const std::string& field, MessageType type,
                  const std::string& text) {
    // Only the leader's device finds a request to join obsolete, either because the team isn't
    // private or because the request has run out, which is judged by its field's name.
    if (type == MessageType::RequestToJoinTeamType)
        return (team.TeamType != nameOf(SelectTeamType::Private) || hasEnded(field)) && CurrentUser::isMe(team.Leader);
    // A request for lives is obsolete once its sender is in another team or in none, or it has all
    // its help. Other types of message are never obsolete.
    return type == MessageType::RequestingHeartType &&
           (sender.TeamID != team.TeamID || LifeRequest::read(text).isCompleteForTeam());
}

Answer<bool> refuse(const char* why) {
    ToastMessageController::ShowToastMessage(why);
    return Answer(false);
}

void showResult(bool done, const Refusal& refusal, int coins) {
    ToastMessageController::ShowToastMessage(
        done ? GetLocalizedString("Congratulations, You have got {0} Coins!", coins) : shownText(refusal), false);
}

}  // namespace

Answer<bool> ChatAnswers::help(const MessageTypesClass& request, Ref<Object> flyFrom) {
    if (refusesTeamChanges()) return Answer(false);
    // Helping takes no life from the player, but somebody without lives can't help.
    if (HeartRefillTimer::GetLife() <= 0) return refuse(translatable("Your Lfie is Empty!"));
    Answer<bool> done;
    // The ID is taken at the tap, so the payment stays with this player even if the routine has to
    // wait.
    run(lastingHost(), [=, me = CurrentUser::User()->ID]() -> Routine {
        // Nothing may suspend between the end of this wait and the next line, or two waiting
        // routines could both find the turn free.
        co_await until([] { return !state<AnswerTurn>().isTaken; });
        state<AnswerTurn>().isTaken = true;
        // Without the team, which its leader could edit all the time.
        const std::vector<DocumentPath> paths{Paths::GetLBUserData(me), Paths::GetLBUserData(request.UserID),
                                              Paths::GetChatUserDoc(request.TeamID, request.UserID),
                                              Paths::GetLBLifeUserData(request.UserID)};
        // It starts as outdated so that the loop lets the first round in. It is shared because the
        // change, which runs inside the payment, must leave its reason where this routine reads
        // it.
        const auto refusal = std::make_shared<Refusal>(outdated());
        bool helped = false;
        for (int attempt = 0; attempt < Attempts && !helped && *refusal == outdated(); attempt++) {
            // Each round reads the player's record again, since the count of helps in it is what
            // sendLife compares. The round also gets a write ID of its own.
            const auto [reply, own] = co_await documents()->get(Paths::GetLBUserData(me));
            *refusal = somethingWentWrong();
            if (!reply || !own.exists()) break;
            SharedPayment reward;
            reward.kind = SharedPaymentKind::Help;
            reward.player = me;
            reward.amount = HelpReward;
            reward.helpsBefore = LBUserDetail(own.fields, me).Help;
            reward.id = WriteIds::create();
            helped = co_await SharedPayments::payFor(
                reward,
                [=] {
                    const auto send = [=](const TeamDocuments& found, Batch& batch) {
                        return sendLife(found, batch, request, reward);
                    };
                    return resultOf(changeTeams("HelpTeamMate", paths, send), refusal);
                },
                flyFrom);
        }
        state<AnswerTurn>().isTaken = false;
        if (helped) state<SocialSignals>().helpedTeamMate.raise();
        showResult(helped, *refusal, HelpReward);
        done.give(helped);
    });
    return done;
}

// Judges by what is loaded. A message from an unknown sender or of another team counts as current,
// so it isn't taken for obsolete by mistake.
bool ChatAnswers::isObsolete(const MessageTypesClass& message) {
    const Player sender = AllUsers::GetUserDetail(message.UserID);
    const TeamDetail& team = *CurrentTeam::Team();
    return sender && team.TeamID == message.TeamID &&
           isObsoleteIn(team, *sender, message.field(), message.type(), message.Message);
}

// Checks each stored message of the sender again, because this device's data may lag behind the
// store. An empty result means that there is nothing to write.
Answer<bool> ChatAnswers::removeObsolete(const std::string& teamId, const std::string& senderId) {
    return changeDocuments(
        "DeleteMessage",
        {Paths::GetLBTeamData(teamId), Paths::GetLBUserData(senderId), Paths::GetChatUserDoc(teamId, senderId)},
        [=](const std::vector<Document>& documents) -> std::optional<Batch> {
            const TeamDocuments found(documents);
            const TeamDetail team = found.team(teamId);
            const LBUserDetail sender = found.player(senderId);
            const Document& messages = found.messages(teamId, senderId);
            if (!messages.exists()) return {};
            // Only the fields named here are removed. The sender's other messages stay, and so do
            // fields that can't be read as a message.
            FieldValues gone;
            for (const auto& [field, value] : messages.fields.map())
                if (const auto stored = StoredMessage::read(value);
                    stored && isObsoleteIn(team, sender, field, stored->type, stored->text))
                    gone.emplace(field, removed());
            if (gone.empty()) return {};
            return Batch().update(messages.path, gone);
        });
}

Answer<bool> ChatAnswers::claimGift(const MessageTypesClass& gift, Ref<Object> flyFrom) {
    if (refusesTeamChanges()) return Answer(false);
    Answer<bool> done;
    run(lastingHost(), [=]() -> Routine {
        const DocumentPath path = Paths::GetChatUserDoc(gift.TeamID, gift.UserID);
        // The gift is read before the payment because its content decides the amount. takeShare
        // compares that amount again when the documents are changed.
        const auto [reply, messages] = co_await documents()->get(path);
        const auto stored = StoredMessage::read(messages[gift.field()]);
        const PassGift content = PassGift::read(stored ? stored->text : "");
        SharedPayment share;
        share.kind = SharedPaymentKind::PassGift;
        share.player = CurrentUser::User()->ID;
        share.amount = content.claimable();
        share.team = gift.TeamID;
        share.sender = gift.UserID;
        share.messageTime = gift.Messagetime;
        share.id = WriteIds::create();
        const auto refusal = std::make_shared<Refusal>(somethingWentWrong());
        // The list of claimers may not show a claim yet, so the payments are asked as well.
        const bool isClaimed =
            std::ranges::count(content.claimers, share.player) > 0 || SharedPayments::wasPaidUnseen(share);
        if (isClaimed) *refusal = GetLocalizedString("Already Claimed");
        bool claimed = false;
        // If the message is gone, nothing is paid and the first refusal, that something went
        // wrong, is shown. The turn is taken only when there is something to pay.
        if (stored && !isClaimed) {
            co_await until([] { return !state<AnswerTurn>().isTaken; });
            state<AnswerTurn>().isTaken = true;
            claimed = co_await SharedPayments::payFor(
                share,
                [=] {
                    const auto take = [=](const TeamDocuments& found, Batch& batch) {
                        return takeShare(found, batch, gift, share);
                    };
                    // Two documents are enough: the sender's messages with the gift, and the
                    // player's own record, which notes the write ID.
                    return resultOf(changeTeams("ClaimPassGift", {path, Paths::GetLBUserData(share.player)}, take),
                                    refusal);
                },
                flyFrom);
            state<AnswerTurn>().isTaken = false;
        }
        showResult(claimed, *refusal, share.amount);
        done.give(claimed);
    });
    return done;
}

}  // namespace vantorel
