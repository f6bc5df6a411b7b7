/*
 * Folds the buttons next to this one away and out again by scaling them in turn. A tap flips
 * isMenuOpen and starts the sequence, and onLateUpdate holds the buttons to that state afterwards.
 * The whole feature depends on a setting that is off by default.
 */
#include "progression/map/level_scene_menu_animation.h"

#include "engine/scene/setting.h"
#include "engine/ui/button.h"
#include "engine/view/canvas.h"

namespace vantorel {

DEFINE_COMPONENT(LevelSceneMenuAnimation)

namespace {

const Setting<bool> FoldingMenu("progression.foldingMenu", false,
                                "Folds the buttons at the right of the map into one.");

}  // namespace

void LevelSceneMenuAnimation::onWake() { object().setActive(FoldingMenu.get()); }

// Searches anew on each call, because siblings can be switched on or off in between.
std::vector<Object*> LevelSceneMenuAnimation::blocks() const {
    std::vector<Object*> found;
    for (Object* each : object().parent()->children())
        if (each != &object() && each->active() && each->get<Button>()) found.push_back(each);
    return found;
}

void LevelSceneMenuAnimation::Menu_ButtonClicked() {
    // Ignores taps while folding, so that two sequences don't scale the same buttons.
    if (sequence.running()) return;
    isMenuOpen = !isMenuOpen;
    const std::vector<Object*> all = blocks();
    Sequence folding(*this);
    for (Object* block : all)
        folding.append(scaleTo(*block, isMenuOpen ? 1.f : 0.f, speed / float(all.size())).of(*block));
    sequence = folding.realTime();
}

/// Also covers the buttons that appear later.
void LevelSceneMenuAnimation::onLateUpdate(float) {
    for (Object* block : blocks()) {
        block->need<Button>().interactable = isMenuOpen;
        // Waits for the sequence to end, or it would overwrite the animated scale every frame.
        if (!sequence.running()) block->scale = Vec2{1, 1} * float(isMenuOpen);
    }
}

}  // namespace vantorel
