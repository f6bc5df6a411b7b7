// Easing functions and hand-made curves.
#pragma once
#include <vector>

#include "engine/data/describe.h"

namespace engine {

ENUM(Ease, Linear, InSine, OutSine, InOutSine, InQuad, OutQuad, InOutQuad, InCubic, OutCubic, InOutCubic, InQuart,
     OutQuart, InOutQuart, InQuint, OutQuint, InOutQuint, InExpo, OutExpo, InOutExpo, InCirc, OutCirc, InOutCirc,
     InBack, OutBack, InOutBack, InElastic, OutElastic, InOutElastic, InBounce, OutBounce, InOutBounce)

/// Maps a fraction of the time to a fraction of the change. Back and elastic eases overshoot 0 or 1.
float eased(Ease, float part);

/// Samples a gradient of evenly spaced colours at a position from 0 to 1.
Colour colourAt(const std::vector<Colour>&, float part);

/// A smooth line through points, in order of time. Written as pairs: curve="0 0  0.6 1.2  1 1".
struct Curve {
    std::vector<Vec2> points;  // x: time, y: value

    float operator()(float time) const;  // constant before the first and after the last point
    bool operator==(const Curve&) const = default;
};

template <>
struct Codec<Curve> {
    static void read(const Data&, Curve&, const Reading&);
    static Data write(const Curve&, Enums);
};

}  // namespace engine
