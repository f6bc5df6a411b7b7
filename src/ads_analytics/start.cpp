#include "ads_analytics/start.h"

#include "ads_analytics/analytics/start_analytics.h"
#include "ads_analytics/script_commands.h"

namespace vantorel {

void startAdsAnalytics() {
    startAnalytics();
    addAdsAnalyticsCommands();
}

}  // namespace vantorel
