// Shows what a product would cost without its discount, and a tag with the discount:
//
//     <DiscountPriceSetter product="pack_1" discountAmount="20" discountedPriceText="Before" discountTagText="Tag"/>
#pragma once
#include <string>

#include "core/services/store.h"
#include "engine/ui/text.h"
#include "ui/language/localization.h"

namespace vantorel {

class DiscountPriceSetter : public Component {
    COMPONENT(DiscountPriceSetter, product, discountAmount, fallbackString, tagString, discountedPriceText,
              discountTagText)

    std::string product;         // its id in the store
    int discountAmount = 50;     // per cent, below 100
    std::string fallbackString;  // shown when the store doesn't have the product
    std::string tagString = translatable("{0}% Extra");
    Ref<Text> discountedPriceText;  // the text on this object unless it is set
    Ref<Text> discountTagText;

    /// Throws a DataError unless the discount is at least 0 and less than 100 per cent.
    static void check(int discountAmount);
    static double GetOrignalPriceFromProduct(const StoreProduct&, int discountAmount);

    /// Shows another product's price. Without a discount, it hides both texts.
    void show(const std::string& productId, int discount);

    void onWake() override;
    void onEnable() override;

private:
    void SetPrice();
    void SetText(const std::string& OriganlPrice);
    bool isSet = false;
};

}  // namespace vantorel
