#include "ui/effects/effect_removers.h"

#include "engine/motion/animator.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(selfDestroyer)
DEFINE_COMPONENT(InvalidDestroyer)
DEFINE_COMPONENT(DestoryEffect)
DEFINE_COMPONENT(EffectDestroyer)

/// A tween goes on when the object is switched off meanwhile; a routine would leave the object behind.
void selfDestroyer::onEnable() {
    Sequence(*this).wait(afterDestroy).then([this] { destroy(object()); });
}

Routine DestoryEffect::finish() {
    co_await realSeconds(.8);
    if (auto* animator = object().getInChildren<Animator>()) animator->play("TastyIdle");
    co_await realSeconds(.3);
    if (auto* effect = dynamic_cast<Component*>(object().getInParents<PackGrantEffect>())) destroy(effect->object());
}

void EffectDestroyer::Destroythis() {
    if (object().name != "Effect of CandyUnlock") EffectDestroy();
}

void EffectDestroyer::CandyTutorialSet() {
    afterReal(*this, 1.5, [this] {
        object().scale *= .5f;
        EffectDestroy();
    });
}

}  // namespace vantorel
