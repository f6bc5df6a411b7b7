#include "events/framework/period_purchase.h"

#include "core/services/purchases.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "events/framework/timed_event.h"
#include "ui/language/localization.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

DEFINE_COMPONENT(PeriodOffer)

namespace {

SAVE_KEYS(PrepaidPeriods)  // followed by the product: how many purchases wait for the next periods

int prepaid(const std::string& product) { return SPrefs::GetInt(PrepaidPeriods + product); }
void setPrepaid(const std::string& product, int periods) { SPrefs::SetInt(PrepaidPeriods + product, periods); }

}  // namespace

void sellForPeriods(const PeriodPurchase& sold) {
    state<Purchases>().add(sold.product,
                           {.grant =
                                [sold](const Purchase&) {
                                    const bool isUnlocked = sold.unlock();
                                    if (!isUnlocked) setPrepaid(sold.product, prepaid(sold.product) + 1);
                                    ToastMessageController::ShowToastMessage(
                                        isUnlocked ? translatable("Unlocked until the event ends!")
                                                   : translatable("Your purchase is kept for the next event"));
                                    return std::vector<RewardDataType>{};
                                },
                            .isOwned = [sold] { return sold.isUnlocked() || prepaid(sold.product) > 0; }});
}

bool takePrepaidPeriod(const std::string& product) {
    if (prepaid(product) < 1) return false;
    setPrepaid(product, prepaid(product) - 1);
    return true;
}

void PeriodOffer::Buy() { state<Purchases>().buy(product); }

void PeriodOffer::onWake() {
    object().need("Buy/Label").need<SetInAppPrice>().SetPriceText(product);
    event_ = timedEvent(object().getInParents<PopOpenCloseAnim>()->object().id());
}

void PeriodOffer::onUpdate(float) {
    time->text = GetLocalizedString("Unlock these prizes ({0} left)", event_->timeLeft());
}

}  // namespace vantorel
