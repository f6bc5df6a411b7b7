// Looks up which of a level's three sub-levels gives its key.
#pragma once

namespace vantorel {

class GameKeys {
public:
    /// Returns 1 to 3, or 0 if the level has no key or isn't on this device.
    static int keySubLevel(int level);
    static bool HasKeyLevel(int level, int subLevel) { return subLevel > 0 && keySubLevel(level) == subLevel; }

    static bool IsAllTruckCompleted();
    static void SetAllTruckCompleted(bool);
    /// Handles a truck that an update added after the player had completed all trucks.
    static void CheckNewTruckAdded();
};

}  // namespace vantorel
