// The cafe's fryer: dough goes in, a donut comes out, and who waits too long gets charcoal.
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
    Ref<Image> bar;  // of the timer
    float cookTime = 3, burnTime = 5;

    /// Puts dough in when it is empty, else takes out what is done.
    void tap();

private:
    Routine cook();
    Routine cooking_;
};

}  // namespace vantorel
