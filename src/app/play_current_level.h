// The main screen's button that leads into the highest unlocked level.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/text.h"

namespace vantorel {

class PlayCurrentLevel : public Component {
    COMPONENT(PlayCurrentLevel, levelText)
    ACTIONS(Play)

    Ref<Text> levelText;
    void Play();  // costs a life
    void onEnable() override;
};

}  // namespace vantorel
