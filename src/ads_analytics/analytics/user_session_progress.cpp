/*
 * Keeps a count for the run and one for the day for each kind of level event, as text in the plain
 * preferences, and hands them to ByteBrewEvents later. Run counts grow in memory and are copied to
 * the preferences, so until the first increase the preferences still hold those of the run before.
 * Day counts live only in the preferences, each beside the date on which it began.
 * WritePerSessionData must therefore come before the first Increase, which would overwrite an old
 * count.
 */
#include "ads_analytics/analytics/user_session_progress.h"

#include <utility>

#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/analytics/byte_brew_events.h"
#include "core/game_utilities.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"

namespace vantorel {
namespace {

SAVE_KEYS(StartPerSession, StartPerDay, StartPerDayDate, WinPerSession, WinPerDay, WinPerDayDate)
SAVE_KEYS(FailedPerSession, FailedPerDay, FailedPerDayDate, FSCFailedPerSession, FSCFailedPerDay, FSCFailedPerDayDate)
SAVE_KEYS(LastWritePerDayDate)

struct CounterKeys {
    // A pointer to one of these members picks a column, so the same helpers serve the session
    // counts, the day counts and the dates.
    const char *session, *day, *date;
};
/// Indexed by UserSessionType.
constexpr std::array<CounterKeys, 4> Counters{{{StartPerSession, StartPerDay, StartPerDayDate},
                                               {WinPerSession, WinPerDay, WinPerDayDate},
                                               {FailedPerSession, FailedPerDay, FailedPerDayDate},
                                               {FSCFailedPerSession, FSCFailedPerDay, FSCFailedPerDayDate}}};
using Period = const char* CounterKeys::*;

Preferences& preferences() { return SPrefs::plainPreferences(); }

int storedCount(const char* key) {
    const std::string* text = preferences().find(key);
    // A missing or unreadable number is read as 0, so counting starts again instead of failing.
    return text ? numberIn<int>(*text).value_or(0) : 0;
}

std::optional<Date> storedDate(const char* key) {
    const std::string* text = preferences().find(key);
    return text ? Date::parse(*text) : std::nullopt;
}

// A missing or unreadable date doesn't count as today, so IncreaseLevelPerDay then begins a new
// count.
bool isToday(std::optional<Date> date) { return date && date->dayOfYear() == GameUtilities::Now().dayOfYear(); }

void storeToday(const char* key) { preferences().set(key, GameUtilities::Now().text()); }

AnalyticsParameters storedCounts(Period period) {
    AnalyticsParameters map;
    // A count that isn't stored is left out rather than reported as 0, so an empty result means
    // that there is nothing to send.
    for (const CounterKeys& keys : Counters)
        if (preferences().has(keys.*period)) map.add(keys.*period, storedCount(keys.*period));
    return map;
}

void deleteValues(Period period) {
    for (const CounterKeys& keys : Counters) preferences().remove(keys.*period);
}

}  // namespace

void UserSessionProgress::Increase(UserSessionType type) {
    // Consent is checked only here. The two methods called below count without asking.
    if (!GoogleMobileAdsConsentController::allowed().analyticsStorage) return;
    IncreaseLevelPerDay(type);
    IncreaseLevelPerSession(type);
}

void UserSessionProgress::IncreaseLevelPerSession(UserSessionType type) {
    // The number in memory replaces the stored one: if the last run left 5, the first increase of
    // this run stores 1, not 6.
    preferences().set(Counters.at(size_t(type)).session, std::to_string(++sessionCounts_.at(size_t(type))));
}

void UserSessionProgress::IncreaseLevelPerDay(UserSessionType type) {
    const CounterKeys& keys = Counters.at(size_t(type));
    // Each type has its own date. If yesterday's wins stand at 7, today's first win removes them
    // and stores 1, and the count of starts stays as it is.
    if (!isToday(storedDate(keys.date))) {
        storeToday(keys.date);
        preferences().remove(keys.day);
    }
    preferences().set(keys.day, std::to_string(storedCount(keys.day) + 1));
}

AnalyticsParameters UserSessionProgress::GetPerSessionKeys() { return storedCounts(&CounterKeys::session); }
AnalyticsParameters UserSessionProgress::GetPerDayKeys() { return storedCounts(&CounterKeys::day); }
void UserSessionProgress::ResetPerSessionKeys() { deleteValues(&CounterKeys::session); }
void UserSessionProgress::ResetPerDayKeys() { deleteValues(&CounterKeys::day); }

void UserSessionProgress::forget() {
    // Without this, the next increase would write the old total back.
    sessionCounts_ = {};
    ResetPerSessionKeys();
    ResetPerDayKeys();
    deleteValues(&CounterKeys::date);
    preferences().remove(LastWritePerDayDate);
}

void UserSessionProgress::WritePerSessionData() {
    // The flag is set even when there is nothing to send, so a later call can't send and delete
    // the counts of the current run.
    if (std::exchange(IsWritePerSessionOnce, true)) return;
    if (const auto counts = GetPerSessionKeys(); !counts.empty()) ByteBrewEvents::PerSessionProgress(counts);
    ResetPerSessionKeys();
}

void UserSessionProgress::WritePerDayData() {
    if (IsWritePerDayOnce) return;
    // The first call has no earlier date to compare with, so it only notes today's.
    if (!preferences().has(LastWritePerDayDate)) return storeToday(LastWritePerDayDate);
    const auto lastWrite = storedDate(LastWritePerDayDate);
    if (isToday(lastWrite)) return;
    // An unreadable date is removed, so that if there is nothing to send now, the next call stores
    // a new one.
    if (!lastWrite) preferences().remove(LastWritePerDayDate);

    const AnalyticsParameters counts = GetPerDayKeys();
    // The date and the flag stay unchanged here, so a later call in this run can still send.
    if (counts.empty()) return;
    storeToday(LastWritePerDayDate);
    ByteBrewEvents::PerDayProgress(counts);
    ResetPerDayKeys();
    IsWritePerDayOnce = true;
}

}  // namespace vantorel
