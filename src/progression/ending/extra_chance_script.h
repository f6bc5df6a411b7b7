// One more chance before a level is lost, for a stored chance, for diamonds or for an ad.
#pragma once
#include "core/services/ads_service.h"
#include "core/steps.h"
#include "levelplay/driver/level_end.h"
#include "progression/ending/level_goal.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class ExtraChanceScript : public Component, public IAdRewardProvider {
    COMPONENT(ExtraChanceScript, extraChanceBigPanel, goal, chanceIcon, paidAmount, offer, DiamondPurchaseButton,
              UseChanceButton, watchAdField, adOffer, eventWarning, eventIcons, objectsToDisable, moveToTarget)
    ACTIONS(PurchaseByDiamonds, UseExtraChance, WatchAds, CloseButtonClicked)

    static inline const PopupRef<ExtraChanceScript> instance;
    static constexpr int Diamonds = 50;

    /// See LevelEnd.
    Answer<bool> OpenExtraChancePanel(ExtraChanceType);

    void PurchaseByDiamonds();
    void UseExtraChance();
    void WatchAds() override;
    void GiveAdWatchReward() override;
    void CloseButtonClicked();  // the player declines; what events would lose is shown first

    Ref<PopOpenCloseAnim> extraChanceBigPanel;
    Ref<LevelGoal> goal;
    Ref<Image> chanceIcon;
    Ref<Text> paidAmount, offer, adOffer;
    Ref<Object> DiamondPurchaseButton, UseChanceButton;
    Ref<Object> watchAdField;  // only with an ad that is ready, and once for each kind in a level
    Ref<Object> eventWarning, eventIcons;
    std::vector<Ref<Object>> objectsToDisable;  // hidden behind the warning
    std::vector<Ref<Object>> moveToTarget;      // for each kind, where the chance flies when it is taken

private:
    /// How much of it, by the kind of chance.
    struct Amount {
        int seconds, customers;
    };
    static constexpr Amount Paid{30, 3}, ForAnAd{10, 1};
    void open();
    void refresh();
    void showWarning(bool);
    void close();
    int amountOf(Amount) const;
    std::string words(Amount) const;
    int stock() const;
    PictureName picture() const;
    void ContinueToGamePlay(Amount);
    void give(Amount);

    ExtraChanceType currentTypeSelected = ExtraChanceType::Time;
    Answer<bool> answer_;
    bool isOffered_ = false;  // and nothing chosen yet
    bool wasWarned_ = false;
    bool adsWatched[3]{};
};

/// What running events would lose with the level: each adds its picture to the icons, or nothing.
enum class EventAtRiskPlace { DishHarvest, BoosterRush, Likes, SpringSeason, FoodRush };
struct EventsAtRisk : Steps<EventAtRiskPlace, Object& /*icons*/> {};

}  // namespace vantorel
