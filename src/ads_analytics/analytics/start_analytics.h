#pragma once

namespace vantorel {

/// Provides AnalyticsService, and listens to the signals of the earlier modules that lead to analytics events.
void startAnalytics();

}  // namespace vantorel
