// The free rewards for ads: each ad pays diamonds, and every fifth one also a booster.
#pragma once
#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/scene/object.h"

namespace vantorel {

class FreeAds {
public:
    static constexpr int AdsForBooster = 5, Diamonds = 3;

    static int Progress();        // the ads watched for the booster on offer, 0 to 4
    static RewardType Booster();  // on offer
    /// Starts an ad. Its rewards fly from the object, if that still exists.
    static void WatchAds(Ref<Object> flyFrom);
};

}  // namespace vantorel
