// The popup that sells the VIP passes and shows what they pay. Each pass has a tab.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/widgets/reward_row.h"
#include "shop/offers/offer_colours.h"
#include "shop/vip/vip_offer_manager.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/hints/hint_info.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/set_in_app_price.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

/// The look of one pass.
struct VIPOfferUI {
    VipOfferType offerType = VipOfferType::None;
    ColourRow colour = ColourRow::Violet;
    PictureName crown;
    Ref<Object> SideDecorations;  // shown only for this pass
    RECORD(VIPOfferUI, offerType, colour, crown, SideDecorations)
};

class VIPOfferNewPopupController : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(VIPOfferNewPopupController, PopOpenCloseAnim, looks, SideButtons, colours, crown, HeaderFontText,
                   DailyRewardHeaderText, BottomInfoText, TimerText, PurchaseRewards, DailyRewards, TimerBtn,
                   PurchasedOfferText, buyButton, price, InnerPopup, InfoPop)
    ACTIONS(OpenPopup, chooseTab, Buy, InfoButtonClick)

    static inline const PopupRef<VIPOfferNewPopupController> instance;

    /// Opens on the running pass, or else on the longest.
    void OpenPopup() { OpenPanel(); }
    /// Pays today's rewards without opening the popup. `over` is called when they have been shown.
    void OpenDailyRewards(const std::function<void()>& over);
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void SetOfferPanel(int offerIndex);  // a VipOfferType; other numbers change nothing
    void chooseTab(int offerIndex);      // the same, unless the tab is already selected
    void Buy();
    void InfoButtonClick();

    // The titles of the reward boxes.
    static std::string GetDailyRewardHeader(VipOfferType);
    static std::string GetRewardHeader(VipOfferType);

    std::vector<VIPOfferUI> looks;
    std::vector<ThemeChangerButton> SideButtons;  // in the order of VipOfferType, from Daily
    Ref<OfferColours> colours;
    Ref<Image> crown;
    Ref<Text> HeaderFontText, DailyRewardHeaderText, BottomInfoText, TimerText;
    Ref<RewardRow> PurchaseRewards, DailyRewards;
    Ref<Object> TimerBtn;  // shown in place of the purchase button while a pass runs
    Ref<Text> PurchasedOfferText;
    Ref<Object> buyButton;
    Ref<SetInAppPrice> price;
    Ref<Object> InnerPopup;  // bounces when the tab changes
    Ref<HintInfo> InfoPop;

    void onOpening() override;
    void onShown() override;
    void onHidden() override;
    void onUpdate(float) override;

private:
    void SetUiBlock(const VIPOfferData&);
    bool isShownRunning() const;
    void bounce();

    VipOfferType CurrentOfferType = VipOfferType::Monthly;
    bool IsInitialOpenOnce = false;  // it was filled since it opened
    Tween bounce_;
};

/// The pass's button on the map. A tap collects today's rewards, or else opens the popup.
class VIPOfferHomeButtonUI : public Component {
    COMPONENT(VIPOfferHomeButtonUI, Button, TimerText, notification, UpdateClickEvent)
    ACTIONS(OnButtonClick_VIPOffer)

    Ref<Object> Button, notification;
    Ref<Text> TimerText;
    Action UpdateClickEvent;  // runs after each change of the pass

    void OnButtonClick_VIPOffer();
    void onStart() override;
    void onUpdate(float) override;

private:
    void Refresh();
};

}  // namespace vantorel
