#pragma once

/// Prints the frame times of the build-up event's finished street.
void timeMarketStreet();
