// The popups for a player who has too few coins or diamonds.
#pragma once
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Offers to pay an upgrade's missing coins with diamonds. The upgrade screen sets the button's action.
class NotEnoughCoinsController : public Component {
    COMPONENT(NotEnoughCoinsController, PopOpenCloseAnimInstance, CoinsIHaveText, CoinsNeededText,
              CoinsIHaveTextDownside, DiamondsNeededText, UpgradeButton)
    ACTIONS(ClosePanel)

    static inline const PopupRef<NotEnoughCoinsController> instance;

    void InitPanelData(int CurrentCoins, int CoinsNeeded, int DiamondsRequired);
    void OpenPanel(PopOpenCloseAnim* pop = nullptr);  // closes `pop` first
    void ClosePanel();

    Ref<PopOpenCloseAnim> PopOpenCloseAnimInstance;
    Ref<Text> CoinsIHaveText, CoinsNeededText, CoinsIHaveTextDownside, DiamondsNeededText;
    Ref<Button> UpgradeButton;
};

class NotEnoughDiamondsPop : public Component {
    COMPONENT(NotEnoughDiamondsPop, PopOpenCloseAnimInstance)
    ACTIONS(OpenPurchaseStore, CloseNotEnoughDiamondPanel)

    static inline const PopupRef<NotEnoughDiamondsPop> instance;
    /// The shop listens to this signal and opens its diamonds page.
    static Signal<>& diamondsWanted();

    void OpenNotEnoughDiamondsPop();
    void OpenPurchaseStore() { diamondsWanted().raise(); }
    void CloseNotEnoughDiamondPanel();  // the button's action: closes the popup and opens the shop

    Ref<PopOpenCloseAnim> PopOpenCloseAnimInstance;
};

}  // namespace vantorel
