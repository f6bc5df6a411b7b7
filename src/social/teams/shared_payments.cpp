/*
 * Keeps a list of unfinished payments in the save and brings each to one of two ends: booked,
 * which changes coins or diamonds, or dropped. payFor() notes a payment, runs the caller's write
 * and acts on its result, and an Unknown result goes on to settleFromStore(), which reads a
 * document as evidence. settle() takes the same way for leftover notes of the current player. The
 * note in the save is the shared state: once it is gone the payment counts as settled, so a late
 * reply books nothing.
 */
#include "social/teams/shared_payments.h"

#include <algorithm>
#include <optional>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/store/my_db.h"
#include "core/store/receipts.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "records/chat/chat_payloads.h"
#include "records/chat/message_types_class.h"
#include "records/documents/document_paths.h"
#include "records/teams/team_detail.h"
#include "rewards/claim.h"
#include "social/data/api_handler.h"
#include "social/data/social_signals.h"
#include "social/data/write_ids.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

SAVE_KEYS(OpenSharedPayments)

struct Notes {
    std::vector<SharedPayment> payments;
    RECORD(Notes, payments)
};

std::vector<SharedPayment> noted() {
    const std::string text = SPrefs::GetString(keyForStore(OpenSharedPayments));
    std::vector<SharedPayment> payments;
    if (!text.empty()) guard("noted payments", [&] { payments = fromData<Notes>(Data::fromJson(text)).payments; });
    return payments;
}
void store(const std::vector<SharedPayment>& payments) {
    if (payments.empty())
        SPrefs::DeleteKey(keyForStore(OpenSharedPayments));
    else
        SPrefs::SetString(keyForStore(OpenSharedPayments), toData(Notes{payments}).toJson());
}
void drop(const SharedPayment& payment) {
    // The list is read anew here, because other payments may have been noted or dropped while a
    // routine was waiting.
    auto payments = noted();
    std::erase(payments, payment);
    store(payments);
}

/// Returns the document that shows whether the write has happened.
DocumentPath evidenceOf(const SharedPayment& payment) {
    // With an id, the evidence is in the player's own record, whatever the kind. The switch is for
    // payments without one. shows() must branch in the same way, as it reads the document chosen
    // here.
    if (!payment.id.empty()) return Paths::GetLBUserData(payment.player);
    switch (payment.kind) {
        case SharedPaymentKind::TeamFee:
            return Paths::GetLBTeamData(payment.team);
        case SharedPaymentKind::Help:
            return Paths::GetLBUserData(payment.player);
        case SharedPaymentKind::PassGift:
            return Paths::GetChatUserDoc(payment.team, payment.sender);
    }
    return {};
}
/// Returns nothing if the document doesn't tell.
std::optional<bool> shows(const Document& evidence, const SharedPayment& payment) {
    if (!payment.id.empty()) return WriteIds::has(evidence, payment.id);
    switch (payment.kind) {
        case SharedPaymentKind::TeamFee:
            return TeamDetail(evidence.fields, payment.team).lists(payment.player);
        case SharedPaymentKind::Help:
            // With helpsBefore 4, a stored count of 5 shows the help and 4 denies it. A missing
            // count is a no as well, not an unknown, so the payment is dropped.
            return evidence["Help"].isInt() && evidence["Help"].asInt() > payment.helpsBefore;
        case SharedPaymentKind::PassGift: {
            const auto gift = StoredMessage::read(evidence[std::to_string(payment.messageTime)]);
            // No readable message at that time leaves the question open, and settleFromStore()
            // then treats the gift as hidden.
            if (!gift) return {};
            return std::ranges::count(PassGift::read(gift->text).claimers, payment.player) > 0;
        }
    }
    return {};
}

// Player a, sender b and time 1700 give "PassGift a_b_1700". book() passes this text on and
// wasPaidUnseen() looks it up, so a changed format would no longer match receipts that players
// already have.
std::string receiptOf(const SharedPayment& gift) {
    return "PassGift " + gift.player + "_" + gift.sender + "_" + std::to_string(gift.messageTime);
}

void book(const SharedPayment& payment, Ref<Object> flyFrom, std::vector<std::string> receipts = {}) {
    if (payment.kind != SharedPaymentKind::TeamFee) {
        const char* const header =
            payment.kind == SharedPaymentKind::Help ? "Help for a team-mate" : "Season pass gift";
        claim({.header = header,
               .box = RewardBoxType::None,
               .flyFrom = flyFrom,
               .allowDouble = false,
               .receipts = std::move(receipts),
               .onEachDevice = true},
              {{RewardType::Coin, payment.amount}}, [&] { drop(payment); });
        return;
    }
    // The player may have spent diamonds since the write was sent. A fee of 100 with 80 left takes
    // 80, so the balance doesn't fall below zero.
    const int diamonds = std::min(payment.amount, MyDB::GetRewardData(RewardType::Diamond));
    // The note goes before the diamonds do, so a later settle() can't find it and take the fee
    // twice.
    drop(payment);
    MyDB::SaveRewardData(RewardType::Diamond, -diamonds);
}

/// Books the payment, or drops it if its write hasn't happened. Answers which, or nothing if the store can't be read.
Answer<std::optional<bool>> settleFromStore(const SharedPayment& payment, Ref<Object> flyFrom) {
    Answer<std::optional<bool>> answer;
    // Nothing can be read now, so the note stays for a later settle().
    if (isSocialOff()) {
        answer.give(std::nullopt);
        return answer;
    }
    documents()->get(lastingHost(), evidenceOf(payment), [=](const Reply& reply, const Document& evidence) {
        const std::optional<bool> shown = reply ? shows(evidence, payment) : std::nullopt;
        // The chat of a former team can't be read any more, and a gift can be deleted. The player may have claimed it.
        const bool isHidden = payment.kind == SharedPaymentKind::PassGift && payment.id.empty() && !shown &&
                              (reply || reply.error == Reply::Error::Denied);
        // An undecided gift without an id counts as claimed if it is hidden. It is then booked
        // with a receipt, in case it turns up again.
        const bool happened = shown.value_or(isHidden);
        // A path that can't exist is a definite no, so the note is dropped. After other errors,
        // such as a lost connection, nothing is known: the note stays and the answer is empty.
        const bool isKnown = shown || isHidden || reply.error == Reply::Error::BadPath;
        if (const auto payments = noted(); std::ranges::find(payments, payment) == payments.end())
            return answer.give(happened);  // another call has settled it
        if (happened)
            book(payment, flyFrom, isHidden ? std::vector{receiptOf(payment)} : std::vector<std::string>());
        else if (isKnown)
            drop(payment);
        answer.give(isKnown ? std::optional(happened) : std::nullopt);
    });
    return answer;
}

}  // namespace

Answer<bool> SharedPayments::payFor(const SharedPayment& payment, std::function<Answer<WriteResult>()> write,
                                    Ref<Object> flyFrom) {
    auto payments = noted();
    payments.push_back(payment);
    store(payments);
    // This keeps settle() away while the write is under way. Otherwise it could read the store
    // before the write arrives, find no evidence and drop a payment that is about to happen.
    state<SharedPayments>().open_.push_back(payment);
    Answer<bool> done;
    run(lastingHost(), [=, write = std::move(write)]() -> Routine {
        co_await nextFrame();  // the note reaches the save first
        const WriteResult written = co_await write();
        bool happened = written == WriteResult::Done;
        if (happened)
            book(payment, flyFrom);
        else if (written == WriteResult::Refused)
            drop(payment);
        else
            happened = (co_await settleFromStore(payment, flyFrom)).value_or(false);
        // From here on settle() may take up a note that stayed undecided. For the caller such a
        // payment answers false, just like a refused one.
        std::erase(state<SharedPayments>().open_, payment);
        done.give(happened);
    });
    return done;
}

// Only a booking of a hidden gift passes a receipt here. One that payFor() books after a confirmed
// write leaves none.
bool SharedPayments::wasPaidUnseen(const SharedPayment& gift) { return Receipts::has(receiptOf(gift)); }

void SharedPayments::settle() {
    const auto& open = state<SharedPayments>().open_;
    // noted() returns a copy, so dropping a note doesn't disturb the loop. Notes of another player
    // stay in the save until that player is the current one.
    for (const SharedPayment& payment : noted())
        if (payment.player == Identity::saveId() && std::ranges::find(open, payment) == open.end())
            settleFromStore(payment, {});
}

}  // namespace vantorel
