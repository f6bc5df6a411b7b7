// What the eye sees of cooking: the rules don't know these.
#pragma once
#include <string>
#include <vector>

#include "engine/motion/tween.h"
#include "engine/sprites/sprite.h"
#include "engine/ui/image.h"
#include "levelplay/stations/cook_timer_script.h"
#include "levelplay/stations/plates.h"

namespace vantorel {

/// Food in a slot, as the clock over it tells: raw, ready, smoking, burnt.
class CookingLook : public Component {
    COMPONENT(CookingLook, timer, food, bubbles, smoke, noBurn, clock, bar, raw, ready)

    Ref<CookTimerScript> timer;
    Ref<Animator> food;          // its states are "Empty", "Raw", "Ready" and "Burnt"
    Ref<Object> bubbles, smoke;  // over the food while it cooks, and when it has been there for too long
    Ref<Object> noBurn;          // a badge
    Ref<Object> clock;
    Ref<Image> bar;  // of the clock
    PictureName raw, ready;

    void onLateUpdate(float seconds) override;
};

/// An ingredient's tray or bottle wears the colours of its upgrade level, as machines do.
class IngredientLook : public Component {
    COMPONENT(IngredientLook, upgradeColours)

    std::vector<std::string> upgradeColours;  // exchanged from the first upgrade on: "D3E0E8>6FE6D8,93A9BA>22B8B2"

    void onStart() override;
};

/// The dish on a plate: the truck's menu knows the picture of each code, and of what is not yet a dish.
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
