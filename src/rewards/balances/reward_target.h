// The destination of flying rewards: a balance at the edge of the screen, or the button of an event that collects them.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/holds.h"
#include "engine/scene/action.h"
#include "engine/scene/object.h"

namespace vantorel {

class RewardTarget : public Component {
    COMPONENT(RewardTarget, rewardTypes, picture, received, onlyArriving)

    std::vector<RewardType> rewardTypes;
    Ref<Object> picture;  // the rewards land here
    Action received;      // an effect of its own, which replaces the usual bounce and sparkles

    // ---- only for a balance in a BalanceDrawer
    Holds wanted;               // held by the rewards that are flying here
    bool onlyArriving = false;  // shown only during a flight, even if the drawer shows all balances

    void receive();
};

}  // namespace vantorel
