// The cafe's fryer: it turns dough into a donut, which burns when it is left in too long.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/scene/component.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"

namespace vantorel {

class CafeFryer : public Component {
    COMPONENT(CafeFryer, animator, timer, bar, cookTime, burnTime)
    ACTIONS(tap)

public:
    Ref<Animator> animator;  // "Idle", "Frying", "Ready", "Burn"
    Ref<Object> timer;
    Ref<Image> bar;  // the timer's progress bar
    float cookTime = 3, burnTime = 5;

    /// Puts dough into an empty fryer, or takes out a finished or burnt donut.
    void tap();

private:
    Routine cook();
    Routine cooking_;
};

}  // namespace vantorel
