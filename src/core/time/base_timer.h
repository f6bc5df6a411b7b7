// A countdown that is not saved:
//
//     timer = std::make_unique<BaseTimer>(*this, end - GameUtilities::Now());
//     timer->TimeUpdate.listen(*this, [this](const std::string& left) { label->set(left); });
//     timer->TimerOver.listen(*this, [this] { close(); });
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// service<TimeUnits>(): puts the units on lengths of time. The module ui translates them.
struct TimeUnits {
    virtual ~TimeUnits() = default;
    virtual std::string daysAndHours(const std::string& days, const std::string& hours) const;
    virtual std::string hoursAndMinutes(const std::string& hours, const std::string& minutes) const;
    virtual std::string minutesAndSeconds(const std::string& minutes, const std::string& seconds) const;
    virtual std::string minutes(int number) const;  // "30 min"
};

/// It runs as long as its host does, even while a level is paused or the device sleeps.
class BaseTimer : public Mortal {
public:
    /// The timer does not start when `remaining` is negative.
    BaseTimer(Component& host, Span remaining);
    ~BaseTimer() override;

    Signal<const std::string&> TimeUpdate;  // raised every second with the remaining time
    Signal<> TimerOver;                     // raised once, a second after "00m 00s"

    std::string GetRemainingTimeString() const { return text(remaining_); }
    void UpdateTimeSpan(Span remaining);  // restarts the timer

    /// "02d 05h", "01h 01m" or "59m 59s", in the player's language.
    static std::string text(Span);
    static std::string clockText(Span);  // "23:59:59"

private:
    static Routine tick(Component& host, Ref<BaseTimer>, Span whole);
    Ref<Component> host_;
    Span remaining_;
    Routine ticking_;
};

}  // namespace vantorel
