// The button of an area in the build-up event's street. It shows the price, or leads to the choice of a model.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

class BuildEventThumbScript : public Component {
    COMPONENT(BuildEventThumbScript, taskIndex, needToUpgradeBox, upgradedBox, costText, affordable)
    ACTIONS(OnButtonClicked)
    INNER_ENUM(AreaStatus, NeedToUpgrade, InSelection)

    int taskIndex = 1;  // the area, from 1
    Ref<Object> needToUpgradeBox, upgradedBox;
    Ref<Text> costText;
    Ref<Object> affordable;  // shown while the player has enough moons

    void UpdateButtonStatus();
    void OnButtonClicked();

private:
    AreaStatus status() const;
};

}  // namespace vantorel
