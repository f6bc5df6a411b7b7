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
    bool IsCompleteThisLevel = false;  // a level that the player starts is won at once
    bool IsPassCodeVerified = false;   // the passcode of the panel was entered

    /// The seconds that a generated rival needs for a point, which is this player's average time for a level.
    static int BotScoreIncreaseBaseTimer();
};

}  // namespace vantorel
