// The boosters that the player selects before a level, or later on the pause popup.
#pragma once
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/reward.h"
#include "core/time/time_rules.h"
#include "levelplay/boosters/select_booster_key.h"

namespace vantorel {

struct PreLevelBooster {
    SelectBoosterKey key;
    RewardType reward;
    TimerKeys timer;                // the timer of its unlimited use
    bool LevelChoice::* chosen;     // true if the player selected it
    bool LevelChoice::* forced;     // true if an event or offer gave it
    int LevelProgress::* recorded;  // counts its uses
};

inline constexpr PreLevelBooster PreLevelBoosters[] = {
    {SelectBoosterKey::NoBurnBoosterStorage, RewardType::NoBurn, TimerKeys::NoburnTimer, &LevelChoice::ThisNoBurn,
     &LevelChoice::ThisNoBurn_ForceFully, &LevelProgress::B_BurnProof},
    {SelectBoosterKey::TwoXBoosterStorage, RewardType::TwoXCoin, TimerKeys::TwoXCoinTimer, &LevelChoice::ThisTwoX,
     &LevelChoice::ThisTwoX_ForceFully, &LevelProgress::B_DoubleCoin},
    {SelectBoosterKey::InstaCookBoosterStorage, RewardType::InstaCook, TimerKeys::InstaCookTimer,
     &LevelChoice::ThisInstaCook, &LevelChoice::ThisInstaCook_ForceFully, &LevelProgress::B_InstaCook},
    {SelectBoosterKey::AutoServeBoosterStorage, RewardType::AutoServeBooster, TimerKeys::AutoServeTimer,
     &LevelChoice::ThisAutoServeBooster, &LevelChoice::ThisAutoServeBooster_ForceFully, &LevelProgress::B_AutoServe}};

inline const PreLevelBooster& preLevelBooster(SelectBoosterKey key) { return PreLevelBoosters[size_t(key)]; }

inline bool isChosen(const PreLevelBooster& booster) {
    const LevelChoice& choice = *AlwaysAliveScript::instance;
    return choice.*booster.chosen || choice.*booster.forced;
}

}  // namespace vantorel
