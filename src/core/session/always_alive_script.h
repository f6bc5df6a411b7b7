// Holds the level and boosters that the player has chosen. It outlives scenes: the start popup writes the choice, and
// the kitchen and the end of the level read it.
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
struct CurrencyBalance;     // the balances, for analytics

/// A level to play: SetCurrentLevelInfo({.ThiscurrentLevel = 4, .SubLevel = 1, .ThisTwoX = true})
struct LevelChoice {
    int ThiscurrentLevel = 1;  // numbered across all trucks; 0 for none
    int SubLevel = 0;
    bool ThisContainsKey = false;
    // Boosters from the player's stock
    bool ThisNoBurn = false, ThisTwoX = false, ThisInstaCook = false, ThisAutoServeBooster = false;
    // The same boosters, when an event or offer gives them
    bool ThisNoBurn_ForceFully = false, ThisTwoX_ForceFully = false;
    bool ThisInstaCook_ForceFully = false, ThisAutoServeBooster_ForceFully = false;
    bool IsExtraShiftLevel = false;  // events neither show nor count in this level
    bool IsBuildEvent = false;       // the level is on the build-up event's truck
};

class AlwaysAliveScript : public Component, public LevelChoice {
    COMPONENT(AlwaysAliveScript)

    static inline Ref<AlwaysAliveScript> instance;
    static Signal<int>& TruckIndexChanged();
    /// Raised when the player tries to play without a life. The lives popup opens on it.
    static Signal<>& noLifeLeft();

    int CurrentTruckIndex = 0;  // from 1

    const LevelConfig* CurrentLevelConfig = nullptr;                   // of the level being played
    std::shared_ptr<LevelProgress> CurrentLevelProgress;               // null until a level is chosen
    std::shared_ptr<const GameplayCollection> lastGameplayCollection;  // of the last level won
    std::shared_ptr<vantorel::CurrencyBalance> CurrencyBalance;
    int InAppPurchaseCounter = 0;     // packs bought since the last record of a level
    bool IsSecondChanceOpen = false;  // the extra chance was offered in this level
    bool winLastLevel = false;        // reset when the next level begins

    void ChanceCurrentTruckIndex(int truck);
    void SetCurrentLevelInfo(const LevelChoice&);
    void ResetCurrentLevelInfo();
    void ClearData();  // call it when the player's data is deleted

    struct Level {
        int truck, level, subLevel;
    };
    Level GetCurrentTruck_Level_SublevelValues() const;
    /// The chosen level, or the highest unlocked one with sub-level 0.
    Level GetCurrentLevel() const;
    bool AnyBoosterIsActivated() const;
    int GetCandyStorageCapacity() const;
    /// Raises `noLifeLeft` when it returns false.
    bool HasLife() const;

    /// True while a booster is unlimited, for example with TimerKeys::NoburnTimer.
    bool IsUnlimitedTimerRunning(TimerKeys) const;

    void onWake() override;
    void onEnable() override;
};

}  // namespace vantorel
