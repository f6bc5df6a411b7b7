#include "ui/widgets/input_touch_detector.h"

#include "engine/game.h"
#include "engine/input.h"

namespace vantorel {

void InputTouchDetector::RegisterTouchAction(const Mortal& owner, std::function<void()> action) {
    touched_.leave(owner);
    touched_.listen(owner, std::move(action));
}

void InputTouchDetector::onUpdate(float) {
    const auto& touches = state<Input>().touches();
    if (!touches.empty() && touches.front().pressed) CallAction();
}

}  // namespace vantorel
