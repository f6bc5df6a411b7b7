/*
 * Rebuilds the picture name of each sprite under the figure from the drawing, the sprite's own
 * group and the colours, and finds the point just above the head.
 */
#include "levelplay/customers/person.h"

#include <algorithm>

#include "engine/assets/media.h"
#include "engine/loading/scenes.h"
#include "engine/scene/game.h"
#include "engine/scene/object.h"
#include "engine/sprites/sprite.h"

namespace vantorel {

DEFINE_COMPONENT(Person)

Vec2 Person::faceCentre() const {
    constexpr Vec2 AboveTheNeck{0, .75f};
    const bool isSeated = object().find("Seat") != nullptr;
    return object().need(isSeated ? "Seat/Rider/Head" : "Figure/Body/Head").worldPosition() +
           AboveTheNeck * object().world().scale().y;
}

void Person::dress() {
    for (Sprite* part : object().allInChildren<Sprite>(true)) {
        const std::string& present = part->picture.name();
        // The group lies between '#' and '|': "customer_woman#cap|X" gives "cap". Without a '#',
        // npos + 1 is 0, so the search starts at the name's beginning.
        std::string group = present.substr(present.find('#') + 1);
        group = group.substr(0, group.find('|'));
        std::string wanted = drawing + "#" + group + (colours.empty() ? "" : "|" + colours);
        bool choice = group == "glasses" || group == "beard" || group == "cap";
        bool shown = pictures().has(wanted) && (!choice || std::ranges::count(wears, group));
        if (shown) {
            part->picture = wanted;
            state<Scenes>().prepare.raise(part->object());
        }
        part->setEnabled(shown);
    }
}

}  // namespace vantorel
