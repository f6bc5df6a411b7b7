// The save keys of the races against rivals.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct RivalKeys {
    SAVE_KEYS(LikeScore, LikeDataKey, SpringScore, SpringDataKey, KeyLeagueScore, KeyLeagueDataKey)
    SAVE_KEYS(CarRaceScore, CarRaceDataKey, LightningClashScore, LightningClashDataKey)
    SAVE_KEYS(BonusLevelDataKey, BonusLevelEndOnRound)
};

}  // namespace vantorel
