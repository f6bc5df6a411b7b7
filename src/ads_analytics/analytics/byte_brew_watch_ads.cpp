/*
 * Builds the parameter map of one ad step, marking the placement with the ad's type.
 */
#include "ads_analytics/analytics/byte_brew_watch_ads.h"

namespace vantorel {
namespace {

// A banner at "Map" gives "B_Map", so equal placement names stay distinct between ad types.
std::string buttonWithPrefix(AdType type, const std::string& button) {
    switch (type) {
        case AdType::RewardedVideo:
            return ByteBrewWatchAds::RewardedVideoSuffix + button;
        case AdType::Interstitial:
            return ByteBrewWatchAds::InterstitialSuffix + button;
        case AdType::Banner:
            return ByteBrewWatchAds::BannerSuffix + button;
    }
    return "";
}

}  // namespace

AnalyticsParameters ByteBrewWatchAds::ToDictionary() const {
    AnalyticsParameters map;
    // Inside this method, AdType and AdResult mean the record's fields; the field AdType hides the
    // enum of the same name.
    map.add("AdType", nameOf(AdType));
    map.add("AdResult", nameOf(AdResult));
    map.add("AdButton", buttonWithPrefix(AdType, AdButton));
    map.addTesterFlag();
    return map;
}

}  // namespace vantorel
