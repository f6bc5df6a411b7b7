// The dot on the Map tab. It shows while any of the dots that it watches is switched on.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

class LevelScreenBottomNotificationSetter : public Component {
    COMPONENT(LevelScreenBottomNotificationSetter, list, notification)
    ACTIONS(CheckForNotification)

    static inline Ref<LevelScreenBottomNotificationSetter> instance;

    std::vector<Ref<Object>> list;  // the watched dots
    Ref<Object> notification;

    void watch(Object& dot);
    /// Call this after switching a watched dot. It also runs one second after the scene starts.
    void CheckForNotification();

    void onWake() override { instance = this; }
    void onStart() override;
};

}  // namespace vantorel
