/*
 * Plays a short chain of scale changes on a click or on request, cutting off one that is still
 * running.
 */
#include "ui/widgets/click_animation.h"

#include "engine/ui/button.h"

namespace vantorel {

DEFINE_COMPONENT(ClickAnimation)

namespace {
struct Step {
    float scale, seconds;
};
// SelectSize is the index, so the rows follow the enum's order. Each ends at scale 1, which
// restores the object's size.
const std::vector<Step> Jumps[] = {
    {{.9f, .05f}, {1, .05f}},
    {{.95f, .1f}, {1.12f, .05f}, {1, .2f}},
    {{1.1f, .1f}, {.95f, .1f}, {1, .1f}},
    {{1.15f, .1f}, {.95f, .1f}, {1, .1f}},
    {{1.4f, .1f}, {.85f, .1f}, {1, .1f}},
};
}  // namespace

void ClickAnimation::onWake() {
    if (auto* button = object().get<Button>()) button->click.add(*this, [this] { DoClickAnimation(); });
}

void ClickAnimation::DoClickAnimation() {
    moving_.kill();
    Sequence jump(*this);
    for (Step step : Jumps[int(SelectSize)]) jump.append(scaleTo(object(), step.scale, step.seconds));
    moving_ = jump.realTime();
}

}  // namespace vantorel
