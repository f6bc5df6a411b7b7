// The stack of popups. Only the top one is shown, and the covered ones come back as it closes.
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
    virtual void RegisterOpenAction(std::function<void()>) = 0;  // runs at the start of every opening animation
};

/// Get it with state<CommonPopUpOpener>(). PopOpenCloseAnim::OpenPanel and ClosePanel call it for you.
class CommonPopUpOpener {
public:
    /// Shows the popup and covers the previous one. If it is on the stack already, the stack is cleared first, unless
    /// the others stay.
    void AddPopUpInOpenQueue(ICommonPopUp&, bool othersStay = false);
    void ClosePopUp(ICommonPopUp&);
    /// Clears the stack: the covered popups close, and the shown one stays on the screen.
    void RemoveAll();
    bool Has(const ICommonPopUp&) const;  // true when it is shown or covered
    void sceneEnds();

    // ---- steps that give rewards. They run one at a time, and no popup of the stack opens meanwhile.
    void GiveRewardsWithPanel(std::function<void()> actionToCallOnRewardGive);
    void OnRewardGiveActionComplete();  // each step must call this when it ends

private:
    void TryOpenLastQueue();

    std::vector<Ref<ICommonPopUp>> popUpQueues;  // the last one is shown
    Ref<ICommonPopUp> currentActivePopUp;
    std::vector<std::function<void()>> rewardGivePopUpQueues;  // the steps that have not begun
    bool isGivingReward = false;
};

}  // namespace vantorel
