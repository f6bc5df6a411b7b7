/*
 * Passes game events and ad impressions through a common mute check and adds those that pass to
 * AnalyticsLog, each on its own channel. A tester's device is treated differently by the two
 * paths: custom events are logged and then go on to the check, while ad impressions stop before
 * it.
 */
#include "ads_analytics/analytics/byte_brew_handler.h"

#include <utility>

#include "ads_analytics/analytics/analytics_log.h"
#include "core/diagnostics/debug_class.h"

namespace vantorel {
namespace {

void sendUnlessMuted(AnalyticsChannel channel, const std::string& name, AnalyticsParameters parameters) {
    // Both switches are read for each event, so a change applies from the next event on. A muted
    // event is dropped, not queued.
    if (isQNLDevice.get() || service<AnalyticsService>().IsAutoCompleted) return;
    state<AnalyticsLog>().add(channel, name, std::move(parameters));
}

}  // namespace

void ByteBrewHandler::ByteBrewCustomEventWithParameters(const std::string& customEvent,
                                                        AnalyticsParameters parameters) {
    // The message has to be built before the move below, which may leave the parameters empty.
    if (CheckQNL_STORE::IsTester())
        DebugClass::DebugNormalMessage("ByteBrewEvents========<color=green>EventName:[" + customEvent +
                                       "]</color>========>  " + parameters.toJson());
    sendUnlessMuted(AnalyticsChannel::Game, customEvent, std::move(parameters));
}

void ByteBrewHandler::WatchAdTrackEvent(AdType type, const std::string& adButton, const std::string& AdID,
                                        AdProvider provider) {
    if (CheckQNL_STORE::IsTester()) return;
    sendUnlessMuted(AnalyticsChannel::Ads, "AdImpression",
                    {{"AdType", nameOf(type)},
                     {"Provider", nameOf(provider)},
                     {"AdUnit", AdID},
                     {"Location", adButton},
                     {"Revenue", "0"}});
}

}  // namespace vantorel
