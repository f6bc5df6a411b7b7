// The popup of the daily tasks: three order slips on a rail, and the chest that the third claim opens. The rules are in
// daily_task_master.h.
#pragma once
#include <functional>
#include <memory>
#include <vector>

#include "core/vantorel.h"
#include "engagement/tasks/daily_task_master.h"
#include "engine/motion/animator.h"
#include "engine/ui/button.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "rewards/catalogue/reward_view.h"
#include "rewards/widgets/reward_row.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/loading/rising_bar.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// One task's slip.
class AchivementButtonPrefab : public Component {
    COMPONENT(AchivementButtonPrefab, picture, titleText, descriptionText, FillerImage, ValueText, reward, Claim,
              Refresh, RefreshByDiamonds, claimedMark, canvasGrp, animator)
    ACTIONS(ClaimMe, RefressMe, RefreshMeByDiamonds)

    Ref<Image> picture;
    Ref<Text> titleText, descriptionText;
    Ref<RisingBar> FillerImage;
    Ref<Text> ValueText;  // "12 / 50"
    Ref<RewardView> reward;
    Ref<Button> Claim;
    Ref<Object> Refresh, RefreshByDiamonds;  // the buttons that replace the task
    Ref<Object> claimedMark;
    Ref<Group> canvasGrp;
    Ref<Animator> animator;  // swings the slip while it can be claimed

    void InitTask(const DailyTask&);
    void onUpdate(float) override;
    const DailyTask& task() const { return task_; }

    void ClaimMe();
    void RefreshMeByDiamonds();
    void RefressMe();  // for an ad
    /// Shows another task after this one has faded.
    Routine RefreshAnimation();

private:
    DailyTask task_;
    bool costsAd_ = false;  // to replace it
};

class DailyTaskPopup : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(DailyTaskPopup, PopOpenCloseAnim, slips, slider, claimed, chestSkeleton, prizes, TimerText)
    ACTIONS(CloseDailyTaskPanel, RewardChestClick, AddTestScore)

    std::vector<Ref<AchivementButtonPrefab>> slips;
    Ref<RisingBar> slider;
    Ref<Text> claimed;  // "1 / 3"
    Ref<Animator> chestSkeleton;
    Ref<RewardRow> prizes;  // what the chest holds
    Ref<Text> TimerText;

    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    /// Claims one completed task. Only when there is none does it close.
    void CloseDailyTaskPanel();
    void RewardChestClick();  // shows what the chest holds
    void AddTestScore();      // brings each task forward, for testers; does nothing on other devices

    void claim(AchivementButtonPrefab&);
    void refreshByDiamonds(AchivementButtonPrefab&);
    /// Shows each slip's present task.
    void show();

    void onUpdate(float) override;

private:
    void onCreated() override;
    void onOpening() override;
    void onClosed() override;
    void showChest();
    static Routine openChest(const Mortal& host, Ref<DailyTaskPopup>, std::shared_ptr<Payout>);

    bool isChestOpening_ = false;
    std::function<void()> actionCloseCallback_;
};

}  // namespace vantorel
