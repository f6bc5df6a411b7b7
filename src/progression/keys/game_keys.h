// Which of a level's three parts carries its key.
#pragma once

namespace vantorel {

class GameKeys {
public:
    /// 1 to 3. 0: the level has no key, or isn't on this device.
    static int KeySubLevel(int level);
    static bool HasKeyLevel(int level, int subLevel) { return subLevel > 0 && KeySubLevel(level) == subLevel; }

    static bool IsAllTruckCompleted();
    static void SetAllTruckCompleted(bool);
    /// An update brought a truck for somebody who had completed all.
    static void CheckNewTruckAdded();
};

}  // namespace vantorel
