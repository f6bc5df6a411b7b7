// Payments for writes that other players see, such as the fee for founding a team. Neither the save nor the document
// store can change both at once, so the payment is noted in the save, then the write is sent, and then it is booked:
//
//     const bool founded = co_await SharedPayments::payFor(fee, [=] { return foundTeam(); });
//
// If the game is killed in between, settle() finds out from the store whether the write has happened.
#pragma once
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

enum class WriteResult { Refused, Done, Unknown };  // Unknown: it was sent, but not confirmed

/// The names are stored.
ENUM(SharedPaymentKind, TeamFee, Help, PassGift)

/// The last fields tell which write it belongs to. Earlier games have noted helps and gifts without an id.
struct SharedPayment {
    SharedPaymentKind kind = SharedPaymentKind::TeamFee;
    std::string player;       // who pays or is paid
    int amount = 0;           // diamonds for the fee, otherwise coins
    int helpsBefore = 0;      // the player's count in the store before the help
    std::string team;         // the founded team, or the one whose chat has the gift
    std::string sender;       // of the gift
    int64_t messageTime = 0;  // of the gift
    std::string id = {};      // of the write of a help or a claim, see WriteIds
    RECORD(SharedPayment, kind, player, amount, helpsBefore, team, sender, messageTime, id)
    bool operator==(const SharedPayment&) const = default;
};

/// state<SharedPayments>()
class SharedPayments {
public:
    /// Answers whether the write has happened. If the store doesn't say, the payment stays noted. Before the call, make
    /// sure that the store doesn't show the write yet.
    static Answer<bool> payFor(const SharedPayment&, std::function<Answer<WriteResult>()> write,
                               Ref<Object> flyFrom = {});
    /// Books or drops what an earlier run has left. Call it when the players are loaded.
    static void settle();
    /// Says whether a gift without an id was paid while the chat didn't tell whether the player had claimed it. Whoever
    /// comes back to the team may find it there unclaimed.
    static bool wasPaidUnseen(const SharedPayment& gift);

private:
    std::vector<SharedPayment> open_;  // payments that payFor is working on
};

}  // namespace vantorel
