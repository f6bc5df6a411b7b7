/*
 * Saves each countdown as its end in ticks, as text under the caller's key, and has MyDB keep the
 * start time beside it. Reading goes through endOf(), which drops text that isn't a number, and
 * then compares the start with the current date, so that a clock set back to an earlier day ends
 * the countdown.
 */
#include "core/time/global_timer_script.h"

#include <algorithm>
#include <optional>

#include "core/diagnostics/debug_class.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"

namespace vantorel {

namespace {

constexpr const char* StartDateSuffix = "_StartDateSuffix";

// Deletes the end and the start time together, so that a later timer under this key isn't judged
// by an old start.
void forget(const std::string& key) {
    SPrefs::DeleteKey(key);
    SPrefs::DeleteKey(key + "_StartTime");
}

// Returns nothing both for a missing timer and for unreadable text. The latter is reported and
// deleted, so it is reported only once.
std::optional<Date> endOf(const std::string& key) {
    const std::string text = SPrefs::GetString(key);
    if (text.empty()) return {};
    if (const auto ticks = numberIn<int64_t>(text)) return Date{*ticks};
    DebugClass::DebugErrorMessage("Wrong Key format-" + key + ":" + text);
    forget(key);
    return {};
}

bool startsLaterThan(const std::string& key, Date now) {
    return MyDB::HasStartTime(key) && clockWentBack(MyDB::GetStartTime(key), now);
}

}  // namespace

void GlobalTimerScript::SetTimer(const std::string& key, double minutes) {
    // The date is read once, so the end and the saved start date are exactly `minutes` apart.
    const Date now = MyDB::Now();
    SetTimer(key, now + Span::minutes(minutes));
    SPrefs::SetString(key + StartDateSuffix, std::to_string(now.ticks));
}

void GlobalTimerScript::SetTimer(const std::string& key, Date end) {
    SPrefs::SetString(key, std::to_string(end.ticks));
    MyDB::SetStartTime(key);
}

GlobalTimerScript::Timer GlobalTimerScript::GetTimer(const std::string& key) {
    const std::optional<Date> end = endOf(key);
    // The default Timer is already expired, with the text "00" and no time left.
    if (!end) return {};
    const Date now = MyDB::Now();
    if (startsLaterThan(key, now)) {
        forget(key);
        return {};
    }
    // An ended timer would give a negative span, which can't be shown as a date. Otherwise the
    // ticks are read as a date counted from the first one: 123 seconds become "02:03 ".
    const Span left = std::max(*end - now, Span{});
    return {Date{left.ticks}.text("mm:ss "), isExpired(*end, {}, now), left};
}

Date GlobalTimerScript::endIn(std::string_view text) { return {numberIn<int64_t>(trimmed(text)).value_or(0)}; }

// Unlike GetTimer(), this deletes nothing after a clock change, and the result is negative once
// the end has passed.
Span GlobalTimerScript::GetRemainningTime(const std::string& key) {
    const std::optional<Date> end = endOf(key);
    const Date now = MyDB::Now();
    return end && !startsLaterThan(key, now) ? *end - now : Span{};
}

int64_t GlobalTimerScript::GetStartDateTime(const std::string& key) {
    return numberIn<int64_t>(SPrefs::GetString(key + StartDateSuffix)).value_or(0);
}

Span GlobalTimerScript::GetTimer24() {
    const Date now = MyDB::Now();
    // At 22:30 this gives 1 hour 30 minutes.
    return now.midnight() + Span::days(1) - now;
}

}  // namespace vantorel
