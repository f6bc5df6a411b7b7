// Objects that serve the whole run.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/component.h"
#include "engine/object.h"

namespace vantorel {

/// The boot scene lists them, switched off. They are switched on once in a run, in their order.
class MainSceneObjects : public Component {
    COMPONENT(MainSceneObjects, mainSceneObjectsToEnable)

    std::vector<Ref<Object>> mainSceneObjectsToEnable;
    void SwitchOn();

private:
    struct Done {
        bool areObjectsInstantiated = false;
    };
};

/// Keeps its object when scenes change.
class DDOL : public Component {
    COMPONENT(DDOL)
    void onStart() override;
};

}  // namespace vantorel
