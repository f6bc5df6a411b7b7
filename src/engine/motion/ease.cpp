/*
 * Turns a fraction of time into a fraction of change, by a named ease or by a curve through given
 * points. eased() splits the ease's number into a family and a direction and derives each
 * direction from the family's "in" form. Curve joins its points by cubic pieces, and its codec
 * keeps their times strictly rising, as the search in them needs.
 */
#include "engine/motion/ease.h"

#include <numbers>

namespace engine {

namespace {

constexpr float Pi = std::numbers::pi_v<float>;

// Each family is defined by its "in" form. "Out" mirrors it, and "in-out" plays both in half the time each.
enum Family { Sine, Quad, Cubic, Quart, Quint, Expo, Circ, Back, Elastic, Bounce };

float bounceOut(float t) {
    constexpr float Height = 7.5625f, Width = 2.75f;
    if (t < 1 / Width) return Height * t * t;
    if (t < 2 / Width) return t -= 1.5f / Width, Height * t * t + .75f;
    if (t < 2.5f / Width) return t -= 2.25f / Width, Height * t * t + .9375f;
    return t -= 2.625f / Width, Height * t * t + .984375f;
}

float in(Family family, float t, float overshoot, float period) {
    switch (family) {
        case Sine:
            return 1 - std::cos(t * Pi / 2);
        case Quad:
            return t * t;
        case Cubic:
            return t * t * t;
        case Quart:
            return t * t * t * t;
        case Quint:
            return t * t * t * t * t;
        case Expo:
            // The formula gives 2^-10 at 0, which would show as a small jump at the start.
            return t == 0 ? 0 : std::exp2(10 * (t - 1));
        case Circ:
            return 1 - std::sqrt(1 - t * t);
        case Back:
            // Dips below 0 first: with an overshoot of 1.70158, t = 0.5 gives about -0.088.
            return t * t * ((overshoot + 1) * t - overshoot);
        case Elastic:
            if (t == 0 || t == 1) return t;
            return -std::exp2(10 * (t - 1)) * std::sin((t - 1 - period / 4) * 2 * Pi / period);
        case Bounce:
            return 1 - bounceOut(1 - t);
    }
    return t;
}

}  // namespace

float eased(Ease ease, float part) {
    if (ease == Ease::Linear) return part;
    // The order of Ease must match Family, with In, Out and InOut in turn after Linear. InOutQuad
    // is 6: 5 / 3 is 1, Quad, and 5 % 3 is 2, in-out.
    auto family = Family((int(ease) - 1) / 3);
    switch ((int(ease) - 1) % 3) {
        case 0:
            return in(family, part, 1.70158f, .3f);
        case 1:
            return 1 - in(family, 1 - part, 1.70158f, .3f);
        default:  // twice as steep, so it swings further and slower to look the same
            if (part < .5f) return in(family, part * 2, 2.5949095f, .45f) / 2;
            return 1 - in(family, 2 - part * 2, 2.5949095f, .45f) / 2;
    }
}

Colour colourAt(const std::vector<Colour>& colours, float part) {
    if (colours.empty()) return {};
    // With three colours, 0.75 gives place 1.5, halfway between the second and the third. At 1
    // both indices are the last.
    float place = part * float(colours.size() - 1);
    size_t from = std::min(size_t(place), colours.size() - 1), to = std::min(from + 1, colours.size() - 1);
    return lerp(colours[from], colours[to], place - float(from));
}

float Curve::operator()(float time) const {
    if (points.empty()) return 0;
    // Finds the first point later than `time`, so the width below is above 0 and a time equal to a
    // point's gives exactly its value.
    auto next = std::upper_bound(points.begin(), points.end(), time, [](float t, Vec2 p) { return t < p.x; });
    if (next == points.begin()) return points.front().y;
    if (next == points.end()) return points.back().y;
    auto slope = [](Vec2 a, Vec2 b) { return b.x > a.x ? (b.y - a.y) / (b.x - a.x) : 0; };
    Vec2 a = next[-1], b = *next;
    float width = b.x - a.x, t = (time - a.x) / width;
    // An inner point takes the slope between its two neighbours, so both pieces meet there without
    // a kink; an end point takes that of its only piece.
    float leaving = next - 1 == points.begin() ? slope(a, b) : slope(next[-2], b);
    float arriving = next + 1 == points.end() ? slope(a, b) : slope(a, next[1]);
    float t2 = t * t, t3 = t2 * t;
    return a.y * (2 * t3 - 3 * t2 + 1) + b.y * (3 * t2 - 2 * t3) +
           width * (leaving * (t3 - 2 * t2 + t) + arriving * (t3 - t2));
}

void Codec<Curve>::read(const Data& data, Curve& curve, const Reading& how) {
    auto numbers = fromData<std::vector<float>>(data, how);
    if (numbers.size() % 2) throwWrongType(data, "pairs of time and value");
    curve.points.clear();
    for (size_t i = 0; i < numbers.size(); i += 2) {
        if (i && numbers[i] <= numbers[i - 2]) throwWrongType(data, "points in order of time");
        curve.points.push_back({numbers[i], numbers[i + 1]});
    }
}

Data Codec<Curve>::write(const Curve& curve, Enums enums) {
    std::vector<float> numbers;
    for (Vec2 p : curve.points) numbers.insert(numbers.end(), {p.x, p.y});
    return toData(numbers, enums);
}

}  // namespace engine
