// Shows what the player has just received, and waits for a tap:
//
//     CommonSummaryAnimationView::Instance->OnShowRewardCollectionSummary(
//         translatable("Your daily gifts!"), paid, [] { showNextOffer(); });
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// It stores nothing. The rewards must already be stored.
class CommonSummaryAnimationView : public PopOpenCloseAnim {
    COMPONENT_FROM(CommonSummaryAnimationView, PopOpenCloseAnim, messageText, rewards, continueButton)

    static inline const PopupRef<CommonSummaryAnimationView> Instance;

    Ref<Text> messageText;
    Ref<RewardRow> rewards;
    Ref<Button> continueButton;

    /// `msg` is in English. The action is called when the popup has closed.
    void OnShowRewardCollectionSummary(const std::string& msg, const std::vector<RewardDataType>& showRewards,
                                       std::function<void()> actionToCallOnAnimationOver);

private:
    void onOpened() override;
    Routine popIn();
};

}  // namespace vantorel
