/*
 * Finds a mini-game's unlock level in the level group that the save names.
 */
#include "engagement/minigames/minigame_levels_selector.h"

#include "core/store/sprefs.h"
#include "engagement/minigames/minigame_keys.h"
#include "engine/assets/resource.h"

namespace vantorel {

const MiniGameLevelsSelector& MiniGameLevelsSelector::Instance() {
    return resource<MiniGameLevelsSelector>("Minigame/LevelGroups");
}

int MiniGameLevelsSelector::CurrentSelectedLevelGroup() { return SPrefs::GetInt(MinigameKeys::MiniGameLevelGroupID); }

int MiniGameLevelsSelector::GetUnlockLevelOfMiniGame(int miniGameID) const {
    const int group = CurrentSelectedLevelGroup();
    if (group < 0 || size_t(group) >= levelsData.size()) return -1;
    const std::vector<int>& levels = levelsData[size_t(group)].dataList;
    // The range is tested before the index is used. With the levels 5, 9 and 14, number 2 gives
    // levels[1] = 9, while 0 and 4 give -1.
    return miniGameID < 1 || size_t(miniGameID) > levels.size() ? -1 : levels[size_t(miniGameID) - 1];
}

}  // namespace vantorel
