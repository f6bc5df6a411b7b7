// Good advice for the loading screen and the main screen, chosen by how far the player has come.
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

    /// Those for the level that is entered or was just won; for others those of the last row.
    const TipsShowCon& entryFor(TypesForTip, int highestUnlockedLevel) const;
};

/// One of them in the player's language.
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
