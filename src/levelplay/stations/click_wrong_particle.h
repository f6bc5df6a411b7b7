// Puffs that a kitchen can show where a tap does nothing.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/sprites/particles.h"

namespace vantorel {

class ClickWrongParticle : public Component {
    COMPONENT(ClickWrongParticle, WrongParticle1, WrongParticle2)

    static inline Ref<ClickWrongParticle> instance;

    Ref<Particles> WrongParticle1, WrongParticle2;

    /// Restarts the first puff at a world position, and with `IsWrong2` also the second.
    void PlayWrongParticleOnBlock(Vec2 Pos, bool IsWrong2) const;

    void onWake() override;
};

}  // namespace vantorel
