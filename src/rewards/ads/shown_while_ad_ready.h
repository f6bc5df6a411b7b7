// For a button that offers a rewarded ad: <ShownWhileAdReady/>
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Switches its object on while a rewarded ad is ready, and off otherwise. It also starts the load.
class ShownWhileAdReady : public Component {
    COMPONENT(ShownWhileAdReady)

    void onWake() override;

private:
    void load();
};

}  // namespace vantorel
