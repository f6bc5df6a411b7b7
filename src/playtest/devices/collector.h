// A bot for players with several devices (tools/devices). It uses the rules of the features and opens no popup, so a
// month of events takes only seconds.
#pragma once
#include <cstdint>

#include "core/vantorel.h"

namespace vantorel {

/// Makes the progress of a few won levels in everything that the player's devices share. Another seed makes another
/// one.
void makeProgress(uint64_t seed);
/// Collects all prizes and gifts that wait for the player on this device.
void collectEverything();

}  // namespace vantorel
