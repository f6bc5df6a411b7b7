/*
 * Copies a product's price text from the store whenever the component is enabled or another
 * product is set.
 */
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

DEFINE_COMPONENT(SetInAppPrice)

void SetInAppPrice::SetPriceText(const std::string& productId) {
    product = productId;
    const StoreProduct* known = service<Store>().find(product);
    Text& text = priceText ? *priceText : object().need<Text>();
    text.text = known ? known->priceText : "";
}

}  // namespace vantorel
