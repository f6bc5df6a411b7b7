// The way into the level that comes next: the large button, and by itself when the player arrives at the map.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/arrival/arrival_panels.h"

namespace vantorel {

class AutoOpenLevelPanel : public Component, public IBasePanelOpenConditionInterface {
    COMPONENT(AutoOpenLevelPanel, image, CurrentLevelText, label)
    ACTIONS(Play)

    static inline Ref<AutoOpenLevelPanel> instance;

    Ref<Image> image;  // in the colours of the level's difficulty
    Ref<Text> CurrentLevelText, label;

    void Play();
    /// Only a level that has a key to win opens by itself.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    void onWake() override;
    void onStart() override;

private:
    void SetCurrentLevelText();
    Routine run(std::function<void()> closeCallback);
    Routine offer();
};

}  // namespace vantorel
