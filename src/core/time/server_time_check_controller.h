// The clock behind GameUtilities::Now(), which a player can't turn forward.
//
// While the system keeps the device's date by the network, the game goes by that date. Otherwise it goes on from the
// last date that could be trusted, that or the server's, by a clock that nobody can set and that runs during sleep too.
#pragma once
#include <cstdint>
#include <string>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/scene/component.h"

namespace vantorel {

ENUM(TimerType, Weekly, Monthly, Specific, SingleDay, MoreThanOneDay, None)

/// Provided by the calendar of events.
class EventDates {
public:
    virtual ~EventDates() = default;
    virtual TimerType GetTimeType(const std::string& /*event*/) const { return TimerType::None; }
    // Does the stamp lie on one of the event's days?
    virtual bool CheckSpecificSingleDates(const std::string& /*event*/, int64_t /*stamp*/) const { return false; }
    virtual bool CheckSpecificMoreThanOneDates(const std::string& /*event*/, int64_t /*stamp*/) const { return false; }
};

class ServerTimeCheckController : public Component {
    COMPONENT(ServerTimeCheckController, IsDeviceTimer)

    static inline Ref<ServerTimeCheckController> instance;

    bool IsDeviceTimer = false;             // on testers' devices: the game goes by the device's date in any case
    bool IsServerTimeFetchSuccess = false;  // in this run

    /// The same as GameUtilities::Now().
    Date GetServerDateTime() const;
    /// Asks the server, at most once a second and until it has answered.
    void FetchServerTime();
    /// The device's date is 7 hours or more off.
    bool CheckTimeMisMatched() const;
    /// Is a stored time of an event still of its current run? For days, weeks and months alone see time_rules.h.
    static bool CheckEvent_LastupdateTime(const std::string& event, int64_t stamp);

    void onWake() override;
    void onUpdate(float) override;
    void onFocus(bool) override;

private:
    void trust(Date);
    void readServerTime();

    bool trusts_ = false;
    Date trusted_;          // a date that was right
    double trustedAt_ = 0;  // the clock's uptime at that moment
    double NextCheck = 0;
};

}  // namespace vantorel
