#include "ads_analytics/start.h"

#include "ads_analytics/ads/start_ads.h"
#include "ads_analytics/analytics/start_analytics.h"
#include "ads_analytics/script_commands.h"

namespace vantorel {

void startAdsAnalytics() {
    startAnalytics();
    startAds();
    addAdsAnalyticsCommands();
}

}  // namespace vantorel
