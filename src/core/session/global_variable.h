// Small values that many features share.
#pragma once
#include "core/vantorel.h"

namespace vantorel {

/// state<GlobalVariable>()
struct GlobalVariable {
    static constexpr const char* minigameSceneName = "GameplayPinMiniGame";

    // The tester panel's switches:
    bool _Cheat_MinigameUnlockAll = false;
    bool _Cheat_bonusLevelActive = false;

    /// Seconds that a generated rival takes for a point: about what this player takes for a level.
    static int BotScoreIncreaseBaseTimer();
};

}  // namespace vantorel
