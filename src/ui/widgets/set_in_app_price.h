// Shows a product's price on the Text beside it:
//
//     <object id="Price" at="0 8 300 100"><Text style="button"/><SetInAppPrice product="vip_week"/></object>
#pragma once
#include <string>

#include "core/services/store.h"
#include "engine/ui/text.h"

namespace vantorel {

class SetInAppPrice : public Component {
    COMPONENT(SetInAppPrice, product, priceText)

    std::string product;  // its id in the store
    Ref<Text> priceText;  // the one on this object unless it is set

    /// Shows another product's price. A product that the store doesn't have leaves the text empty.
    void SetPriceText(const std::string& productId);

    void onEnable() override { SetPriceText(product); }
};

}  // namespace vantorel
