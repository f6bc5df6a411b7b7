// The play-state root: what the player has chosen to play. It outlives scenes, so that the start panel can write the
// choice, the kitchen can cook by it and the end of the level can judge it.
#pragma once
#include <memory>

#include "core/session/level_progress.h"
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/component.h"

namespace vantorel {

enum class TimerKeys : int;
struct LevelConfig;         // the definition of a level
struct GameplayCollection;  // event goals reached in a level
struct CurrencyBalance;     // the economy's record for analytics

/// A level to play: SetCurrentLevelInfo({.ThiscurrentLevel = 4, .SubLevel = 1, .ThisTwoX = true})
struct LevelChoice {
    int ThiscurrentLevel = 1;  // counted over all trucks; 0: none
    int SubLevel = 0;
    bool ThisContainsKey = false;
    // Boosters from the player's stock
    bool ThisNoBurn = false, ThisTwoX = false, ThisInstaCook = false, ThisAutoServeBooster = false;
    // The same ones, given by an event or offer
    bool ThisNoBurn_ForceFully = false, ThisTwoX_ForceFully = false;
    bool ThisInstaCook_ForceFully = false, ThisAutoServeBooster_ForceFully = false;
    bool IsExtraShiftLevel = false;  // events show nothing in it and count nothing
    bool IsBuildEvent = false;       // on the build-up event's own truck
};

class AlwaysAliveScript : public Component, public LevelChoice {
    COMPONENT(AlwaysAliveScript)

    static inline Ref<AlwaysAliveScript> instance;
    static Signal<int>& TruckIndexChanged();
    /// Somebody wanted to play without a life: the lives panel opens.
    static Signal<>& NoLifeLeft();

    int CurrentTruckIndex = 0;  // from 1

    const LevelConfig* CurrentLevelConfig = nullptr;                   // of the level being played
    std::shared_ptr<LevelProgress> CurrentLevelProgress;               // since a level was chosen
    std::shared_ptr<const GameplayCollection> lastGameplayCollection;  // of the last level won
    std::shared_ptr<vantorel::CurrencyBalance> CurrencyBalance;
    int InAppPurchaseCounter = 0;     // packs bought since the last record of a level
    bool IsSecondChanceOpen = false;  // the extra chance was offered in this level
    bool winLastLevel = false;        // until the next one begins

    void ChanceCurrentTruckIndex(int truck);
    void SetCurrentLevelInfo(const LevelChoice&);
    void ResetCurrentLevelInfo();
    void ClearData();  // the player's data is deleted

    struct Level {
        int truck, level, subLevel;
    };
    Level GetCurrentTruck_Level_SublevelValues() const;
    /// The chosen level, or the highest unlocked one with sub-level 0.
    Level GetCurrentLevel() const;
    bool AnyBoosterIsActivated() const;
    int GetCandyStorageCapacity() const;
    /// False also tells `NoLifeLeft`.
    bool HasLife() const;

    /// A booster without limit, say TimerKeys::NoburnTimer.
    bool IsUnlimitedTimerRunning(TimerKeys) const;

    void onWake() override;
    void onEnable() override;
};

}  // namespace vantorel
