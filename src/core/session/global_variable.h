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

    /// The seconds that a generated rival needs for a point, which is this player's average time for a level.
    static int BotScoreIncreaseBaseTimer();
};

}  // namespace vantorel
