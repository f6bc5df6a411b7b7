/*
 * Draws the daily reward's calendar, its extras and the claim buttons, and registers the feature
 * with the map, the news feed and the automatic offers. The day and the claim live in
 * DailyRewardInitilizer, and refresh asks it to validate the date before it fills the leaves.
 * Claims from the collect button and from closing go through collect, which pays and refreshes;
 * the ad button pays from the ad's callback. onUpdate switches the buttons and calls refresh when
 * the day changes.
 */
#include "engagement/daily_reward/daily_reward_handler.h"

#include <cmath>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/progress/game_data_save.h"
#include "core/services/panel_snapshots.h"
#include "core/services/rewarded_ad.h"
#include "core/store/save_key.h"
#include "core/time/base_timer.h"
#include "core/time/global_timer_script.h"
#include "core/time/server_time_check_controller.h"
#include "engagement/daily_reward/daily_reward_extras.h"
#include "engagement/daily_reward/daily_reward_initilizer.h"
#include "engagement/map_features.h"
#include "engine/scene/setting.h"
#include "events/news/news_feed.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/time/time_mismatch_popup_ui.h"

namespace vantorel {

DEFINE_COMPONENT(DailyRewardTab)
DEFINE_COMPONENT(DailyRewardExtraButton)
DEFINE_COMPONENT(DailyRewardHandler)

namespace {

using Daily = DailyRewardInitilizer;

SAVE_KEYS(LastAutoOpenDay_DailyReward)

constexpr int FirstLevel = 6;

const Setting<bool> DoubledClaim("engagement.doubledDailyReward", false, "Offers an ad that doubles the daily reward.");

constexpr int LeavesBeforeToday = 3;  // so that today's leaf is in the middle

std::string dayText(int day) { return GetLocalizedString("Day {0}", day); }

// Leaves before today's index count as claimed and those after it as still to come; only today's
// needs the saved claim. At index 4, leaves 0 to 3 are Claimed, 5 onwards Default, and 4 depends
// on isTodayRewardClaimed.
TabStatus statusOf(int index) {
    const int today = Daily::currentRewardIndex();
    if (index != today) return index < today ? TabStatus::Claimed : TabStatus::Default;
    return Daily::isTodayRewardClaimed() ? TabStatus::Claimed : TabStatus::ReadyToClaim;
}

}  // namespace

// ---- a leaf

void DailyRewardTab::OnSetCell(int index) {
    index_ = index;
    const TabStatus status = statusOf(index);
    const std::vector<RewardDataType> rewards = Daily::rewardsOf(index);
    // More than one reward makes the day a gift: one icon stands for all of them and the amount
    // reads 1. Otherwise the first reward supplies both, so the list must not be empty.
    const bool isGift = rewards.size() > 1;
    paper->picture = status == TabStatus::Claimed        ? "daily_leaf#claimed"
                     : status == TabStatus::ReadyToClaim ? "daily_leaf#today"
                                                         : "daily_leaf#future";
    rays->setActive(status == TabStatus::ReadyToClaim);
    serialText->text = dayText(index + 1);
    serialText->outline = status == TabStatus::Claimed        ? Colour::hex(0x1C5420)
                          : status == TabStatus::ReadyToClaim ? Colour::hex(0x6E1628)
                                                              : Colour::hex(0x7A3310);
    picture->picture =
        isGift ? PictureName("icon_gift") : service<RewardCatalogue>().GetRewardSprite(rewards.front().rewardType);
    picture->colour.a = status == TabStatus::Claimed ? .45f : 1;
    rewardText->object().setActive(status != TabStatus::Claimed);
    rewardText->text = isGift ? "1" : rewards.front().GetAmountString();
    rightMark->setActive(status == TabStatus::Claimed);
}

void DailyRewardTab::ShowReward() {
    const std::vector<RewardDataType> rewards = Daily::rewardsOf(index_);
    if (rewards.size() > 1) showRewardInfo(picture->object(), {.rewards = rewards});
}

/// The leaves swing in the wind, one after another, and today's swings most.
void DailyRewardTab::onUpdate(float) {
    constexpr double Speed = 1.7, Delay = .6;
    const float swing = statusOf(index_) == TabStatus::ReadyToClaim ? 3.2f : 1.3f;
    // The index shifts the phase: each leaf lags the one before by .6 of a radian, about .35
    // seconds at this speed.
    leaf->rotation = swing * float(std::sin(gameClock().realTime * Speed - index_ * Delay));
}

// ---- the extras

void DailyRewardExtraButton::onEnable() {
    const RewardDataType& reward = DailyRewardExtras::all().at(size_t(extra)).reward;
    picture->picture = service<RewardCatalogue>().GetRewardSprite(reward.rewardType);
    amount->text = reward.GetAmountString();
    onUpdate(0);
}

void DailyRewardExtraButton::WatchAds() { DailyRewardExtras::WatchAdReward(extra); }

void DailyRewardExtraButton::onUpdate(float) {
    const Span left = DailyRewardExtras::all()[size_t(extra)].rest();
    rest->setActive(left > Span{});
    watch->setActive(left <= Span{} && GameUtilities::IsRewardedVideoAdReady());
    // Must follow the two lines above, since it reads the states they have just set.
    card->setActive(watch->active() || rest->active());
    countdown->text = BaseTimer::text(left);
}

// ---- opening and closing

void DailyRewardHandler::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // Stored before the panel opens, so that the offer is no longer due today even if the player
    // closes without a claim.
    AutoOpenDay(LastAutoOpenDay_DailyReward).store();
    CloseAction = std::move(closeCallback);
    OpenPanel();
}

void DailyRewardHandler::onOpening() {
    service<PanelSnapshots>().InitPanelOpenBalance();
    GameUtilities::LoadRewardedAd();
    refresh();
}

void DailyRewardHandler::onClosed() { service<PanelSnapshots>().InitPanelCloseBalance("DailyRewardPanel", false); }

void DailyRewardHandler::closeAndCollect() {
    // After a claim the panel stays until the reward's signal and closes then. When collect
    // returns false there is nothing to wait for, and it closes at once.
    if (!collect([this] { ClosePanel(); })) ClosePanel();
}

// ---- the day

void DailyRewardHandler::refresh() {
    Daily::DateValidation();
    // Set before the onUpdate call below; otherwise onUpdate would see a different day and call
    // refresh again without end.
    day_ = GameUtilities::Now().midnight();
    calendar->show(Daily::Days, [](Object& leaf, int index) { leaf.need<DailyRewardTab>().OnSetCell(index); });
    // With today at index 10 the list scrolls to 7, so leaves 7, 8 and 9 come before it. Near the
    // start the position stops at 0.
    calendar->scrollTo(std::max(0, Daily::currentRewardIndex() - LeavesBeforeToday));
    streakText->text = Daily::Streak() > 0 ? dayText(Daily::Streak()) : "----";
    mileStoneText->text = dayText(Daily::currentMileStone());
    onUpdate(0);
}

void DailyRewardHandler::onUpdate(float) {
    if (day_ != GameUtilities::Now().midnight()) return refresh();  // midnight has passed while the popup was open
    const bool isWaiting = Daily::isWaiting();
    collectButton->setActive(isWaiting);
    AdButton->setActive(isWaiting && DoubledClaim.get() && GameUtilities::IsRewardedVideoAdReady());
    claimedButton->setActive(!isWaiting);
    if (!isWaiting) timeText->text = BaseTimer::text(GlobalTimerScript::GetTimer24());
}

// ---- claiming

/// On iOS, the server must have confirmed the date.
bool DailyRewardHandler::canAskServer() const {
    // Other systems pass at once. On iOS a missing clock object also lets the claim pass, while an
    // unconfirmed time starts a fetch and returns false, so the player has to tap again.
    if (platform().system != Platform::System::iOS) return true;
    if (InternetConnection::promptIfStoreIsOff()) return false;
    const auto& clock = ServerTimeCheckController::instance;
    if (!clock || clock->IsServerTimeFetchSuccess) return true;
    clock->FetchServerTime();
    ToastMessageController::ShowToastMessage(translatable("Fetching Data...Please wait"));
    return false;
}

bool DailyRewardHandler::collect(const std::function<void()>& whenShown) {
    // isWaiting comes first, so no prompt or fetch appears when there is nothing to claim.
    if (!Daily::isWaiting() || !canAskServer()) return false;
    // Without a row for today's leaf, the reward flies from the collect button instead.
    const Object* leaf = calendar->rowOf(Daily::currentRewardIndex());
    const Shown shown = Daily::GiveReward(leaf ? &leaf->need<DailyRewardTab>().picture->object() : &*collectButton);
    if (!shown) return false;
    refresh();
    if (whenShown) shown->listen(*this, whenShown);
    return true;
}

void DailyRewardHandler::OnCollectButton_Clicked() {
    // Not collectable and yet not claimed today means that the last claim lies ahead of the clock,
    // so the time mismatch popup opens instead of a claim.
    if (!Daily::CanCollectRewardToday() && !Daily::isTodayRewardClaimed())
        return TimeMismatchPopUpUI::Instance->OnOpenPopup();
    collect({});
}

void DailyRewardHandler::OnAdCollectButton_Clicked() {
    watchAdFor(WatchAdTypes::DailyRewardWatchAd, [panel = Ref(this)] {
        // The reward is paid before the panel is looked at, because the panel may be closed or
        // gone when the ad ends. The empty reference gives it no object to fly from.
        Daily::GiveDoubleReward({});
        if (panel && panel->isOpen()) panel->refresh();
    });
}

void DailyRewardHandler::OnClickClaimedBtn() {
    ToastMessageController::ShowToastMessage(translatable("You already collected today reward!"));
}

void DailyRewardHandler::showMileStone() {
    // A milestone is a day number while rewardsOf takes an index: day 7 is index 6.
    showRewardInfo(mileStoneText->object(), {.rewards = Daily::rewardsOf(Daily::currentMileStone() - 1)});
}

void DailyRewardHandler::IncreaseStreak() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    constexpr int CheatStep = 7;
    // Raises only the saved highest day, not today's index: 10 becomes 17, and 96 stops at 100.
    Daily::IncreaseStreak(Daily::Streak() + CheatStep);
    refresh();
    ToastMessageController::ShowToastMessage(GetLocalizedString("Cheat Step Increased {0}!", CheatStep), false);
}

// ---- on the map

void startDailyReward() {
    const auto isUnlocked = [] { return highestLevelUnlocked() >= FirstLevel; };
    state<MapFeatures>().add("DailyReward", {.isUnlocked = isUnlocked, .hasPrize = Daily::isWaiting, .label = [] {
                                                 return Daily::isWaiting()
                                                            ? GetLocalizedString("Collect")
                                                            : BaseTimer::text(GlobalTimerScript::GetTimer24());
                                             }});
    state<NewsFeed>().add({.EventName = "DailyReward",
                           .Name = translatable("Daily Reward"),
                           .Description = translatable("Come back every day for a better reward"),
                           .ClaimDescription = translatable("Today's reward is waiting"),
                           .Icon = "icon_daily_reward",
                           .checkIsActiveEvent = isUnlocked,
                           .checkEventClaim = [isUnlocked] { return isUnlocked() && Daily::isWaiting(); },
                           .EventUnlockedClick = [] { openPopup<DailyRewardHandler>(); }});
    state<AutoOpenOffers>().add(
        AutoOpenOfferType::DAILY_REWARD, {.wanted = []() -> IBasePanelOpenConditionInterface* {
            // A null result means that there is no panel to open. hasPopup is tested before
            // getPopup, so the popup is fetched only when it exists.
            const bool isDue = Daily::isWaiting() && !AutoOpenDay(LastAutoOpenDay_DailyReward).isToday();
            return isDue && hasPopup<DailyRewardHandler>() ? &getPopup<DailyRewardHandler>() : nullptr;
        }});
}

}  // namespace vantorel
