// Where rewards fly to: a balance at the edge of the screen, or the button of an event that collects them.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/base/holds.h"
#include "engine/scene/object.h"

namespace vantorel {

class RewardTarget : public Component {
    COMPONENT(RewardTarget, rewardTypes, picture, onlyArriving)

    std::vector<RewardType> rewardTypes;
    Ref<Object> picture;  // they land on it

    // ---- of a balance that slides in
    Holds wanted;               // by what flies to it
    bool onlyArriving = false;  // not when all are shown

    void Receive();
};

}  // namespace vantorel
