#pragma once

/// Prints the main thread's time and disk access for the two largest analytics events, and for one that is also
/// counted.
void timeAnalyticsEvents();
