#pragma once

namespace vantorel {

/// Registers the services, listeners and script commands of ads and analytics.
void startAdsAnalytics();

}  // namespace vantorel
