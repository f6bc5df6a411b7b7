// Detects the double or triple tap that throws food away.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Each component whose food can be thrown away has one.
class MultiTap {
public:
    static constexpr float NextTouchTime = 0.5f;  // all taps must come within this many game seconds
    /// The number of taps that is needed. It is stored in the save and defaults to 2.
    static int TouchCount();
    static void setTouchCount(int);

    /// Call it on every release. `throwAway` runs at the end of NextTouchTime if there were enough taps.
    void count(Component& tapped, std::function<void()> throwAway);
    void forget();

private:
    int taps_ = 0, series_ = 0;
    double end_ = 0;  // the game time at which the current series of taps ends
};

}  // namespace vantorel
