/*
 * Remembers for a short while which buttons lay where, so that a tap can be compared with what its
 * point showed a moment ago. After othersAct(), update() takes sights of the interface at
 * intervals until end_, and hasReplaced() searches those that are still kept. update() must run in
 * each frame, since it alone moves the clock by which sights are taken and dropped.
 */
#include "engine/input/recent_buttons.h"

#include <algorithm>

#include "engine/scene/game.h"
#include "engine/view/camera.h"

namespace engine {

namespace {
// Real seconds.
constexpr double BetweenSights = .1;
constexpr double AfterOwnAct = .3;  // until the screen shows what it has brought
constexpr double UntilShown = 5;    // what others have done, as the game may have to load something first

TouchHandler* listAround(Object& part) { return firstUpwards(&part, &TouchHandler::scrolls); }
}  // namespace

void RecentButtons::othersAct() {
    end_ = now_ + UntilShown;
    if (now_ >= next_) look();
}

void RecentButtons::update() {
    now_ += std::min(double(gameClock().realDelta), BetweenSights);
    // A sight stays for .6 + .1 = .7 seconds. The extra interval makes up for the gap between two
    // sights, so that they reach back over the whole reaction time.
    std::erase_if(sights_, [&](const Sight& sight) { return now_ - sight.time >= ReactionTime + BetweenSights; });
    if (now_ < end_ && now_ >= next_) look();
}

void RecentButtons::forget() {
    sights_.clear();
    // Until then neither othersAct() nor update() looks, so no sight shows a button that her own
    // act is about to replace.
    next_ = now_ + AfterOwnAct;
}

void RecentButtons::look() {
    next_ = now_ + BetweenSights;
    Sight sight{now_, viewTransform().origin, {}};
    for (TouchSearch::Hit& hit : TouchSearch::at({})) {
        if (!hit.inCanvas) continue;
        Object& touched = hit.component->object();
        TouchHandler* button = firstUpwards(&touched, [](const TouchHandler& handler) { return handler.takes({}); });
        if (button && (button->scrolls() || !button->canBeTouched())) button = nullptr;
        // A hit without a button is kept too, because it covers what lies beneath it: at() stops
        // at the first hit.
        sight.all.push_back({button, button != nullptr, listAround(touched), hit.area, std::move(hit.clips)});
    }
    sights_.push_back(std::move(sight));
}

const RecentButtons::Seen* RecentButtons::Sight::at(Vec2 point) const {
    const auto contains = [&](const TouchSearch::Area& area) { return area.contains(point); };
    const auto found = std::ranges::find_if(
        all, [&](const Seen& seen) { return contains(seen.area) && std::ranges::all_of(seen.clips, contains); });
    return found == all.end() ? nullptr : &*found;
}

bool RecentButtons::hasReplaced(TouchHandler& button, Vec2 position) const {
    if (sights_.empty()) return false;
    const TouchHandler* list = listAround(dynamic_cast<Component&>(button).object());
    return std::ranges::any_of(sights_, [&](const Sight& sight) {
        if (sight.camera != viewTransform().origin) return false;  // the player moves the map
        const Seen* former = sight.at(position);
        // A former button that has been destroyed still counts as another one, since isButton
        // outlives the Ref.
        const bool isAnother = former && former->isButton && !(former->button == &button);
        return isAnother && !(list && former->list == list);
    });
}

}  // namespace engine
