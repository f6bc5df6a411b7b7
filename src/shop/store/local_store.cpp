/*
 * Plays the part of a store on the desktop: it takes orders, keeps them in a file and delivers
 * them through the signal delivered. An order stays in orders_ until finish() removes it, so a
 * purchase that was paid but not granted survives a restart. Pending orders wait in the same list
 * until approvePending().
 */
#include "shop/store/local_store.h"

#include <algorithm>

#include "core/store/cryptor.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "shop/store/catalogue.h"
#include "shop/store/checkout_popup.h"

namespace vantorel {

LocalStore::LocalStore() : catalogue_(readCatalogue()) {
    // Without a data folder file_ stays empty, and the orders live only in memory.
    if (game().options.data.empty()) return;
    file_ = game().options.data / StorePurchasesFile;
    std::string text;
    if (!readFile(file_, text)) return;
    try {
        orders_ = fromJson<std::vector<Order>>(text);
    } catch (const DataError& error) {
        // Moving the unreadable file keeps the next save() from overwriting it. orders_ is still
        // empty at this point.
        moveAside(file_);
        reportError("The store's purchases", error.what());
    }
}

const StoreProduct* LocalStore::find(const std::string& product) const {
    const auto found = catalogue_.find(product);
    return found == catalogue_.end() ? nullptr : &found->second;
}

Answer<OrderResult> LocalStore::buy(const std::string& product) {
    if (!find(product)) return Answer(OrderResult::Failed);
    const auto answer = fromData<StoreAnswer>(StoreAnswerName.get());
    if (answer != StoreAnswer::Ask) return Answer(end(product, answer, StoreQuantity.get()));
    if (!hasPopup<CheckoutPopup>()) return Answer(OrderResult::Failed);
    Answer<OrderResult> result;
    ask(product, result);
    return result;
}

// The parameters are copies because the coroutine goes on after buy() has returned, when
// references could be dangling.
Routine LocalStore::ask(std::string product, Answer<OrderResult> result) {
    const int quantity = co_await getPopup<CheckoutPopup>().ask(*find(product));
    result.give(end(product, quantity > 0 ? StoreAnswer::Buy : StoreAnswer::Cancel, quantity));
}

OrderResult LocalStore::end(const std::string& product, StoreAnswer answer, int quantity) {
    if (answer == StoreAnswer::Cancel) return OrderResult::Cancelled;
    if (answer == StoreAnswer::Fail) return OrderResult::Failed;
    const bool pending = answer == StoreAnswer::Pending;
    // The quantity counts only for products that are sold several at once; for others it becomes
    // 1.
    const Order order{Cryptor::randomText(16), product, find(product)->severalAtOnce ? quantity : 1, pending};
    orders_.push_back(order);
    if (!save()) {  // nobody has paid for a purchase that a restart would forget
        orders_.pop_back();
        return OrderResult::Failed;
    }
    if (pending) return OrderResult::Pending;
    // Passes the local copy, since a listener may call finish() and so remove the element from
    // orders_. The delivery comes before the buyer gets the result.
    deliver(order);
    return OrderResult::Bought;
}

void LocalStore::deliver(const Order& order) {
    last_ = {order.id, order.product, order.quantity};
    delivered.raise(last_);
}

bool LocalStore::isPending(const std::string& product) const {
    return std::ranges::any_of(orders_, [&](const Order& order) { return order.pending && order.product == product; });
}

std::vector<StoreTransaction> LocalStore::unfinished() const {
    std::vector<StoreTransaction> paid;
    for (const Order& order : orders_)
        if (!order.pending) paid.push_back({order.id, order.product, order.quantity});
    return paid;
}

void LocalStore::finish(const std::string& transaction) {
    // An unknown or already finished id removes nothing, so the file isn't written again.
    if (std::erase_if(orders_, [&](const Order& order) { return order.id == transaction; })) save();
}

// Counts as a success without a file, so that orders also work when nothing is stored.
bool LocalStore::save() const { return file_.empty() || writeFile(file_, toJson(orders_), /*onlyForUser=*/true); }

void LocalStore::approvePending() {
    std::vector<Order> approved;
    // exchange() clears the mark and returns the old one, so each pending order is collected once.
    for (Order& order : orders_)
        if (std::exchange(order.pending, false)) approved.push_back(order);
    save();
    // Runs over copies, because finish() may change orders_ during a delivery.
    for (const Order& order : approved) deliver(order);
}

// Sends the same transaction id again, even if finish() has already removed the order.
void LocalStore::deliverAgain() { delivered.raise(last_); }

}  // namespace vantorel
