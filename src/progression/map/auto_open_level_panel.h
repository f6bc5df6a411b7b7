// The large button that leads into the level that comes next.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/text.h"

namespace vantorel {

class AutoOpenLevelPanel : public Component {
    COMPONENT(AutoOpenLevelPanel, CurrentLevelText)
    ACTIONS(Play)

    static inline Ref<AutoOpenLevelPanel> instance;

    Ref<Text> CurrentLevelText;

    void Play();

    void onWake() override;
};

}  // namespace vantorel
