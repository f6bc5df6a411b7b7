#include "core/services/purchases.h"

#include <algorithm>
#include <optional>
#include <stdexcept>
#include <utility>

#include "core/online/internet.h"
#include "core/session/always_alive_script.h"
#include "core/store/save_files.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/waiting.h"
#include "engine/data/describe.h"
#include "engine/scene/game.h"

namespace vantorel {
namespace {

struct PurchaseKeys {
    SAVE_KEYS(GrantedPurchase, PurchaseOrder, PurchasePayers)
};

std::string grantedKey(const std::string& transaction) { return PurchaseKeys::GrantedPurchase + ("_" + transaction); }
/// An order's note is named after its product, or after the transaction when the purchase waits for its player.
std::string orderKey(const std::string& note) { return PurchaseKeys::PurchaseOrder + ("_" + note); }

Data savedOrder(const std::string& note) {
    const std::string text = SPrefs::GetString(orderKey(note));
    try {
        return text.empty() ? Data() : Data::fromJson(text);
    } catch (const DataError&) {
        return {};
    }
}

/// Who has ordered. A guest's order has an account, too, once the guest's save has become an account's.
struct Payer {
    std::string note, account, guest;
    RECORD(Payer, note, account, guest)
};

std::vector<Payer> savedPayers() {
    try {
        return fromJson<std::vector<Payer>>(SPrefs::GetString(PurchaseKeys::PurchasePayers, "[]"));
    } catch (const DataError&) {
        return {};
    }
}
void save(const std::vector<Payer>& payers) { SPrefs::SetString(PurchaseKeys::PurchasePayers, toJson(payers)); }

/// Returns an empty one when the save doesn't know who has ordered.
Payer payerOf(const std::string& note) {
    const auto payers = savedPayers();
    const auto found = std::ranges::find(payers, note, &Payer::note);
    return found == payers.end() ? Payer() : *found;
}
void replacePayer(const std::string& note, const std::optional<Payer>& payer) {
    auto payers = savedPayers();
    std::erase_if(payers, [&](const Payer& each) { return each.note == note; });
    if (payer) payers.push_back(*payer);
    save(payers);
}

bool isWaiting(const StoreTransaction& bought) { return !payerOf(bought.id).note.empty(); }

/// The next order of the product must not replace the note of a purchase that waits.
void keepWaiting(const StoreTransaction& bought) {
    if (isWaiting(bought)) return;
    Payer payer = payerOf(bought.product);
    payer.note = bought.id;
    replacePayer(bought.product, payer);
    SPrefs::SetString(orderKey(bought.id), SPrefs::GetString(orderKey(bought.product)));
    SPrefs::DeleteKey(orderKey(bought.product));
}

/// Returns the end of a name that keyForStore has made.
std::string storeOf(const std::string& player) { return player.substr(std::min(player.find('@'), player.size())); }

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
    // The guest may be the player who has paid, and needs only one.
    if (known != grants_.end() && known->second.isOwned && !hasAccount_ && isAwaited(product)) {
        refused.raise(Refusal::SignedOut);
        return Answer(OrderResult::Failed);
    }
    buying_ = true;
    order(product, note, answer);
    return answer;
}

Routine Purchases::order(std::string product, Data note, Answer<OrderResult> answer) {
    constexpr double SaveTimeout = 5;
    OrderResult result = OrderResult::Failed;
    if (isOrdered(product)) {
        result = OrderResult::Pending;  // its note must not be replaced
    } else if (!grants_.contains(product)) {
        reportError("The store", "no feature grants the product " + product);
    } else {
        SPrefs::SetString(orderKey(product), note.toJson());
        replacePayer(product, hasAccount_ ? Payer{product, player_, ""} : Payer{product, "", player_});
        // The player may pay and the process be killed at once, so the note must be on disk before that.
        const int before = savedFrames_;
        co_await untilOrAtMost(SaveTimeout, [this, before] { return savedFrames_ != before; });
        if (savedFrames_ != before) result = co_await service<Store>().buy(product);
        if (result == OrderResult::Cancelled) replacePayer(product, {});
    }
    buying_ = false;
    answer.give(result);
    if (result == OrderResult::Failed) refused.raise(Refusal::Failed);
    if (result == OrderResult::Pending) refused.raise(Refusal::Pending);
}

bool Purchases::isOrdered(const std::string& product) const {
    return service<Store>().isPending(product) ||
           std::ranges::any_of(service<Store>().unfinished(), [&](const StoreTransaction& bought) {
               return bought.product == product && !(isWaiting(bought) && isForOther(bought.id));
           });
}

void Purchases::playAs(const std::string& player, bool hasAccount) {
    player_ = player;
    hasAccount_ = hasAccount;
    if (!hasAccount) return;
    auto payers = savedPayers();
    bool isChanged = false;
    for (Payer& payer : payers)
        if (payer.guest == player) isChanged |= std::exchange(payer.account, player) != player;
    if (isChanged) save(payers);
}

bool Purchases::isAwaited(const std::string& product) const {
    return std::ranges::any_of(service<Store>().unfinished(), [&](const StoreTransaction& bought) {
        return bought.product == product && isWaiting(bought) && isForOther(bought.id);
    });
}

std::vector<std::string> Purchases::awaited() const {
    std::vector<std::string> accounts;
    for (const StoreTransaction& bought : service<Store>().unfinished())
        if (isWaiting(bought) && isForOther(bought.id)) accounts.push_back(payerOf(bought.id).account);
    return accounts;
}

void Purchases::release(const std::string& account) {
    auto payers = savedPayers();
    for (Payer& payer : payers)
        if (payer.account == account) payer.account = payer.guest = "";
    save(payers);
}

std::map<std::string, std::string> Purchases::paidByAccounts() {
    auto payers = savedPayers();
    std::erase_if(payers, [](const Payer& each) { return each.account.empty(); });
    if (payers.empty()) return {};
    std::map<std::string, std::string> values{{PurchaseKeys::PurchasePayers, toJson(payers)}};
    for (const Payer& payer : payers) values[orderKey(payer.note)] = SPrefs::GetString(orderKey(payer.note));
    return values;
}

/// An account can sign in again, but a guest who signs in to another save never comes back. So a guest's purchase waits
/// only while another account is signed in than the one that has the guest's save. An account of another store may be
/// the same player's.
bool Purchases::isForOther(const std::string& note) const {
    const Payer payer = payerOf(note);
    if (payer.account.empty() || payer.account == player_ || storeOf(payer.account) != storeOf(player_)) return false;
    return hasAccount_ || payer.guest.empty();
}

void Purchases::start() {
    state<SaveFiles>().flushed.listen(*this, [this] { finishSaved(); });
    service<Store>().delivered.listen(*this, [this](const StoreTransaction& bought) { grant(bought); });
    for (const StoreTransaction& bought : service<Store>().unfinished()) grant(bought);
}

void Purchases::grantWaiting() {
    for (const StoreTransaction& bought : service<Store>().unfinished())
        if (isWaiting(bought) && !isForOther(bought.id)) grant(bought);
}

void Purchases::grant(const StoreTransaction& bought) {
    const std::string key = grantedKey(bought.id);
    if (!SPrefs::GetBool(key)) {
        const auto known = grants_.find(bought.product);
        if (known == grants_.end())
            return reportError("The store",
                               "the purchase of the unknown product " + bought.product + " stays unfinished");
        const std::string note = isWaiting(bought) ? bought.id : bought.product;
        if (isForOther(note)) {
            keepWaiting(bought);
            if (!hasAccount_) refused.raise(Refusal::SignedOut);
            return;
        }
        const Purchase purchase{bought.id, bought.product, std::max(bought.quantity, 1), savedOrder(note)};
        std::vector<RewardDataType> contents;
        const bool stored = guard("granting " + bought.product, [&] {
            SPrefs::transaction([&] {
                SPrefs::SetBool(key, true);
                SPrefs::DeleteKey(orderKey(note));
                replacePayer(note, {});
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
