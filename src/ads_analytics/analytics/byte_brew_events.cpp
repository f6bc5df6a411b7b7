/*
 * Turns the game's analytics calls into named events with a parameter map and passes them to
 * ByteBrewHandler, which decides whether they go out. The handler call runs inside guarded, so an
 * exception there ends in an error report instead of reaching the feature that called. Two pieces
 * of state outlive a call: the counters in UserSessionProgress, which ProgressionEvent raises, and
 * NextTick, which spaces the low-memory reports.
 */
#include "ads_analytics/analytics/byte_brew_events.h"

#include <algorithm>
#include <utility>

#include "ads_analytics/analytics/byte_brew_handler.h"
#include "ads_analytics/analytics/user_session_progress.h"
#include "core/diagnostics/debug_class.h"
#include "core/session/player_state.h"

namespace vantorel {
namespace {

constexpr double LowMemoryGap = .5;  // seconds

/// Analytics never interrupt their caller. An error is reported under the sender's name, and its event is lost.
template <class Body>
void guarded(const std::string& sender, const Body& body) {
    // The sender only labels the error, as in "ByteBrew WinEvent Error". It is separate from the
    // event's name.
    guard("ByteBrew " + sender + " Error", body);
}

void send(const std::string& sender, const std::string& name, AnalyticsParameters map) {
    guarded(sender, [&] { ByteBrewHandler::ByteBrewCustomEventWithParameters(name, std::move(map)); });
}

void sendUnlessTester(const std::string& name, AnalyticsParameters map) {
    // The handler would log the event on a tester's device. Checking here first keeps these events
    // out of that log as well.
    if (!CheckQNL_STORE::IsTester()) send("Upgrade", name, std::move(map));
}

void sendAndLog(const std::string& sender, const std::string& name, const std::string& label,
                const AnalyticsParameters& map) {
    // The map is copied into the handler because the message still needs it afterwards. The
    // message appears even when the handler mutes the event, but not when the handler throws.
    guarded(sender, [&] {
        ByteBrewHandler::ByteBrewCustomEventWithParameters(name, map);
        DebugClass::DebugNormalMessage(label + ": " + map.toJson());
    });
}

}  // namespace

std::string zeroPadded(int number, size_t digits) {
    const std::string text = std::to_string(number);
    // With 7 and 3 digits, two zeros are added and the result is "007". For 1234 and 3 digits,
    // std::min limits the subtraction to 3 - 3, so nothing is added or cut off; without it the
    // unsigned difference would wrap around to a huge length.
    return std::string(digits - std::min(digits, text.size()), '0') + text;
}

void ByteBrewEvents::ProgressionEvent(const std::string& Type, int truckNo, int level, int sublevel) {
    // Ties each progression type to the key it adds and the session counter it raises. The keys go
    // out exactly as spelled here.
    static constexpr struct {
        const char *type, *parameter;
        UserSessionType counter;
    } outcomes[] = {{ProgressionStart, "Strted", UserSessionType::Start},
                    {ProgressionFail, "Failed", UserSessionType::Failed},
                    {ProgressionComplete, "Completed", UserSessionType::Win}};

    guarded("Progression", [&] {
        AnalyticsParameters map;
        map.add("Truck", zeroPadded(truckNo, 2));
        map.add("Level", zeroPadded(level, 3));
        map.add("SubLevel", sublevel);
        for (const auto& outcome : outcomes) {
            // A type that matches no row still sends the event, but without an outcome key and
            // without raising a counter.
            if (Type != outcome.type) continue;
            map.add(outcome.parameter, 1);
            // Counting comes before the handler call, so neither muting nor an exception in the
            // handler can lose the count.
            playerState<UserSessionProgress>().Increase(outcome.counter);
        }
        ByteBrewHandler::ByteBrewCustomEventWithParameters("LevelProgression", std::move(map));
    });
}

void ByteBrewEvents::WinEvent(AnalyticsParameters map) { send("WinEvent", "LevelWin", std::move(map)); }
void ByteBrewEvents::FailEvent(AnalyticsParameters map) { send("FailEvent", "LevelFail", std::move(map)); }
void ByteBrewEvents::CurrencyBalanceEvent(AnalyticsParameters map) {
    send("CurrencyBalanceEvent", "CurrencyBalance", std::move(map));
}
void ByteBrewEvents::UpgradeEvent(AnalyticsParameters map) { send("Upgrade", "ItemUpgrade", std::move(map)); }
void ByteBrewEvents::InAppPurchaseEvent(AnalyticsParameters map) {
    send("InAppPurchaseEvent", "PurchaseBalance", std::move(map));
}
void ByteBrewEvents::RewardsEvent(AnalyticsParameters map) { send("Upgrade", "Events", std::move(map)); }

void ByteBrewEvents::PerSessionProgress(const AnalyticsParameters& map) {
    sendAndLog("PerSessionProgress", "PerSessionProgress", "PerSessionProgress", map);
}

void ByteBrewEvents::PerDayProgress(const AnalyticsParameters& map) {
    sendAndLog("PerDayProgress", "PerDayProgress", "PerDayProgress", map);
}

void ByteBrewEvents::NotEnoughMemory(const AnalyticsParameters& map) {
    // This is a reference, so the assignment below changes the stored state. After a report at
    // 10.0 it holds 10.5: a call at 10.3 is dropped and doesn't extend the wait, while one at 10.5
    // passes.
    double& next = state<ByteBrewEvents>().NextTick;
    if (next > gameClock().realTime) return;
    next = gameClock().realTime + LowMemoryGap;
    sendAndLog("Upgrade", "LowMemory", "NotEnoughMemory", map);
}

void ByteBrewEvents::WatchAdEvent(AnalyticsParameters map) { sendUnlessTester(WatchAds, std::move(map)); }

void ByteBrewEvents::WatchAdTrackEvent(AdType type, const std::string& adButton, const std::string& AdID,
                                       AdProvider provider) {
    // No tester check is needed here, because the handler's own WatchAdTrackEvent makes it.
    guarded("Upgrade", [&] { ByteBrewHandler::WatchAdTrackEvent(type, adButton, AdID, provider); });
}

void ByteBrewEvents::GameEventsEvent(const std::string& header, AnalyticsParameters map) {
    // The header itself becomes the event's name, so an empty one would leave the event nameless.
    if (!header.empty()) sendUnlessTester(header, std::move(map));
}

}  // namespace vantorel
