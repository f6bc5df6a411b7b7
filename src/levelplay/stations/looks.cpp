/*
 * Turns the state of timers, upgrades and plates into pictures and animations. CookingLook and
 * DishLook poll in onLateUpdate, so the cooking code never has to call them. IngredientLook sets
 * its colours once, at the start. DishLook also listens to its station's plated signal, which
 * starts the hop from the food's source to the plate.
 */
#include "levelplay/stations/looks.h"

#include <algorithm>

#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "leveldata/kitchen.h"
#include "levelplay/stations/kitchen_station.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(CookingLook)
DEFINE_COMPONENT(IngredientLook)
DEFINE_COMPONENT(DishLook)

namespace {

// Cooked food still shows the fast clock while (1 - green) * CookTime is below this. With a
// CookTime of 10, a green of .985 gives 1 - .015 * 10 / .3 = .5, and a green of .97 gives 0, which
// ends the race.
constexpr float RaceSeconds = .3f;

const char* foodState(const CookTimerScript& timer) {
    if (!timer.isRunning()) return "Empty";
    // Burnt is tested before cooked, so burnt food can't be shown as ready or smoking.
    if (timer.IsBurned) return "Burnt";
    if (!timer.isCooked()) return "Raw";
    return timer.isSmoking() ? "Smoking" : "Ready";
}

}  // namespace

void CookingLook::onLateUpdate(float) {
    bool cooks = timer->isRunning() && timer->CookState == CookTimerScript::Cook::Fry;
    const char* state = foodState(*timer);
    // The picture is set only when the state changes, not on each frame.
    if (!food->is(state)) {
        food->play(state);
        food->object().need<Sprite>().picture = cooks ? raw : ready;
    }
    bubbles->setActive(timer->isRunning() && !timer->IsBurned);
    smoke->setActive(timer->isSmoking());

    // When a booster cooks the food instantly, the clock is still shown, running fast.
    float raced = timer->isCooked() && timer->green > 0 ? 1 - (1 - timer->green) * timer->CookTime / RaceSeconds : 0;
    bool races = raced > 0, burns = timer->isCooked() && timer->canBurn();
    clock->object().setActive(cooks || races || burns);
    if (clock->running()) clock->play(cooks || races ? "Cooking" : timer->isSmoking() ? "Alarm" : "Calm");
    check->setActive(timer->isCooked() && !races && !timer->isSmoking());
    // The picture and the amount must test cooks and races in the same order, or the bar would
    // show one value in the colour of another.
    bar->picture = cooks ? "bar_value#green" : races ? "bar_value#gold" : "bar_value#red";
    bar->amount = cooks ? timer->green : races ? raced : timer->red;
    noBurn->setActive(timer->isCooked() && !races && timer->isNoBurn && !OpenPopupContainer::CheckTutorialIsRunning());
}

void IngredientLook::onStart() {
    const auto& levels = state<Kitchen>().upgradeLevels;
    auto level = levels.find(object().need<UnlockerScript>().FoodID);
    if (level == levels.end() || level->second < 1 || upgradeColours.empty()) return;
    // Levels beyond the list use its last entry: level 3 with two colours gives min(3, 2) = 2, so
    // index 1.
    size_t reached = std::min(size_t(level->second), upgradeColours.size());
    auto& sprite = object().need<Sprite>();
    sprite.picture = sprite.picture.name() + "|" + upgradeColours[reached - 1];
    // Raised after the picture has its new name, so that listeners find the recoloured one.
    state<Scenes>().prepare.raise(object());
}

/// A dish can be served in mid-hop, so the flying copy is reset to the rest position.
void DishLook::onCopy(const Component& original) { object().position = dynamic_cast<const DishLook&>(original).home_; }

void DishLook::onStart() {
    if (auto* station = plate->object().getInParents<KitchenStation>())
        station->plated.listen(*this, [this](const Object& source, Animator& onto) {
            // The signal reaches the looks of all the station's plates, so each one has to check
            // that its own plate is meant.
            if (plate == &onto) hopFrom(source.worldPosition());
        });
}

void DishLook::hopFrom(Vec2 from) {
    // Ends a hop that is still running, so that the position read next is the rest position and
    // not a point in mid-air.
    hop_.complete();
    Vec2 home = object().worldPosition();
    object().setWorldPosition(from);
    hop_ = jumpTo(object(), home, .5f, .16f).then([this] { object().position = home_; });  // a tap can move the plate
}

void DishLook::onLateUpdate(float) {
    // The object's name holds the dish code. Both it and the state select the picture, so a change
    // of either one refreshes it.
    const std::string &name = plate->object().name, &playing = plate->playing();
    if (name == shownName_ && playing == shownState_) return;
    shownName_ = name;
    shownState_ = playing;

    const TruckMenu* menu = state<Kitchen>().menu;
    // A step is named after the plate's state. It is for food without a code, or for two foods that share one.
    const FoodItem* food = menu ? menu->food(name + ":" + playing) : nullptr;
    // Goes from the most specific key to the least: for a plate named "soup" in the state "Hot" it
    // tries "soup:Hot", then "soup", then "Hot".
    if (!food && menu) food = menu->food(name);
    if (!food && menu) food = menu->food(playing);
    auto& sprite = object().need<Sprite>();
    sprite.picture = food ? food->picture : PictureName();
    if (!food) return;
    // Ends the last pop before the scale is read, or the new pop would start from a distorted
    // scale.
    pop_.complete();
    pop_ = punch(object(), object().scale, {.12f, -.1f}, .3f, 3);
}

}  // namespace vantorel
