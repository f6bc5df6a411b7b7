// The save keys of the shop's offers.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct OfferKeys {
    SAVE_KEYS(totalSaleOfferCollectedRewardCount)
    SAVE_KEY_NAMED(SaleOfferTimer, "SaleOffer")
    SAVE_KEYS(vipOfferPlayerDataKey, vipOfferPlayerDataKeyNew)
    SAVE_KEYS(LastOpenStarterPack, LastBoughtStarterPack, LastBoughtStarterPack_Priority)
    SAVE_KEYS(totalSpoonTreasureCollectedRewardCount, totalBoosterTreasureCollectedRewardCount, EndlessTreasureEndDate,
              IsCurretlyRunningEndlessTreasureEvent)
    SAVE_KEYS(EndlessTreasureLaps)  // followed by the key of a board's count: how often that has begun anew
};

}  // namespace vantorel
