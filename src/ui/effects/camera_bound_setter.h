// Fits a camera to a play area, whatever the shape of the window.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/view/camera.h"

namespace vantorel {

/// A bound is an object: its place is the middle of a box, its scale the box's width and height.
class CameraBoundSetter : public Component {
    COMPONENT(CameraBoundSetter, targetCameraToSet, minAllowBounds, maxAllowBounds)
    ACTIONS(SetCameraBounds)
    static inline Ref<CameraBoundSetter> Instance;

    Ref<Camera> targetCameraToSet;
    Ref<Object> minAllowBounds;  // has to be seen
    Ref<Object> maxAllowBounds;  // nothing is drawn beyond it

    void SetCameraBounds();
    void onWake() override { Instance = this; }
};

}  // namespace vantorel
