/*
 * Shows one or two particle puffs at a given place, replacing any that are still visible.
 */
#include "levelplay/stations/click_wrong_particle.h"

#include "engine/scene/object.h"
#include "engine/scene/world.h"

namespace vantorel {

DEFINE_COMPONENT(ClickWrongParticle)

namespace {

void restart(Particles& puff, Vec2 where) {
    puff.object().setActive(false);  // removes the particles of the last puff
    // Moved while inactive, so the puff is already in its new place when it starts again.
    puff.object().setWorldPosition(where);
    puff.object().setActive(true);
}

}  // namespace

void ClickWrongParticle::onWake() { firstWins(instance, *this); }

void ClickWrongParticle::PlayWrongParticleOnBlock(Vec2 Pos, bool IsWrong2) const {
    restart(*WrongParticle1, Pos);
    if (IsWrong2) restart(*WrongParticle2, Pos);
}

}  // namespace vantorel
