/*
 * Keeps an event's run in the player's save: a state, a countdown and a mark for the first
 * opening. A run counts only while the state is "Yes" and the countdown has not expired, and
 * TruckEvent also asks for an open calendar window. begun() tries to start a run with the last
 * unlocked truck, ended() clears it, and the popup checks isOn() before it opens or stays.
 */
#include "events/framework/common_event_timer.h"

#include "core/game_utilities.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/global_timer_script.h"
#include "engine/input/input.h"
#include "leveldata/trucks_level_maintain.h"
#include "ui/language/localization.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {
// UnlockedAt is a truck in one case and a level in the other. The level is turned into its truck,
// so that StartThisEvent can compare trucks in both cases.
int CommonEventTimer::TruckRequired() const {
    return row_->unlockedType == UnlockedType::TruckType
               ? row_->UnlockedAt
               : state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(row_->UnlockedAt);
}

// Looks at when the last run started, not at when it ended, so a run that was ended early still
// blocks another one in the same window.
bool CommonEventTimer::ranInThisWindow() const {
    const auto window = windowAround(*row_, GameUtilities::Now());
    return window && window->has(Date{GlobalTimerScript::GetStartDateTime(keys_.EventDateKey)});
}

bool CommonEventTimer::IsEventOver() const { return GlobalTimerScript::GetTimer(keys_.EventDateKey).expired; }
bool CommonEventTimer::isRunning() const {
    return SPrefs::GetString(keys_.EventActiveStateKey) == "Yes" && !IsEventOver();
}

bool CommonEventTimer::StartThisEvent(int TruckID) {
    const double minutes = WeekMonthlyEventTimer(*row_).eventTimeInMinutes();
    // The truck is a minimum: if truck 5 is required, 4 is refused and 5 may start.
    if (!IsEventOver() || minutes == 0 || ranInThisWindow() || TruckID < TruckRequired()) return false;
    SPrefs::SetString(keys_.EventActiveStateKey, "Yes");
    GlobalTimerScript::SetTimer(keys_.EventDateKey, minutes);
    // Raised last, so that listeners already find the state and the countdown stored.
    OnEventStart.raise();
    return true;
}

void CommonEventTimer::TurnOffTimerAndReset() {
    // Raised first, while the run's saved values are still there for listeners to read.
    OnEventEnd.raise();
    SPrefs::SetString(keys_.EventActiveStateKey, "No");
    SPrefs::DeleteKey(keys_.EventDateKey);  // its start remains, so that the window has no second run
    SPrefs::DeleteKey(keys_.EventFreshUnlockedKey);
}

std::string CommonEventTimer::timeLeft() const {
    if (IsEventOver()) return GetLocalizedString("Finished");
    const Span left = GlobalTimerScript::GetTimer(keys_.EventDateKey).left;
    // Shows the two largest units and drops the rest: 1 day, 2 hours and 50 minutes give "1d 2h".
    if (left.wholeDays() > 0) return GetLocalizedString("{0}d {1}h", left.wholeDays(), left.hour());
    if (left.hour() > 0) return GetLocalizedString("{0}h {1}m", left.hour(), left.minute());
    return GetLocalizedString("{0}m {1}s", left.minute(), left.second());
}

bool CommonEventTimer::IsEventFreshUnlocked() const { return !SPrefs::HasKey(keys_.EventFreshUnlockedKey); }
void CommonEventTimer::EventOpenOnce() const { SPrefs::SetBool(keys_.EventFreshUnlockedKey, true); }

void TruckEvent::begun() { EventTimer.StartThisEvent(SPrefs::GetInt(DBKeys::LastTruckUnlocked)); }

std::optional<Date> TruckEvent::runEnd() const {
    return isRunning() && !EventTimer.isRunning() ? std::optional(Date{}) : std::nullopt;
}

std::string TruckEvent::overText() const {
    return GetLocalizedString("{0} has been finished ! Please wait for new Event to Start !",
                              GetLocalizedString(row().title));
}

void TruckEvent::open() {
    if (!isOn()) return ToastMessageController::ShowToastMessage(overText(), false);
    // Marked before the popup opens, so that wantsToOpen() asks for it again in this run only when
    // there is a prize.
    ClaimFreshUnlock();
    TimedEvent::open();
}

bool TruckEvent::leaveWhenOver(PopOpenCloseAnim& popup) {
    if (isOn()) return false;
    popup.ClosePanel();
    // isOn() is false here, so TruckEvent::open() shows the message and does not open the popup
    // again.
    open();
    return true;
}

void TruckEvent::updateOnMap() {
    PopOpenCloseAnim* popup = popupOnMap();
    // A popup that is still moving, or a held input lock, only delays this, because the clock
    // calls again every second.
    if (popup && popup->isPopupOn && !popup->isOpenClose && !state<Input>().locks.held()) leaveWhenOver(*popup);
}

void TruckEvent::ClaimFreshUnlock() {
    if (EventTimer.IsEventFreshUnlocked()) EventTimer.EventOpenOnce();
}

}  // namespace vantorel
