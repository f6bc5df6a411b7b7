// The popup that lists the rewards that a season pass has collected in one go: after its season, or with its chest.
#pragma once
#include "events/seasonpass/season_pass_controller.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class SeasonPassCollectionSummaryView : public PopOpenCloseAnim {
    COMPONENT_FROM(SeasonPassCollectionSummaryView, PopOpenCloseAnim, title, explanation, rewards, seasonPassTimerText)
    ACTIONS(GenerateRewardChest)

    Ref<Text> title, explanation, seasonPassTimerText;
    Ref<RewardRow> rewards;

    void GenerateRewardChest();  // lets the rewards fly to their counters, and shows the next pass's, if there are any

private:
    void onOpening() override { OnShowSeasonPassCollectionSummary(); }
    void onUpdate(float) override;
    void OnShowSeasonPassCollectionSummary();
};

}  // namespace vantorel
