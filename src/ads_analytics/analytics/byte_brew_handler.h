// Decides whether a game analytics event may be sent. Features call ByteBrewEvents instead.
#pragma once
#include <string>

#include "ads_analytics/analytics/byte_brew_watch_ads.h"
#include "engine/scene/setting.h"

namespace vantorel {

inline const Setting<bool> isQNLDevice("analytics.isQNLDevice", false, "Sends no analytics events at all.");

class ByteBrewHandler {
public:
    /// A tester's device also logs the event, whether or not it is sent.
    static void ByteBrewCustomEventWithParameters(const std::string& customEvent, AnalyticsParameters);
    /// Sends an ad impression, unless the device is a tester's.
    static void WatchAdTrackEvent(AdType, const std::string& adButton, const std::string& AdID, AdProvider);
};

}  // namespace vantorel
