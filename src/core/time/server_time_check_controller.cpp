#include "core/time/server_time_check_controller.h"

#include <cmath>
#include <memory>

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
    IsDeviceTimer = IsDeviceTimer && CheckQNL_STORE::IsTester();
    onUpdate(0);
    provide<TimeSource>(std::make_unique<TrustedTime>());
    service<DocumentConnection>().whenReady(*this, [this] { FetchServerTime(); });
}

void ServerTimeCheckController::onUpdate(float) {
    if (!platform().automaticTime) return;
    const Clock& clock = game().clock;
    const Date expected = trusted_ + Span::seconds(clock.uptime - trustedAt_);
    // Somebody may have set the clock by hand since the setting was read.
    if (trusts_ && std::abs((clock.utc - expected).totalSeconds()) > 60) platform().readTimeSetting();
    if (platform().automaticTime) trust(clock.utc);
}

void ServerTimeCheckController::onFocus(bool focus) {
    platform().readTimeSetting();
    if (focus) FetchServerTime();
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
    seeded_ = true;
}

Date ServerTimeCheckController::GetServerDateTime() const {
    const Clock& clock = game().clock;
    if (IsDeviceTimer || platform().automaticTime || !trusts_) return clock.utc;
    return trusted_ + Span::seconds(clock.uptime - trustedAt_);
}

void ServerTimeCheckController::FetchServerTime() {
    const double now = game().clock.realTime;
    if (IsServerTimeFetchSuccess || now < NextCheck || InternetConnection::IsStoreOff()) return;
    if (IsDeviceTimer) {
        IsServerTimeFetchSuccess = true;
        return;
    }
    auto& connection = service<DocumentConnection>();
    if (!connection.isReady()) return connection.open();  // this is called again when it is ready
    NextCheck = now + 1;
    connection.readTime(*this, [this](Date time) {
        if (!trusts_ || seeded_) trust(time);
        DebugClass::DebugMessageWithColor("RealTime: " + GetServerDateTime().text(), "red");
        IsServerTimeFetchSuccess = true;
    });
}

bool ServerTimeCheckController::CheckTimeMisMatched() const {
    const Span difference = GetServerDateTime() - game().clock.utc;
    return IsServerTimeFetchSuccess && std::abs(difference.totalHours()) >= 7;
}

}  // namespace vantorel
