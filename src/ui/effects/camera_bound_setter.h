// Fits a camera to a play area, whatever the shape of the window.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/view/camera.h"

namespace vantorel {

/// Each bound is an object that describes a box: its position is the centre, and its scale is the size.
class CameraBoundSetter : public Component {
    COMPONENT(CameraBoundSetter, targetCameraToSet, minAllowBounds, maxAllowBounds)
    ACTIONS(SetCameraBounds)
    static inline Ref<CameraBoundSetter> Instance;

    Ref<Camera> targetCameraToSet;
    Ref<Object> minAllowBounds;  // the area that must be visible
    Ref<Object> maxAllowBounds;  // the area that has artwork

    void SetCameraBounds();
    void onWake() override { Instance = this; }
};

}  // namespace vantorel
