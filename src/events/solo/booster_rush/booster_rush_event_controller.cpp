/*
 * Draws the streak and the boosters it lends, in the main popup and in the info popup. Neither
 * keeps a copy of the streak: each drawing reads it from the static rules, so a change becomes
 * visible only through another refresh(). The tester actions change the saved streak first and
 * then refresh, and all tiers are addressed by an index from 0.
 */
#include "events/solo/booster_rush/booster_rush_event_controller.h"

#include <algorithm>

#include "core/diagnostics/debug_class.h"
#include "core/services/promo_button.h"
#include "events/solo/booster_rush/booster_rush_event.h"
#include "events/solo/booster_rush/booster_rush_event_static_data.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "progression/map/auto_open_level_panel.h"
#include "rewards/widgets/milestone_bar.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(BoosterRushTier)
DEFINE_COMPONENT(BoosterRushEventController)
DEFINE_COMPONENT(BoosterRushInfoPanel)

namespace {

using Rush = BoosterRushEventStaticData;

// The index has to be within the targets, as at() throws beyond them.
bool isReached(int tier) { return Rush::CurrentCounter() >= Rush::targetValues().at(size_t(tier)); }

PictureName pictureOf(int tier) {
    return service<RewardCatalogue>().GetRewardSprite(preLevelBooster(Rush::TierBoosters[tier]).reward);
}

}  // namespace

// The run time belongs to the highest tier reached, so all lent cards show the same seconds, and a
// card that is still grey shows none.
void BoosterRushTier::show(int tier) {
    const bool isLent = isReached(tier);
    card->picture = isLent ? "panel_card#selected" : "panel_card#normal";
    picture->picture = pictureOf(tier);
    picture->grey = isLent ? 0 : .6f;
    glow->setActive(isLent);
    target->text = GetLocalizedString("{0} wins", Rush::targetValues().at(size_t(tier)));
    time->text = isLent ? GetLocalizedString("{0}s", Rush::BoostersRunTime()) : "";
}

void BoosterRushEventController::onOpening() {
    refresh(false);
    service<PromoButton>().show(*promo, [this] { ClosePanel(); });
}

// UpdatePointerStatus() has to come before the crown's animation, because it sets the currentIndex
// that picks the clip.
void BoosterRushEventController::refresh(bool animate) {
    UpdateProgressBar(animate);
    UpdatePointerStatus();
    currentAnimation->play("Crown_BoosterRush" + std::to_string(currentIndex));
    for (size_t i = 0; i < tiers.size(); i++) {
        tiers[i]->show(int(i));
        // Checked access here confirms that there is an icon for this tier. The lines below index
        // without a check.
        stageBoosters.at(i)->picture = pictureOf(int(i));
        stageBoosters[i]->grey = isReached(int(i)) ? 0 : 1;
        stageBoosters[i]->colour.a = isReached(int(i)) ? 1 : .55f;
        stageBoosters[i]->object().parent()->need("Glow").setActive(isReached(int(i)));
    }
}

// With animate the bar moves from the amount on show to the new one in .2 seconds. Otherwise it
// jumps, as it should on opening.
void BoosterRushEventController::UpdateProgressBar(bool animate) {
    const float filled = evenFill(Rush::targetValues(), float(Rush::CurrentCounter()));
    if (animate)
        change(*this, progressBar->amount, filled, .2f, [this](float now) { progressBar->amount = now; }).realTime();
    else
        progressBar->amount = filled;
}

void BoosterRushEventController::UpdatePointerStatus() {
    const std::vector<int> targets = Rush::targetValues();
    const int streak = Rush::CurrentCounter();
    // A target that has just been reached still counts as the current one. With targets 3, 6 and
    // 9, a streak of 3 shows "3/3" at the first booster, and a streak of 4 shows "4/6" at the
    // second.
    const auto next = std::ranges::find_if(targets, [&](int target) { return streak <= target; });
    // A streak above every target finds no match and stays at the last one. This needs at least
    // one target.
    currentIndex = int(std::min(next, targets.end() - 1) - targets.begin()) + 1;
    // With three targets the pointer stands at about .17, .5 or .83 of the width, the middle of
    // each third.
    const float along = (float(currentIndex) - .5f) / float(targets.size());  // above the card of its booster
    pointer->anchorMin.x = pointer->anchorMax.x = along;
    progressText->text = std::to_string(streak) + "/" + std::to_string(targets.at(size_t(currentIndex) - 1));
}

void BoosterRushEventController::OpenInfoPanel() { openPopup<BoosterRushInfoPanel>(); }

void BoosterRushEventController::Play() {
    ClosePanel();
    if (AutoOpenLevelPanel::instance) AutoOpenLevelPanel::instance->Play();
}

// IncreaseCounter() keeps its own limits, so at the last target or outside the event this only
// draws the popup again.
void BoosterRushEventController::addWin() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    Rush::IncreaseCounter();
    refresh(true);
}

void BoosterRushEventController::Clear() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    Rush::ResetCounter();
    Rush::SetGameplayStatus(false);
    refresh(false);
}

// Takes the path of a level that was left: sets the mark, then lets InitializeEvent() find it and
// reset the streak.
void BoosterRushEventController::interruptLevel() {
    if (!CheckQNL_STORE::CheckIsTester()) return;
    Rush::SetGameplayStatus(true);
    BoosterRushEvent::InitializeEvent();
    refresh(false);
}

void BoosterRushInfoPanel::onOpening() {
    const int streak = Rush::CurrentCounter(), last = Rush::targetValues().back();
    // A plain share of the last target, unlike the bar of the main popup: 2 of 8 fills .25. The
    // clamp covers a streak above the last target.
    progressBarInfo->amount = clamp01(float(streak) / float(last));
    progresssTextInfo->text = std::to_string(streak) + "/" + std::to_string(last);
    runTime->text = GetLocalizedString("Free boosters run for {0} seconds", Rush::BoostersRunTime());
    for (size_t i = 0; i < tiers.size(); i++) tiers[i]->show(int(i));
}

}  // namespace vantorel
