// A particle emitter for steam, sparkles and confetti. It draws all its particles in one call.
#pragma once
#include <vector>

#include "engine/assets/picture_name.h"
#include "engine/base/random.h"
#include "engine/scene/component.h"
#include "engine/view/draw_tree.h"

namespace engine {

/// Ranges are "low high", or one number. Lengths are in units of the object: pixels below a canvas.
class Particles : public Component {
    COMPONENT(Particles, picture, layer, order, playing, rate, burst, duration, life, speed, direction, gravity, size,
              grow, spin, colours, realTime, trail)
    ACTIONS(play, stop, emit)

    PictureName picture;  // without one, particles are coloured squares
    SortingLayer layer;
    int order = 0;
    bool playing = true;
    float rate = 10;     // particles per second
    int burst = 0;       // particles emitted at once when it starts to play
    float duration = 0;  // seconds of emitting; 0: until stopped
    Vec2 life{1, 1};     // seconds
    Vec2 speed{1, 1};
    Vec2 direction{0, 360};  // degrees, 90 is up
    Vec2 gravity;
    Vec2 size{.2f, .2f};                                      // of the picture's longer side
    Vec2 grow{1, 1};                                          // the scale at a particle's birth and death
    Vec2 spin;                                                // degrees per second
    std::vector<Colour> colours{{1, 1, 1, 1}, {1, 1, 1, 0}};  // a gradient over a particle's life
    bool realTime = false;                                    // keeps running while game time is paused
    bool trail = false;  // particles stay where they were born when the object moves on

    void play();
    void stop();  // stops emitting; existing particles live on
    void emit(int count);
    int flying() const { return int(flying_.size()); }

    void onEnable() override;
    void onDisable() override { flying_.clear(); }
    void onLateUpdate(float seconds) override;
    void draw(Drawing&) override;

private:
    struct Particle {
        Vec2 at, speed;
        float angle, spin, size, age, life;
    };
    std::vector<Particle> flying_;
    std::vector<MeshVertex> corners_;
    Random random_;
    float owed_ = 0, played_ = 0;
    Transform last_;
};

}  // namespace engine
