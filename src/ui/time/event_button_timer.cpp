/*
 * Shows the time left until an end time that is kept in the save under the timer's key. SetTimer
 * only stores the end, and RunTimer switches the countdown on. From then on `tick` calls `show`
 * every second, which works out the rest from the stored end instead of counting down, so a
 * changed end appears at the next tick. Once the end has passed, TimerCompleted stops the
 * countdown, runs the action and may delete the key.
 */
#include "ui/time/event_button_timer.h"

#include <cmath>

#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "ui/language/localization.h"
#include "ui/time/time_texts.h"

namespace vantorel {

DEFINE_COMPONENT(EventButtonTimer)

namespace {

Span spanOf(float seconds, float minutes, float hours, float days) {
    return Span::seconds(seconds) + Span::minutes(minutes) + Span::hours(hours) + Span::days(days);
}

// Marks the start along with each new end, because TimerCompleted compares the start with the
// clock.
void save(const std::string& key, Date end) {
    SPrefs::SetString(key, end.text());
    MyDB::SetStartTime(key);
}

}  // namespace

// ---- the stored end

void EventButtonTimer::ArmTimer(float seconds, float minutes, float hours, float days) {
    totalSeconds = seconds;
    totalMinute = minutes;
    totalHour = hours;
    totalDay = days;
}

void EventButtonTimer::SetTimer() {
    StopTimer();
    save(key(), MyDB::Now() + spanOf(totalSeconds, totalMinute, totalHour, totalDay));
}

void EventButtonTimer::ResetTimer() {
    SPrefs::DeleteKey(key());
    if (clockText) clockText->text.clear();
}

bool EventButtonTimer::IsTimerNull() const { return MyDB::IsTimerNull(key()); }
bool EventButtonTimer::IsTimerExpired() const { return MyDB::IsTimerExpired(key()); }

std::string EventButtonTimer::GetReminingTimeInMinute() const {
    if (IsTimerExpired()) return {};
    // Rounds to the nearest minute: 29.6 becomes 30, and 20 seconds become 0. The end is read only
    // after the expiry check has passed.
    return minutesText(int(std::lrint((*MyDB::getTimerEnd(key()) - MyDB::Now()).totalMinutes())));
}

// ---- the countdown

void EventButtonTimer::onEnable() {
    MyDB::timerExtended().listen(*this, [this](const std::string& extended) {
        // The signal carries the key of whichever timer was extended, so the others are ignored.
        if (extended != key()) return;
        ActionToDoOnTimerUpdate();
        RunTimer();
    });
    tick();
}

void EventButtonTimer::onDisable() { MyDB::timerExtended().leave(*this); }

// Keeps looping while the countdown is off, so RunTimer only has to set the flag.
Routine EventButtonTimer::tick() {
    while (true) {
        if (runTimer) show();
        co_await realSeconds(1);
    }
}

void EventButtonTimer::RunTimer() {
    if (IsTimerExpired()) {
        if (clockText) clockText->text = GetLocalizedString("END");
        return TimerCompleted();
    }
    runTimer = true;
    ActionToDoOnTimerRun();
    // The action may have stopped the timer, so the flag is tested again. Showing at once avoids
    // waiting up to a second for the next tick.
    if (runTimer) show();
}

void EventButtonTimer::show() {
    if (IsTimerExpired()) return TimerCompleted();
    const Date now = MyDB::Now(), most = now + Span::minutes(MyDB::MaxMinutesAllowedInReward);
    // Pulls an end that lies too far ahead back to the longest time allowed and saves it. With a
    // limit of 60 minutes, an end 90 minutes away becomes 60. The end is therefore read again
    // below.
    if (*MyDB::getTimerEnd(key()) > most) save(key(), most);
    const Date end = *MyDB::getTimerEnd(key());
    const std::string text = GetFormatedDisplayString(end - now);
    if (clockText) clockText->text = text;
    onTimerTextChange.raise(text);
    ActionToDoOnTick.raise(now, end);
}

void EventButtonTimer::TimerCompleted() {
    // Comes before the action, so that an action that calls RunTimer again leaves the countdown
    // running.
    StopTimer();
    ActionToDoOnComplete();
    // The action may have set the timer again. One whose start lies ahead only waits for a clock that was set back.
    if (deleteTimerOnComplete && IsTimerExpired() && MyDB::GetStartTime(key()) <= MyDB::Now()) ResetTimer();
}

std::string EventButtonTimer::GetFormatedDisplayString(Span left) const {
    const auto part = [&](int number) {
        const std::string digits = std::to_string(number);
        // The `min` keeps the unsigned subtraction from wrapping: with "00", 5 becomes "05" and
        // 123 stays "123".
        return std::string(leadingZeroString.size() - std::min(leadingZeroString.size(), digits.size()), '0') + digits;
    };
    const auto pair = [&](int first, const std::string& ofFirst, int second, const std::string& ofSecond) {
        // The default signs make the keys that BaseTimer uses. Other signs need texts of their own.
        const std::string pattern = "{0}" + ofFirst + SeperatorSign + "{1}" + ofSecond;
        return GetLocalizedString(pattern, first, second);
    };
    if (showHMS)
        return part(int(left.totalHours())) + SeperatorSign + part(left.minute()) + SeperatorSign + part(left.second());
    if (showMS) return part(left.minute()) + SeperatorSign + part(left.second());
    // Shows the two largest units and drops the rest without rounding: 1 day, 5 hours and 59
    // minutes reads "1d 5h".
    if (left.wholeDays() >= 1) return pair(left.wholeDays(), dayIndicator, left.hour(), hourIndicator);
    if (left.hour() >= 1) return pair(left.hour(), hourIndicator, left.minute(), minuteIndicator);
    return pair(left.minute(), minuteIndicator, left.second(), secondsIndicator);
}

}  // namespace vantorel
