// The flights of the three serve boosters, from their buttons to the customers. The points are world positions.
#pragma once
#include "core/vantorel.h"
#include "engine/base/math.h"

namespace vantorel {

constexpr float MagicFlightSeconds = .4f, CandyFlightSeconds = .6f;

/// A bell swings onto the counter and rings there.
void InstaServeMoveEffect(Vec2 from, Vec2 counter);
/// A shooting star dives to the counter, and then sways up through the order.
void ServeMagicBoosterParticle(Vec2 from, Vec2 counter);
/// A large candy tumbles to the patience bar and shrinks onto it.
void CandyMoveToDestination(Vec2 from, Vec2 bar);

}  // namespace vantorel
