/*
 * Works back from the store's price to the price before the discount, and writes it into a label
 * beside a tag with the percentage. The values come from the component's fields at the first
 * enabling, or from show at any time; both end in SetPrice.
 */
#include "shop/prices/discount_price_setter.h"

#include <utility>

#include "shop/store/catalogue.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(DiscountPriceSetter)

void DiscountPriceSetter::check(int discountAmount) {
    if (discountAmount < 0 || discountAmount >= 100)
        throw DataError("a discount of " + std::to_string(discountAmount) + " % leaves no price");
}

double DiscountPriceSetter::GetOrignalPriceFromProduct(const StoreProduct& product, int discountAmount) {
    // A price of 8 at 20 per cent gives 8 * 100 / 80 = 10. The range that check allows keeps the
    // divisor between 1 and 100.
    return product.price * 100 / (100 - discountAmount);
}

void DiscountPriceSetter::onWake() { check(discountAmount); }

void DiscountPriceSetter::onEnable() {
    // Later enablings leave the texts alone, and so does the first if show has already filled
    // them.
    if (!std::exchange(isSet, true)) SetPrice();
}

void DiscountPriceSetter::show(const std::string& productId, int discount) {
    check(discount);
    product = productId;
    discountAmount = discount;
    isSet = true;
    SetPrice();
}

void DiscountPriceSetter::SetPrice() {
    // Switches the tag's parent, so that what surrounds the text disappears with it.
    if (discountTagText) discountTagText->object().parent()->setActive(discountAmount > 0);
    if (discountAmount == 0 || !service<Store>().isReady()) return SetText("");
    const StoreProduct* sold = service<Store>().find(product);
    if (!sold) return SetText(fallbackString);
    const Currency* currency = prices().find(sold->currency);
    SetText(currency ? currency->format(GetOrignalPriceFromProduct(*sold, discountAmount)) : "");
    if (discountTagText) discountTagText->text = GetLocalizedString(tagString, discountAmount);
}

void DiscountPriceSetter::SetText(const std::string& OriganlPrice) {
    Text& label = discountedPriceText ? *discountedPriceText : object().need<Text>();
    label.text = OriganlPrice;
    label.object().setActive(!OriganlPrice.empty());
}

}  // namespace vantorel
