// The list in which the player buys boosters with diamonds:
//
//     <object id="Boosters" template="progression/booster_shop/panel" at="64 140 1700 620">
//         <BoosterPanelHandler prices="20 20 25 30 12 15 40 12 25"/>
//     </object>
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"

namespace vantorel {

/// One kind of booster: template progression/booster_shop/card.
class BoosterContentSetter : public Component {
    COMPONENT(BoosterContentSetter, name, iconImg, lock, howMutchAmountGetTxt, currentCountTxt, unlockedMsgTxt, price,
              BuyBtn, FreeBtn)
    INNER_ENUM(BoosterContState, None = 0, Locked = 1, Unlocked = 2, Free = 3)

    Ref<Text> name;
    Ref<Image> iconImg;
    Ref<Object> lock;
    Ref<Text> howMutchAmountGetTxt;  // what one purchase gives
    Ref<Text> currentCountTxt, unlockedMsgTxt, price;
    Ref<Button> BuyBtn, FreeBtn;

    RewardType booster = RewardType::InstaServe;  // as shown
    BoosterContState currentState = BoosterContState::None;

    void show(RewardType booster);
    /// Shows the stock, and the state unless the card is free.
    void refresh();
    void Init(BoosterContState);
};

class BoosterPanelHandler : public Component {
    COMPONENT(BoosterPanelHandler, prices, scrollRect, cards, closeButton)
    ACTIONS(BuyBooster, BuyBoosterFree, ShowInfo, OpenPanel, ClosePanel)

    /// The numbers that prices, cards and actions use.
    INNER_ENUM(BoosterType, ExtraTime = 0, ExtraChance = 1, ExtraCustomer = 2, InstaServe = 3, NoBurn = 4,
               InstaCook = 5, MagicServe = 6, DoubleCoin = 7, AutoServe = 8)

    static RewardType rewardOf(BoosterType);

    static inline Ref<BoosterPanelHandler> instance;  // the one that was shown last
    static constexpr int HowMuchUserGet = 3;

    std::vector<int> prices;  // in diamonds, in the order of BoosterType
    Ref<ScrollView> scrollRect;
    std::vector<Ref<BoosterContentSetter>> cards;
    Ref<Button> closeButton;  // of the screen around the list; by default that of its popup

    void setPrices(std::vector<int>);
    void SetPanel(bool shown) { object().setActive(shown); }
    void OpenPanel() { SetPanel(true); }
    void ClosePanel() { SetPanel(false); }

    void BuyBooster(int index);      // opens the popup for missing diamonds if there are too few
    void BuyBoosterFree(int index);  // gives nothing to a player who has 3 or more
    void ShowInfo(int index);

    // ---- for the tutorial that gives a free booster
    void EnableFreeButton(int index);
    Button* GetFreeButtonTransform(int index) const;
    Button* GetCloseButton() const;
    void ScrollToBooster();  // brings the free card into view
    void EnableScrollView(bool value) { scrollRect->interactable = value; }

    void onWake() override;
    void onEnable() override;
    void onDisable() override;
    void onUpdate(float) override;

private:
    BoosterContentSetter& card(int index) const { return *cards.at(size_t(index)); }
};

/// Shows the new stock on the booster toggles of the popup below the shop.
void refreshBoosterToggles();

}  // namespace vantorel
