#include "ui/arrival/ui_panel_opener.h"

#include <algorithm>
#include <utility>

#include "core/service.h"
#include "core/session/static_game_variables.h"
#include "core/time/server_time_check_controller.h"
#include "core/waiting.h"
#include "engine/input/input.h"
#include "engine/scene/setting.h"
#include "ui/arrival/events_generator.h"
#include "ui/loading/scene_loader.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

DEFINE_COMPONENT(UiPanelOpener)

namespace {

constexpr double LongestWait = 20;  // seconds for which one step may lock the input

const Setting<int> MostPopups("ui.popupsOnArrival", 3,
                              "Popups that may be queued on arrival before offers and events wait for another one.");
const Setting<bool> ArrivalPopups("ui.arrivalPopups", true, "Lets popups open by themselves on arrival on the map.");

}  // namespace

void UiPanelOpener::onWake() { firstWins(Instance, *this); }

void UiPanelOpener::onStart() {
    if (const auto& clock = ServerTimeCheckController::instance) clock->FetchServerTime();  // for the clock alert
    service<EventsGenerator>().setUpEvents([self = Ref<Self>(this)] {
        if (self) self->StartCheckingPanelsCondition();
    });
}

// ---- filling the queue

void UiPanelOpener::StartCheckingPanelsCondition() {
    isPanelOpenConditionChecked_ = false;
    checking_.stop();
    checking_ = CheckInitialPanels();
    // The build-up area and the upgrades come first, and call ShowAutoOpenPanels when they are done.
    const auto& game = state<StaticGameVariables>();
    if (!game.BuildEventOn && !game.ForceOpenUpgrade) ShowAutoOpenPanels();
}

Routine UiPanelOpener::CheckInitialPanels() {
    for (const auto& question : std::vector(state<ArrivalPanels>().questions_))
        co_await runStep(question.call, question.owner);
    co_await nextFrame();
    AddPanelsInAutoOpen();
    isPanelOpenConditionChecked_ = true;
}

void UiPanelOpener::AddPanelsInAutoOpen() {
    auto& arrival = state<ArrivalPanels>();
    if (!arrival.onlyEvents.held()) {
        bool clockIsWrong = NewAlertPopupController::CheckServerTimeIsMisMatched();
        for (const auto& each : std::vector(arrival.panels_)) {
            if (!each.owner || clockIsWrong != (each.place == ArrivalPlace::ClockAlert)) continue;
            size_t before = queue_.size();
            guard("the check whether a popup wants to open", [&] { InsertInQueue(each.call()); });
            if (each.place == ArrivalPlace::DailyGift && queue_.size() > before) moveGiftForward();
            const auto& game = state<StaticGameVariables>();
            bool goesBeforeUpgrades = each.place == ArrivalPlace::NoAdsOffer && queue_.size() > before;
            if (goesBeforeUpgrades && game.ForceOpenUpgrade && !game.BuildEventOn) ShowAutoOpenPanels();
        }
    }
    panelOpenChecker.raise();
}

/// The next level's start popup is queued since the map loaded. Moves the last entry before it, but not before a new
/// truck.
void UiPanelOpener::moveGiftForward() {
    queue_.back().isDailyGift = true;
    const auto place = std::ranges::find_if(queue_, [](const Entry& entry) {
        return !entry.isDailyGift && !(entry.panel && entry.panel->precedesTutorials());
    });
    std::rotate(std::min(place, queue_.end() - 1), queue_.end() - 1, queue_.end());
}

void UiPanelOpener::InsertInQueue(IBasePanelOpenConditionInterface* panel) {
    if (!ArrivalPopups.get()) return;
    if (!panel || state<ArrivalPanels>().none.held()) return;
    const PopOpenCloseAnim* popup = panel->ownPopup();
    const bool isQueued = std::ranges::any_of(queue_, [&](const Entry& entry) {
        return entry.panel == panel || (popup && entry.panel && entry.panel->ownPopup() == popup);
    });
    if (isQueued) return;
    queue_.push_back({++lastNumber_, panel});
}

bool UiPanelOpener::hasRoom() const { return int(queue_.size()) < MostPopups.get(); }

void UiPanelOpener::ClearAllAutoSequence() { queue_.clear(); }

// ---- the player arrives

void UiPanelOpener::ShowAutoOpenPanels() {
    opening_ = false;  // input is about to be locked, and a popup that opened now couldn't be closed
    starting_.stop();
    starting_ = StartAutoOpeningPanels();
}

Routine UiPanelOpener::StartAutoOpeningPanels() {
    setArriving(true);
    co_await until([this] { return isPanelOpenConditionChecked_; });
    for (const auto& effect : std::vector(state<ArrivalPanels>().effects_)) co_await runStep(effect.call, effect.owner);

    co_await untilOrAtMost(LongestWait, [this] { return IsLevelSCrollAdded || !Sceneloader::isScreenShown(); });
    setArriving(false);

    auto& tutorials = service<TutorialState>();
    if (tutorials.IsTutorialAvailable() && !firstPrecedesTutorials()) {
        tutorials.StartTutorial();  // the popups wait for the next arrival
        co_return;
    }
    service<LauncherShortcuts>().CheckForUserShortcutCommand([self = Ref<Self>(this)] {
        if (self) self->InitializePanels();
    });
}

/// The effects wait for an open popup to close, so input stays free while there is one.
void UiPanelOpener::setArriving(bool arriving) {
    arriving_ = arriving;
    if (arriving && OpenPopupContainer::GetOpenPopupCount() == 0)
        state<Input>().locks.take(*this);
    else
        state<Input>().locks.drop(*this);
}

bool UiPanelOpener::firstPrecedesTutorials() const {
    return IsLevelSCrollAdded || (!queue_.empty() && queue_.front().panel && queue_.front().panel->precedesTutorials());
}

/// Waits until the step is done, throws, loses its owner or times out.
Routine UiPanelOpener::runStep(ArrivalPanels::Step step, Ref<const Mortal> owner) {
    Answer<bool> done;
    if (!owner || !guard("a step of the arrival", [&] { step([done] { done.give(true); }); })) co_return;
    co_await untilOrAtMost(LongestWait, [&] { return done.given() || !owner; });
}

// ---- opening the entries in turn

/// Waits while the player looks at another popup, to which the last entry may have led.
void UiPanelOpener::InitializePanels() {
    opening_ = true;
    if (queue_.empty() || queue_.front().opened || OpenPopupContainer::IsActiveAnyPopup()) return;
    queue_.front().opened = true;
    uint64_t number = queue_.front().number;
    auto closed = [self = Ref<Self>(this), number] {
        if (self) self->CloseAllPanels(number);
    };
    Ref<IBasePanelOpenConditionInterface> panel = queue_.front().panel;
    opening.raise();
    if (!panel || !guard("a popup of the arrival queue", [&] { panel->InitialPanelOpenCall(closed); })) return closed();
    if (const auto* popup = panel ? panel->ownPopup() : nullptr; popup && popup->isOpen())
        moveOnWhenClosed(*popup, number);
}

/// Keeps the queue going when a popup has lost its callback, for example by setting CloseAction again.
Routine UiPanelOpener::moveOnWhenClosed(const PopOpenCloseAnim& popup, uint64_t number) {
    co_await popup.untilClosed();
    co_await until([] { return !OpenPopupContainer::IsActiveAnyPopup(); });  // it may have led to another popup
    CloseAllPanels(number);
}

/// Removes the first entry. The number makes late or repeated callbacks harmless.
void UiPanelOpener::CloseAllPanels(uint64_t number) {
    if (queue_.empty() || queue_.front().number != number) return;
    const bool handsOver = firstPrecedesTutorials() && service<TutorialState>().IsTutorialAvailable();
    queue_.erase(queue_.begin());
    if (!handsOver) return;
    IsLevelSCrollAdded = false;
    ShowAutoOpenPanels();  // which starts the tutorial
}

void UiPanelOpener::onUpdate(float) {
    if (arriving_) setArriving(true);  // a popup may have opened or closed
    if (!opening_) return;
    while (!queue_.empty() && !queue_.front().panel) queue_.erase(queue_.begin());  // it was destroyed
    opening_ = !queue_.empty();
    if (opening_) InitializePanels();
}

}  // namespace vantorel
