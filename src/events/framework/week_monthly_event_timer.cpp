/*
 * Answers questions about one calendar row at the current time. The window is worked out anew at
 * each call, and the start, the end, the minutes left and the countdown text are derived from it.
 * Unlocking and the mark for an opened popup go through the Registry under the row's key. A tap
 * goes from UnlockedBtnClick(), which checks the clock and the sign-in, to ClickEvent(), which
 * opens the event or shows a toast.
 */
#include "events/framework/week_monthly_event_timer.h"

#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/service.h"
#include "core/services/login_prompt.h"
#include "core/session/static_game_variables.h"
#include "core/time/base_timer.h"
#include "events/framework/check_event_activate_deactivate.h"
#include "ui/language/localization.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/toast_message_controller.h"
#include "ui/prompts/new_alert_popup_controller.h"

namespace vantorel {

using Registry = CheckEventActivateDeActivate;

bool WeekMonthlyEventTimer::IsEventIsUnlocked() const { return Registry::IsEventUnlocked(row_->key); }
bool WeekMonthlyEventTimer::IsEventActiveAndUnlocked() const { return Registry::IsEventUnlockedAndActive(row_->key); }

std::optional<EventWindow> WeekMonthlyEventTimer::window() const { return windowAround(*row_, GameUtilities::Now()); }

Date WeekMonthlyEventTimer::GetEventStartDateTime() const {
    const auto now = window();
    return now ? now->start : GameUtilities::Now();
}
Date WeekMonthlyEventTimer::GetEventEndDateTime() const {
    const auto now = window();
    // The end is the first moment after the window, so a window that ends at 00:00:00 reports
    // 23:59:59 of the day before.
    return now ? now->end - Span::seconds(1) : GameUtilities::Now();
}

double WeekMonthlyEventTimer::eventTimeInMinutes() const {
    const auto now = window();
    // Zero stands both for an event that doesn't run and for one without an end, so a caller can't
    // tell them apart by it.
    return now && now->end != EventWindow::Never ? (now->end - GameUtilities::Now()).totalMinutes() : 0;
}

// ---- the countdown

std::string WeekMonthlyEventTimer::textUntil(Date end) {
    const Span left = end - GameUtilities::Now();
    // An end that has passed gives a negative span and lands here too.
    if (left.totalSeconds() < 1) return GetLocalizedString("Finished");
    if (left.totalMinutes() >= 1) return BaseTimer::text(left);
    // Only 1 to 59 seconds get this far; 7 is padded to "07".
    return GetLocalizedString("{0} sec", (left.second() < 10 ? "0" : "") + std::to_string(left.second()));
}

std::string WeekMonthlyEventTimer::TimerString() const {
    if (!IsEventIsUnlocked()) return GetLocalizedString("Locked");
    const auto now = window();
    // An endless window has no countdown, so the text is empty.
    if (now && now->end == EventWindow::Never) return {};
    return now ? textUntil(now->end) : GetLocalizedString("Finished");
}

// ---- a tap on the button

void WeekMonthlyEventTimer::UnlockedBtnClick(const std::function<void()>& open) const {
    // The windows depend on the clock, so a mismatch with the server stops the tap before anything
    // else is checked.
    if (NewAlertPopupController::CheckServerTimeIsMisMatched()) {
        openPopup<NewAlertPopupController>();
        return;
    }
    if (row_->isRequiredLogiIn) {
        if (InternetConnection::promptIfStoreIsOff()) return;
        if (!GameUtilities::IsLoggedIn()) return service<LoginPrompt>().OpenPopup();
    }
    ClickEvent(open);
}

// An empty open means that the event is over: an unlocked event then gets the toast that fits its
// timer type.
void WeekMonthlyEventTimer::ClickEvent(const std::function<void()>& open) const {
    const std::string name = GetLocalizedString(row_->title);
    const auto toast = [](const std::string& text) { ToastMessageController::ShowToastMessage(text, false); };
    if (!IsEventIsUnlocked())
        toast(row_->unlockedType == UnlockedType::TruckType
                  ? GetLocalizedString("{0} will be unlocked at truck {1}!", name, row_->UnlockedAt)
                  : GetLocalizedString("{0} will be unlocked at level {1}!", name, row_->UnlockedAt));
    else if (open)
        open();
    else if (row_->timerType == TimerType::Weekly)
        toast(GetLocalizedString("{0} has been finished, Please wait for next week", name));
    else if (row_->timerType == TimerType::Monthly)
        toast(GetLocalizedString("{0} has been finished, Please wait for next month", name));
    else if (row_->timerType == TimerType::Specific)
        toast(GetLocalizedString("{0} has been finished, Please wait for next activate", name));
    else
        toast(GetLocalizedString("{0} has been finished", name));
}

void WeekMonthlyEventTimer::IsOpenOnceCalled() const { Registry::SetIsOpenOnce(row_->key); }

}  // namespace vantorel
