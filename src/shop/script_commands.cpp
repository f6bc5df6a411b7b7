/*
 * Lets scripts steer the desktop's store. The command store only writes the settings
 * StoreAnswerName and StoreQuantity, which LocalStore::buy() reads at the next order, while
 * store_delivers acts on the running store at once.
 */
#include "shop/script_commands.h"

#include <algorithm>
#include <cctype>

#include "engine/script/commands.h"
#include "engine/script/script.h"
#include "shop/store/local_store.h"

namespace vantorel {
namespace {

LocalStore& localStore() {
    // Scripts may also run with another implementation of Store, so the cast can give null and the
    // command then ends in a ScriptError.
    auto* store = dynamic_cast<LocalStore*>(&service<Store>());
    if (!store) throw ScriptError("this run has another store");
    return *store;
}

void answerOrders(const Arguments& arguments) {
    std::string answer = arguments.at(1, "ask, buy, cancel, fail or pending");
    // The names of StoreAnswer start with a capital, so "buy" has to become "Buy" before the
    // lookup.
    if (!answer.empty()) answer[0] = char(std::toupper(static_cast<unsigned char>(answer[0])));
    StoreAnswerName.set(nameOf(fromData<StoreAnswer>(answer)));
    StoreQuantity.set(int(arguments.number(2, "a quantity", 1)));
}

void deliver(const Arguments& arguments) {
    arguments.either(1, "pending", "again") ? localStore().approvePending() : localStore().deliverAgain();
}

Data unfinished(const std::string& product) {
    // LocalStore leaves pending orders out of this list, so they count only after their approval.
    const auto all = service<Store>().unfinished();
    return std::ranges::count(all, product, &StoreTransaction::product);
}

}  // namespace

void addShopCommands() {
    auto& commands = state<ScriptCommands>();
    commands.add("store ask|buy|cancel|fail|pending [QUANTITY]",
                 "Sets how orders end from now on; ask opens the confirmation.", answerOrders);
    commands.add("store_delivers pending|again", "Delivers the pending purchases, or the last one once more.", deliver);
    commands.addValue("unfinished:PRODUCT", "The purchases of this product that the store still has to deliver.",
                      unfinished);
}

}  // namespace vantorel
