// Some quick taps throw a thing away; the player chooses whether two or three.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Kept by whatever can be thrown away.
class MultiTap {
public:
    static constexpr float NextTouchTime = 0.5f;  // game seconds in which all taps have to come
    /// Stored, and 2 until the player chooses.
    static int TouchCount();
    static void SetTouchCount(int);

    /// Call it at every release. `throwAway` runs when the time is over and the taps were enough.
    void count(Component& tapped, std::function<void()> throwAway);
    void forget();

private:
    int taps_ = 0, series_ = 0;
    double end_ = 0;  // of the series, in game time
};

}  // namespace vantorel
