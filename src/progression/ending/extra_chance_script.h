// Offers an extra chance before a level is lost. The player pays with a stored chance, with diamonds or by watching an
// ad.
#pragma once
#include "core/services/ads_service.h"
#include "core/steps.h"
#include "engine/view/canvas.h"
#include "levelplay/driver/level_end.h"
#include "progression/ending/level_goal.h"
#include "progression/ending/loss_reason.h"
#include "progression/extra_chance/extra_chance_bundles.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The icons of the event progress that is lost with the level. Each event can add its icon to `icons`.
enum class EventAtRiskPlace { DishHarvest, BoosterRush, Likes, SpringSeason, FoodRush };
struct EventsAtRisk : Steps<EventAtRiskPlace, Object& /*icons*/> {};

class ExtraChanceScript : public Component, public IAdRewardProvider {
    COMPONENT(ExtraChanceScript, extraChanceBigPanel, reason, goal, chanceIcon, paidAmount, offer, owned,
              DiamondPurchaseButton, UseChanceButton, watchAdField, adOffer, eventWarning, harvestWarning,
              objectsToDisable, moveToTarget, ways, bundles)
    ACTIONS(PurchaseByDiamonds, UseExtraChance, WatchAds, CloseButtonClicked)

    static inline const PopupRef<ExtraChanceScript> instance;
    static constexpr int Diamonds = 50;

    /// See LevelEnd::OpenExtraChancePanel.
    Answer<bool> OpenExtraChancePanel(ExtraChanceType);

    void PurchaseByDiamonds();
    void UseExtraChance();
    void WatchAds() override;
    void GiveAdWatchReward() override;
    void onWake() override;
    void CloseButtonClicked();  // declines, after warnings about the event progress that would be lost

    Ref<PopOpenCloseAnim> extraChanceBigPanel;
    Ref<LossReason> reason;
    Ref<LevelGoal> goal;
    Ref<Group> ways;  // holds the buttons that pay; it takes no taps just after the popup opens
    Ref<Image> chanceIcon;
    Ref<Text> paidAmount, offer, owned, adOffer;
    Ref<Object> DiamondPurchaseButton, UseChanceButton;
    Ref<Object> watchAdField;  // shown when an ad is ready, once per level for each type of chance
    Ref<ExtraChanceScroller> bundles;
    Ref<Object> eventWarning;                   // lists all event progress that is lost with the level
    Ref<Object> harvestWarning;                 // follows it when dishes of the harvest are lost
    std::vector<Ref<Object>> objectsToDisable;  // hidden while a warning is shown
    std::vector<Ref<Object>> moveToTarget;      // where the icon of each ExtraChanceType flies

private:
    /// The size of an extra chance. Its type decides which field is used.
    struct Amount {
        int seconds, customers;
    };
    static constexpr Amount Paid{30, 3}, ForAnAd{10, 1};
    void open();
    Routine ignoreLateTaps();
    void refresh();
    Routine offerAd();
    void showWarning(const Object* page);
    bool warn(Object& page, EventAtRiskPlace last);
    void close();
    int amountOf(Amount) const;
    std::string offerText(Amount) const;
    int stock() const;
    void ContinueToGamePlay(Amount);
    void give(Amount);

    ExtraChanceType currentTypeSelected = ExtraChanceType::Time;
    Answer<bool> answer_;
    Routine ignoringTaps_;
    bool isOffered_ = false;  // true from the offer until the player chooses
    Routine offeringAd_;
    int timesDeclined_ = 0;
    bool adsWatched[3]{};
};

}  // namespace vantorel
