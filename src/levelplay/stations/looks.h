// Components that display the state of cooking. The rules don't depend on them.
#pragma once
#include <string>
#include <vector>

#include "engine/motion/tween.h"
#include "engine/sprites/sprite.h"
#include "engine/ui/image.h"
#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/plates.h"

namespace vantorel {

/// Shows the food in a slot as raw, ready, smoking or burnt, according to its timer.
class CookingLook : public Component {
    COMPONENT(CookingLook, timer, food, bubbles, smoke, check, noBurn, clock, bar, raw, ready)

    Ref<CookTimerScript> timer;
    Ref<Animator> food;          // its states are "Empty", "Raw", "Ready", "Smoking" and "Burnt"
    Ref<Object> bubbles, smoke;  // bubbles show until the food is burnt, smoke from shortly before
    Ref<Object> check;           // marks food that is ready
    Ref<Object> noBurn;          // the badge of the no-burn booster
    Ref<Animator> clock;         // its states are "Cooking", "Calm" and "Alarm"
    Ref<Image> bar;              // the clock's bar
    PictureName raw, ready;

    void onLateUpdate(float seconds) override;
};

/// Recolours an ingredient's tray or bottle according to its upgrade level.
class IngredientLook : public Component {
    COMPONENT(IngredientLook, upgradeColours)

    std::vector<std::string> upgradeColours;  // colour swaps from upgrade level 1 on: "D3E0E8>6FE6D8,93A9BA>22B8B2"

    void onStart() override;
};

/// Shows the food on a plate. The truck's menu has the picture of each dish and of each unfinished step.
class DishLook : public Component {
    COMPONENT(DishLook, plate)

    Ref<Animator> plate;

    void onWake() override { home_ = object().position; }
    void onCopy(const Component&) override;
    void onStart() override;
    void onLateUpdate(float seconds) override;

private:
    void hopFrom(Vec2 world);
    std::string shownName_, shownState_;
    Vec2 home_;
    Tween hop_, pop_;
};

}  // namespace vantorel
