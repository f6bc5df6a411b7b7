/*
 * Keeps popups on a stack and shows the last entry. Opening a popup closes the one below but
 * leaves it on the stack, and closing the top one lets TryOpenLastQueue open that one again. While
 * a reward step runs, added popups just wait on the stack; when no step remains,
 * OnRewardGiveActionComplete opens the top one.
 */
#include "ui/popups/common_pop_up_opener.h"

#include <algorithm>
#include <utility>

#include "core/service.h"
#include "engine/base/guard.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

bool CommonPopUpOpener::Has(const ICommonPopUp& popUp) const {
    return std::ranges::any_of(popUpQueues, [&](const auto& one) { return one == &popUp; });
}

void CommonPopUpOpener::AddPopUpInOpenQueue(ICommonPopUp& popUp, bool othersStay) {
    std::erase(popUpQueues, nullptr);
    if (Has(popUp)) {
        std::erase(popUpQueues, &popUp);
        if (!othersStay) RemoveAll();
        // Forgotten so that TryOpenLastQueue doesn't take the popup for one that is open already
        // and skip its animation. RemoveAll must run before this, since it uses the pointer to
        // spare the shown popup.
        currentActivePopUp = nullptr;
    }
    if (isGivingReward) {
        popUpQueues.push_back(&popUp);
        return;
    }
    if (!popUpQueues.empty()) {
        Ref<ICommonPopUp> covered = popUpQueues.back();
        // A popup that fails to close is dropped, so it doesn't come back later.
        if (!guard("a popup that gets covered", [&] { covered->ClosePanelOutAnimation(); }))
            std::erase(popUpQueues, covered);
        service<MoreAppsPanel>().CloseMoreAppsPanel();
    }
    popUpQueues.push_back(&popUp);
    TryOpenLastQueue();
}

void CommonPopUpOpener::TryOpenLastQueue() {
    // A popup that fails to open is dropped and the one below is tried. With A, B and C on the
    // stack and C failing, C is erased and B opens.
    while (!popUpQueues.empty() && currentActivePopUp != popUpQueues.back()) {
        Ref<ICommonPopUp> last = currentActivePopUp = popUpQueues.back();
        if (last && guard("a popup that opens", [&] { last->OpenPanelInAnimation(); })) return;
        std::erase(popUpQueues, last);
    }
}

void CommonPopUpOpener::ClosePopUp(ICommonPopUp& popUp) {
    std::erase(popUpQueues, nullptr);
    // Noted before the erase. With A below B, closing A must leave B as it is, while closing B
    // brings A back.
    bool uncovers = !popUpQueues.empty() && popUpQueues.back() == &popUp;
    std::erase(popUpQueues, &popUp);
    if (currentActivePopUp == &popUp) currentActivePopUp = nullptr;
    guard("a popup that closes", [&] { popUp.ClosePanelOutAnimation(); });
    if (uncovers) TryOpenLastQueue();
}

void CommonPopUpOpener::RemoveAll() {
    rewardGivePopUpQueues.clear();
    isGivingReward = false;
    // The stack is emptied before the animations run, so a popup that calls ClosePopUp from its
    // own finds nothing to uncover.
    for (const auto& popUp : std::exchange(popUpQueues, {}))
        if (popUp && popUp != currentActivePopUp) guard("a covered popup", [&] { popUp->ClosePanelOutAnimation(); });
}

void CommonPopUpOpener::sceneEnds() {
    popUpQueues.clear();
    rewardGivePopUpQueues.clear();
    isGivingReward = false;
    currentActivePopUp = nullptr;
}

void CommonPopUpOpener::GiveRewardsWithPanel(std::function<void()> actionToCallOnRewardGive) {
    if (!actionToCallOnRewardGive) return;
    rewardGivePopUpQueues.push_back(std::move(actionToCallOnRewardGive));
    if (!isGivingReward) OnRewardGiveActionComplete();
}

void CommonPopUpOpener::OnRewardGiveActionComplete() {
    isGivingReward = false;
    while (!rewardGivePopUpQueues.empty()) {
        // The newest step goes first: if X and then Y are added while another step runs, Y begins
        // before X.
        auto newest = std::move(rewardGivePopUpQueues.back());
        rewardGivePopUpQueues.pop_back();
        // Set before the step runs, because a step may end and call this method before guard
        // returns.
        isGivingReward = true;
        if (guard("a step that gives rewards", newest)) return;
        isGivingReward = false;
    }
    TryOpenLastQueue();
}

}  // namespace vantorel
