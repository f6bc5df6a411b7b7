// Runs actions from a scene file when its object is switched on or off.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/action.h"
#include "engine/scene/component.h"

namespace vantorel {

class ObjectEnableEvent : public Component {
    COMPONENT(ObjectEnableEvent, OnSwitchOnEvent, OnSwitchOffEvent)

    Action OnSwitchOnEvent, OnSwitchOffEvent;

    void onEnable() override { OnSwitchOnEvent(); }
    void onDisable() override { OnSwitchOffEvent(); }
};

}  // namespace vantorel
