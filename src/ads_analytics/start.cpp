/*
 * Brings up analytics first, then the link that passes the remote interstitial seconds to
 * LevelCompleteAds, then the ads, so the link exists before the ads start. The script commands
 * come last.
 */
#include "ads_analytics/start.h"

#include "ads_analytics/ads/level_complete_ads.h"
#include "ads_analytics/ads/start_ads.h"
#include "ads_analytics/analytics/start_analytics.h"
#include "ads_analytics/script_commands.h"
#include "engine/scene/game.h"
#include "leveldata/remote/remote_config_controller.h"

namespace vantorel {

void startAdsAnalytics() {
    startAnalytics();
    state<RemoteConfigController>().onInterstitialSeconds.listen(
        [](float seconds) { state<LevelCompleteAds>().SetConfigValue(seconds); });
    startAds();
    addAdsAnalyticsCommands();
}

}  // namespace vantorel
