#include "levelplay/stations/looks.h"

#include "engine/game.h"
#include "engine/tween.h"
#include "leveldata/kitchen.h"

namespace vantorel {

void CookingLook::onLateUpdate(float) {
    bool cooks = timer->isRunning() && timer->CookState == CookTimerScript::Cook::Fry;
    const char* state = !timer->isRunning() ? "Empty" : cooks ? "Raw" : timer->IsBurned ? "Burnt" : "Ready";
    if (!food->is(state)) {
        food->play(state);
        food->object().need<Sprite>().picture = cooks ? raw : ready;
    }
    bubbles->setActive(timer->isRunning() && !timer->IsBurned);
    smoke->setActive(timer->isSmoking());

    bool burns = timer->isCooked() && timer->red < 1;
    clock->setActive(cooks || burns);
    bar->picture = cooks ? "bar_value#green" : "bar_value#red";
    bar->amount = cooks ? timer->green : timer->red;
}

void DishLook::onLateUpdate(float) {
    const std::string &name = plate->object().name, &playing = plate->playing();
    if (name == shownName_ && playing == shownState_) return;
    shownName_ = name;
    shownState_ = playing;

    const TruckMenu* menu = state<Kitchen>().menu;
    const FoodItem* food = menu ? menu->food(name) : nullptr;
    if (!food && menu) food = menu->food(playing);  // a bun has no code of its own
    auto& sprite = object().need<Sprite>();
    sprite.picture = food ? food->picture : PictureName();
    if (!food) return;
    killTweens(object());
    object().scale = {1, 1};
    punch(object(), object().scale, {.12f, -.1f}, .3f, 3);
}

}  // namespace vantorel
