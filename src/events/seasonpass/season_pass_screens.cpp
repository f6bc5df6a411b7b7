/*
 * Gives the rest of the game plain functions that open the season pass popups, and checks first
 * that the scene has the popup in question. Opening a pass also brings the seasons up to date and
 * shows summaries that are still waiting in the handler. The remaining time is that of the default
 * pass, whichever pass is on screen.
 */
#include "events/seasonpass/season_pass_screens.h"

#include "events/framework/week_monthly_event_timer.h"
#include "events/seasonpass/season_pass_collection_summary_view.h"
#include "events/seasonpass/season_pass_controller_handler.h"
#include "events/seasonpass/season_pass_help_ui_panel.h"
#include "events/seasonpass/season_pass_purchase_ui_panel.h"
#include "events/seasonpass/season_pass_ui_panel.h"
#include "ui/hints/base_hint_ui_view.h"
#include "ui/hints/event_calendar_button.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(SeasonPassHelpUIPanel)

void openSeasonPass(SeasonPassController& pass) {
    if (!hasPopup<SeasonPassUIPanel>()) return;
    auto& passes = state<SeasonPassControllerHandler>();
    // Comes before show(), so that the panel reads the season that runs now, and before the check
    // for waiting summaries below.
    passes.InitializeAllController();  // the last season may have ended on the map
    getPopup<SeasonPassUIPanel>().show(pass);
    openPopup<SeasonPassUIPanel>();
    if (!passes.summaries.empty()) openPopup<SeasonPassCollectionSummaryView>();
}

void openSeasonPassPurchase(SeasonPassController& pass) {
    if (pass.CanPurchaseSeasonPass() && hasPopup<SeasonPassPurchaseUIPanel>())
        getPopup<SeasonPassPurchaseUIPanel>().show(pass);
}

void openSeasonPassHelp(const SeasonPassController& pass) {
    if (hasPopup<SeasonPassHelpUIPanel>()) getPopup<SeasonPassHelpUIPanel>().OnButtonClick_ShowHint(pass);
}

void showSeasonPassSummary(SeasonPassController& pass, const std::vector<RewardDataType>& rewards) {
    // Queued even if the scene has no summary popup. It then stays in the list until
    // openSeasonPass() finds it. The entry keeps a pointer to the pass, not a copy.
    state<SeasonPassControllerHandler>().summaries.push_back({&pass, rewards, false});
    if (hasPopup<SeasonPassCollectionSummaryView>()) openPopup<SeasonPassCollectionSummaryView>();
}

std::string seasonPassTimeLeft() {
    return WeekMonthlyEventTimer::textUntil(state<SeasonPassControllerHandler>().GetDefaultController().seasonEnd());
}

void SeasonPassHelpUIPanel::OnButtonClick_ShowHint(const SeasonPassController& pass) {
    constexpr const char* Pattern = "dd-MM-yyyy/hh:mm";
    passName->text = pass.GetPassName();
    object().need<BaseHintUIView>().OnButtonClick_ShowHint();
    service<EventCalendarButton>().SetStartAndEndTime(pass.seasonStart().text(Pattern), pass.seasonEnd().text(Pattern));
}

}  // namespace vantorel
