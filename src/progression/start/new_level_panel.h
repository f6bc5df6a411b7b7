// The panel between choosing a level and playing it.
#pragma once
#include "core/vantorel.h"
#include "engine/describe.h"

namespace vantorel {

ENUM(LevelState, Locked = 0, Unlocked = 1, Hard = 2, FullyCompleted = 3, ExtraShift = 4)

struct LevelToStart {
    int level = 1;
    int subLevel = 1;  // 4: an extra shift
    LevelState state = LevelState::Unlocked;
    enum Kind { Truck, BuildupEvent, BonusLevel } kind = Truck;
};

class NewLevelPanel {
public:
    static void InitAndOpenPanel(const LevelToStart&);
};

}  // namespace vantorel
