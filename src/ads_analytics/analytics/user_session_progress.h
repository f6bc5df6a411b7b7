// Counts the levels that are started, won and failed in each run and on each day. The next run, or a later day, sends
// the counts when the player leaves the title screen.
#pragma once
#include <array>

#include "core/services/analytics_service.h"

namespace vantorel {

/// FSCFailed counts the offers of an extra chance.
enum class UserSessionType { Start, Win, Failed, FSCFailed };

/// playerState<UserSessionProgress>(). The counts are in the plain preferences. Days are compared by day of the year.
class UserSessionProgress {
public:
    /// Counts for the day and for the session, unless the player has refused usage statistics.
    void Increase(UserSessionType);
    void IncreaseLevelPerSession(UserSessionType);
    static void IncreaseLevelPerDay(UserSessionType);

    /// These return only the counts that are stored.
    static AnalyticsParameters GetPerSessionKeys();
    static AnalyticsParameters GetPerDayKeys();
    static void ResetPerSessionKeys();
    static void ResetPerDayKeys();
    void forget();  // deletes all that is stored

    /// Sends and deletes the previous run's counts, once in a run. Call it before the first level starts.
    void WritePerSessionData();
    /// Sends and deletes the counts of an earlier day, at most once in a run.
    void WritePerDayData();

private:
    std::array<int, 4> sessionCounts_{};  // indexed by UserSessionType
    bool IsWritePerSessionOnce = false, IsWritePerDayOnce = false;
};

}  // namespace vantorel
