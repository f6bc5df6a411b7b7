/*
 * Offers a VIP pass in a popup, and decides when a start animation of the map opens it or pays the
 * day's rewards instead. Both classes take the pass from offered(), so the rewards, the price, the
 * purchase and the waiting time belong to the same one. The step is first asked whether it wants
 * to play, which also starts its clock. When it plays, it hands its own end on as the closing
 * action of the popup or of the reward collection, or calls it at once if there is nothing to
 * show.
 */
#include "shop/vip/vip_offer_ui_panel.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "core/services/purchases.h"
#include "core/session/player_state.h"
#include "engine/scene/setting.h"
#include "shop/vip/vip_offer_popup.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/prompts/rate_us_script.h"

namespace vantorel {

DEFINE_COMPONENT(VIPOfferUIPanel)
DEFINE_COMPONENT(VIPOfferDailyAnimationPlayer)

namespace {

const Setting<bool> OlderVipPanel("shop.olderVipPanel", false,
                                  "Lets the start animations of the map offer a VIP pass in the older popup.");

/// The pass on offer: the last one that the player bought or looked at, or else the first.
const VIPOfferData& offered() {
    // With no pass selected, the list must hold at least one, because front() has no meaning on an
    // empty list.
    const VIPOfferData* const selected = vip().VipOfferData();
    return selected ? *selected : vip().VIPOfferDataList().front();
}

/// When the step was first asked in this run, or last opened the popup. In seconds of game time.
struct OlderPanelTime {
    std::optional<double> firstOpenTime;
};

bool hasWaitedLongEnough() {
    const double now = gameClock().time;
    // Writes back the stored time, or now if there is none, so the first call starts the clock.
    // With 5 minutes, a first call at 40 s gives 0 and false, and the answer turns true at 340 s.
    double& since =
        playerState<OlderPanelTime>().firstOpenTime.emplace(playerState<OlderPanelTime>().firstOpenTime.value_or(now));
    return now - since >= 60. * offered().autoOpenPopUpInMinutes;
}

}  // namespace

// ---- the popup

void VIPOfferUIPanel::OnOpenPopUp(std::function<void()> actionToCallOnClose) {
    CloseAction = std::move(actionToCallOnClose);
    OpenPanel();
}

void VIPOfferUIPanel::onOpening() {
    // A copy, because the coins are taken out of it for their own text. Coins of 500 and two other
    // rewards show "500" and a row of two.
    std::vector<RewardDataType> others = offered()._onPurchaseRewards();
    const auto coins = std::ranges::find(others, RewardType::Coin, &RewardDataType::rewardType);
    coinsRewardCountText->text = coins == others.end() ? "" : std::to_string(coins->Amount);
    // Comes after the amount has been read, since erasing invalidates the iterator.
    if (coins != others.end()) others.erase(coins);
    PurchaseRewardInfos->show(others);
    DailyRewardInfos->show(offered()._dailyRewards());
    price->SetPriceText(offered().product);
    panelHintObject->setActive(false);
}

void VIPOfferUIPanel::OnCheckForTodayRewardCollect(std::function<void()> over) {
    const VipOfferType type = offered().offerType;
    const auto shown = vip().collectTodayReward({.header = VIPOfferNewPopupController::GetDailyRewardHeader(type)});
    // Without a popup to listen to, nothing would run the action later, so it runs at once.
    if (shown)
        shown->listen(*this, std::move(over));
    else
        over();
}

void VIPOfferUIPanel::OnButtonClick_Help() {
    // The hint stays active until it has shrunk away, so a click during that time does nothing
    // either.
    if (panelHintObject->active()) return;
    panelHintObject->setActive(true);
    panelHintObject->scale = {};
    // onOpening deactivates the hint without stopping its tween, so an old one may still be
    // running and would work on the same scale.
    hint_.kill();
    hint_ = scaleTo(*panelHintObject, 1, .2f).realTime();
}

void VIPOfferUIPanel::hideHelp() {
    if (hint_.running()) return;
    hint_ = scaleTo(*panelHintObject, 0, .2f).realTime().then([this] { panelHintObject->setActive(false); });
}

void VIPOfferUIPanel::Buy() { state<Purchases>().buy(offered().product); }

void VIPOfferUIPanel::OnPurchaseComplete() {
    if (!isOpen()) return;
    ToastMessageController::ShowToastMessage(translatable("VIP Offer Purchase Successfully!"));
    ClosePanel();
}

// ---- the step

bool VIPOfferDailyAnimationPlayer::CheckForAnimationPlay() const {
    if (!OlderVipPanel.get()) return false;
    // Asked before the other conditions, so that the clock starts even while rewards are due or
    // the offer is hidden. Due rewards then need no wait.
    const bool waited = hasWaitedLongEnough();
    if (vip().CanCollectTodayReward()) return true;
    return vip().IsOfferVisible() && waited && !playerState<RateUsScript::LastLevel>().IsLevelComplete;
}

void VIPOfferDailyAnimationPlayer::OnPlayAnimation(std::function<void()> actionToCallOnAnimationOver) {
    BaseLevelSceneStartAnimation::OnPlayAnimation(std::move(actionToCallOnAnimationOver));
    const auto over = [this] { OnAnimationOver(); };
    // Comes before the purchase check, which would end the step for an owner without paying.
    if (vip().CanCollectTodayReward()) return VIPOfferUIPanel::Instance->OnCheckForTodayRewardCollect(over);
    if (vip().IsVIPOfferPurchased()) return over();
    // Restarts the wait, so the popup opens again only after the full number of minutes.
    playerState<OlderPanelTime>().firstOpenTime = gameClock().time;
    VIPOfferUIPanel::Instance->OnOpenPopUp(over);
}

}  // namespace vantorel
