/*
 * Runs the fryer on the state of its animator: tap starts cook in an idle fryer, and cook moves
 * the state on from Frying to Ready and Burn until a tap stops it.
 */
#include "playtest/cafe/fryer.h"

#include "engine/assets/media.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"

namespace vantorel {

DEFINE_COMPONENT(CafeFryer)

void CafeFryer::tap() {
    if (animator->is("Frying")) return;
    punch(object(), object().scale, {.06f, .06f}, .25f, 2);
    if (animator->is("Idle")) {
        sounds().play("food_common_tap");
        cooking_ = cook();
    } else {
        sounds().play(animator->is("Ready") ? "pick_1" : "dustbin_throw");
        // Otherwise cook would go on after a finished donut is taken out, and burn an empty fryer.
        cooking_.stop();
        timer->setActive(false);
        animator->play("Idle");
    }
}

Routine CafeFryer::cook() {
    animator->play("Frying");
    timer->setActive(true);
    bar->amount = 0;
    bar->picture = "bar_value#green";
    // By default the donut is ready after 3 seconds and burns 5 later, 8 after the tap.
    co_await fillTo(*bar, 1, cookTime);
    sounds().play("food_ready_bell");
    animator->play("Ready");
    bar->picture = "bar_value#red";
    co_await fillTo(*bar, 0, burnTime);
    sounds().play("food_burn");
    animator->play("Burn");
    timer->setActive(false);
}

}  // namespace vantorel
