/*
 * Puts a question with two answers on one shared popup, where each ask replaces the callbacks of
 * the one before. Both callbacks must be callable, because answer runs the chosen one without
 * testing it for empty.
 */
#include "rewards/popups/unclaimed_reward_popup.h"

#include <utility>

#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(UnclaimedRewardPopup)

void UnclaimedRewardPopup::ask(const std::vector<RewardDataType>& rewards, const std::string& button,
                               std::function<void()> claim, std::function<void()> giveUp) {
    auto& popup = getPopup<UnclaimedRewardPopup>();
    popup.rewards->show(rewards);
    popup.giveUpLabel->SetLocalizationTextKey(button);
    popup.claim_ = std::move(claim);
    popup.giveUp_ = std::move(giveUp);
    popup.OpenPanel();
}

void UnclaimedRewardPopup::answer(const std::function<void()>& action) {
    if (!isPopupOn) return;
    ClosePanel();
    action();
}

}  // namespace vantorel
