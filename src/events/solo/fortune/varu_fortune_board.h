// A board of the chef's fortune: seven chests on clouds, and a balloon over the next one.
#pragma once
#include <vector>

#include "engine/motion/tween.h"
#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/solo/fortune/varu_fortune_event.h"
#include "rewards/widgets/reward_row.h"

namespace vantorel {

/// One chest: template events/fortune/chest.
class VaruFortuneChestHolder : public Component {
    COMPONENT(VaruFortuneChestHolder, chestImage, chestOpenSprite, chestCloseSprite, price, prizes, check, rays, sparks)
    ACTIONS(ShowRewards)

    Ref<Image> chestImage;
    PictureName chestOpenSprite, chestCloseSprite;
    Ref<Text> price;        // in caps; shown while the chest is closed
    Ref<RewardRow> prizes;  // on a locked board, what the chest would bring
    Ref<Object> check, rays;
    Ref<Particles> sparks;

    void show(const std::vector<RewardDataType>& rewards, int caps);
    void SetChestStatus(bool isOpen);
    /// Lets a chest that can be opened hop.
    void setDue(bool);
    /// Lets the chest jump and spring open.
    Tween open();
    void ShowRewards();  // an open chest has none left
    Vec2 Position() const { return object().position; }

    bool isChestOpen = false;

    void onWake() override;

private:
    std::vector<RewardDataType> rewardDatas;
    float restingHeight_ = 0;  // of the picture, which hops
};

/// Template events/fortune/board. It shows what the event has stored.
class VaruFortuneEventController : public Component {
    COMPONENT(VaruFortuneEventController, panel, chestHolders, progressField, progressText, progressSlider, goal,
              collectButton, airBalloonRectTransform, balloonTrail, BuyBtn, RewardCollectCompleted)
    ACTIONS(OnCollectButton_Clicked, ProgressBox_Clicked)

    SidePanels panel{};
    std::vector<Ref<VaruFortuneChestHolder>> chestHolders;
    Ref<Object> progressField;  // hidden while the collect button is shown
    Ref<Text> progressText;
    Ref<Image> progressSlider;
    Ref<Object> goal;  // gives way to the offer
    Ref<Object> collectButton, airBalloonRectTransform;
    Ref<Particles> balloonTrail;
    Ref<Object> BuyBtn;  // the offer, while the board is locked
    Ref<Object> RewardCollectCompleted;

    Signal<> collectTapped;

    void OnInitialized();
    /// Shows the caps, and the button or the offer that belong to them.
    void UpdateProgress(bool animation);
    Tween MoveAirBallon(Vec2 endPos, bool animation);
    /// Lets the balloon fly on to the next chest.
    Tween flyOn() { return MoveAirBallon(nextChest().Position(), true); }
    /// Opens these chests one after another.
    Tween openChests(int first, int last);
    bool IsMainClaimAvailableOnClosed() const { return collectButton->active(); }

    void OnCollectButton_Clicked() { collectTapped.raise(); }
    void ProgressBox_Clicked();

private:
    static VaruFortuneEvent& event() { return *state<StartChecks>().find<VaruFortuneEvent>(); }
    VaruFortuneChestHolder& nextChest() const;
    void UpdateButtonStatus();
};

}  // namespace vantorel
