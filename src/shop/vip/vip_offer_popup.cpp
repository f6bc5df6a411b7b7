/*
 * Shows the VIP passes in a popup with tabs, runs the pass's button on the map and registers both
 * with the game. The state of the pass stays in vip(): the popup and the button read it on each
 * update and refill when onVIPOfferStateChanged is raised. A purchase leaves through Purchases and
 * comes back in grantPass(), which startVip() registered for each product. Daily rewards can be
 * paid without the popup, from the button or on arrival at the map.
 */
#include "shop/vip/vip_offer_popup.h"

#include <algorithm>
#include <array>
#include <utility>

#include "core/game_utilities.h"
#include "core/services/purchases.h"
#include "core/store/my_db.h"
#include "core/time/base_timer.h"
#include "engine/loading/scenes.h"
#include "progression/map/level_screen_bottom_notification_setter.h"
#include "shop/vip/vip_offer_ui_panel.h"
#include "social/data/social_signals.h"
#include "social/data/user_manager.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/arrival/level_panel_promos.h"
#include "ui/language/localization.h"
#include "ui/popups/popup_size.h"

namespace vantorel {

DEFINE_COMPONENT(VIPOfferNewPopupController)
DEFINE_COMPONENT(VIPOfferHomeButtonUI)

namespace {

struct PassTexts {
    std::string title;                // of the popup
    std::string dailyHeader, header;  // of the reward boxes
    std::string buttonHeader;         // of the daily rewards that the button on the map pays
};

// The enum's value is the index, so the rows must keep the order None, Daily, Weekly, Monthly. A
// value beyond them makes at() throw.
const PassTexts& textsOf(VipOfferType type) {
    static const std::array<PassTexts, 4> Texts{
        {{"VIP", translatable("VIP Offer Rewards!"), "VIP Offer Rewards!", "VIP Offer Rewards!"},
         {translatable("VIP for a Day"), translatable("DAILY Offer Daily Rewards!"),
          translatable("DAILY Offer Rewards!"), translatable("Daily Offer Daily Rewards!")},
         {translatable("VIP for a Week"), translatable("WEEKLY Offer Daily Rewards!"),
          translatable("WEEKLY Offer Rewards!"), translatable("Weekly Offer Daily Rewards!")},
         {translatable("VIP for a Month"), translatable("MONTHLY Offer Daily Rewards!"),
          translatable("MONTHLY Offer Rewards!"), translatable("Monthly Offer Daily Rewards!")}}};
    return Texts.at(size_t(type));
}

std::string daysText(int days) { return days == 1 ? GetLocalizedString("1 Day") : GetLocalizedString("Days", days); }

// VipOfferData() isn't null while a pass runs, because a pass whose offer can't be found doesn't
// count as running.
VipOfferType runningOr(VipOfferType otherwise) {
    return vip().IsVIPOfferPurchased() ? vip().VipOfferData()->offerType : otherwise;
}

// There are two reasons to open: a pass can be sold, or today's rewards are waiting. A running
// pass that was already collected today gives neither.
bool wantsToOpen() { return (!vip().IsVIPOfferPurchased() && vip().IsOfferVisible()) || vip().CanCollectTodayReward(); }

}  // namespace

std::string VIPOfferNewPopupController::GetDailyRewardHeader(VipOfferType type) { return textsOf(type).dailyHeader; }
std::string VIPOfferNewPopupController::GetRewardHeader(VipOfferType type) { return textsOf(type).header; }

// ---- opening

void VIPOfferNewPopupController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // This is noted before the cases split, so a mere payout of daily rewards counts as an offer
    // too.
    state<AutoOpenOffers>().UpdateLastOfferTime();
    // The caller gets its callback on each path: after the rewards were shown, at once if a
    // running pass has nothing to pay, or through CloseAction when the popup closes.
    if (vip().CanCollectTodayReward()) return OpenDailyRewards(closeCallback);
    if (vip().IsVIPOfferPurchased()) return closeCallback();
    CloseAction = std::move(closeCallback);
    OpenPopup();
}

void VIPOfferNewPopupController::OpenDailyRewards(const std::function<void()>& over) {
    const auto shown = vip().collectTodayReward({.header = GetDailyRewardHeader(runningOr(VipOfferType::None))});
    // Nothing could be collected, but whoever waits for `over` must still be able to go on.
    if (!shown) return over();
    shown->listen(*this, over);
}

void VIPOfferNewPopupController::onOpening() {
    // The popup listens only from onShown() on, so a change found here doesn't fill it early.
    vip().CheckForVIPOfferTimeOver();
    // Clearing this first keeps the fill below from bouncing the popup while it opens.
    IsInitialOpenOnce = false;
    SetOfferPanel(int(runningOr(VipOfferType::Monthly)));
    // SetOfferPanel() has written the pass's full length, which this replaces with the time left
    // if the pass is running.
    onUpdate(0);
}
void VIPOfferNewPopupController::onShown() {
    // After a purchase this moves to the tab of the pass that now runs; otherwise the player's tab
    // stays.
    vip().onVIPOfferStateChanged.listen(*this, [this] { SetOfferPanel(int(runningOr(CurrentOfferType))); });
}
void VIPOfferNewPopupController::onHidden() { vip().onVIPOfferStateChanged.leave(*this); }

// ---- the tabs

void VIPOfferNewPopupController::SetOfferPanel(int offerIndex) {
    // The number is cast unchecked, and the search weeds out those without a pass, such as 0 for
    // None.
    const VIPOfferData* const offer = vip().GetVIPOfferDataScriptable(VipOfferType(offerIndex));
    if (!offer) return;
    CurrentOfferType = offer->offerType;
    // The manager remembers the tab as the last pass shown, but ignores it while a pass is
    // running.
    vip().SetVIPOfferData(CurrentOfferType);
    SetUiBlock(*offer);
    // The tabs have no entry for None, so Daily, which is 1, selects button 0.
    selectTab(SideButtons, offerIndex - 1);
    const bool isRunning = vip().IsVIPOfferPurchased();
    TimerBtn->setActive(isRunning);
    buyButton->setActive(!isRunning);
    BottomInfoText->object().setActive(!isRunning);
    // If the weekly pass runs, its own tab says "Active" and the other tabs say "VIP for a Week".
    const std::string running = isShownRunning() ? translatable("Active") : textsOf(runningOr(CurrentOfferType)).title;
    if (isRunning) PurchasedOfferText->text = GetLocalizedString(running);
    // exchange() returns the old value, so the first fill after opening gives false and later ones
    // bounce.
    if (std::exchange(IsInitialOpenOnce, true)) bounce();
}

void VIPOfferNewPopupController::chooseTab(int offerIndex) {
    // Without this check, a tap on the selected tab would refill it and make the popup bounce.
    if (offerIndex != int(CurrentOfferType)) SetOfferPanel(offerIndex);
}

void VIPOfferNewPopupController::SetUiBlock(const VIPOfferData& offer) {
    for (const VIPOfferUI& look : looks) {
        const bool isShown = look.offerType == offer.offerType;
        // This runs for the looks that aren't shown too, because it hides the decorations of the
        // tab before.
        look.SideDecorations->setActive(isShown);
        if (!isShown) continue;
        colours->show(look.colour);
        crown->picture = look.crown;
    }
    HeaderFontText->text = GetLocalizedString(textsOf(offer.offerType).title);
    DailyRewardHeaderText->text = GetLocalizedString(
        offer.offerType == VipOfferType::Daily ? translatable("Exclusive Rewards") : translatable("Daily Rewards"));
    PurchaseRewards->show(offer._onPurchaseRewards());
    DailyRewards->show(offer._dailyRewards());
    BottomInfoText->text = offer.offerLastDays == 1
                               ? GetLocalizedString("Purchase to Unlock 1 day Benefits!")
                               : GetLocalizedString("Purchase to Unlock {0} days Benefits!", offer.offerLastDays);
    // The full length stays on the tabs of passes that aren't running; for the running one,
    // onUpdate() overwrites it with the countdown.
    TimerText->text = daysText(offer.offerLastDays);
    price->SetPriceText(offer.product);
}

void VIPOfferNewPopupController::bounce() {
    // Quick taps can interrupt a bounce halfway, so the old one is stopped and the scale set back
    // before a new one starts.
    bounce_.kill();
    const float size = popupSize(*InnerPopup);
    InnerPopup->scale = {size, size};
    // At a popup size of 0.9 the scale goes to 0.927, then 0.891 and back to 0.9, in 0.45 seconds
    // altogether.
    bounce_ = Sequence(*this)
                  .append(scaleTo(*InnerPopup, 1.03f * size, .225f).ease(Ease::Linear))
                  .append(scaleTo(*InnerPopup, .99f * size, .135f).ease(Ease::Linear))
                  .append(scaleTo(*InnerPopup, size, .09f).ease(Ease::Linear))
                  .realTime();
}

/// While a pass runs, the player can still look at the others.
bool VIPOfferNewPopupController::isShownRunning() const { return runningOr(VipOfferType::None) == CurrentOfferType; }

void VIPOfferNewPopupController::onUpdate(float) {
    // Other tabs are left alone, or the countdown would replace their length in days.
    if (isShownRunning()) TimerText->text = BaseTimer::text(vip().offerPurchaseEndTime() - GameUtilities::Now());
}

void VIPOfferNewPopupController::Buy() {
    // The current type must be in the list of passes, as the result isn't checked for null.
    // SetOfferPanel() takes it from a pass it has found.
    state<Purchases>().buy(vip().GetVIPOfferDataScriptable(CurrentOfferType)->product);
}

void VIPOfferNewPopupController::InfoButtonClick() { InfoPop->ShowHint(true); }

// ---- the button on the map

void VIPOfferHomeButtonUI::onStart() {
    vip().onVIPOfferStateChanged.listen(*this, [this] { Refresh(); });
    // The setter for the bottom notifications may not exist, hence the test here and in
    // onUpdate().
    if (const auto& dots = LevelScreenBottomNotificationSetter::instance) dots->watch(*notification);
    Refresh();
}

void VIPOfferHomeButtonUI::Refresh() {
    Button->setActive(vip().IsOfferVisible());
    onUpdate(0);
    UpdateClickEvent();
}

void VIPOfferHomeButtonUI::onUpdate(float) {
    // Asking on each update notices a pass that ends while the player stays on the map.
    vip().CheckForVIPOfferTimeOver();
    TimerText->text = vip().IsVIPOfferPurchased() ? BaseTimer::text(vip().offerPurchaseEndTime() - GameUtilities::Now())
                                                  : GetLocalizedString("VIP Offer");
    const bool isNews = vip().CanCollectTodayReward();
    // The dot and the check of the other notifications follow only when something has changed, not
    // on each update.
    if (notification->active() == isNews) return;
    notification->setActive(isNews);
    if (const auto& dots = LevelScreenBottomNotificationSetter::instance) dots->CheckForNotification();
}

void VIPOfferHomeButtonUI::OnButtonClick_VIPOffer() {
    // Null means that nothing was due today, and only then does the popup open.
    if (!vip().collectTodayReward({.header = textsOf(runningOr(VipOfferType::None)).buttonHeader}))
        VIPOfferNewPopupController::instance->OpenPopup();
}

// ---- the start of the run

namespace {

std::vector<RewardDataType> grantPass(const VIPOfferData& offer) {
    const std::string header = VIPOfferNewPopupController::GetRewardHeader(offer.offerType);
    // The popup stays open behind the rewards and closes when they have been shown. It may not
    // have been built, for example if the store delivers a pass late.
    vip().OnVIPOfferPurcahsed(offer, {.header = header})->listen([] {
        if (auto* popup = builtPopup<VIPOfferNewPopupController>()) popup->ClosePanel();
    });
    if (auto* older = builtPopup<VIPOfferUIPanel>()) older->OnPurchaseComplete();
    // OnVIPOfferPurcahsed() has already claimed these rewards; the list is only handed back to
    // Purchases.
    return offer.firstDayRewards();
}

IBasePanelOpenConditionInterface* popupToOpen() {
    const bool isWanted = hasPopup<VIPOfferNewPopupController>() && wantsToOpen();
    return isWanted ? &getPopup<VIPOfferNewPopupController>() : nullptr;
}

IBasePanelOpenConditionInterface* dailyRewardsToOpen() {
    // On arrival the popup is offered only for a payout, so InitialPanelOpenCall() then pays the
    // rewards and doesn't open the shop.
    return vip().CanCollectTodayReward() ? popupToOpen() : nullptr;
}

// Unlike popupToOpen(), this stays true while a pass is running.
bool isPromoted() { return hasPopup<VIPOfferNewPopupController>() && vip().IsOfferVisible(); }

}  // namespace

void startVip() {
    const auto isOwned = [] { return vip().IsVIPOfferPurchased(); };
    // The grant keeps a reference to the offer, so the loaded list must stay in place for as long
    // as purchases can arrive. Each product counts as owned while any pass runs, not just its own.
    for (const VIPOfferData& offer : vip().VIPOfferDataList())
        state<Purchases>().add(offer.product,
                               {.grant = [&offer](const Purchase&) { return grantPass(offer); }, .isOwned = isOwned});
    state<AutoOpenOffers>().add(AutoOpenOfferType::VIP_OFFER, {.wanted = popupToOpen});
    state<ArrivalPanels>().add(ArrivalPlace::DailyGift, lastingHost(), dailyRewardsToOpen);
    const auto open = [] { VIPOfferNewPopupController::instance->OpenPopup(); };
    state<LevelPanelPromos>().add(LevelPanelButtonType::VIP, {.isAvailable = isPromoted, .open = open});

    state<Scenes>().loaded.listen([](const std::string& scene) {
        if (scene != "LevelScene") return;
        // The mark is corrected before the signal, because the listener below may send the
        // player's data to others. The signal is raised even if the mark was right, so that the
        // panels on the map are filled afresh.
        vip().CheckForVIPOfferTimeOver();
        vip().onVIPOfferStateChanged.raise();
    });
    MyDB::wasReset().listen([] { vip().onVIPOfferStateChanged.raise(); });
    state<SocialSignals>().playerChanged.listen([](const auto&, const auto&) { vip().forgetCollectedDay(); });
    vip().onVIPOfferStateChanged.listen([] {  // other players see whether this one is a VIP
        if (GameUtilities::IsLoggedIn()) UserManager::UpdatedUserIfRequire();
    });
}

}  // namespace vantorel
