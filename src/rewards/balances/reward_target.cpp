#include "rewards/balances/reward_target.h"

#include "engine/scene.h"
#include "engine/tween.h"
#include "engine/world.h"

namespace vantorel {

void RewardTarget::Receive() {
    killTweens(*picture);
    Sequence(*picture)
        .append(scaleTo(*picture, .85f, .1f))
        .append(scaleTo(*picture, 1.3f, .12f))
        .append(scaleTo(*picture, 1, .1f))
        .realTime();
    Object& sparkles = create("rewards/sparkles", *picture);
    Sequence(sparkles).wait(1).call([&sparkles] { destroy(sparkles); }).realTime();
}

}  // namespace vantorel
