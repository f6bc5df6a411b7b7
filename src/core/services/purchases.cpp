#include "core/services/purchases.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "core/online/internet.h"
#include "core/session/always_alive_script.h"
#include "core/store/save_files.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/scene/game.h"

namespace vantorel {
namespace {

struct PurchaseKeys {
    SAVE_KEYS(GrantedPurchase, PurchaseOrder)
};

std::string grantedKey(const std::string& transaction) { return PurchaseKeys::GrantedPurchase + ("_" + transaction); }
std::string orderKey(const std::string& product) { return PurchaseKeys::PurchaseOrder + ("_" + product); }

Data savedOrder(const std::string& product) {
    const std::string text = SPrefs::GetString(orderKey(product));
    try {
        return text.empty() ? Data() : Data::fromJson(text);
    } catch (const DataError&) {
        return {};
    }
}

}  // namespace

void Purchases::add(const std::string& product, ProductGrant grant) {
    if (!grants_.emplace(product, std::move(grant)).second)
        throw std::logic_error("the product " + product + " already has a grant");
}

Answer<OrderResult> Purchases::buy(const std::string& product, const Data& note) {
    Answer<OrderResult> answer;
    if (buying_) return Answer(OrderResult::Cancelled);
    if (InternetConnection::promptIfOffline()) return Answer(OrderResult::Failed);
    const auto known = grants_.find(product);
    if (known != grants_.end() && known->second.isOwned && known->second.isOwned()) {
        refused.raise(Refusal::AlreadyOwned);
        return Answer(OrderResult::Failed);
    }
    buying_ = true;
    order(product, note, answer);
    return answer;
}

Routine Purchases::order(std::string product, Data note, Answer<OrderResult> answer) {
    constexpr double SaveTimeout = 5;
    OrderResult result = OrderResult::Failed;
    if (service<Store>().isOrdered(product)) {
        result = OrderResult::Pending;  // its note must not be replaced
    } else if (!grants_.contains(product)) {
        reportError("The store", "no feature grants the product " + product);
    } else {
        SPrefs::SetString(orderKey(product), note.toJson());
        // The player may pay and the process be killed at once, so the note must be on disk before that.
        const int before = savedFrames_;
        co_await untilOrAtMost(SaveTimeout, [this, before] { return savedFrames_ != before; });
        if (savedFrames_ != before) result = co_await service<Store>().buy(product);
    }
    buying_ = false;
    answer.give(result);
    if (result == OrderResult::Failed) refused.raise(Refusal::Failed);
    if (result == OrderResult::Pending) refused.raise(Refusal::Pending);
}

void Purchases::start() {
    state<SaveFiles>().flushed.listen(*this, [this] { finishSaved(); });
    service<Store>().delivered.listen(*this, [this](const StoreTransaction& bought) { grant(bought); });
    for (const StoreTransaction& bought : service<Store>().unfinished()) grant(bought);
}

void Purchases::grant(const StoreTransaction& bought) {
    const std::string key = grantedKey(bought.id);
    if (!SPrefs::GetBool(key)) {
        const auto known = grants_.find(bought.product);
        if (known == grants_.end())
            return reportError("The store",
                               "the purchase of the unknown product " + bought.product + " stays unfinished");
        const Purchase purchase{bought.id, bought.product, std::max(bought.quantity, 1), savedOrder(bought.product)};
        std::vector<RewardDataType> contents;
        const bool stored = guard("granting " + bought.product, [&] {
            SPrefs::transaction([&] {
                SPrefs::SetBool(key, true);
                SPrefs::DeleteKey(orderKey(bought.product));
                contents = known->second.grant(purchase);
            });
        });
        if (!stored) return;
        if (AlwaysAliveScript::instance) AlwaysAliveScript::instance->InAppPurchaseCounter++;
        granted.raise(purchase, contents);
    }
    granted_.push_back(bought.id);
}

void Purchases::finishSaved() {
    savedFrames_++;
    if (state<SaveFiles>().isTemporary()) return;  // the store delivers them again to the real save
    for (const std::string& transaction : std::exchange(granted_, {})) service<Store>().finish(transaction);
}

}  // namespace vantorel
