/*
 * Shows the day's tasks as slips, with the chest and its progress, and turns clicks into calls to
 * DailyTaskMaster, which holds the rules and the state. A slip hands its clicks to the popup it
 * lies in, except for a replacement paid with an ad, which it handles itself. After a change, show
 * fills the slips again from the save, and showChest does the same for the chest. The chest's
 * reward is already paid when its opening plays; the payout is only kept until it can be shown.
 */
#include "engagement/tasks/daily_task_popup.h"

#include <algorithm>
#include <string>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/services/panel_snapshots.h"
#include "core/services/rewarded_ad.h"
#include "core/time/base_timer.h"
#include "core/time/global_timer_script.h"
#include "engagement/tasks/daily_task_keys.h"
#include "rewards/box/reward_sounds.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "rewards/payout.h"
#include "ui/arrival/auto_open_offers.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/shortage_popups.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(AchivementButtonPrefab)
DEFINE_COMPONENT(DailyTaskPopup)

// ---- a slip

void AchivementButtonPrefab::InitTask(const DailyTask& task) {
    task_ = task;
    // Exactly one of the three holds, so the claim button, the claimed mark and the ways to
    // replace the task never appear together.
    const bool isClaimed = task.isClaimed(), isClaimable = task.isClaimable(), isCounting = !isClaimed && !isClaimable;
    picture->picture = task.picture;
    titleText->text = GetLocalizedString(task.title);
    descriptionText->text = GetLocalizedString(task.moreInfoString, task.TargetValue);
    ValueText->text = std::to_string(task.progress()) + " / " + std::to_string(task.TargetValue);
    // Without the conversion to float, this would be a division of integers and the bar would stay
    // empty until the target: 20 of 50 has to give 0.4.
    FillerImage->set(float(task.progress()) / float(task.TargetValue));
    reward->Show(DailyTaskMaster::rewardOf(task));
    Claim->object().setActive(isClaimable);
    claimedMark->setActive(isClaimed);
    RefreshByDiamonds->setActive(isCounting && DailyTaskMaster::costsDiamonds());
    // Only remembers that an ad is the price. Whether the button shows also depends on an ad being
    // ready, which can change at any time, so onUpdate decides it anew. The call below sets it at
    // once.
    costsAd_ = isCounting && !DailyTaskMaster::costsDiamonds();
    onUpdate(0);
    animator->play(isClaimable ? "Claim" : "Rest");
}

void AchivementButtonPrefab::onUpdate(float) {
    Refresh->setActive(costsAd_ && GameUtilities::IsRewardedVideoAdReady());
}

void AchivementButtonPrefab::ClaimMe() { object().getInParents<DailyTaskPopup>()->claim(*this); }
void AchivementButtonPrefab::RefreshMeByDiamonds() {
    object().getInParents<DailyTaskPopup>()->refreshByDiamonds(*this);
}

void AchivementButtonPrefab::RefressMe() {
    // The slip may be gone when the ad ends. The task is therefore captured as a copy and replaced
    // in any case, and only the animation depends on the slip.
    watchAdFor(WatchAdTypes::NewDailyTask, [task = task_, self = Ref(this)] {
        if (DailyTaskMaster::RefreshTask(task, false) == DailyTaskMaster::Refreshed::Done && self)
            self->RefreshAnimation();
    });
}

// The slip gets its new content while it's invisible: it fades out, the popup fills all slips
// again, and it fades back in. Until then the old task stays visible, although the save already
// has the new one.
Routine AchivementButtonPrefab::RefreshAnimation() {
    constexpr float FadeSeconds = .4f;
    SoundManager::PlayGameplayAudios(RewardSounds::daily_reward_collect_spk);
    co_await fadeTo(*canvasGrp, 0, FadeSeconds).realTime();
    if (auto* popup = object().getInParents<DailyTaskPopup>()) popup->show();
    fadeTo(*canvasGrp, 1, FadeSeconds).realTime();
}

// ---- the popup

void DailyTaskPopup::InitialPanelOpenCall(std::function<void()> closeCallback) {
    AutoOpenDay(DailyTaskKeys::LastAutoOpenDay).store();
    // Kept until onClosed, which calls it once.
    actionCloseCallback_ = std::move(closeCallback);
    OpenPanel();
}

void DailyTaskPopup::onCreated() {
    GameDelegates::onWatchedAd().listen(*this, [this] { show(); });  // a task may count the ads
}

void DailyTaskPopup::onOpening() {
    DailyTaskMaster::StartEvent();
    // Has to come before show, which would otherwise fill the slips with yesterday's tasks.
    DailyTaskMaster::CheckForTodaysTasks();
    service<PanelSnapshots>().InitPanelOpenBalance();
    service<MoreAppsPanel>().OpenMoreAppsPanel();
    GameUtilities::LoadRewardedAd();
    isChestOpening_ = false;
    show();
    prizes->show(DailyTaskMaster::Rewards(DailyTaskRewardType::ChestReward));
    // Starts the bar at 0 so that showChest lets it rise each time the popup opens, for example to
    // two thirds after two claims.
    slider->set(0);
    showChest();
}

/// A new task takes the place of the old one, so the slips keep their order while the popup is open.
void DailyTaskPopup::show() {
    const std::vector<DailyTask> tasks = DailyTaskMaster::Today();
    // Stops at the shorter list. If there are fewer tasks than slips, the remaining slips keep
    // what they showed.
    for (size_t i = 0; i < std::min(slips.size(), tasks.size()); i++) slips[i]->InitTask(tasks[i]);
}

void DailyTaskPopup::showChest() {
    const int count = DailyTaskMaster::claimedToday(), all = DailyTaskMaster::TasksOfADay;
    claimed->text = std::to_string(count) + " / " + std::to_string(all);
    slider->riseTo(float(count) / float(all));
    // Leaves the chest alone while openChest is playing. The save calls the chest open as soon as
    // the third task is claimed, so the idle pose would give it away before the animation.
    if (!isChestOpening_) chestSkeleton->play(DailyTaskMaster::isChestOpen() ? "ChestOpen_Idle" : "Chest_ClosedIdle");
}

void DailyTaskPopup::onUpdate(float) {
    if (DailyTaskMaster::CheckForTodaysTasks()) {  // the popup was open at midnight
        show();
        showChest();
    }
    TimerText->text = BaseTimer::text(GlobalTimerScript::GetTimer24());
}

// If the task isn't claimable, nothing is paid and the popup is merely refreshed. The chest comes
// back only with the claim that opens it.
void DailyTaskPopup::claim(AchivementButtonPrefab& slip) {
    std::shared_ptr<Payout> chest = DailyTaskMaster::Claim(slip.task(), slip.Claim->object());
    show();
    // Must come before showChest, because it raises isChestOpening_. The routine runs on
    // lastingHost, so it doesn't depend on the popup to reach its end.
    if (chest) openChest(lastingHost(), Ref(this), std::move(chest));
    showChest();
}

/// The player may close the popup before the chest has opened, and still sees what was in it.
Routine DailyTaskPopup::openChest(const Mortal& /*host*/, Ref<DailyTaskPopup> popup, std::shared_ptr<Payout> payout) {
    popup->isChestOpening_ = true;
    co_await realSeconds(1);  // until the coins of the last task have landed
    // Each wait gives the popup time to close or disappear, so it's checked again after both. If
    // it's closed, the animation and the second wait are skipped.
    if (popup && popup->isOpen()) {
        popup->chestSkeleton->play("Chest_Open");
        co_await realSeconds(1);
    }
    if (popup) popup->isChestOpening_ = false;
    // Outside the checks, so the payout is shown whether or not the popup is still there.
    service<RewardShow>().show(std::move(payout));
}

void DailyTaskPopup::refreshByDiamonds(AchivementButtonPrefab& slip) {
    using enum DailyTaskMaster::Refreshed;
    switch (DailyTaskMaster::RefreshTask(slip.task(), true)) {
        case Done:
            service<RewardShow>().showSpent(RewardType::Diamond, *slip.RefreshByDiamonds);
            slip.RefreshAnimation();
            return;
        case NotEnoughDiamonds:
            // The other popup is set as the action for closing and not opened directly, so this
            // one makes way for it.
            CloseAction = [] { NotEnoughDiamondsPop::instance->OpenNotEnoughDiamondsPop(); };
            return ClosePanel();
        case NoOtherTask:
            ToastMessageController::ShowToastMessage(translatable("There is no other task right now"));
    }
}

// Previews the contents only while the chest is still closed.
void DailyTaskPopup::RewardChestClick() {
    if (!DailyTaskMaster::isChestOpen())
        RewardPopController::ViewRewardsInfo(DailyTaskMaster::Rewards(DailyTaskRewardType::ChestReward),
                                             chestSkeleton->object(), CommonRewardPop::SetAnchor::Top);
}

// While a completed task is unclaimed, closing claims one instead and leaves the popup open. With
// two such tasks, the first two presses claim and the third closes.
void DailyTaskPopup::CloseDailyTaskPanel() {
    for (const auto& slip : slips)
        if (slip->task().isClaimable()) return claim(*slip);
    ClosePanel();
}

void DailyTaskPopup::AddTestScore() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    constexpr int TestScore = 10;
    // Goes through Count like real play, so claimed tasks, which have no counter, stay as they
    // are.
    for (const DailyTask& task : DailyTaskMaster::Today()) DailyTaskMaster::Count(task.Task, TestScore);
    show();
}

void DailyTaskPopup::onClosed() {
    service<PanelSnapshots>().InitPanelCloseBalance("DailyTask", false);
    service<MoreAppsPanel>().CloseMoreAppsPanel();
    // The callback is taken out before it's called. It therefore runs once, and if it opens the
    // popup again with a new callback, that one isn't cleared.
    if (const auto closed = std::exchange(actionCloseCallback_, nullptr)) closed();
}

}  // namespace vantorel
