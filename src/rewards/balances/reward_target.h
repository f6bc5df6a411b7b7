// Where rewards fly to: a balance at the edge of the screen, or the button of an event that collects them.
#pragma once
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/holds.h"
#include "engine/object.h"
#include "engine/world2d/particles.h"

namespace vantorel {

class RewardTarget : public Component {
    COMPONENT(RewardTarget, rewardTypes, picture, sparkles)

    std::vector<RewardType> rewardTypes;
    Ref<Object> picture;  // they land on it
    Ref<Particles> sparkles;

    Holds wanted;  // a balance shows only while it is

    void Receive();
};

}  // namespace vantorel
