// What happens in a level, told once to all who count it: events, tasks, achievements, analytics.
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

namespace vantorel {

class CustomerMaster;

struct LevelEvent {
    enum Kind {
        Started,         // customers begin to come
        DishServed,      // `dish` to `customer`
        CustomerServed,  // `customer` has got the whole order
        CustomerLost,    // `customer` leaves without it
        Coins,           // `amount`, of which half are the double-coins booster's when `doubled`
        Tip,
        Like,
        Combo,  // of `amount` dishes: 3, 4 or 5
        Burn,
        Throw,
        BoosterUsed,  // `booster`; one chosen before the level counts when it begins
        ExtraChance,  // was offered
        Won,
        Lost,
        Left,  // the player gave up
    };
    Kind kind;
    int amount = 1;
    bool doubled = false;
    std::string dish{};
    RewardType booster = RewardType::NoBurn;
    Ref<CustomerMaster> customer{};
};

inline Signal<const LevelEvent&>& levelEvents() {
    struct Told : Signal<const LevelEvent&> {};
    return state<Told>();
}

}  // namespace vantorel
