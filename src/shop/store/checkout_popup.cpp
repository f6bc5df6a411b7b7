/*
 * Asks whether to buy a product and in what quantity. ask() hands out an Answer that onClosed()
 * settles later, with the quantity or with 0.
 */
#include "shop/store/checkout_popup.h"

#include <algorithm>

#include "shop/store/catalogue.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(CheckoutPopup)

Answer<int> CheckoutPopup::ask(const StoreProduct& asked) {
    answer_.give(0);  // an older question that is still open
    // Starts a fresh answer, so the new question isn't settled by the 0 just given.
    answer_ = {};
    asked_ = asked;
    confirmed_ = false;
    product->text = GetLocalizedString(asked.name);
    several->setActive(asked.severalAtOnce);
    choose(1);
    OpenPanel();
    return answer_;
}

void CheckoutPopup::choose(int wanted) {
    constexpr int Most = 10;
    quantity_ = std::clamp(wanted, 1, Most);
    quantity->text = std::to_string(quantity_);
    const Currency* currency = prices().find(asked_.currency);
    price->text = currency ? currency->format(asked_.price * quantity_) : asked_.priceText;
}

void CheckoutPopup::confirm() {
    if (!isOpen()) return;
    // Must be set before closing, because onClosed() reads it to tell a purchase from a
    // cancellation.
    confirmed_ = true;
    ClosePanel();
}

}  // namespace vantorel
