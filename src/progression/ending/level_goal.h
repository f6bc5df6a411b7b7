// Shows the level's target and the player's progress on the popups at the end of a level.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"

namespace vantorel {

class LevelGoal : public Component {
    COMPONENT(LevelGoal, picture, progress, bar, rule)

    Ref<Image> picture;
    Ref<Text> progress;
    Ref<RisingBar> bar;
    Ref<Image> rule;  // the icon of the special constraint

    void Show();
};

}  // namespace vantorel
