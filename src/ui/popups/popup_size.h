// In a window that is less wide than the reference, popups grow into the room above and below them.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/view/layout.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Returns the scale of an open popup. What sticks out of it, such as tabs and close buttons, stays on the screen.
float popupSize(const Object& panel);

/// Resizes the open popups with the space that they have. It belongs to the object that holds them.
class PopupSizes : public Arranged {
    COMPONENT_FROM(PopupSizes, Arranged)

    void onWake() override;
    bool arrange() override;

private:
    std::vector<Ref<PopOpenCloseAnim>> opened_;  // without those that are still growing in
    Vec2 space_;
};

}  // namespace vantorel
