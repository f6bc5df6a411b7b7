#include "rewards/balances/reward_target.h"

#include "engine/tween.h"

namespace vantorel {

void RewardTarget::Receive() {
    killTweens(*picture);
    Sequence(*picture)
        .append(scaleTo(*picture, .85f, .1f))
        .append(scaleTo(*picture, 1.3f, .12f))
        .append(scaleTo(*picture, 1, .1f))
        .realTime();
    if (sparkles) sparkles->play();
}

}  // namespace vantorel
