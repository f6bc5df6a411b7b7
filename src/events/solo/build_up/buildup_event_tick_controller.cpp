/*
 * Flies a copy of a pattern from one object to another and marks the landing with a punch, a sound
 * and particles. Callers reach it through Instance and can await MoveAnimation, which finishes
 * once the copy is destroyed.
 */
#include "events/solo/build_up/buildup_event_tick_controller.h"

#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "events/solo/build_up/buildup_event_controller.h"
#include "ui/popups/my_input_controller.h"
#include "ui/sound/clips.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventTickController)

void BuildupEventTickController::onWake() { firstWins(Instance, *this); }

Routine BuildupEventTickController::MoveAnimation(BuildTickType tickType, Ref<Object> initial, Ref<Object> target,
                                                  float initialWait) {
    constexpr float JumpHeight = -.2f, JumpSeconds = 1, PunchSeconds = .2f, SecondsAfterLanding = .5f;
    // Both are locals of the routine, so they end with it, also on the early return.
    const InputLock lock;
    const CameraBlock block;
    co_await seconds(initialWait);
    // Either object may have gone during the wait; the target is checked again after the jump.
    if (!initial || !target) co_return;

    Object& flying = copy(tickType == BuildTickType::Moon ? *moon : *hat, object());
    flying.setWorldPosition(initial->worldPosition());
    flying.setActive(true);
    co_await jumpTo(flying, target->worldPosition(), JumpHeight, JumpSeconds);

    // The picture is made transparent instead of deactivating the object, because its child has
    // yet to play the particles.
    flying.need<Image>().colour.a = 0;
    flying.child(0).setActive(true);
    if (target) punch(*target, target->scale, {-.2f, -.2f}, PunchSeconds);
    SoundManager::PlayGameplayAudios(Clips::COIN_ADD_SPARKLE);
    co_await seconds(SecondsAfterLanding);
    destroy(flying);
}

}  // namespace vantorel
