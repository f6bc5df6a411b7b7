// The clock behind GameUtilities::Now(), which a player cannot set forward.
//
// While the system sets its clock from the network, the game uses the device's date, unless that hasn't happened yet
// and a server has another one. Otherwise it takes the last trusted date, from the device or the server, and adds the
// uptime since then, which includes sleep.
#pragma once
#include <cstdint>
#include <string>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/scene/component.h"

namespace vantorel {

class ServerTimeCheckController : public Component {
    COMPONENT(ServerTimeCheckController, IsDeviceTimer)

    static inline Ref<ServerTimeCheckController> instance;

    bool IsDeviceTimer = false;             // makes testers' devices always use their own date
    bool IsServerTimeFetchSuccess = false;  // in this run

    bool IsDateConfirmed = false;  // by a server, in this run

    /// False while the date may be wrong, as after a start without a network on a computer whose battery is empty. Ask
    /// before you delete what belongs to another date.
    static bool isDateSure();
    /// True while a server is still to say whether the date is right.
    static bool isDateAwaited();
    /// Returns the end in ticks, or 0 if a period of at most this length can't have begun yet. A device whose clock was
    /// ahead may have published it.
    static int64_t endOfBegun(Date end, Span longest);
    /// The same as GameUtilities::Now().
    Date GetServerDateTime() const;
    /// Requests the server's time, at most once a second. Does nothing once the server has answered.
    void FetchServerTime();
    /// Gives the clock a date if it has none yet. The server's answer replaces it.
    void seed(Date);
    /// True when the device's date is wrong by 7 hours or more.
    bool CheckTimeMisMatched() const;

    void onWake() override;
    void onUpdate(float) override;
    void onFocus(bool) override;

private:
    void trust(Date);
    bool usesDeviceDate() const;

    bool trusts_ = false;
    bool seeded_ = false;   // the trusted date came from seed()
    Date trusted_;          // the last trusted date
    double trustedAt_ = 0;  // the clock's uptime at that moment
    double NextCheck = 0;
    double deviceOffset_ = 0;  // seconds between the device's clock and its uptime
};

}  // namespace vantorel
