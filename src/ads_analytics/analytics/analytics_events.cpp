/*
 * Sends level starts and results to ByteBrewEvents, and ad counts and level milestones to the App
 * channel of AnalyticsLog. A won level can go both ways. App events all pass through sendAppEvent,
 * which decides whether they may be logged. Nothing is remembered between calls.
 */
#include "ads_analytics/analytics/analytics_events.h"

#include <algorithm>
#include <utility>

#include "ads_analytics/analytics/analytics_log.h"
#include "ads_analytics/analytics/byte_brew_events.h"
#include "ads_analytics/analytics/byte_brew_handler.h"
#include "connection/cloud.h"
#include "core/diagnostics/debug_class.h"

namespace vantorel {
namespace {

constexpr int MilestoneLevels[] = {5, 10, 15, 20, 25};

// The conditions are checked for each event. One that arrives before the back-end is ready is
// dropped, not kept for later, so callers can't count on early events.
void sendAppEvent(const std::string& name, AnalyticsParameters parameters) {
    guard("an app analytics event", [&] {
        if (isQNLDevice.get() || CheckQNL_STORE::IsTester() || !FirebaseCommonInitilizer::IsFirebaseInitDone()) return;
        state<AnalyticsLog>().add(AnalyticsChannel::App, name, std::move(parameters));
    });
}

}  // namespace

void AnalyticsEvents::LogEvent_LevelEntry(int truckId, int levelId, int subLevelId) {
    ByteBrewEvents::ProgressionEvent(ByteBrewEvents::ProgressionStart, truckId, levelId, subLevelId);
}

void AnalyticsEvents::LogEvent_LevelWin(int truckId, int levelId, int subLevelId) {
    ByteBrewEvents::ProgressionEvent(ByteBrewEvents::ProgressionComplete, truckId, levelId, subLevelId);
    FirebaseEvents(levelId);
}

void AnalyticsEvents::LogEvent_LevelFailed(int truckId, int levelId, int subLevelId) {
    ByteBrewEvents::ProgressionEvent(ByteBrewEvents::ProgressionFail, truckId, levelId, subLevelId);
}

void AnalyticsEvents::LogEvent_TotalRewardWatchAdCount(int WatchAdCount) {
    FirebaseGameEvent(WatchAdCountFormat, "Value", std::to_string(WatchAdCount));
}

void AnalyticsEvents::LogEvent_TotalAdImpression(int ImpressionCount) {
    FirebaseGameEvent(AdImpressionFormat, "Value", std::to_string(ImpressionCount));
}

void AnalyticsEvents::FirebaseEvents(int level) {
    // Winning level 10 sends UserLevel_10, and level 11 sends nothing. Winning level 10 again
    // sends the event again.
    if (std::ranges::count(MilestoneLevels, level) > 0) sendAppEvent("UserLevel_" + std::to_string(level), {});
}

void AnalyticsEvents::FirebaseGameEvent(const std::string& EventName, const std::string& parameterName,
                                        const std::string& parameterValue) {
    AnalyticsParameters parameters;
    parameters.add(parameterName, parameterValue);
    sendAppEvent(EventName, std::move(parameters));
}

}  // namespace vantorel
