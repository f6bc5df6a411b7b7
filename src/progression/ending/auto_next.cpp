/*
 * Decides from the stored highest level and a fixed table how the first levels follow one another.
 */
#include "progression/ending/auto_next.h"

#include "core/store/db_keys.h"
#include "core/store/sprefs.h"

namespace vantorel {

const std::map<int, std::vector<SelectBoosterKey>>& AutoNext::levelsToSkipLevelScreen() {
    static const std::map<int, std::vector<SelectBoosterKey>> levels{{2, {SelectBoosterKey::NoBurnBoosterStorage}}};
    return levels;
}

// The limit itself is included: a stored 6 gives true, and 7 gives false.
bool AutoNext::IsAutoNextLevelComplete() { return SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) <= levelToAutoNext; }

}  // namespace vantorel
