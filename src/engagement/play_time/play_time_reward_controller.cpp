/*
 * Shows the play-time timers and connects them with the rest of the game. The popup and its cells
 * hold no rules: each frame they ask StaticPlayTimeRewardsData for the state and draw it, and
 * claims go back to the same place. startPlayTimeRewards() files the previous run first, and then
 * registers the quit reminder, the payment of old rewards on the map, the automatic opening and
 * the news entry.
 */
#include "engagement/play_time/play_time_reward_controller.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/services/panel_snapshots.h"
#include "core/time/base_timer.h"
#include "engagement/free_rewards/free_reward_panel_handler.h"
#include "events/news/news_feed.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/exit_game_controller.h"
#include "ui/time/time_texts.h"

namespace vantorel {

DEFINE_COMPONENT(PlayTimeRewardCell)
DEFINE_COMPONENT(PlayTimeRewardController)

namespace {

using PlayTime = StaticPlayTimeRewardsData;

// With timer 5 running, the list scrolls to 3. With timer 1 the result would be -1, which
// onOpening() clamps to 0.
constexpr int TimersBeforeCurrent = 2;  // so that the running one is in the middle

// Walks back from the end over the timers that are not yet reached. If timers 0 to 3 of 10 are
// ready or claimed, it returns 4; if all are, it returns the count itself, which is no valid
// index, so the caller must clamp it.
int runningTimer() {
    int index = PlayTime::totalCount();
    while (index > 0 && PlayTime::statusOf(index - 1) == RewardStatus::None) index--;
    return index;
}

/// Lets the quit prompt mention the next reward.
class NextReward : public PlayTimeReminder {
    std::optional<int> GetNextRewardTimeInSeconds() const override {
        const int seconds = PlayTime::GetNextRewardTimeInSeconds();
        // Zero seconds means that no timer is left to wait for, so there is nothing to mention.
        if (!PlayTime::PlayTimeRewardUnlocked() || seconds == 0) return {};
        return seconds;
    }
};

/// Hands out what the previous run left, at the first arrival on the map.
class PendingPlayTimeRewards : public Mortal, public IBasePanelOpenConditionInterface {
public:
    void InitialPanelOpenCall(std::function<void()> closeCallback) override {
        const Shown shown = PlayTime::GivePendingRewards();
        // The callback has to run on both paths, since it is how the caller learns that this panel
        // is done: at once if nothing was paid, otherwise after the rewards have been shown.
        if (!shown) return closeCallback();
        shown->listen(*this, closeCallback);
    }
};

}  // namespace

// ---- a timer

void PlayTimeRewardCell::OnSetCell(int index) {
    index_ = index;
    // Remembers the status that is drawn, so that onUpdate() can tell when it is out of date. The
    // two methods call each other, but this fresh value ends the exchange after one round.
    status_ = PlayTime::statusOf(index);
    const auto& rewards = PlayTime::rewardsOf(index);
    const bool isSingle = rewards.size() == 1;
    timer->picture = status_ == RewardStatus::Claimed        ? "kitchen_timer#done"
                     : status_ == RewardStatus::ReadyToClaim ? "kitchen_timer#ready"
                                                             : "kitchen_timer#waiting";
    timeText->text = minutesText(PlayTime::GetDisplayTime(index));
    timeText->object().setActive(status_ != RewardStatus::Claimed);
    claimedObject->setActive(status_ == RewardStatus::Claimed);
    claimButton->setActive(status_ == RewardStatus::ReadyToClaim);
    // Several rewards share one gift picture without an amount, and ShowRewardInfo() lists what is
    // in it.
    rewardImage->picture =
        isSingle ? service<RewardCatalogue>().GetRewardSprite(rewards.front().rewardType) : PictureName("icon_gift");
    rewardImage->colour.a = status_ == RewardStatus::Claimed ? .45f : 1;
    rewardText->object().setActive(isSingle && status_ != RewardStatus::Claimed);
    if (isSingle) rewardText->text = rewards.front().GetAmountString();
    onUpdate(0);
}

void PlayTimeRewardCell::ShowRewardInfo() {
    showRewardInfo(rewardImage->object(), {.rewards = PlayTime::rewardsOf(index_)});
}

void PlayTimeRewardCell::OnClaimButton_Clicked() {
    PlayTime::Claim(index_, &rewardImage->object());
    // Draws the cell again at once, whether or not the claim paid anything.
    OnSetCell(index_);
}

/// A timer whose reward is ready rings.
void PlayTimeRewardCell::onUpdate(float) {
    // The status changes by itself when the time is reached, and also when the popup claims all
    // rewards together.
    if (PlayTime::statusOf(index_) != status_) return OnSetCell(index_);
    // All timers count from the same start, not one after another. After 450 seconds, or 7.5
    // minutes, a 10-minute timer is filled to .75 and a 30-minute one to .25.
    const float minutes = float(PlayTime::countedSeconds()) / 60;
    passed->amount =
        status_ == RewardStatus::None ? std::clamp(minutes / float(PlayTime::GetTime(index_)), 0.f, 1.f) : 0;
    constexpr double RingPeriod = 1.6, RingSeconds = .7;
    const double time = gameClock().realTime;
    // Rings for the first .7 of every 1.6 seconds. The phase comes from the shared clock, so all
    // ready timers ring together.
    const bool rings = status_ == RewardStatus::ReadyToClaim && std::fmod(time, RingPeriod) < RingSeconds;
    timer->object().rotation = rings ? 5 * float(std::sin(time * 45)) : 0;
}

// ---- the popup

void PlayTimeRewardController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    PlayTime::noteOpenedByItself();
    // Stored before the popup opens, so that it is in place however soon the popup closes.
    CloseAction = std::move(closeCallback);
    OpenPanel();
}

void PlayTimeRewardController::onOpening() {
    PlayTime::reportStart();
    // Pairs with InitPanelCloseBalance() in onClosed().
    service<PanelSnapshots>().InitPanelOpenBalance();
    timers->show(PlayTime::totalCount(),
                 [](Object& cell, int index) { cell.need<PlayTimeRewardCell>().OnSetCell(index); });
    // Must follow show(), which gives the list its cells.
    timers->scrollTo(std::clamp(runningTimer() - TimersBeforeCurrent, 0, PlayTime::totalCount() - 1));
    // Fills the texts now instead of leaving old ones until the next update.
    onUpdate(0);
}

void PlayTimeRewardController::onClosed() {
    service<PanelSnapshots>().InitPanelCloseBalance("PlayTimeRewardPanel", false);
}

std::string PlayTimeRewardController::untilNextReward() {
    const int seconds = PlayTime::GetNextRewardTimeInSeconds();
    return seconds > 0 ? BaseTimer::text(Span::seconds(seconds)) : GetLocalizedString("Completed");
}

void PlayTimeRewardController::onUpdate(float) {
    // The milestone depends on what is claimed and the countdown on the time played, so either can
    // read "Completed" before the other. An index of -1 means that no milestone is left, and its
    // button is hidden.
    const int mileStone = PlayTime::mileStone();
    nextRewardTimerText->text = untilNextReward();
    streakTimeText->text = minutesText(PlayTime::streakTime());
    milestoneTimeText->text =
        mileStone < 0 ? GetLocalizedString("Completed") : minutesText(PlayTime::GetTime(mileStone));
    mileStoneInfoButton->setActive(mileStone >= 0);
}

void PlayTimeRewardController::GiveAllRemaningRewardOnClose() {
    // Pays all ready rewards in one claim. With none ready the popup closes directly; otherwise it
    // stays open until the rewards have been shown.
    const Shown shown = PlayTime::claimAll(&timers->object());
    if (!shown) return ClosePanel();
    timers->refresh();
    shown->listen(*this, [this] { ClosePanel(); });
}

void PlayTimeRewardController::ShowMileStoneRewardInfo() {
    if (const int index = PlayTime::mileStone(); index >= 0)
        showRewardInfo(*mileStoneInfoButton, {.rewards = PlayTime::rewardsOf(index)});
}

// ---- on the map

void startPlayTimeRewards() {
    // Comes first, because the arrival check below looks for the runs that this call files.
    PlayTime::start();
    provide<PlayTimeReminder>(std::make_unique<NextReward>());
    auto& pending = state<PendingPlayTimeRewards>();
    // Returning null keeps the panel out of the queue. settlePreviousRuns() also clears stored
    // runs that owe nothing, and because of the && it does so only once the free rewards are
    // unlocked.
    state<ArrivalPanels>().add(ArrivalPlace::DailyHour, pending, [&pending]() -> IBasePanelOpenConditionInterface* {
        return FreeRewardPanelHandler::IsUnlocked() && PlayTime::settlePreviousRuns() ? &pending : nullptr;
    });
    state<AutoOpenOffers>().add(
        AutoOpenOfferType::PLAYTIME_REWARD, {.wanted = []() -> IBasePanelOpenConditionInterface* {
            // isRewardReady() looks only at times and claims, so the unlock level needs its own
            // check.
            const bool isDue = PlayTime::PlayTimeRewardUnlocked() && PlayTime::isRewardReady();
            return isDue && hasPopup<PlayTimeRewardController>() ? &getPopup<PlayTimeRewardController>() : nullptr;
        }});
    state<NewsFeed>().add(
        {.EventName = "PlayTime",
         .Name = translatable("Play Time"),
         .Description = translatable("Play, and get a reward every few minutes"),
         .ClaimDescription = translatable("A reward for your play time is ready"),
         .Icon = "kitchen_timer#waiting",
         .checkIsActiveEvent = FreeRewardPanelHandler::IsUnlocked,
         .checkEventClaim = [] { return FreeRewardPanelHandler::IsUnlocked() && PlayTime::isRewardReady(); },
         .EventUnlockedClick = [] { openPopup<PlayTimeRewardController>(); }});
}

}  // namespace vantorel
