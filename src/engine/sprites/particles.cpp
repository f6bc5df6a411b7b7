/*
 * Emits, moves and draws particles that live in the coordinates of their object. onLateUpdate
 * turns elapsed time into owed particles, which emit creates, then ages them all and removes the
 * dead; draw builds one list of triangles from the rest.
 */
#include "engine/sprites/particles.h"

#include <array>
#include <functional>
#include <string>

#include "engine/draw/quality.h"
#include "engine/motion/ease.h"
#include "engine/scene/game.h"

namespace engine {

DEFINE_COMPONENT(Particles)

namespace {
/// Returns how many of the wanted particles are drawn.
float share() { return drawingQuality == Quality::Lowest ? .5f : 1; }
}  // namespace

void Particles::onEnable() {
    random_ = Random(std::hash<std::string>()(object().path()));  // unlike its neighbours, but the same in every run
    last_ = object().world();
    if (playing) play();
}

void Particles::play() {
    playing = true;
    owed_ = played_ = 0;
    emit(burst);
}

void Particles::stop() { playing = false; }

void Particles::emit(int count) {
    auto any = [&](Vec2 range) { return random_.range(range.x, range.y); };
    Box area = object().box();
    // A positive count adds at least one, so a single particle survives the lowest quality.
    // Fractions stay owed: emit(5) at half share adds 2.5, so two are born and .5 is carried over.
    if (count > 0) owed_ += std::max(float(count) * share(), 1.f);
    for (; owed_ >= 1; owed_--) {
        Vec2 towards = Transform::of({}, any(direction), {1, 1}).right;
        // The minimum life keeps draw from dividing by zero.
        flying_.push_back({area.at({any({0, 1}), any({0, 1})}), towards * any(speed), 0, any(spin), any(size), 0,
                           std::max(any(life), .01f)});
    }
}

void Particles::onLateUpdate(float gameSeconds) {
    float seconds = realTime ? gameClock().realDelta : gameSeconds;
    if (playing && duration > 0 && (played_ += seconds) > duration) stop();
    if (playing) {
        owed_ += rate * seconds * share();
        emit(0);
    }
    if (trail) {
        Transform now = object().world();
        // Goes to the world by the former transform and back by the new one, which cancels the
        // object's movement.
        for (Particle& p : flying_) p.at = now.inverse(last_(p.at));
        last_ = now;
    }
    for (Particle& p : flying_) {
        p.age += seconds;
        p.speed += gravity * seconds;
        p.at += p.speed * seconds;
        p.angle += p.spin * seconds;
    }
    std::erase_if(flying_, [](const Particle& p) { return p.age >= p.life; });
}

void Particles::draw(Drawing& drawing) {
    if (flying_.empty() || drawing.touches) return;
    const Picture* shown = picture.get();
    // Scales the longer side to 1: a picture of 200 by 100 gives 1 by .5.
    Vec2 shape = shown ? shown->size / std::max(shown->size.x, shown->size.y) : Vec2{1, 1};

    corners_.clear();
    for (const Particle& p : flying_) {
        float part = p.age / p.life;
        Colour colour = drawing.tint * colourAt(colours, part);
        Transform place =
            drawing.transform * Transform::of(p.at, p.angle, shape * (p.size * lerp(grow.x, grow.y, part) * .5f));
        // Two triangles form a square. Corners from 0 to 1 serve as picture coordinates, and are
        // stretched to -1 to 1 for the place.
        for (Vec2 corner : std::array<Vec2, 6>{{{0, 0}, {1, 0}, {1, 1}, {0, 0}, {1, 1}, {0, 1}}})
            corners_.push_back({place(corner * 2 - Vec2{1, 1}), corner, colour});
    }
    drawing.sorted(drawing.own(layer, order), [&] { drawing.painter.triangles(shown, corners_); });
}

}  // namespace engine
