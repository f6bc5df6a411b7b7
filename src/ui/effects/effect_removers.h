// Components that destroy an effect or switch it off when it has played.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"

namespace vantorel {

/// Destroys its object some time after it was switched on.
class selfDestroyer : public Component {
    COMPONENT(selfDestroyer, afterDestroy)

    float afterDestroy = 1.5f;  // seconds

    void onEnable() override;
};

/// The same for the short mark that answers a wrong tap.
class InvalidDestroyer : public selfDestroyer {
    COMPONENT_FROM(InvalidDestroyer, selfDestroyer)

    InvalidDestroyer() { afterDestroy = .4f; }
};

/// Marks the component that shows what a pack has granted, so that DestoryEffect can find it.
class PackGrantEffect {
public:
    virtual ~PackGrantEffect() = default;
};

/// Ends the show of a pack's contents: it plays the clip "TastyIdle" and destroys the PackGrantEffect around it.
class DestoryEffect : public Component {
    COMPONENT(DestoryEffect)
    ACTIONS(DestoryEffects)

    void DestoryEffects() { finish(); }

private:
    Routine finish();
};

/// Actions for the last event of an effect's clip. Each switches the object off.
class EffectDestroyer : public Component {
    COMPONENT(EffectDestroyer)
    ACTIONS(Destroythis, EffectDestroy, CandyTutorialSet)

    void EffectDestroy() { object().setActive(false); }
    void Destroythis();       // spares the effect that unlocks the candy booster
    void CandyTutorialSet();  // waits 1.5 seconds, and leaves the object at half its size
};

}  // namespace vantorel
