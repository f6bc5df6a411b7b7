// The map's large play button, which starts a round while the bonus rounds are shown. It also opens the next level's
// start popup when the player arrives on the map.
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
    ACTIONS(Play, Tap)

    static inline Ref<AutoOpenLevelPanel> instance;

    Ref<Image> image;  // coloured by the level's difficulty
    Ref<Text> CurrentLevelText, label;

    void Tap();
    void Play();  // opens the next level of the map, also from the bonus rounds
    /// Opens the start popup only if the level has a key to win.
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;

    void onWake() override;
    void onStart() override;

private:
    void playRound();
    void SetCurrentLevelText();
    Routine run(std::function<void()> closeCallback);
    Routine offer();
};

}  // namespace vantorel
