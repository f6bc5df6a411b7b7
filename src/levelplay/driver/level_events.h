// The signal that reports what happens in a level, for timed events, tasks, achievements and analytics.
//
//     levelEvents().listen(*this, [this](const LevelEvent& event) {
//         if (event.kind == LevelEvent::Like) likes += event.amount;
//     });
#pragma once
#include <string>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/scene/game.h"
#include "levelplay/driver/level_end.h"

namespace vantorel {

class CustomerMaster;

struct LevelEvent {
    enum Kind {
        Started,         // the player can start cooking
        DishServed,      // `dish` was served to `customer`
        CustomerServed,  // `customer` got the whole order
        CustomerLost,    // `customer` left without the whole order
        Coins,           // `amount` coins were earned; if `doubled`, half are from the double-coins booster
        Tip,
        Like,
        Combo,  // `amount` is the number of dishes: 3, 4 or 5; `coins` is its prize before it is doubled
        Burn,
        Throw,
        BoosterUsed,  // `booster` was used; one that was chosen before the level is reported at the start
        ExtraChance,  // `chance` was offered
        Won,
        Lost,
    };
    Kind kind;
    int amount = 1;
    bool doubled = false;
    std::string dish{};
    RewardType booster = RewardType::NoBurn;
    Ref<CustomerMaster> customer{};
    ExtraChanceType chance = ExtraChanceType::Time;
    int coins = 0;
};

inline Signal<const LevelEvent&>& levelEvents() {
    struct LevelEventSignal : Signal<const LevelEvent&> {};
    return state<LevelEventSignal>();
}

}  // namespace vantorel
