/*
 * Allows throwing a plate away under the base class's rule, but only while the main camera is
 * missing or has at most one child.
 */
#include "levelplay/stations/only_topping_script.h"

#include "engine/view/camera.h"

namespace vantorel {

DEFINE_COMPONENT(OnlyToppingScript)

bool OnlyToppingScript::canBeThrown(const Animator& plate) const {
    const Camera* camera = mainCamera();
    return (!camera || camera->object().childCount() <= 1) && KitchenStation::canBeThrown(plate);
}

}  // namespace vantorel
