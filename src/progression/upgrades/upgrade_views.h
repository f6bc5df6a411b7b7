// The picture and the values of a kitchen item, as the upgrade screen and the start popup show them.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "leveldata/item_master.h"

namespace vantorel {

class UpgradePicture : public Component {
    COMPONENT(UpgradePicture, picture, dish)

    Ref<Image> picture;
    Ref<Image> dish;  // on a plate, because the plates of a kitchen all look alike

    void Show(const ItemMaster&, int level, float alpha = 1);
};

/// Shows one value at each upgrade level, such as "6 s, 4 s, 2 s", with an arrow that points at the next one.
class UpgradeValue : public Component {
    COMPONENT(UpgradeValue, steps, fill, onlyNext)

    Ref<Object> steps;      // gets a child for each value
    Ref<Object> fill;       // lies behind the levels that the player owns
    bool onlyNext = false;  // true: it shows only the current and the next value, and nothing if they are equal

    /// `values` has an entry for each upgrade level, and the object is hidden if it is empty. `format` has a {0}.
    void Show(const std::vector<int>& values, int level, const std::string& format = "{0}");
};

}  // namespace vantorel
