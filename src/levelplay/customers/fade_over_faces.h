// Turns a flying picture translucent while it passes a customer's face, so that it never hides one.
#pragma once
#include "core/vantorel.h"
#include "engine/sprites/particles.h"
#include "engine/sprites/sprite.h"

namespace vantorel {

class FadeOverFaces : public Component {
    COMPONENT(FadeOverFaces, picture, trail)

    Ref<Sprite> picture;
    Ref<Particles> trail;  // pauses over a face

    void onStart() override { trailRate_ = trail->rate; }
    void onLateUpdate(float) override;

private:
    float trailRate_ = 0;
};

}  // namespace vantorel
