// The shop: packs and diamonds on one page, coins and boosters on others. It opens above the other popups, on the map
// and in a paused level.
#pragma once
#include <functional>
#include <vector>

#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "progression/booster_shop/booster_panel_handler.h"
#include "shop/panel/package_panel_handler.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class PurchasePanelController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(PurchasePanelController, PopOpenCloseAnim, packages, coins, boosters, buttonsText, selectedBgImage,
                   firstPack, NoAdsPanel, MoreOfferButton, MoreOffers, offerPanel, monthlyOffer, afterMoreBtnSequence,
                   panel)
    ACTIONS(OpenTab, buyNoAds, MoreOffersButtonClick, OpenDiscordLink)
    INNER_ENUM(Panel, JustForU = 0, Package = 1, Booster = 2, Coin = 3)

    static inline const PopupRef<PurchasePanelController> instance;

    Ref<PackagePanelHandler> packages, coins;
    Ref<BoosterPanelHandler> boosters;
    std::vector<Ref<Text>> buttonsText;  // the labels of the tabs, in the order of Panel
    Ref<Object> panel;                   // grows with the window
    Ref<Object> selectedBgImage;         // slides under the label of the open tab
    Ref<Object> firstPack;               // the cards before it are the tab JustForU
    Ref<Object> NoAdsPanel;
    Ref<Object> MoreOfferButton;                    // shows the hidden cards
    std::vector<Ref<Object>> MoreOffers;            // the hidden cards
    Ref<Object> offerPanel, monthlyOffer;           // cards that settings turn on
    std::vector<Ref<Object>> afterMoreBtnSequence;  // the order of the cards after that

    Panel currentPanelOpen = Panel::Package;

    using PopOpenCloseAnim::OpenPanel;
    /// Opens Booster or Coin, and Package for any other number. Returns false, and does nothing, while the
    /// player is buying something, or is offered an ad for diamonds or for an upgrade.
    bool OpenPanel(int tab);
    void ForceOpenPanel(Panel);  // without these conditions
    void OpenTab(Panel tab) { ForceOpenPanel(tab); }

    /// Keeps the callback, and calls it once when the shop closes.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    void buyNoAds();
    void MoreOffersButtonClick();
    void OpenDiscordLink();  // the players' community page

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;
    void onUpdate(float) override;

private:
    static bool isRefused();
    void UpdatePanel();
    void UpdateButton();
    void ResetMoreOfferButton();
    void UpdateNoAdsButton();
    void updateMonthlyOffer();
    void setMoreOffers(bool shown);
    std::function<void()> panelCloseCall;
    int snapping_ = 0;  // the frames until the list scrolls to the open tab
    bool sawFirstCards_ = false;
};

/// Entries of the arrival queue that open the shop, or go on at once when it can't open.
class PurchasePanelAutoOpener : public Mortal, public IBasePanelOpenConditionInterface {
public:
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
};
class GiftOfTheDayPanelAutoOpener : public Mortal, public IBasePanelOpenConditionInterface {
public:
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
};
/// Opens nothing, and goes on when the shop closes, or at once when it isn't open.
class DailyRewardAutoOpener : public Mortal, public IBasePanelOpenConditionInterface {
public:
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
};

/// Connects the buttons of the other modules that lead to the shop.
void openWaysIntoShop();

}  // namespace vantorel
