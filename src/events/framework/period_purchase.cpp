/*
 * Sells products that unlock something for one period of an event. A purchase unlocks the current
 * period if it can, and is otherwise kept as a text with its transaction. takePrepaidPeriod later
 * uses up one kept purchase, and the listener for changed user data does so as soon as unlock
 * succeeds. PeriodOffer is the part of the popup that sells it.
 */
#include "events/framework/period_purchase.h"

#include "core/game_delegates.h"
#include "core/services/purchases.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/store/stored_texts.h"
#include "events/framework/timed_event.h"
#include "records/players/published_field.h"
#include "ui/language/localization.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

DEFINE_COMPONENT(PeriodOffer)

namespace {

SAVE_KEYS(PeriodPurchasesKept, PeriodPurchasesUsed)  // "PRODUCT TRANSACTION" for each purchase
SAVE_KEYS(PrepaidPeriods)  // followed by the product: the number of purchases that an earlier version has kept

const Published<std::string> keptPurchases(PeriodPurchasesKept, {.merges = unite});
// Purchases are never removed from the kept list; one is spent when it is in this list too. So
// uniting the lists of two devices can't bring a spent purchase back.
const Published<std::string> usedPurchases(PeriodPurchasesUsed, {.merges = unite, .endsWithPlayer = true});

/// Returns a purchase that waits for the next period, or an empty text.
std::string keptPurchase(const std::string& product) {
    // The space ends the product's name, so that "pass" doesn't match a purchase of "pass2".
    for (const std::string& purchase : storedTexts(PeriodPurchasesKept))
        if (purchase.starts_with(product + " ") && !isStored(PeriodPurchasesUsed, purchase)) return purchase;
    return "";
}
int keptByEarlierVersion(const std::string& product) { return SPrefs::GetInt(PrepaidPeriods + product); }
bool isPrepaid(const std::string& product) {
    return keptByEarlierVersion(product) > 0 || !keptPurchase(product).empty();
}

}  // namespace

void sellForPeriods(const PeriodPurchase& sold) {
    state<Purchases>().add(sold.product,
                           {.grant =
                                [sold](const Purchase& purchase) {
                                    const bool isUnlocked = sold.unlock();
                                    // The transaction makes each text different, so two purchases
                                    // of one product are kept as two periods.
                                    if (!isUnlocked)
                                        addToStored(PeriodPurchasesKept, {sold.product + " " + purchase.transaction});
                                    ToastMessageController::ShowToastMessage(
                                        isUnlocked ? translatable("Unlocked until the event ends!")
                                                   : translatable("Your purchase is kept for the next event"));
                                    // The unlocked period is all that the player gets, so there
                                    // are no rewards to pay.
                                    return std::vector<RewardDataType>{};
                                },
                            .isOwned = [sold] { return sold.isUnlocked() || isPrepaid(sold.product); }});
    // The period may have begun here before the player signed in, and so before this device knew of the purchase.
    GameDelegates::onUserDataChaged().listen(state<Purchases>(), [sold] {
        if (isPrepaid(sold.product))
            SPrefs::transaction([&] {
                // The purchase is used up only after unlock has succeeded; otherwise it stays kept
                // for a later period. The transaction holds both changes together.
                if (sold.unlock()) takePrepaidPeriod(sold.product);
            });
    });
}

bool takePrepaidPeriod(const std::string& product) {
    // The older counter is used up first, one period at a time: 2 becomes 1, and the listed
    // purchases wait until it is 0.
    if (const int kept = keptByEarlierVersion(product); kept > 0) {
        SPrefs::SetInt(PrepaidPeriods + product, kept - 1);
        return true;
    }
    const std::string purchase = keptPurchase(product);
    if (!purchase.empty()) addToStored(PeriodPurchasesUsed, {purchase});
    return !purchase.empty();
}

void PeriodOffer::Buy() { state<Purchases>().buy(product); }

void PeriodOffer::onWake() {
    object().need("Buy/Label").need<SetInAppPrice>().SetPriceText(product);
    // The id of the popup's object must be the id of the event, because onUpdate uses the result
    // without a check.
    event_ = timedEvent(object().getInParents<PopOpenCloseAnim>()->object().id());
}

void PeriodOffer::onUpdate(float) {
    time->text = GetLocalizedString("Unlock these prizes ({0} left)", event_->timeLeft());
}

}  // namespace vantorel
