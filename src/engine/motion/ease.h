// How a change is spread over its time: ready-made eases and curves drawn by hand.
#pragma once
#include <vector>

#include "engine/data/describe.h"

namespace engine {

ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart,
     OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc,
     InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce)

/// How much of the change is done after this part of the time. Back and elastic ones swing beyond 0 or 1.
float eased(Ease, float part);

/// The colour at this part of the way through all of them.
Colour colourAt(const std::vector<Colour>&, float part);

/// A smooth line through points, in order of time. Written as pairs: curve="0 0  0.6 1.2  1 1".
struct Curve {
    std::vector<Vec2> points;  // x: time, y: value

    float operator()(float time) const;  // before the first and behind the last point it stays level
    bool operator==(const Curve&) const = default;
};

template <>
struct Codec<Curve> {
    static void read(const Data&, Curve&, const Reading&);
    static Data write(const Curve&, Enums);
};

}  // namespace engine
