// The player can't pay.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Too few coins for an upgrade. The upgrade screen sets what the button does: diamonds can fill the gap.
class NotEnoughCoinsController : public Component {
    COMPONENT(NotEnoughCoinsController, PopOpenCloseAnimInstance, CoinsIHaveText, CoinsNeededText,
              CoinsIHaveTextDownside, DiamondsNeededText, UpgradeButton)
    ACTIONS(ClosePanel)

    static inline const PopupRef<NotEnoughCoinsController> instance;

    void InitPanelData(int CurrentCoins, int CoinsNeeded, int DiamondsRequired);
    void OpenPanel(PopOpenCloseAnim* pop = nullptr);  // closes the panel that asked
    void ClosePanel();

    Ref<PopOpenCloseAnim> PopOpenCloseAnimInstance;
    Ref<Text> CoinsIHaveText, CoinsNeededText, CoinsIHaveTextDownside, DiamondsNeededText;
    Ref<Button> UpgradeButton;
};

class NotEnoughDiamondsPop : public Component {
    COMPONENT(NotEnoughDiamondsPop, PopOpenCloseAnimInstance, shop, levels)
    ACTIONS(OpenPurchaseStore, CloseNotEnoughDiamondPanel)

    static inline const PopupRef<NotEnoughDiamondsPop> instance;
    /// The shop opens its page of diamonds.
    static Signal<>& DiamondsWanted();

    void OpenNotEnoughDiamondsPop();
    void OpenPurchaseStore() { DiamondsWanted().raise(); }
    void CloseNotEnoughDiamondPanel();  // its button: on to the shop

    Ref<PopOpenCloseAnim> PopOpenCloseAnimInstance;
    Ref<Object> shop;    // where more diamonds come from, with the button,
    Ref<Object> levels;  // or without a shop
};

}  // namespace vantorel
