/*
 * Takes a timed event from its calendar row to its button and popup on the map, and calls its
 * hooks when windows begin and end. StartThisEvent runs at arrival: it settles the window first
 * and only then creates the button. The end of the window that has begun is kept in the save, so
 * checkWindow can still tell after a long absence that it is over.
 */
#include "events/framework/timed_event.h"

#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "core/time/server_time_check_controller.h"
#include "core/time/time_rules.h"
#include "engine/base/guard.h"
#include "engine/loading/scenes.h"
#include "engine/scene/lazy_object.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "events/framework/event_help.h"
#include "events/framework/event_ui_button.h"
#include "progression/map/main_ui_holder.h"
#include "ui/popups/open_popup_container.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {
namespace {

SAVE_KEYS(EventWindowEnd)  // followed by the event's key: the end of the window in which it last began, in ticks

/// Returns whether the window that ends then is still to come, because the clock was ahead when the event began. A date
/// of the past that isn't sure must not end the event.
bool hasBegunTooEarly(const CalendarRow& row, Date end, Date now) {
    if (!ServerTimeCheckController::isDateSure() || row.timerType == TimerType::None) return false;
    if (end - now > Span::days(31)) return true;  // no window is longer
    // The end itself lies outside the window, so the search uses the second before it.
    const auto window = windowAround(row, end - Span::seconds(1));
    return window && clockWentBack(window->start, now);
}

}  // namespace

TimedEvent::TimedEvent(const std::string& id) : row_(&state<GameCalendar>().enter(id)) {}

// ---- its state

bool TimedEvent::isGoingOn() const {
    if (!timer().IsEventIsUnlocked()) return false;
    // Without a run of its own the end counts as Date{}, long past, and the event stops with its
    // window.
    return isRunning() || runEnd().value_or(Date{}) > GameUtilities::Now();
}

bool TimedEvent::isShown() const { return timer().IsEventIsUnlocked() && (isRunning() || isGoingOn() || hasResult()); }

std::string TimedEvent::timeLeft() const {
    const auto end = runEnd();
    return end ? WeekMonthlyEventTimer::textUntil(*end) : timer().TimerString();
}

bool TimedEvent::wantsToOpen() const {
    return hasPrize() || (isRunning() && !CheckEventActivateDeActivate::CheckIsOpenOnce(key()));
}

// ---- its start on the map

bool TimedEvent::IsEventAvailable() { return timer().IsEventIsUnlocked(); }

void TimedEvent::StartThisEvent() {
    if (timer().IsEventIsActive())
        service<EventActivation>().AddActiveEvent(key());
    else
        completed();
    // This comes before the button, because begun and ended may change what the button shows and
    // whether the popup wants to open.
    checkWindow();
    generate();
    if (button_ && wantsToOpen()) button_->AddEventInAutoOpen();
}

/// Creates the button and declares the popup, once for each visit to the map.
void TimedEvent::generate() {
    const auto& frame = MainUIHolder::instance;
    const auto& popups = OpenPopupContainer::instance;
    if (popup_ || !frame || !popups) return;
    popup_ = &state<Scenes>().declarePopup(popup(), popups->object(), row_->id);
    // An event without a button has its popup declared all the same, so open still works for it.
    if (!hasButton()) return;
    const auto& column = row_->column == SideOfMap::Left ? frame->LeftSideMenu : frame->RightSideMenu;
    button_ = &create("events/button", *column, row_->id + "Button").need<EventUIButton>();
    button_->show(*this, *popup_);
}

void TimedEvent::open() {
    if (!popup_) return;
    // A popup that is built lazily has no PopOpenCloseAnim to open before this.
    if (auto* lazy = popup_->get<LazyObject>()) lazy->build();
    if (popup_) popup_->need<PopOpenCloseAnim>().OpenPanel();
}

PopOpenCloseAnim* TimedEvent::popupOnMap() const { return popup_ ? popup_->get<PopOpenCloseAnim>() : nullptr; }

bool TimedEvent::isVisited() const {
    const PopOpenCloseAnim* popup = popupOnMap();
    return popup && popup->isOpen();
}

void TimedEvent::explain() { EventHelp::open(row()); }

void TimedEvent::tap() {
    timer().UnlockedBtnClick(isShown() ? std::function<void()>([this] { open(); }) : nullptr);
}

// ---- its windows

void TimedEvent::checkWindow() {
    // While the clock disagrees with the server, neither hook is called and the stored end stays
    // for a later check.
    if (NewAlertPopupController::CheckServerTimeIsMisMatched()) return;
    const std::string stored = EventWindowEnd + key();
    // An unreadable end becomes 0, which is past, so that window is closed.
    const Date now = GameUtilities::Now(), end{numberIn<int64_t>(SPrefs::GetString(stored)).value_or(0)};
    const auto call = [&](const char* what, void (TimedEvent::*hook)()) {
        guard(std::string(what) + row_->id, [&] { SPrefs::transaction([&] { (this->*hook)(); }); });
    };
    // The stored key means that begun was called and ended is still due. The key changes before
    // the hook runs, so a hook that fails isn't called again for the same window. After a begin
    // that came too early, the key is gone and the event can begin again at the right time.
    if (SPrefs::HasKey(stored) && (now >= end || hasBegunTooEarly(*row_, end, now))) {
        SPrefs::DeleteKey(stored);
        lastEnd_ = end;
        call("the end of ", &TimedEvent::ended);
    }
    // This is a second test and not an else, because one window may have passed while the next
    // already runs: ended is then called first and begun right after it.
    if (!SPrefs::HasKey(stored) && isRunning()) {
        SPrefs::SetString(stored, std::to_string(timer().window()->end.ticks));
        call("the begin of ", &TimedEvent::begun);
    }
}

TimedEvent* timedEvent(const std::string& id) {
    for (const auto& check : state<StartChecks>())
        if (auto* event = dynamic_cast<TimedEvent*>(check.get()); event && event->row().id == id) return event;
    return nullptr;
}

}  // namespace vantorel
