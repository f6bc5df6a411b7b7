// Vectors, boxes, colours and transforms. y points up, and angles are in degrees counterclockwise.
#pragma once
#include <algorithm>
#include <cmath>
#include <cstdint>

namespace engine {

inline constexpr float PixelsPerUnit = 100;  // reference pixels in a world unit

struct Vec2 {
    float x = 0, y = 0;

    Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    Vec2 operator-() const { return {-x, -y}; }
    Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    Vec2 operator*(float f) const { return {x * f, y * f}; }
    Vec2 operator/(Vec2 o) const { return {x / o.x, y / o.y}; }
    Vec2 operator/(float f) const { return {x / f, y / f}; }
    Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    Vec2& operator-=(Vec2 o) { return *this = *this - o; }
    Vec2& operator*=(float f) { return *this = *this * f; }
    bool operator==(const Vec2&) const = default;
    float length() const { return std::hypot(x, y); }
};

inline constexpr Vec2 DesignedView{2424, 1080};  // the area that every window shows, in reference pixels

template <class T>
T lerp(T from, T to, float fraction) {
    return from + (to - from) * fraction;
}
inline float clamp01(float value) { return std::clamp(value, 0.f, 1.f); }

struct Box {
    Vec2 min, max;

    Vec2 size() const { return max - min; }
    Vec2 centre() const { return (min + max) * .5f; }
    /// {0, 0} is the lower left corner and {1, 1} the upper right one.
    Vec2 at(Vec2 fraction) const { return min + size() * fraction; }
    bool contains(Vec2 p) const { return p.x >= min.x && p.x <= max.x && p.y >= min.y && p.y <= max.y; }
    bool overlaps(const Box& o) const {
        return min.x < o.max.x && o.min.x < max.x && min.y < o.max.y && o.min.y < max.y;
    }
    bool operator==(const Box&) const = default;
};

struct Colour {
    float r = 1, g = 1, b = 1, a = 1;

    static constexpr Colour hex(uint32_t rrggbb, float alpha = 1) {
        return {float(rrggbb >> 16 & 255) / 255, float(rrggbb >> 8 & 255) / 255, float(rrggbb & 255) / 255, alpha};
    }
    Colour operator+(Colour o) const { return {r + o.r, g + o.g, b + o.b, a + o.a}; }
    Colour operator-(Colour o) const { return {r - o.r, g - o.g, b - o.b, a - o.a}; }
    Colour operator*(float f) const { return {r * f, g * f, b * f, a * f}; }
    Colour operator*(Colour o) const { return {r * o.r, g * o.g, b * o.b, a * o.a}; }
    Colour faded(float alpha) const { return {r, g, b, a * alpha}; }
    bool operator==(const Colour&) const = default;
};

/// A 2D affine transform: the local axes and origin, in the parent's coordinates.
struct Transform {
    Vec2 right{1, 0}, up{0, 1}, origin;

    static Transform of(Vec2 position, float degrees, Vec2 scale) {
        if (degrees == 0) return {{scale.x, 0}, {0, scale.y}, position};
        float angle = degrees * 0.01745329252f, c = std::cos(angle), s = std::sin(angle);
        return {{c * scale.x, s * scale.x}, {-s * scale.y, c * scale.y}, position};
    }
    Vec2 direction(Vec2 local) const { return right * local.x + up * local.y; }  // ignores the origin
    Vec2 operator()(Vec2 point) const { return direction(point) + origin; }
    Transform operator*(const Transform& inner) const {
        return {direction(inner.right), direction(inner.up), (*this)(inner.origin)};
    }
    float area() const { return right.x * up.y - right.y * up.x; }
    Vec2 scale() const { return {right.length(), up.length() * (area() < 0 ? -1.f : 1.f)}; }
    float degrees() const { return std::atan2(right.y, right.x) * 57.29577951f; }
    /// Converts a point from the parent's coordinates to local ones. Returns {0, 0} if the transform has no area.
    Vec2 inverse(Vec2 point) const {
        Vec2 d = point - origin;
        float a = area();
        return a == 0 ? Vec2{} : Vec2{(d.x * up.y - d.y * up.x) / a, (right.x * d.y - right.y * d.x) / a};
    }
};

}  // namespace engine
