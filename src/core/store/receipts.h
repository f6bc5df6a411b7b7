// What the player's account has been paid once, such as the prize of an event. The player's devices unite their
// receipts through the player's document, so each knows what another one has paid. `claim` (rewards/claim.h) adds them:
//
//     if (Receipts::has("Invitation")) return;  // on any of the player's devices
//     claim({.header = "Invite friends", .receipts = {"Invitation"}}, {{RewardType::Diamond, 10}}, NoMark);
#pragma once
#include <string>

#include "core/store/save_key.h"
#include "core/vantorel.h"
#include "engine/base/date.h"

namespace vantorel {

class Receipts {
public:
    SAVE_KEYS(PaidReceipts)  // a text such as "Invitation$Update 1.10.0"

    /// Includes what this device has paid to another account. The balances stay on the device for the next player, who
    /// could otherwise sign in with one new account after the other and be paid each time.
    static bool has(const std::string& receipt);
    /// A receipt is a short text without "$".
    static void add(const std::string& receipt);
    /// Returns a receipt for an event, which is forgotten in time.
    static std::string dated(const std::string& text, Date date) { return text + " " + date.text("yyyy-MM-dd"); }
    /// Leaves out the receipts of events that ended long ago. All devices leave out the same ones.
    static std::string withoutOld(const std::string& receipts);
    /// Keeps the receipts of another account on this device, so that they don't count on the player's others. A guest,
    /// who has no account, takes them along to the next one.
    static void belongTo(const std::string& account);
};

}  // namespace vantorel
