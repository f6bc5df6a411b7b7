#include "engagement/minigames/minigame_data.h"

#include "engagement/minigames/minigame_levels_selector.h"

namespace vantorel {

int MinigameInfoScriptable::UnlockAtLevel() const {
    const int level = MiniGameLevelsSelector::Instance().GetUnlockLevelOfMiniGame(unlockOrder);
    return level == -1 ? unlockAtLevel : level;
}

}  // namespace vantorel
