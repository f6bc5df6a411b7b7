/*
 * Shows the hunt of the day and pays its chests. Everything on the popup is redrawn by refresh
 * from the state of the event: on opening, after a claim and when the active hunt changes. The
 * closing button tries the chests first, so the popup closes only when a press finds nothing to
 * pay.
 */
#include "events/solo/weekly_hunt/weakly_challenges_controller.h"

#include <algorithm>
#include <utility>

#include "core/service.h"
#include "ui/language/localization.h"
#include "ui/popups/open_popup_container.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

DEFINE_COMPONENT(WeaklyChallengesController)

void WeaklyChallengesController::onOpening() {
    event().IsAutoOpenThiPopup();
    refresh();
    service<MoreAppsPanel>().OpenMoreAppsPanel();
}

void WeaklyChallengesController::onClosed() {
    service<MoreAppsPanel>().CloseMoreAppsPanel();
    // Taken out before the call, so it runs once, and a callback that sets a new one doesn't lose
    // it.
    if (const auto done = std::exchange(closeCallback_, nullptr)) done();
}

/// At midnight the next hunt begins.
void WeaklyChallengesController::onUpdate(float) {
    // Also notices that the event has ended: the hunt is then null, and refresh closes the popup.
    if (event().activeHunt() != shown_) refresh();
}

void WeaklyChallengesController::InitialPanelOpenCall(std::function<void()> closeCallback) {
    // Without a prize the popup stays closed, and the caller goes on at once.
    if (!event().hasPrize()) return closeCallback();
    closeCallback_ = std::move(closeCallback);
    event().open();
}

void WeaklyChallengesController::refresh() {
    shown_ = event().activeHunt();
    if (!shown_) return ClosePanel();
    HuntName->text = GetLocalizedString(shown_->HuntName);
    HuntHintText->text = GetLocalizedString(shown_->HuntHintText);
    PanelHuntImage->picture = shown_->PanelHuntSprite;
    ProgressHuntSprite->picture = shown_->TargetHuntSprite;

    std::vector<Milestone> all = event().chests();
    for (size_t i = 0; i < all.size(); i++) all[i].picture = chests->chests.at(i);  // also for a single reward
    chests->show(all, event().progress());
    const bool isComplete = !next->show(all, *chests);
    CollectButton->setActive(canCollect(all));
    ContinueButton->setActive(!CollectButton->active());
    ContinueButtonText->text = GetLocalizedString(isComplete ? translatable("Great!") : translatable("Continue"));
    if (isComplete) WeeklyHuntEvent::EventComplete();
}

/// The button says "Claim" when the progress has just reached a target. "Continue" pays as well.
bool WeaklyChallengesController::canCollect(const std::vector<Milestone>& all) const {
    return std::ranges::any_of(all, [&](const Milestone& chest) {
        // With targets of 10, 20 and 30, a progress of 10 shows "Claim", but 12 shows "Continue".
        // Once the last chest is claimed, an earlier one still unclaimed is enough.
        return !chest.claimed && (all.back().claimed || event().progress() == chest.threshold);
    });
}

void WeaklyChallengesController::GiveGiftOnClaimClick() {
    const std::vector<Milestone> all = event().chests();
    // If all chests are claimed, the index equals their number, which the event refuses.
    give(int(std::ranges::find(all, false, &Milestone::claimed) - all.begin()));
}

bool WeaklyChallengesController::give(int chest) {
    const Shown shown = event().GiveGiftOfSelectedBox(chest);
    if (!shown) return false;
    refresh();
    return true;
}

void WeaklyChallengesController::CloseWeeklyHuntPanel() {
    // One press pays at most one chest: with two reached, the third press closes. When the time
    // check reports a mismatch, none is tried.
    if (!NewAlertPopupController::CheckServerTimeIsMisMatched())
        for (int chest = 0; chest < std::ssize(event().chests()); chest++)
            if (give(chest)) return;
    ClosePanel();
}

void WeaklyChallengesController::AddOne() {
    event().TestCollectHunt(1);
    refresh();
}

void WeaklyChallengesController::nextDay() {
    event().ResetKey();
    // Adds nothing, but makes the event look at the day again, which ResetKey has just set back.
    event().TestCollectHunt(0);
    refresh();
}

}  // namespace vantorel
