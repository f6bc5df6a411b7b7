#pragma once

namespace vantorel {

/// Registers the script commands of ads and analytics.
void addAdsAnalyticsCommands();

}  // namespace vantorel
