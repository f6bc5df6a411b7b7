/*
 * Polls the first touch in each update and raises one signal for all registered owners.
 */
#include "ui/widgets/input_touch_detector.h"

#include "engine/input/input.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(InputTouchDetector)

void InputTouchDetector::RegisterTouchAction(const Mortal& owner, std::function<void()> action) {
    // Without this, the owner's earlier action would run as well as the new one.
    touched_.leave(owner);
    touched_.listen(owner, std::move(action));
}

void InputTouchDetector::onUpdate(float) {
    const auto& touches = state<Input>().touches();
    if (!touches.empty() && touches.front().pressed) CallAction();
}

}  // namespace vantorel
