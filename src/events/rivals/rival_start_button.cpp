/*
 * Shows the start button as the event's state and start reward require. The heart appears only if
 * the reward is paid now, but the label reads "Start" whenever the event has one.
 */
#include "events/rivals/rival_start_button.h"

#include "ui/language/localization.h"
#include "ui/time/time_texts.h"

namespace vantorel {

DEFINE_COMPONENT(RivalStartButton)

void RivalStartButton::show(const RivalEvent& event, bool paysReward) {
    const bool isRunning = event.isRunning();
    const auto startReward = event.startReward();
    const auto reward = isRunning && paysReward ? startReward : std::vector<RewardDataType>{};
    heart->setActive(!reward.empty());
    if (!reward.empty()) minutes->text = minutesText(reward.front().Amount);
    const float room = reward.empty() ? 0 : heart->size.x;
    // Measured from the full width, so repeated calls don't shrink the label further. With 200 and
    // a heart of 60, it becomes 140 wide and moves 30 to the left.
    label->object().size.x = widest_ - room;
    label->object().position.x = -room / 2;
    label->text = !isRunning            ? GetLocalizedString("Finished")
                  : startReward.empty() ? GetLocalizedString("Play")
                                        : GetLocalizedString("Start");
}

}  // namespace vantorel
