// The free coins: they gather while the player is away, and can be collected when the wait is over.
#pragma once
#include "core/vantorel.h"
#include "engine/base/date.h"
#include "rewards/claim.h"

namespace vantorel {

class FreeCoins {
public:
    static int timeInMinutes();     // the wait
    static int rewardCoinAmount();  // what can be collected after it
    static bool IsCollectButtonAvailable();
    static Span Left();
    static int gathered();  // the coins so far; it only shows how time passes

    /// Pays the coins, which fly from this object, and starts the next wait. Returns null while the wait lasts.
    static Shown Collect(Ref<Object> flyFrom);
    static void reportStart();  // call it when the player sees that the coins are ready
};

}  // namespace vantorel
