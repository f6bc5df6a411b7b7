/*
 * Supplies the game's current date through a TimeSource that asks the one
 * ServerTimeCheckController. Each update either trusts the device's date anew or leaves the last
 * trusted date in place, to which GetServerDateTime() adds the uptime since. A server's answer
 * arrives through FetchServerTime() and replaces the trusted date only where the device's date
 * isn't in use.
 */
#include "core/time/server_time_check_controller.h"

#include <cmath>
#include <memory>
#include <utility>

#include "core/diagnostics/debug_class.h"
#include "core/game_utilities.h"
#include "core/online/document_connection.h"
#include "core/online/internet.h"
#include "core/platform.h"
#include "core/service.h"
#include "core/time/time_rules.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(ServerTimeCheckController)

namespace {

struct TrustedTime : TimeSource {
    Date Now() const override {
        const auto& controller = ServerTimeCheckController::instance;
        if (!controller) return TimeSource::Now();
        controller->onUpdate(0);  // the date may have changed in this frame
        return controller->GetServerDateTime();
    }
};

}  // namespace

void ServerTimeCheckController::onWake() {
    if (!firstStays(instance, *this)) return;
    keep(object());
    // The saved switch counts only for testers, so it is cleared before the first update reads it.
    IsDeviceTimer = IsDeviceTimer && CheckQNL_STORE::IsTester();
    // Takes a first date before the time source is provided, so that its first caller finds one if
    // the device's date may be used.
    onUpdate(0);
    provide<TimeSource>(std::make_unique<TrustedTime>());
    service<DocumentConnection>().whenReady(*this, [this] { FetchServerTime(); });
}

void ServerTimeCheckController::onUpdate(float) {
    // With the automatic setting off, neither the trusted date nor the offset follows the device's
    // clock.
    if (!platform().automaticTime) return;
    const Clock& clock = game().clock;
    // This difference stays nearly constant while the clock runs normally. Setting the clock an
    // hour ahead changes it by 3600, well over the limit of 60.
    const double offset = (clock.utc - Date{}).totalSeconds() - clock.uptime;
    // The network has set the clock since the setting was read, or somebody by hand.
    const bool hasJumped = std::abs(std::exchange(deviceOffset_, offset) - offset) > 60;
    // The setting is read again before the next line decides whether to trust the new date. At the
    // start nothing is trusted yet, so the jump from the initial offset of 0 is ignored.
    if (trusts_ && hasJumped) platform().readTimeSetting();
    if (usesDeviceDate()) trust(clock.utc);
}

bool ServerTimeCheckController::usesDeviceDate() const {
    return IsDeviceTimer || (platform().automaticTime && (platform().synchronisedTime || !IsDateConfirmed));
}

bool ServerTimeCheckController::isDateSure() {
    return platform().synchronisedTime || (instance && instance->IsDateConfirmed);
}

bool ServerTimeCheckController::isDateAwaited() {
    // The wait ends with the server's first answer, and there is none when no server exists.
    return instance && !isDateSure() && !instance->IsServerTimeFetchSuccess &&
           service<DocumentConnection>().hasServer();
}

void ServerTimeCheckController::onFocus(bool focus) {
    platform().readTimeSetting();
    if (focus) FetchServerTime();
}

int64_t ServerTimeCheckController::endOfBegun(Date end, Span longest) {
    // With a longest period of 7 days, an end 10 days ahead means a start at least 3 days from
    // now, so the result is 0. While the date is unsure, the end is kept.
    return isDateSure() && end - longest > GameUtilities::Now() ? 0 : end.ticks;
}

void ServerTimeCheckController::trust(Date date) {
    trusts_ = true;
    seeded_ = false;
    trusted_ = date;
    trustedAt_ = game().clock.uptime;
}

void ServerTimeCheckController::seed(Date date) {
    if (trusts_) return;
    trust(date);
    // This must follow trust(), which clears the mark.
    seeded_ = true;
}

Date ServerTimeCheckController::GetServerDateTime() const {
    const Clock& clock = game().clock;
    if (usesDeviceDate() || !trusts_) return clock.utc;
    // A date of 12:00 trusted at an uptime of 100 s gives 12:05 at 400 s, whatever the device's
    // clock shows.
    return trusted_ + Span::seconds(clock.uptime - trustedAt_);
}

void ServerTimeCheckController::FetchServerTime() {
    const double now = game().clock.realTime;
    if (IsServerTimeFetchSuccess || now < NextCheck || InternetConnection::isStoreOff()) return;
    if (IsDeviceTimer) {
        IsServerTimeFetchSuccess = true;
        return;
    }
    auto& connection = service<DocumentConnection>();
    // NextCheck is still unchanged here, so the call that follows the opening isn't held back by
    // the limit of one a second.
    if (!connection.isReady()) return connection.open();  // this is called again when it is ready
    NextCheck = now + 1;
    connection.readTime(*this, [this](Date time) {
        // Set this first, because usesDeviceDate() reads it: on a device with automatic but not
        // yet synchronised time, the confirmation itself makes the server's date take over.
        IsDateConfirmed = service<DocumentConnection>().hasServer();
        if (!trusts_ || seeded_ || (IsDateConfirmed && !usesDeviceDate())) trust(time);
        DebugClass::DebugMessageWithColor("RealTime: " + GetServerDateTime().text(), "red");
        IsServerTimeFetchSuccess = true;
    });
}

bool ServerTimeCheckController::CheckTimeMisMatched() const {
    const Span difference = GetServerDateTime() - game().clock.utc;
    // Counts in both directions. While the device's date is in use the difference is 0, so nothing
    // is reported.
    return IsServerTimeFetchSuccess && std::abs(difference.totalHours()) >= 7;
}

}  // namespace vantorel
