// The save keys of the races against rivals.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct RivalKeys {
    // The calendar stores the keys that begin with IsCurretlyRunning.
    SAVE_KEYS(IsCurretlyRunningKeyLeagueEvent, KeyLeagueScore, KeyLeagueDataKey)
    SAVE_KEYS(BonusLevelEvent, BonusLevelDataKey, BonusLevelEndOnRound)
    SAVE_KEYS(IsCurretlyRunningCarRaceEvent, CarRaceDataKey, CarRaceScore)
    SAVE_KEYS(IsCurretlyRunningSpringSeasonEvent, SpringScore, SpringDataKey)
    SAVE_KEYS(IsCurretlyRunningLikeTizzoEvent, LikeScore, LikeDataKey)
    SAVE_KEYS(IsCurretlyRunningLightningClashEvent, LightningClashDataKey, LightningClashScore)
    SAVE_KEYS(WeeklyContestDataKey)

    static constexpr int CarRaceEvent_GoalInterval = 15;  // the levels to the finish
};

}  // namespace vantorel
