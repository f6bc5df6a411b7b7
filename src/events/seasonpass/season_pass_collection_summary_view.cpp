#include "events/seasonpass/season_pass_collection_summary_view.h"

#include <utility>

#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_screens.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassCollectionSummaryView)

void SeasonPassCollectionSummaryView::OnShowSeasonPassCollectionSummary() {
    const auto& summaries = state<SeasonPassControllerHandler>().summaries;
    if (summaries.empty()) return;
    const auto& [pass, payout, isLastSeason] = summaries.front();
    title->text = GetLocalizedString(pass->GetHeader());
    explanation->text = GetLocalizedString(isLastSeason ? translatable("You forgot these last season. Here they are!")
                                                        : translatable("All of this is yours!"));
    rewards->show(payout->rewards());
}

void SeasonPassCollectionSummaryView::onUpdate(float) { seasonPassTimerText->text = seasonPassTimeLeft(); }

void SeasonPassCollectionSummaryView::GenerateRewardChest() {
    auto& summaries = state<SeasonPassControllerHandler>().summaries;
    if (!summaries.empty()) {
        auto payout = std::move(summaries.front().payout);
        summaries.erase(summaries.begin());
        service<RewardShow>().show(std::move(payout));
    }
    summaries.empty() ? ClosePanel() : OnShowSeasonPassCollectionSummary();
}

}  // namespace vantorel
