// Ends a level: a won one pays and opens what comes next, a lost one keeps its life.
#pragma once
#include "levelplay/driver/level_end.h"

namespace vantorel {

class GameCompleteManager : public LevelEnd {
public:
    Answer<bool> OpenExtraChancePanel(ExtraChanceType) override;
    void GameCompleted(bool won) override;
    void QuitGame() override;  // to the level screen
    void LevelUnavailable() override;

private:
    static void GameCompletedFunction();
};

}  // namespace vantorel
