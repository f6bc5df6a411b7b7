#include "kitchens/worktop.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/scene/game.h"
#include "engine/view/camera.h"

namespace vantorel {

DEFINE_COMPONENT(Worktop)

namespace {

// In world units. Beyond the greatest depth the stations would be too far apart, so the cupboards show.
constexpr float GreatestExtraDepth = 5.6f;
// Measured from the kitchen's upper edge: what stands behind the first line stays, what stands on the second follows
// the front edge.
constexpr float BackLine = 8.5f, FrontLine = 11.6f;

}  // namespace

void Worktop::onStart() { collect(object()); }

void Worktop::collect(const Object& row) {
    const Box kitchen = object().box();
    for (Object* thing : row.children()) {
        if (thing->box().size().x > kitchen.size().x / 2) {
            collect(*thing);
            continue;
        }
        const float foot = kitchen.max.y - object().world().inverse(thing->world()(thing->box().min)).y;
        const float share = std::min((foot - BackLine) / (FrontLine - BackLine), 1.f);
        if (share > 0) things_.push_back({thing, share / row.world().up.length()});
    }
}

void Worktop::onLateUpdate(float) {
    const float windowBottom = object().world().inverse(viewTransform()(state<View>().size * -.5f)).y;
    const float wanted = std::clamp(object().box().min.y - windowBottom, 0.f, GreatestExtraDepth);
    if (std::abs(wanted - extraDepth_) < 1 / PixelsPerUnit) return;
    const float change = wanted - std::exchange(extraDepth_, wanted);
    surface->size.y += change;
    surface->setActive(extraDepth_ > 1 / PixelsPerUnit);
    for (const Thing& thing : things_)
        if (thing.object) thing.object->position.y -= change * thing.share;
}

}  // namespace vantorel
