// Compares the content version of a truck's cached pack with the one that this build of the game expects.
#pragma once
#include "core/vantorel.h"

namespace vantorel {

struct TruckUpdateCheck {
    /// True when the stored version differs from the one in TruckUpdatesData, whether or not the pack is cached.
    static bool isOutdated(int truck);
    static void storeCurrentVersion(int truck);
    /// Checks the last unlocked truck.
    static bool IsCurrentTruckUpdateAvailable();
};

}  // namespace vantorel
