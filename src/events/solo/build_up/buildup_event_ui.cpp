/*
 * Shows the event's stored state over the street and plays the changes to it. The state is stored
 * before its animation starts, so the routines read it again instead of carrying numbers along. A
 * paid area passes through two steps: AreaUpgraded notes it, and the next ShowUIObjects(true) lets
 * its cap fly, moves the bar and then pays a gift that was reached. Taps on the bar lead to the
 * same CheckForAvailableGifts.
 */
#include "events/solo/build_up/buildup_event_ui.h"

#include <utility>

#include "engine/scene/world.h"
#include "events/solo/build_up/buildup_event_build_area_controller.h"
#include "events/solo/build_up/buildup_event_cap_hint_popup.h"
#include "events/solo/build_up/buildup_event_controller.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "events/solo/build_up/buildup_event_tick_controller.h"
#include "events/solo/build_up/buildup_event_truck_data_scriptable.h"
#include "progression/start/new_level_panel.h"
#include "ui/language/localization.h"
#include "ui/popups/my_input_controller.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventUI)

namespace {

using Event = BuildupEventStaticVariables;
using Tick = BuildupEventTickController;

}  // namespace

void BuildupEventUI::onWake() {
    firstWins(instance, *this);
    // The number of the tapped gift is ignored, because payGift picks the highest one reached.
    sideProgress->claimTapped.listen(*this, [this](int) { CheckForAvailableGifts(); });
}

void BuildupEventUI::refresh() {
    UpdateMoonText(Event::GetTotalMoons());
    const int level = Event::GetCurrentLevel();
    // After the last win the level is Levels + 1, which hides the button.
    playButton->setActive(Event::isRunning() && level <= Event::Levels);
    levelButtonText->text = GetLocalizedString("Level {0}", level);
    showProgress();
}

void BuildupEventUI::UpdateMoonText(int moons) { moonText->text = std::to_string(moons); }

void BuildupEventUI::showProgress() {
    std::vector<Milestone> milestones;
    for (const auto& [threshold, rewards] : BuildupEventStreet::gifts()) {
        // The size before the push is the gift's index from 0, so with 2 collected the gifts at 0
        // and 1 are claimed.
        const bool claimed = int(milestones.size()) < Event::UserLastCollectdGift();
        milestones.push_back({.threshold = threshold, .claimed = claimed});
        if (!claimed) milestones.back().rewards = rewards;  // a tap shows them
    }
    sideProgress->show(std::move(milestones), BuildupEventStreet::GetTotalMoonUsed());
}

// ---- sliding away

void BuildupEventUI::ShowUIObjects(bool show) {
    shown_ = show;
    BuildupEventBuildAreaController::Instance->ShowThumbs(show && Event::isRunning());
    // exchange empties the note, so a cap flies once for each upgrade. Hiding leaves the note for
    // the next showing.
    if (const int area = show ? std::exchange(upgradedArea_, 0) : 0) showUpgraded(area);
}

/// A part that is still moving ignores a request, so it is repeated.
void BuildupEventUI::onUpdate(float) {
    // Equal values mean that the part is in the wrong place: hidden though it should be shown, or
    // the reverse.
    for (const auto& part : tabTBLRs)
        if (part->isHidden() == shown_) shown_ ? part->ShowTab() : part->HideTab();
}

// ---- moons, caps and gifts

void BuildupEventUI::AreaUpgraded(int areaId) {
    // The bar isn't touched here; showUpgraded moves it after the cap has landed.
    UpdateMoonText(Event::GetTotalMoons());
    upgradedArea_ = areaId;
}

Routine BuildupEventUI::showUpgraded(int areaId) {
    constexpr float InitialWait = 1;
    {
        // The locks end with this inner block, so input is free again when the gift is shown.
        const InputLock lock;
        const CameraBlock block;
        Object& area = BuildupEventBuildAreaController::Instance->GetThumbTransform(areaId);
        co_await Tick::Instance->MoveAnimation(Tick::BuildTickType::Hat, &area, hatIcon, InitialWait);
        co_await sideProgress->animateTo(BuildupEventStreet::GetTotalMoonUsed());
    }
    co_await CheckForAvailableGifts();
}

Routine BuildupEventUI::MoonCollectEffect() {
    constexpr float InitialWait = 1;
    // The moon is already counted in the store. With 3 in hand the text says 2 until the moon
    // lands, then 3.
    UpdateMoonText(Event::GetTotalMoons() - 1);
    co_await Tick::Instance->MoveAnimation(Tick::BuildTickType::Moon, &object(), moonIcon, InitialWait);
    UpdateMoonText(Event::GetTotalMoons());
}

Routine BuildupEventUI::CheckForAvailableGifts() {
    const Shown shown = BuildupEventStreet::payGift();
    if (!shown) co_return;
    const CameraBlock block;
    const Answer<bool> over;
    // The listener holds its own copy of the answer, and giving it resumes the routine below.
    shown->listen(*this, [over] { over.give(true); });
    // payGift pays only in a running event and the last gift ends it at once, so a stopped event
    // here means that this was the last one. It is read before the wait, which leaves time for
    // other changes.
    const bool isLast = !Event::isRunning();
    co_await over;
    if (!isLast) {
        showProgress();
        co_return;
    }
    // The street's record is gone, so the bar is left as it is.
    for (int gift = 0; gift < int(BuildupEventStreet::gifts().size()); gift++) sideProgress->setClaimed(gift);
    // Finishing reset the level to 1, but the event no longer runs, so neither the button nor the
    // thumbs may stay.
    playButton->setActive(false);
    BuildupEventBuildAreaController::Instance->ShowThumbs(false);
    finale->setActive(true);
}

// ---- buttons

void BuildupEventUI::OpenCapHint() { openPopup<BuildupEventCapHintPopup>(); }

void BuildupEventUI::OnPlayButtonClicked() {
    const auto* table = BuildupEventTruckDataScriptable::Load();
    const int level = Event::GetCurrentLevel();
    // The popup for too few moons calls this as well, without looking at the button, so the
    // conditions are checked again.
    if (!table || !Event::isRunning() || level > Event::Levels) return;
    // With a startingGameLevel of 200, the event's level 3 plays the definition of level 203 and
    // is passed on as number 3.
    NewLevelPanel::InitAndOpenPanel(
        {.level = table->startingGameLevel + level, .kind = LevelToStart::BuildupEvent, .number = level});
    auto& controller = *BuildupEventController::Instance;
    // The camera is blocked only if the panel did open.
    if (NewLevelPanel::instance->PopAnimInstance->isOpen()) controller.BlockCameraMovement(controller);
}

void BuildupEventUI::TestButtonClicked() {
    if (Event::GetCurrentLevel() > Event::Levels) return;
    // Level and moon rise together, because Street::update derives the moons from the level.
    Event::SetCurrentLevel(Event::GetCurrentLevel() + 1);
    Event::SetTotalMoons(Event::GetTotalMoons() + 1);
    refresh();
    BuildupEventBuildAreaController::Instance->updateThumbs();
}

}  // namespace vantorel
