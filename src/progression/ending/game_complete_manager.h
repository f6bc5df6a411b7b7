// Ends a level. A win runs the steps of LevelWon, and a loss opens the "level failed" popup.
#pragma once
#include "levelplay/driver/level_end.h"

namespace vantorel {

class GameCompleteManager : public LevelEnd {
public:
    Answer<bool> OpenExtraChancePanel(ExtraChanceType) override;
    void GameCompleted(bool won) override;
    void QuitGame() override;  // returns to the map
    void levelUnavailable() override;

private:
    static void GameCompletedFunction();
};

}  // namespace vantorel
