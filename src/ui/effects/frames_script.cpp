/*
 * Loops over the pictures until onDisable stops it, and advances next_ before each wait so that
 * none is shown twice.
 */
#include "ui/effects/frames_script.h"

namespace vantorel {

DEFINE_COMPONENT(FramesScript)

Routine FramesScript::play() {
    co_await seconds(initialWait);
    while (next_ < Framesss.size()) {
        (IsImage ? ImageComponent->picture : MySpriteRenderer->picture) = Framesss[next_];
        next_ = (next_ + 1) % Framesss.size();
        co_await seconds(Speed);
    }
}

}  // namespace vantorel
