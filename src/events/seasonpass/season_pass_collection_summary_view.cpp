/*
 * Works through the queue of summaries in SeasonPassControllerHandler, one at a time from the
 * front. Opening shows the first, and the button presents its rewards, removes it and shows the
 * next or closes the popup. The rewards were claimed before they were queued, so this only
 * displays them.
 */
#include "events/seasonpass/season_pass_collection_summary_view.h"

#include <utility>

#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_screens.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassCollectionSummaryView)

void SeasonPassCollectionSummaryView::OnShowSeasonPassCollectionSummary() {
    const auto& summaries = state<SeasonPassControllerHandler>().summaries;
    // An empty queue leaves the texts as they are.
    if (summaries.empty()) return;
    const auto& [pass, collected, isLastSeason] = summaries.front();
    title->text = GetLocalizedString(pass->GetHeader());
    explanation->text = GetLocalizedString(isLastSeason ? translatable("You forgot these last season. Here they are!")
                                                        : translatable("All of this is yours!"));
    rewards->show(collected);
}

void SeasonPassCollectionSummaryView::onUpdate(float) { seasonPassTimerText->text = seasonPassTimeLeft(); }

void SeasonPassCollectionSummaryView::GenerateRewardChest() {
    auto& summaries = state<SeasonPassControllerHandler>().summaries;
    if (!summaries.empty()) {
        const auto& [pass, collected, isLastSeason] = summaries.front();
        showStored({.box = RewardBoxType::None}, collected);  // without a header, which would report them once more
        // The names above refer into this element, so it may be erased only after the rewards have
        // been handed over.
        summaries.erase(summaries.begin());
    }
    summaries.empty() ? ClosePanel() : OnShowSeasonPassCollectionSummary();
}

}  // namespace vantorel
