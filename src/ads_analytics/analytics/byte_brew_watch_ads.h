// The analytics record of one step in the life of an ad:
//
//     ByteBrewEvents::WatchAdEvent(ByteBrewWatchAds{AdType::Banner, AdResultType::AdClick, "Map"}.ToDictionary());
#pragma once
#include <string>

#include "core/services/analytics_service.h"
#include "engine/data/describe.h"

namespace vantorel {

ENUM(AdType, RewardedVideo, Interstitial, Banner)
ENUM(AdResultType, AdLoaded, AdFailedToLoad, AdFailedShow, AdClick, AdShow, AdRequest, ShowFailed, AdButtonClick,
     AdRewardReceived, AdClosed, AdPaid)
ENUM(AdProvider, Admob, IronSource)

struct ByteBrewWatchAds {
    static constexpr const char *BannerSuffix = "B_", *InterstitialSuffix = "I_", *RewardedVideoSuffix = "R_";

    vantorel::AdType AdType{};
    AdResultType AdResult{};
    std::string AdButton{};  // the placement; for a rewarded ad, the name of its WatchAdTypes member

    AnalyticsParameters ToDictionary() const;
};

}  // namespace vantorel
