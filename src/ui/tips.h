// Tips for the loading screen and the main screen, chosen by the player's level.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/text.h"

namespace vantorel {

ENUM(TypesForTip, LevelEnter = 0, LevelComplete = 1, MainScreen = 2)

struct TipsShowCon {
    int level = 0;
    std::vector<std::string> tips;  // in English
    RECORD(TipsShowCon, level, tips)
};
struct TipsClass {
    TypesForTip type = TypesForTip::MainScreen;
    std::vector<TipsShowCon> cons;
    RECORD(TipsClass, type, cons)
};
/// assets/data/tips.json
struct TipsTable {
    std::vector<TipsClass> tipsClass;
    RECORD(TipsTable, tipsClass)

    /// Returns the tips for the level being entered or just won, or the last row when that level has none.
    const TipsShowCon& entryFor(TypesForTip, int highestUnlockedLevel) const;
};

/// Returns one tip, in the player's language.
std::string GetTipsLevelWise(TypesForTip);

/// Shows a tip in its Text.
class TipTextChanger : public Component {
    COMPONENT(TipTextChanger, TipText, currentTipType)
    ACTIONS(TipChange)

    Ref<Text> TipText;
    TypesForTip currentTipType = TypesForTip::MainScreen;
    void TipChange();
    void onStart() override;
};

}  // namespace vantorel
