#include "ads_analytics/analytics/start_analytics.h"

#include <utility>

#include "ads_analytics/analytics/byte_brew_events.h"
#include "ads_analytics/analytics/user_session_progress.h"
#include "core/services/boot.h"

namespace vantorel {
namespace {

class GameAnalytics : public AnalyticsService {
    void GameEventsEvent(const std::string& header, AnalyticsParameters parameters) override {
        ByteBrewEvents::GameEventsEvent(header, std::move(parameters));
    }
};

void sendEarlierCounts() {
    auto& progress = state<UserSessionProgress>();
    progress.WritePerSessionData();
    progress.WritePerDayData();
}

}  // namespace

void startAnalytics() {
    provide<AnalyticsService>(std::make_unique<GameAnalytics>());
    state<BootState>().played.listen(sendEarlierCounts);
}

}  // namespace vantorel
