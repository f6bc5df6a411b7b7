// Reports the start and the result of a level, and sends the app analytics events of the cloud back-end.
#pragma once
#include <string>

#include "core/vantorel.h"

namespace vantorel {

class AnalyticsEvents {
public:
    static constexpr const char* WatchAdCountFormat = "ad_reward_small";
    static constexpr const char* AdImpressionFormat = "ad_impression_1";

    static void LogEvent_LevelEntry(int truckId, int levelId, int subLevelId);
    static void LogEvent_LevelWin(int truckId, int levelId, int subLevelId);
    static void LogEvent_LevelFailed(int truckId, int levelId, int subLevelId);

    // App analytics events are dropped on a tester's device and while the back-end is not ready.
    static void LogEvent_TotalRewardWatchAdCount(int WatchAdCount);
    static void LogEvent_TotalAdImpression(int ImpressionCount);
    static void FirebaseEvents(int level);  // sends an event only for a milestone level
    static void FirebaseGameEvent(const std::string& EventName, const std::string& parameterName,
                                  const std::string& parameterValue);
};

}  // namespace vantorel
