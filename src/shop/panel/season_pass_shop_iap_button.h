// The shop's card for the main season pass.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/widgets/set_in_app_price.h"

namespace vantorel {

/// It is hidden while the pass can't be bought.
class SeasonPassShopIAPButton : public Component {
    COMPONENT(SeasonPassShopIAPButton, name, stage, picture, passIAPPriceText)
    ACTIONS(OnButtonClick_ActivatePass)

    Ref<Text> name;
    Ref<Image> stage, picture;
    Ref<SetInAppPrice> passIAPPriceText;

    void SetUI();
    void OnButtonClick_ActivatePass();  // leads to the popup that sells the pass

    void onWake() override;
};

}  // namespace vantorel
