// How a feature sells a product. In its module's start function, it registers what the product grants:
//
//     state<Purchases>().add("vip_week", {.grant = [](const Purchase&) {
//         claim({.header = "VIP Pass"}, passRewards(), [] { startPass(Week); });
//         return passRewards();
//     }});
//
// Its button then calls `state<Purchases>().buy("vip_week")`. docs/shop.md shows how to add the product to the store.
#pragma once
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "core/services/store.h"
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/data/data.h"

namespace vantorel {

struct Purchase {
    std::string transaction, product;
    int quantity = 1;  // always 1, unless the catalogue allows more
    Data order;        // what `buy` was called with, or null if the save has lost it
};

struct ProductGrant {
    /// Called once for each purchase, in any scene and maybe in a later run. It stores everything at once, shows it
    /// afterwards, and returns the contents of one pack for analytics. If it throws, its writes are undone, and the
    /// store delivers the purchase again at the next start.
    std::function<std::vector<RewardDataType>(const Purchase&)> grant;
    /// True while the player can't buy another one, such as a second "no ads".
    std::function<bool()> isOwned{};
};

/// state<Purchases>(). Pays out each purchase exactly once, whenever the store delivers it. On a shared device, what an
/// account has paid for waits until its player is signed in.
class Purchases : public Mortal {
public:
    /// Throws std::logic_error when the product already has a grant.
    void add(const std::string& product, ProductGrant);
    const std::map<std::string, ProductGrant>& all() const { return grants_; }

    /// Offline, this opens the "no internet" popup. `order` says what the purchase is for, such as a card of a board,
    /// and comes back in the Purchase. The grant doesn't need the answer, so the caller may be gone by then.
    Answer<OrderResult> buy(const std::string& product, const Data& order = {});
    bool isBuying() const { return buying_; }  // another `buy` is then cancelled

    /// Raised after a purchase was granted, with the contents of one pack.
    Signal<const Purchase&, const std::vector<RewardDataType>&> granted;
    enum class Refusal { Failed, Pending, AlreadyOwned, SignedOut };  // SignedOut: it waits for an account
    Signal<Refusal> refused;  // the player should be told; a cancelled order doesn't raise it

    /// Grants what the store has delivered, now and from now on. The module shop calls it once in each run.
    void start();
    /// Grants what has waited for the player who is here now.
    void grantWaiting();

    /// Says who plays from now on: the save id, made by keyForStore, and whether it is an account's.
    void playAs(const std::string& player, bool hasAccount);
    /// Returns the accounts whose purchases wait for their players.
    std::vector<std::string> awaited() const;
    /// Nobody can sign in to this account any more, so its purchases wait no longer.
    void release(const std::string& account);
    /// Returns the values of the save that say what accounts have paid for, by key. They outlive the deletion of
    /// another player's data. After `release`, an account has none.
    static std::map<std::string, std::string> paidByAccounts();

private:
    Routine order(std::string product, Data note, Answer<OrderResult>);
    bool isOrdered(const std::string& product) const;
    bool isForOther(const std::string& note) const;
    bool isAwaited(const std::string& product) const;  // by another account
    void grant(const StoreTransaction&);
    void finishSaved();

    std::map<std::string, ProductGrant> grants_;
    std::vector<std::string> granted_;  // the transactions to finish when this frame has been saved
    std::string player_;
    bool hasAccount_ = false;
    int savedFrames_ = 0;
    bool buying_ = false;
};

}  // namespace vantorel
