#include "ads_analytics/analytics/byte_brew_events.h"

#include <algorithm>
#include <utility>

#include "ads_analytics/analytics/byte_brew_handler.h"
#include "ads_analytics/analytics/user_session_progress.h"
#include "core/diagnostics/debug_class.h"

namespace vantorel {
namespace {

constexpr double LowMemoryGap = .5;  // seconds

void send(const std::string& name, AnalyticsParameters map) {
    guard("an analytics event", [&] { ByteBrewHandler::ByteBrewCustomEventWithParameters(name, std::move(map)); });
}

void sendUnlessTester(const std::string& name, AnalyticsParameters map) {
    if (!CheckQNL_STORE::IsTester()) send(name, std::move(map));
}

void sendAndLog(const std::string& name, const std::string& label, const AnalyticsParameters& map) {
    send(name, map);
    DebugClass::DebugNormalMessage(label + ": " + map.toJson());
}

}  // namespace

std::string zeroPadded(int number, size_t digits) {
    const std::string text = std::to_string(number);
    return std::string(digits - std::min(digits, text.size()), '0') + text;
}

void ByteBrewEvents::ProgressionEvent(const std::string& Type, int truckNo, int level, int sublevel) {
    static constexpr struct {
        const char *type, *parameter;
        UserSessionType counter;
    } outcomes[] = {{ProgressionStart, "Strted", UserSessionType::Start},
                    {ProgressionFail, "Failed", UserSessionType::Failed},
                    {ProgressionComplete, "Completed", UserSessionType::Win}};

    AnalyticsParameters map;
    map.add("Truck", zeroPadded(truckNo, 2));
    map.add("Level", zeroPadded(level, 3));
    map.add("SubLevel", sublevel);
    for (const auto& outcome : outcomes) {
        if (Type != outcome.type) continue;
        map.add(outcome.parameter, 1);
        state<UserSessionProgress>().Increase(outcome.counter);
    }
    send("LevelProgression", std::move(map));
}

void ByteBrewEvents::WinEvent(AnalyticsParameters map) { send("LevelWin", std::move(map)); }
void ByteBrewEvents::FailEvent(AnalyticsParameters map) { send("LevelFail", std::move(map)); }
void ByteBrewEvents::CurrencyBalanceEvent(AnalyticsParameters map) { send("CurrencyBalance", std::move(map)); }
void ByteBrewEvents::UpgradeEvent(AnalyticsParameters map) { send("ItemUpgrade", std::move(map)); }
void ByteBrewEvents::InAppPurchaseEvent(AnalyticsParameters map) { send("PurchaseBalance", std::move(map)); }
void ByteBrewEvents::RewardsEvent(AnalyticsParameters map) { send("Events", std::move(map)); }

void ByteBrewEvents::PerSessionProgress(const AnalyticsParameters& map) {
    sendAndLog("PerSessionProgress", "PerSessionProgress", map);
}

void ByteBrewEvents::PerDayProgress(const AnalyticsParameters& map) {
    sendAndLog("PerDayProgress", "PerDayProgress", map);
}

void ByteBrewEvents::NotEnoughMemory(const AnalyticsParameters& map) {
    double& next = state<ByteBrewEvents>().NextTick;
    if (next > gameClock().realTime) return;
    next = gameClock().realTime + LowMemoryGap;
    sendAndLog("LowMemory", "NotEnoughMemory", map);
}

void ByteBrewEvents::WatchAdEvent(AnalyticsParameters map) { sendUnlessTester("WatchAds", std::move(map)); }

void ByteBrewEvents::WatchAdTrackEvent(AdType type, const std::string& adButton, const std::string& AdID,
                                       AdProvider provider) {
    guard("an analytics event", [&] { ByteBrewHandler::WatchAdTrackEvent(type, adButton, AdID, provider); });
}

void ByteBrewEvents::GameEventsEvent(const std::string& header, AnalyticsParameters map) {
    if (!header.empty()) sendUnlessTester(header, std::move(map));
}

void ByteBrewEvents::TimeMissMatchedEvent(AnalyticsParameters map) {
    sendUnlessTester("Time MisMatched", std::move(map));
}

}  // namespace vantorel
