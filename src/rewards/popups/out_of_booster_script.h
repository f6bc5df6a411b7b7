// Offers to buy a serve booster that has run out during a level. The level is paused while the popup is open.
#pragma once
#include <map>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class OutOfBoosterScript : public PopOpenCloseAnim {
    COMPONENT_FROM(OutOfBoosterScript, PopOpenCloseAnim, boosterImg, boosterDefinationTxt, priceText, buyButton,
                   endPossForMagicBoosterAnim, endPossForInstaServeBoosterAnim)
    ACTIONS(BuyBooster, CloseOffer)

    static inline const PopupRef<OutOfBoosterScript> instance;
    static constexpr int boosterPrice = 33;  // diamonds

    Ref<Image> boosterImg;
    Ref<Text> boosterDefinationTxt, priceText;
    Ref<Object> buyButton;
    Ref<Object> endPossForMagicBoosterAnim, endPossForInstaServeBoosterAnim;  // the level's booster buttons

    void OpenOffer(RewardType);
    void BuyBooster();  // the popup stays open, so the player can buy several
    void CloseOffer();

private:
    RewardType currentTypeSelected = RewardType::InstaServe;
    std::map<RewardType, int> stockBefore_;
};

}  // namespace vantorel
