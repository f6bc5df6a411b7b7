// The popups that take turns: one is shown, and those that it covers come back one by one.
#pragma once
#include <functional>
#include <vector>

#include "core/vantorel.h"
#include "engine/base/ref.h"

namespace vantorel {

class ICommonPopUp {
public:
    virtual ~ICommonPopUp() = default;
    virtual void OpenPanelInAnimation() = 0;
    virtual void ClosePanelOutAnimation() = 0;
    virtual void RegisterOpenAction(std::function<void()>) = 0;  // runs at the start of every opening
};

/// state<CommonPopUpOpener>(). Popups come here by themselves, through PopOpenCloseAnim::OpenPanel.
class CommonPopUpOpener {
public:
    /// Covers the one that is shown. One that has its turn already starts the pile anew.
    void AddPopUpInOpenQueue(ICommonPopUp&);
    void ClosePopUp(ICommonPopUp&);
    /// What is shown stays, what is covered doesn't come back.
    void RemoveAll();
    bool Has(const ICommonPopUp&) const;  // shown or covered
    void SceneEnds();

    // ---- steps that give rewards, one at a time; popups wait for them
    void GiveRewardsWithPanel(std::function<void()> actionToCallOnRewardGive);
    void OnRewardGiveActionComplete();  // each step calls it at its end

private:
    void TryOpenLastQueue();

    std::vector<Ref<ICommonPopUp>> popUpQueues;  // the last one is shown
    Ref<ICommonPopUp> currentActivePopUp;
    std::vector<std::function<void()>> rewardGivePopUpQueues;  // those that have not begun
    bool isGivingReward = false;
};

}  // namespace vantorel
