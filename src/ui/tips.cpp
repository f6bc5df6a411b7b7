/*
 * Picks a tip in two stages: the table is searched by type and level for an entry, and then one of
 * its texts is drawn at random and serves as the key for its translation.
 */
#include "ui/tips.h"

#include <algorithm>

#include "core/progress/game_data_save.h"
#include "engine/assets/resource.h"
#include "engine/scene/game.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(TipTextChanger)

const TipsShowCon& TipsTable::entryFor(TypesForTip type, int highestUnlockedLevel) const {
    // With 5 as the highest unlocked level, LevelComplete looks for 4, the level just won, and
    // LevelEnter for 5. For the latter, 0 counts as 1.
    int level = type == TypesForTip::LevelComplete ? highestUnlockedLevel - 1 : std::max(highestUnlockedLevel, 1);
    for (const TipsClass& row : tipsClass) {
        if (row.type != type) continue;
        for (const TipsShowCon& entry : row.cons)
            if (type == TypesForTip::MainScreen || entry.level == level) return entry;
    }
    // This needs at least one row in the table and one entry in its last row, whatever that row's
    // type.
    return tipsClass.back().cons.front();
}

std::string GetTipsLevelWise(TypesForTip type) {
    const TipsTable& table = resource<TipsTable>("tips");
    const auto& tips = table.entryFor(type, highestLevelUnlocked()).tips;
    return GetLocalizedString(game().random.pick(tips));
}

void TipTextChanger::onStart() {
    TipChange();
    // A language change draws again, so the player may see a different tip and not a translation
    // of the same one.
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { TipChange(); });
}

void TipTextChanger::TipChange() {
    if (TipText) TipText->text = GetTipsLevelWise(currentTipType);
}

}  // namespace vantorel
