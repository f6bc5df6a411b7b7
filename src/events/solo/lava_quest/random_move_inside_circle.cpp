// Lets a decoration drift inside a circle.
#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "ui/decoration/drifting.h"

namespace vantorel {

class RandomMoveInsideCircle : public Component {
    COMPONENT(RandomMoveInsideCircle, circleRadious, moveSpeed, myPosition)

    float circleRadious = 0;
    float moveSpeed = 1;  // the seconds from one point to the next
    Vec2 myPosition;      // the middle; the object's own position unless it is set

    void onEnable() override {
        if (myPosition.length() < 1e-5f) myPosition = object().position;
        drift();
    }

private:
    Routine drift() {
        for (;;) {
            Random& random = decorationRandom();
            const float angle = random.range(0.f, 2 * std::numbers::pi_v<float>);
            const float distance = std::sqrt(random.range(0.f, 1.f)) * circleRadious;
            const Vec2 target = myPosition + Vec2{std::cos(angle), std::sin(angle)} * distance;
            co_await moveTo(object(), target, std::max(.1f, moveSpeed)).ease(Ease::Linear).realTime();
        }
    }
};

DEFINE_COMPONENT(RandomMoveInsideCircle)

}  // namespace vantorel
