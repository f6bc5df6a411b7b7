// For a button that offers a rewarded ad: <ShownWhileAdReady/>, or <ShownWhileAdReady fromLevel="7"/>
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Switches its object on while a rewarded ad is ready, and off otherwise. It also starts the load.
class ShownWhileAdReady : public Component {
    COMPONENT(ShownWhileAdReady, fromLevel)

    int fromLevel = 1;

    void onWake() override;

private:
    void show(bool ready);
    void load();
};

}  // namespace vantorel
