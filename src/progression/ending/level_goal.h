// What the level asks for and how far the player has come, on the panels that end it.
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
    Ref<Image> rule;  // what was forbidden

    void Show();
};

}  // namespace vantorel
