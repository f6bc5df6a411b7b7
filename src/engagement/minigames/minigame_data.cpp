/*
 * Turns a mini-game's number into its name and its unlock level, with a fallback for numbers that
 * the tables do not cover.
 */
#include "engagement/minigames/minigame_data.h"

#include <array>

#include "engagement/minigames/minigame_levels_selector.h"
#include "ui/language/localization.h"

namespace vantorel {

std::string nameOfMinigame(int unlockOrder) {
    static const std::array names{translatable("Fireplace"), translatable("Waterfall"), translatable("Hot Stairs"),
                                  translatable("Pantry"),    translatable("Cellar"),    translatable("Tower")};
    // Numbers start at 1 and the array at 0: 3 gives names[2], "Hot Stairs", and 7 gets the
    // numbered form.
    if (unlockOrder < 1 || unlockOrder > int(names.size())) return GetLocalizedString("Minigame {0}", unlockOrder);
    return GetLocalizedString(names.at(size_t(unlockOrder - 1)));
}

int MinigameInfoScriptable::UnlockAtLevel() const {
    const int level = MiniGameLevelsSelector::Instance().GetUnlockLevelOfMiniGame(unlockOrder);
    return level == -1 ? unlockAtLevel : level;
}

}  // namespace vantorel
