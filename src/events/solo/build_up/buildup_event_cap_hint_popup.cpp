/*
 * Lowers two lanterns one second after the popup opens, and raises them again before it closes.
 * One tween member holds the current motion, so leaving early also stops a descent that is pending
 * or under way. The camera is held from opening until onClosed.
 */
#include "events/solo/build_up/buildup_event_cap_hint_popup.h"

#include <utility>

#include "events/solo/build_up/buildup_event_controller.h"

namespace vantorel {

DEFINE_COMPONENT(BuildupEventCapHintPopup)

namespace {

constexpr float Up = 600, LightSeconds = .5f;

}  // namespace

Tween BuildupEventCapHintPopup::moveLights(float y) {
    return Sequence(*this)
        .append(moveToY(*leftLight, y, LightSeconds).ease(Ease::OutBack))
        .join(moveToY(*rightLight, y, LightSeconds).ease(Ease::OutBack));
}

void BuildupEventCapHintPopup::onOpening() {
    constexpr float Wait = 1;
    BuildupEventController::Instance->BlockCameraMovement(*this);
    isLeaving_ = false;
    sequence.kill();
    leftLight->position.y = rightLight->position.y = Up;
    sequence = Sequence(*this).wait(Wait).call([this] { sequence = moveLights(0); });
}

void BuildupEventCapHintPopup::onClosed() { BuildupEventController::Instance->UnblockCameraMovement(*this); }

void BuildupEventCapHintPopup::leave() {
    // A second press during the half second of the pull-up is ignored, so the motion doesn't start
    // over.
    if (std::exchange(isLeaving_, true)) return;
    sequence.kill();
    sequence = moveLights(Up).then([this] { ClosePanel(); });
}

}  // namespace vantorel
