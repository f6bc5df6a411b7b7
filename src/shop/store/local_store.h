// The desktop's store. It shows the price, asks for a confirmation and takes no money. Purchases are kept in a file of
// their own beside the save. A script answers in the player's place with the command `store` (docs/shop.md).
#pragma once
#include <filesystem>
#include <map>
#include <string>
#include <vector>

#include "core/services/store.h"
#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline constexpr const char* StorePurchasesFile = "store.purchases";

ENUM(StoreAnswer, Ask, Buy, Cancel, Fail, Pending)
inline const Setting<std::string> StoreAnswerName(
    "shop.storeAnswer", "Ask", "How orders end: Ask (the player decides), Buy, Cancel, Fail or Pending.");
inline const Setting<int> StoreQuantity("shop.storeQuantity", 1,
                                        "How many packs an order that isn't asked about buys.");

class LocalStore : public Store, public Mortal {
public:
    LocalStore();

    bool isReady() const override { return true; }
    const StoreProduct* find(const std::string& product) const override;
    const std::map<std::string, StoreProduct>& catalogue() const { return catalogue_; }

    Answer<OrderResult> buy(const std::string& product) override;
    bool isPending(const std::string& product) const override;
    std::vector<StoreTransaction> unfinished() const override;
    void finish(const std::string& transaction) override;

    void approvePending();  // delivers the pending purchases
    void deliverAgain();    // delivers the last purchase once more, as a real store may do

private:
    struct Order {
        std::string id, product;
        int quantity = 1;
        bool pending = false;
        RECORD(Order, id, product, quantity, pending)
    };
    Routine ask(std::string product, Answer<OrderResult>);
    OrderResult end(const std::string& product, StoreAnswer, int quantity);
    bool save() const;
    void deliver(const Order&);

    std::map<std::string, StoreProduct> catalogue_;
    std::filesystem::path file_;  // empty when nothing is written
    std::vector<Order> orders_;
    StoreTransaction last_;
};

}  // namespace vantorel
