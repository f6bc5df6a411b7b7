/*
 * Loads the operator's messages, joins them with the game's own notes, and pays each claim once. A
 * claim passes through three stages: it is noted in the save, entered in the document's claimedBy
 * by a transaction, and then paid, which replaces the note with a paid mark. If the connection or
 * the game ends in between, the note survives, and payNotedClaims asks the store whether to pay or
 * forget it. underWay_ holds the messages whose claim is running, so that the two paths don't
 * handle one at the same time.
 */
#include "engagement/inbox/inbox_handler.h"

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <utility>

#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"
#include "core/platform.h"
#include "core/store/receipts.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "records/documents/document_paths.h"
#include "rewards/claim.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

constexpr double Timeout = 10;  // seconds

// ---- reading

std::string platformName() { return platform().system == Platform::System::iOS ? "IOS" : "Android"; }

// ---- claims that the store may have accepted, although they are not paid yet

SAVE_KEYS(InboxNotedClaims, InboxPaidMessage)

std::string paidKey(const std::string& message) { return keyForStore(InboxPaidMessage + ("_" + message)); }

/// The letter knows which accounts have claimed it. The receipt is for a guest who signs in later.
std::string receiptOf(const std::string& message) {
    // A message's id is its send time in ticks; an id that isn't a number gives 0.
    const Date sent{numberIn<int64_t>(message).value_or(0)};
    return Receipts::dated("Letter " + message, sent);
}

bool isPaid(const std::string& message) {
    // Either trace is enough. pay leaves both: it sets the flag and hands the receipt to the
    // claim.
    return SPrefs::GetBool(paidKey(message)) || Receipts::has(receiptOf(message));
}

// The rewards are saved too, so pay doesn't need the message again. Message and player alone
// identify a claim.
struct NotedClaim {
    std::string message, player;
    std::vector<RewardDataType> rewards;
    RECORD(NotedClaim, message, player, rewards)

    bool isSameAs(const NotedClaim& other) const { return message == other.message && player == other.player; }
};

std::vector<NotedClaim> noted() {
    try {
        // A missing entry reads as an empty list, and so does one that can't be parsed.
        return fromJson<std::vector<NotedClaim>>(SPrefs::GetString(keyForStore(InboxNotedClaims), "[]"));
    } catch (const DataError&) {
        return {};
    }
}
bool isNoted(const NotedClaim& claim) {
    return std::ranges::any_of(noted(), [&](const NotedClaim& each) { return each.isSameAs(claim); });
}

void forget(const NotedClaim& claim) {
    auto claims = noted();
    std::erase_if(claims, [&](const NotedClaim& each) { return each.isSameAs(claim); });
    SPrefs::SetString(keyForStore(InboxNotedClaims), toJson(claims));
}
// Doesn't look for duplicates; claimOnce checks isNoted first.
void note(const NotedClaim& claim) {
    auto claims = noted();
    claims.push_back(claim);
    SPrefs::SetString(keyForStore(InboxNotedClaims), toJson(claims));
}

void pay(const NotedClaim& accepted) {
    // The note is the permission to pay. Since paying removes it, a second call for the same claim
    // does nothing.
    if (!isNoted(accepted)) return;
    // A single reward comes without a box, two or more in a common one.
    const auto box = accepted.rewards.size() < 2 ? RewardBoxType::None : RewardBoxType::Common;
    const RewardSource source{
        .header = translatable("Inbox Rewards"), .box = box, .receipts = {receiptOf(accepted.message)}};
    claim(source, accepted.rewards, [&] {
        forget(accepted);
        SPrefs::SetBool(paidKey(accepted.message), true);
    });
}

// Thrown inside the transaction to end it without a write. claimOnce recognizes this case by
// isTaken, not by the type.
struct HasClaimedBefore : std::runtime_error {
    using std::runtime_error::runtime_error;
};

}  // namespace

Answer<bool> InboxHandler::LoadInboxMessages() {
    if (!documents()) return Answer(false);
    Answer<bool> done;
    documents()->find(*this, Query(FirebaseDocumentPaths::GetInboxCollection()),
                      [this, done](const Reply& reply, const std::vector<Document>& found) {
                          DebugClass::debug(RequestType::Read, "LoadInboxMessages");
                          if (reply) {
                              // Cleared only after a successful reply, so a failed load leaves the
                              // earlier messages in place.
                              received_.clear();
                              for (const Document& document : found) {
                                  DebugClass::debug(RequestType::Read, "LoadInboxMessages");
                                  // read refuses a message with an empty sendTo, which the call of
                                  // front() relies on.
                                  if (auto message = InboxMessage::read(document);
                                      message && message->sendTo.front() == platformName())
                                      received_.push_back(std::move(*message));
                              }
                              std::ranges::sort(received_, std::ranges::greater{}, &InboxMessage::messageSendTime);
                          }
                          done.give(bool(reply));
                      });
    return done;
}

std::vector<InboxMessage> InboxHandler::messages() const {
    std::vector<InboxMessage> all = received_;
    // The count runs over the growing list, so a note is dropped if its text equals that of an
    // operator's message or an earlier note. Notes that are no longer current are skipped but stay
    // in notes_.
    for (const auto& [message, isCurrent] : notes_)
        if ((!isCurrent || isCurrent()) &&
            std::ranges::count(all, message.messageText, &InboxMessage::messageText) == 0)
            all.push_back(message);
    return all;
}

void InboxHandler::AddMessage(InboxMessage message, std::function<bool()> isCurrent) {
    notes_.push_back({std::move(message), std::move(isCurrent)});
    // Raised after the note is stored, so a listener that calls messages() can already find it.
    onInboxMessageDataAdded.raise(notes_.back().message);
}

void InboxHandler::clear() {
    // underWay_ is kept, because claims that are running still have to block a second one.
    received_.clear();
    notes_.clear();
}

// ---- claiming

bool InboxHandler::isClaimed(const InboxMessage& message) {
    return message.isClaimedBy(Identity::saveId()) || isPaid(message.id());
}

/// A claim that was sent may have been accepted, so it hasn't failed before the store says so.
struct InboxHandler::ClaimProgress {
    bool isSent = false, isOverdue = false;
};

Answer<InboxClaim> InboxHandler::MakeUserMessageRewardClaimed(const InboxMessage& message) {
    const std::string player = Identity::saveId();
    // rewards() is also empty if one reward is unknown to this game, so such a message can't be
    // claimed in part.
    if (!documents() || player.empty() || message.rewards().empty() || std::ranges::count(underWay_, message.id()) > 0)
        return Answer(InboxClaim::Failed);
    if (isPaid(message.id())) return Answer(InboxClaim::TakenBefore);
    // Entered before claimOnce starts, which removes it once the store has replied.
    underWay_.push_back(message.id());
    Answer<InboxClaim> done;
    const auto progress = std::make_shared<ClaimProgress>();
    claimOnce(message, player, done, progress);
    // Before the claim is sent, the timeout answers Failed, and isOverdue stops the transaction
    // from sending it later. After that only the store's reply decides, however long it takes.
    afterReal(*this, Timeout, [done, progress] {
        progress->isOverdue = true;
        if (!progress->isSent) done.give(InboxClaim::Failed);
    });
    return done;
}

// The parameters are taken by value because the routine goes on after its caller has returned.
Routine InboxHandler::claimOnce(InboxMessage message, std::string player, Answer<InboxClaim> done,
                                std::shared_ptr<ClaimProgress> progress) {
    const std::string id = message.id();
    const NotedClaim claimed{id, player, message.rewards()};
    // Must be read before note(), which would make it true in any case. A note from earlier means
    // that a previous attempt may have reached the store.
    const bool wasSentBefore = isNoted(claimed);
    if (!wasSentBefore) note(claimed);
    co_await nextFrame();  // the note is in the save before the store learns of the claim

    // Shared, because the transaction's function works on copies of what it captures, and the
    // result is needed after it. The function may run more than once, so each run sets the value
    // afresh.
    auto isTaken = std::make_shared<bool>(false);
    const Reply reply = co_await documents()->transact({message.document()}, [=](const std::vector<Document>& found) {
        Data claimedBy = found[0]["claimedBy"];
        *isTaken = std::ranges::count(claimedBy.list(), Data(player)) > 0;
        if (*isTaken) throw HasClaimedBefore("the player has claimed it");
        if (progress->isOverdue) throw std::runtime_error("the claim could not be sent in time");
        // Set just before the write is handed over; from here on, the timer no longer answers.
        progress->isSent = true;
        claimedBy.list().emplace_back(player);
        return Batch().update(message.document(), {{"claimedBy", claimedBy}});
    });
    if (reply) DebugClass::debug(RequestType::Update, "MakeUserMessageRewardClaimed");
    std::erase(underWay_, id);
    // The claim didn't go through, and the player wasn't found in claimedBy. A definite refusal
    // removes the note; after an unclear error it stays for payNotedClaims.
    if (!reply && !*isTaken) {
        // After these two errors, the store may still have accepted the claim.
        if (reply.error != Reply::Error::Failed && reply.error != Reply::Error::Offline) forget(claimed);
        done.give(InboxClaim::Failed);
        co_return;
    }
    // Updates the loaded copy, so isClaimed is right without another load.
    for (InboxMessage& each : received_)
        if (each.id() == id) each.claimedBy.push_back(player);
    // Suppose the store accepted a first attempt, but the reply was lost. The next attempt finds
    // the player in claimedBy and its reply fails, yet the old note shows that the claim came from
    // here, so it is paid. Without that note, another device took it, and the new note is removed.
    const bool isOurs = reply || wasSentBefore;
    isOurs ? pay(claimed) : forget(claimed);
    done.give(isOurs ? InboxClaim::Paid : InboxClaim::TakenBefore);
}

void InboxHandler::payNotedClaims() {
    if (documents() && !noted().empty()) payAccepted();
}

Routine InboxHandler::payAccepted() {
    // The loop runs over its own copy of the list, so pay and forget can change the saved one
    // meanwhile.
    for (const NotedClaim& each : noted()) {
        // The store shows each player only the own claim.
        if (each.player != Identity::saveId() || std::ranges::count(underWay_, each.message) > 0) continue;
        const auto [reply, document] = co_await documents()->get(FirebaseDocumentPaths::GetInboxDocument(each.message));
        // The account may have changed during the wait. Stopping here keeps the remaining notes
        // for the next call.
        if (!reply || each.player != Identity::saveId()) co_return;
        // Asked again, because a claim for this message may have started during the wait.
        if (std::ranges::count(underWay_, each.message) > 0) continue;
        // A document that is gone or can't be read counts as not claimed, so its note is dropped.
        const auto message = document.exists() ? InboxMessage::read(document) : std::nullopt;
        if (message && message->isClaimedBy(each.player))
            pay(each);
        else
            forget(each);
    }
}

}  // namespace vantorel
