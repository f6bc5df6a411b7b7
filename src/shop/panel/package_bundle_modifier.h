// A card of the shop that sells a pack, diamonds or coins.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

struct PackageData;

class PackageBundleModifier : public Component {
    COMPONENT(PackageBundleModifier, product, name, stage, picture, diamond, boosters, purchaseButton)
    ACTIONS(OnPurchaseButtonClicked)

    std::string product;  // its id in the store
    Ref<Text> name;
    Ref<Image> stage, picture;
    Ref<Text> diamond;                  // the amount of diamonds, or of coins
    std::vector<Ref<Object>> boosters;  // the places of the other items, each with a Picture and an Amount
    Ref<Object> purchaseButton;

    void UpdatePackageData(const PackageData&);
    void OnPurchaseButtonClicked();

    void onEnable() override;
};

}  // namespace vantorel
