#pragma once

/// Prints the main thread's time for building and sending each of the two largest analytics events.
void timeAnalyticsEvents();
