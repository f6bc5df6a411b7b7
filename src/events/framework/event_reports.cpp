/*
 * Sends an event's start, completion and rewards to the analytics service, with the player's
 * current level added. Start and completion are each held back while their saved time says that
 * they were already reported. They share a counter of played levels with paid(): a start sets it
 * to zero, and a completion sends it and clears it.
 */
#include "events/framework/event_reports.h"

#include <utility>

#include "core/game_utilities.h"
#include "core/services/statistics.h"
#include "core/session/always_alive_script.h"
#include "core/store/sprefs.h"
#include "core/time/time_rules.h"

namespace vantorel {
namespace {

// Zero means that the caller has set nothing. A level of 12 from the caller stays, and only a 0
// takes the session's value.
void fill(int& field, int value) {
    if (field == 0) field = value;
}

void addLevel(ByteBrewGameEvents& record) {
    const auto& session = AlwaysAliveScript::instance;
    if (!session) return;
    const auto [truck, level, subLevel] = session->GetCurrentLevel();
    fill(record.Truck, session->CurrentTruckIndex);
    fill(record.Level, level);
    fill(record.SubLevel, subLevel);
}

/// The times of the reports are statistics, too.
bool areRefused(const EventReports& reports) {
    if (service<Statistics>().areAllowed()) return false;
    // With the times gone, nothing counts as reported if statistics are allowed later.
    for (const std::string& time : {reports.start.key, reports.completion.key})
        if (!time.empty()) SPrefs::DeleteKey(time);
    return true;
}

}  // namespace

// Without a period the report is never held back. For a day or a week, a saved time that cannot be
// parsed counts as not reported.
bool ReportTime::isReported() const {
    if (period == ReportPeriod::None) return false;
    if (period == ReportPeriod::Ever) return SPrefs::HasKey(key);
    const auto last = Date::parse(SPrefs::GetString(key));
    const auto isCurrent = period == ReportPeriod::Day ? isCurrentDay : isCurrentWeek;
    return last && isCurrent(last->ticks, GameUtilities::Now());
}

void ReportTime::store() const {
    if (!key.empty()) SPrefs::SetString(key, GameUtilities::Now().text());
}

void EventReports::started(ByteBrewGameEvents record) const {
    // The refusal is checked before the saved time, so the times are deleted even if this report
    // was already sent.
    if (feature.empty() || areRefused(*this) || start.isReported()) return;
    addLevel(record);
    record.Event_Start = 1;
    // Needs addLevel() first, which may have just filled in Level.
    fill(record.Event_Start_Level, record.Level);
    service<AnalyticsService>().GameEventsEvent(feature, record.ToDictionary(0));
    start.store();
    SPrefs::SetInt(ByteBrewEventsHeader::PlayedLevelKey(feature), 0);
    // Lets the next completion be reported again, even when its period has not passed.
    if (startForgetsCompletion) SPrefs::DeleteKey(completion.key);
}

void EventReports::completed(ByteBrewGameEvents record) const {
    if (feature.empty() || areRefused(*this) || completion.isReported()) return;
    const std::string played = ByteBrewEventsHeader::PlayedLevelKey(feature);
    addLevel(record);
    record.Event_Complete = 1;
    fill(record.Event_Complete_Level, record.Level);
    service<AnalyticsService>().GameEventsEvent(feature, record.ToDictionary(SPrefs::GetInt(played)));
    completion.store();
    // Cleared only after the report above has read it.
    SPrefs::SetInt(played, 0);
}

void EventReports::paid(const std::string& target, const std::vector<RewardDataType>& rewards,
                        ByteBrewGameEvents record) const {
    if (feature.empty()) return;
    record.Target = target;
    addLevel(record);
    record.AddRewards(rewards);
    // The counter is read but not cleared, so a later completion still sends the full number.
    const int played = SPrefs::GetInt(ByteBrewEventsHeader::PlayedLevelKey(feature));
    service<AnalyticsService>().GameEventsEvent(feature, record.ToDictionary(played));
}

}  // namespace vantorel
