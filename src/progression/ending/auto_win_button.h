// A tester's button that wins the running level at once, whatever the result.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Its object is switched off on all other devices. No analytics are sent between the tap and the end of the scene.
class AutoWinButton : public Component {
    COMPONENT(AutoWinButton)
    ACTIONS(GameCompletedOnEditor)

    void GameCompletedOnEditor();

    void onWake() override;
    void onDestroy() override;
};

}  // namespace vantorel
