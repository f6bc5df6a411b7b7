// Folds the column of buttons at the right of the map into one button. The setting `progression.foldingMenu` turns it
// on.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"

namespace vantorel {

/// Goes on a button inside the column. The column's other buttons are hidden until it is tapped.
class LevelSceneMenuAnimation : public Component {
    COMPONENT(LevelSceneMenuAnimation, speed)
    ACTIONS(Menu_ButtonClicked)

    float speed = .3f;  // seconds for all buttons together

    void Menu_ButtonClicked();

    void onWake() override;
    void onLateUpdate(float) override;

private:
    std::vector<Object*> blocks() const;
    bool isMenuOpen = false;
    Tween sequence;
};

}  // namespace vantorel
