// Asks before the player gives up a reward that was earned but not claimed yet:
//
//     UnclaimedRewardPopup::ask(prize, translatable("Switch"), [] { claimPrize(); }, [] { switchQuest(); });
//
// Closing the question does neither.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "rewards/widgets/reward_row.h"
#include "ui/language/label.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class UnclaimedRewardPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(UnclaimedRewardPopup, PopOpenCloseAnim, rewards, giveUpLabel)
    ACTIONS(Claim, giveUp)

    Ref<RewardRow> rewards;
    Ref<MultiLanguage_TextSet> giveUpLabel;

    /// `button` is the English label of the button that gives the reward up.
    static void ask(const std::vector<RewardDataType>&, const std::string& button, std::function<void()> claim,
                    std::function<void()> giveUp);
    void Claim() { answer(claim_); }
    void giveUp() { answer(giveUp_); }

private:
    void answer(const std::function<void()>&);

    std::function<void()> claim_, giveUp_;
};

}  // namespace vantorel
