#pragma once

namespace vantorel {

/// Provides AnalyticsService, and listens to the signals of the earlier modules that lead to analytics events.
void startAnalytics();

/// Deletes what is stored and the player no longer allows.
void deleteRefusedAnalytics();

}  // namespace vantorel
