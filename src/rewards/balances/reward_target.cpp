/*
 * Shows that a reward has landed, with the target's own action or else a bounce and short-lived
 * sparkles.
 */
#include "rewards/balances/reward_target.h"

#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(RewardTarget)

void RewardTarget::receive() {
    if (!received.empty()) return received();
    // Rewards may land in quick succession, so a running bounce is stopped first.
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
