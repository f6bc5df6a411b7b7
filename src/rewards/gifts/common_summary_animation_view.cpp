/*
 * Prepares the popup completely before OpenPanel(), with the cards and the button at zero scale,
 * and lets them grow one after another once onOpened() is called. The caller's action waits in
 * CloseAction.
 */
#include "rewards/gifts/common_summary_animation_view.h"

#include <utility>

#include "engine/motion/tween.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(CommonSummaryAnimationView)

void CommonSummaryAnimationView::OnShowRewardCollectionSummary(const std::string& msg,
                                                               const std::vector<RewardDataType>& showRewards,
                                                               std::function<void()> actionToCallOnAnimationOver) {
    messageText->text = GetLocalizedString(msg);
    rewards->show(showRewards);
    for (const auto& card : rewards->cards()) card->object().scale = {};
    continueButton->object().scale = {};
    // Stays off until popIn() has finished, so that a tap on the button cannot cut the
    // presentation short.
    continueButton->interactable = false;
    CloseAction = std::move(actionToCallOnAnimationOver);
    OpenPanel();
}

void CommonSummaryAnimationView::onOpened() { popIn(); }

Routine CommonSummaryAnimationView::popIn() {
    constexpr float PopSeconds = .35f;
    constexpr double Stagger = .18;
    for (const auto& card : rewards->cards()) {
        scaleTo(card->object(), 1, PopSeconds).ease(Ease::OutBack).realTime();
        // Shorter than a card's 0.35 seconds, so neighbours overlap. With three cards, the button
        // starts to grow after 0.54 seconds.
        co_await realSeconds(Stagger);
    }
    co_await scaleTo(continueButton->object(), 1, PopSeconds).ease(Ease::OutBack).realTime();
    continueButton->interactable = true;
}

}  // namespace vantorel
