// The save keys of the season passes.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct SeasonPassKeys {
    SAVE_KEYS(CurrentChangableSeasonPassIndex, seasonPasseslevelPlayCount)

    // The id of a pass is appended to each of these.
    SAVE_KEYS(seasonPassActiveID, seasonPassCollectedRewardsIDs, seasonPassPurchaseIDs, seasonPassCollectedKeyCount,
              seasonPassStartTime, seasonPassCompleteTime)
    SAVE_KEYS(SeasonBefore)  // appended to the season's id, its claimed rewards and its stars, for the season before

    // The name of a SidePanels member is appended to each of these.
    SAVE_KEYS(CookPassStartKey, CookPassCompleteKey)

    // The ids of the passes.
    SAVE_KEY_NAMED(CookPass, "ZQSP")
    SAVE_KEY_NAMED(GemPass, "GMSP")
    SAVE_KEY_NAMED(DuskmoorPass, "NSPSP")
};

}  // namespace vantorel
