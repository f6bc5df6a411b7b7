// The interface to the platform's store. A feature sells through Purchases (purchases.h), and asks the store only for a
// product's name and price:
//
//     if (const StoreProduct* week = service<Store>().find("vip_week")) price->text = week->priceText;
#pragma once
#include <string>
#include <vector>

#include "core/service.h"
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"

namespace vantorel {

struct StoreProduct {
    std::string id;
    std::string name;            // in English
    double price = 0;            // in the player's currency
    std::string currency;        // its ISO 4217 code
    std::string priceText;       // "4,99 €"
    bool severalAtOnce = false;  // the player may choose a quantity
};

/// A purchase that the player has paid for.
struct StoreTransaction {
    std::string id, product;
    int quantity = 1;
};

/// How an order ended. Pending: the payment needs more time, and the purchase may be delivered in a later run.
enum class OrderResult { Bought, Cancelled, Failed, Pending };

/// The default implementation sells nothing.
class Store {
public:
    virtual ~Store() = default;
    virtual bool isReady() const { return false; }  // the catalogue has been loaded
    /// Returns null when the store doesn't have the product.
    virtual const StoreProduct* find(const std::string& /*product*/) const { return nullptr; }

    /// Asks the player to pay. A purchase is delivered before the answer Bought.
    virtual Answer<OrderResult> buy(const std::string& /*product*/) { return Answer(OrderResult::Failed); }
    /// True while the payment of an earlier order of this product needs more time.
    virtual bool isPending(const std::string& /*product*/) const { return false; }

    Signal<const StoreTransaction&> delivered;
    /// The purchases that were delivered but not finished. Whoever pays them out asks at each start.
    virtual std::vector<StoreTransaction> unfinished() const { return {}; }
    /// Call it when the purchase has been granted and saved. The store then forgets the purchase.
    virtual void finish(const std::string& /*transaction*/) {}
};

}  // namespace vantorel
