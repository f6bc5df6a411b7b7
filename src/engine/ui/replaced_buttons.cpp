#include "engine/ui/replaced_buttons.h"

#include <algorithm>

#include "engine/scene/game.h"

namespace engine {

DEFINE_COMPONENT(ReplacedButtons)
DEFINE_COMPONENT(NewButtons)

namespace {
// Real seconds from a tap that hides a button until the server's answer shows another.
constexpr double LongestAnswer = 2;
// The player knows where a button is that her own tap has brought, such as that of a tab.
constexpr double AfterOwnTap = .3;
}  // namespace

bool ReplacedButtons::hasJustChanged(Vec2 position) const {
    const double now = gameClock().realTime;
    const auto wasSwitched = [&](bool on) {
        return std::ranges::any_of(places_, [&](const Place& place) {
            if (!place.button || place.button->running() != on) return false;
            const double since = place.isShown == on ? place.since : now;  // switched in this frame
            const double seconds = !on ? LongestAnswer : place.byOwnTap ? AfterOwnTap : ReactionTime;
            return now - since < seconds &&
                   place.button->touchArea().contains(place.button->object().world().inverse(position));
        });
    };
    return (wasSwitched(true) && wasSwitched(false)) || (outer() && outer()->hasJustChanged(position));
}

std::string ReplacedButtons::entryOf(const Object& part) const { return outer() ? outer()->entryOf(part) : ""; }

/// Looks at the end of a frame, because whoever fills a row may switch a button on and off within one. A list inside
/// answers for its own rows, which may lie hidden beneath a button.
void ReplacedButtons::onLateUpdate(float) {
    if (places_.empty())
        for (Button* button : object().allInChildren<Button>(true))
            if (button->object().getInParents<MovingContent>() == this) places_.push_back({button, button->running()});
    const bool byOwnTap = std::ranges::any_of(state<Input>().touches(), &Touch::released);
    for (Place& place : places_)
        if (place.button && place.button->running() != place.isShown)
            place = {place.button, !place.isShown, gameClock().realTime, byOwnTap};
}

const MovingContent* ReplacedButtons::outer() const {
    return object().parent() ? object().parent()->getInParents<MovingContent>() : nullptr;
}

// ---- buttons that appear

void NewButtons::onEnable() { shownAt_ = gameClock().realTime; }
bool NewButtons::hasJustChanged(Vec2) const { return gameClock().realTime < shownAt_ + ReactionTime; }

}  // namespace engine
