/*
 * Plays the flights of boosters as short-lived objects. Each function builds a Flight, which
 * creates the object and queues a curve and a burst, then adds its own steps and finishes with
 * vanish, which destroys the object. The Flight is a local variable that is gone long before the
 * animation ends, so the queued steps refer to the created object and never to the Flight.
 */
#include "levelplay/serving/booster_flights.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/game_utilities.h"
#include "engine/loading/scenes.h"
#include "engine/motion/tween.h"
#include "engine/scene/world.h"
#include "engine/sprites/particles.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {
namespace {

/// A flying booster, made from a template that is based on levelplay/booster_flight.
struct Flight {
    Object& body;
    Object& picture;
    Sequence steps;

    /// Starts with a curve that `bend` pulls aside, and a burst at its end.
    Flight(const char* look, Vec2 from, Vec2 bend, Vec2 to, float seconds)
        : body(create(look, world().scene())), picture(body.need("Picture")), steps(body) {
        body.setWorldPosition(from);
        // Captures the object by reference and the points by value, because this runs after the
        // constructor has returned.
        auto follow = [&flying = body, from, bend, to](float part) {
            flying.setWorldPosition(GameUtilities::GetQuadraticCurvePoint(from, bend, to, part));
        };
        steps.append(change(body, 0, 1, seconds, follow).ease(Ease::Linear));
        steps.call([&flying = body] { flying.need("Burst").setActive(true); });
    }

    void stopTrail() {
        steps.call([&flying = body] { flying.need("Trail").need<Particles>().stop(); });
    }

    /// Ends the flight, and leaves the particles time to fade.
    void vanish() {
        stopTrail();
        steps.append(scaleTo(picture, 0, .15f)).wait(.7f).call([&flying = body] { destroy(flying); });
    }
};

}  // namespace

void InstaServeMoveEffect(Vec2 from, Vec2 counter) {
    constexpr float Seconds = .5f, RingSeconds = .5f;
    // Half the distance sets how far the curve swings out. From (0, 0) to (6, 8) the distance is
    // 10, so the bend lies at x = 6 + 5 = 11 and y = max(0 - 5, 8 - 2) = 6.
    const float half = std::hypot(counter.x - from.x, counter.y - from.y) / 2;
    Flight bell("levelplay/bell_flight", from, {counter.x + half, std::max(from.y - half, counter.y - 2)}, counter,
                Seconds);
    // Inserted at time 0, the growth runs alongside the curve and ends with it.
    bell.steps.insert(0, scaleTo(bell.picture, 1.9f, Seconds));
    // The trail stops on landing, before the ringing; vanish would stop it only afterwards.
    bell.stopTrail();
    // The factor 1 - part lets the swing fade from 22 to 0, so the bell ends upright.
    auto ring = [&picture = bell.picture](float part) { picture.rotation = 22 * (1 - part) * std::sin(part * 25); };
    bell.steps.call([] { SoundManager::PlayGameplayAudios(SoundManager::CommonTap); })
        .append(change(bell.picture, 0, 1, RingSeconds, ring).ease(Ease::Linear));
    bell.vanish();
}

void ServeMagicBoosterParticle(Vec2 from, Vec2 counter) {
    constexpr float RiseSeconds = .7f;
    Flight star("levelplay/magic_flight", from, (from + counter) / 2 - Vec2{0, 1.5f}, counter, MagicFlightSeconds);
    // Begins exactly at the counter, where the curve ended. The sine makes one and a half waves:
    // at part 1/6 the star is .45 to the side and .5 up, and at part 1 it is back in line, 3 up.
    auto rise = [&body = star.body, counter](float part) {
        body.setWorldPosition(counter + Vec2{.45f * std::sin(part * 3 * std::numbers::pi_v<float>), 3 * part});
    };
    // The turn spans both phases, .4 + .7 = 1.1 seconds.
    star.steps.append(change(star.body, 0, 1, RiseSeconds, rise).ease(Ease::Linear))
        .insert(0, turnBy(star.picture, 720, MagicFlightSeconds + RiseSeconds));
    star.vanish();
}

void CandyMoveToDestination(Vec2 from, Vec2 bar) {
    Flight candy("levelplay/candy_flight", from, (from + bar) / 2 - Vec2{0, 1.5f}, bar, CandyFlightSeconds);
    // Starts large and shrinks to .7 in flight; vanish takes it from there to 0.
    candy.picture.scale = {1.8f, 1.8f};
    candy.steps.insert(0, scaleTo(candy.picture, .7f, CandyFlightSeconds).ease(Ease::InQuad))
        .insert(0, turnBy(candy.picture, 360, CandyFlightSeconds));
    candy.vanish();
}

}  // namespace vantorel
