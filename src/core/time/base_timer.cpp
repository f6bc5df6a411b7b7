/*
 * Runs a countdown as a routine on a host component, and turns time spans into short texts.
 * UpdateTimeSpan() replaces the running countdown; tick() then lowers the remaining time about
 * once a second, raising TimeUpdate, and finally raises TimerOver.
 */
#include "core/time/base_timer.h"

#include <algorithm>
#include <cmath>

#include "core/service.h"
#include "engine/scene/game.h"

namespace vantorel {

namespace {
std::string twoDigits(int number) { return (number < 10 ? "0" : "") + std::to_string(number); }
}  // namespace

std::string TimeUnits::daysAndHours(const std::string& days, const std::string& hours) const {
    return days + "d " + hours + "h";
}
std::string TimeUnits::hoursAndMinutes(const std::string& hours, const std::string& minutes) const {
    return hours + "h " + minutes + "m";
}
std::string TimeUnits::minutesAndSeconds(const std::string& minutes, const std::string& seconds) const {
    return minutes + "m " + seconds + "s";
}
std::string TimeUnits::minutes(int number) const { return std::to_string(number) + " min"; }

BaseTimer::BaseTimer(Component& host, Span remaining) : host_(&host) {
    // A negative span leaves the timer idle until UpdateTimeSpan() is called.
    if (remaining >= Span{}) UpdateTimeSpan(remaining);
}

BaseTimer::~BaseTimer() { ticking_.stop(); }

void BaseTimer::UpdateTimeSpan(Span remaining) {
    ticking_.stop();
    remaining_ = remaining;
    if (host_) ticking_ = tick(*host_, this, remaining);
}

Routine BaseTimer::tick(Component& /*host*/, Ref<BaseTimer> self, Span whole) {
    const Clock& clock = game().clock;
    const double start = clock.uptime;
    while (true) {
        // Each wait ends a little late; aiming at whole seconds keeps that from adding up.
        const double passed = clock.uptime - start;
        // The .001 counts a wait that ends at 1.9995 as two full seconds, so the next one lasts
        // 1.0005 and not .0005.
        co_await realSeconds(std::floor(passed + .001) + 1 - passed);
        // Checked before the subtraction, so zero stays for a second: from 3 seconds, updates come
        // after 1, 2 and 3, and TimerOver after 4.
        if (self->remaining_ <= Span{}) break;
        self->remaining_ = std::max(whole - Span::seconds(std::floor(clock.uptime - start + .001)), Span{});
        self->TimeUpdate.raise(self->GetRemainingTimeString());
    }
    self->TimerOver.raise();
}

// Shows two neighbouring units, chosen by size: 25 hours become "01d 01h" and 90 minutes "01h 30m"
// with the TimeUnits above.
std::string BaseTimer::text(Span left) {
    const TimeUnits& units = service<TimeUnits>();
    if (left.totalDays() >= 1) return units.daysAndHours(twoDigits(left.wholeDays()), twoDigits(left.hour()));
    if (left.totalMinutes() >= 60) return units.hoursAndMinutes(twoDigits(left.hour()), twoDigits(left.minute()));
    return units.minutesAndSeconds(twoDigits(left.minute()), twoDigits(left.second()));
}

// Hours don't wrap into days: 25 hours and 5 minutes give "25:05:00".
std::string BaseTimer::clockText(Span left) {
    return twoDigits(int(left.totalHours())) + ":" + twoDigits(left.minute()) + ":" + twoDigits(left.second());
}

}  // namespace vantorel
