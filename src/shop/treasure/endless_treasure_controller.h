// The screen of the endless treasure. Each board shows its next six cards; only the top one can be claimed.
#pragma once
#include <deque>
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "shop/treasure/treasure_boards.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/colour_row.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/set_in_app_price.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

/// One card of a board.
class SaleOfferCardHandler : public Component {
    COMPONENT(SaleOfferCardHandler, background, rewards, bag, freeButton, adButton, buyButton, lockedAdIcon, adIcon,
              price, lock, tick, glow)
    ACTIONS(OfferButtonClick, SeeAllGiftItem)

    Ref<Image> background;
    Ref<Object> rewards, bag;  // the bag is shown before the first rewards when it holds more, and when it is for sale
    Ref<Object> freeButton, adButton, buyButton;  // one of them is shown when the card is unlocked
    Ref<Object> lockedAdIcon, adIcon;             // on the ad's button; the second one shows whether an ad is ready
    Ref<SetInAppPrice> price;
    Ref<Object> lock, tick;
    Ref<Image> glow;  // flashes over the button when it unlocks

    void SetUpOffer(const TreasureCard&, bool isLocked);
    Tween PlayTickMarkAnim();     // puts a tick in the place of the button
    Tween PlayUnlockOfferAnim();  // lets the lock jump off
    /// Lets the rewards fly to their counters. Returns at once.
    void playClaim(const std::shared_ptr<Payout>&);
    void OfferButtonClick();
    void SeeAllGiftItem();  // shows what is in the bag

private:
    void SetMyButtonStatus();
    Object& button() const;
    TreasureCard card_;
    bool isLocked_ = true;
};

/// The cards of one board. It follows what the player has claimed, however fast that was, with one animation a card.
class TreasurePanelController : public Component {
    COMPONENT(TreasurePanelController, panel, allInitialPosition, holder)

    static constexpr int CardsShown = 6;

    SidePanels panel{};
    std::vector<Ref<Object>> allInitialPosition;  // the places of the cards, from the top
    Ref<Object> holder;

    bool IsAnimationPlaying() const { return animating_.running(); }
    void Open();   // lets the cards grow in
    void Claim();  // a tap on the top card
    void onWake() override;
    void onDisable() override;

private:
    SaleOfferCardHandler& CreateOfferCard(int place);
    void showCurrentCards();
    Routine playClaims();

    std::deque<Ref<SaleOfferCardHandler>> cards_;
    std::deque<TreasureClaim> unseen_;  // claims that the screen has yet to show
    int shown_ = -1;                    // the index of the top card
    Routine animating_;
};

class EndlessTreasureController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(EndlessTreasureController, PopOpenCloseAnim, boards, headerText, inPanelTimer)
    ACTIONS(CloseSaleOfferPanel, SetCurrentPanel)

    static inline const PopupRef<EndlessTreasureController> instance;

    struct Board : ThemeChangerButton {
        Ref<TreasurePanelController> controller;
        RECORD(Board, button, Panel, HasChildTopbar, controller)
    };
    std::vector<Board> boards;  // in the order of SidePanels
    Ref<Text> headerText, inPanelTimer;

    void OpenSaleOfferPanel() { OpenPanel(); }
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void CloseSaleOfferPanel();       // does nothing while a claim is shown
    void SetCurrentPanel(int board);  // the same
    SidePanels GetCurrentPanel() const { return CurrentPanel; }
    std::string GetEventCode() const { return "ETreasure"; }
    static bool IsMatchLastAutoOpenDay();  // it has opened by itself today
    static void SetLastAutoOpenDay();

    void onOpening() override;
    void onShown() override;
    void onHidden() override;
    void onClosed() override;
    void onUpdate(float) override;

private:
    TreasurePanelController& current() const { return *boards.at(size_t(CurrentPanel)).controller; }
    void show(SidePanels);
    SidePanels CurrentPanel = SidePanels::MainPanel;
};

}  // namespace vantorel
