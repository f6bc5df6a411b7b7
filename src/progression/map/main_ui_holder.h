// The buttons and tabs around the map. They slide off the screen while a popup is open.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/motion/tween.h"
#include "engine/scene/component.h"
#include "engine/scene/object.h"

namespace vantorel {

class MainUIHolder : public Component {
    COMPONENT(MainUIHolder, LeftSideMenu, RightSideMenu, top, bottom)

    static inline Ref<MainUIHolder> instance;

    Ref<Object> LeftSideMenu, RightSideMenu;  // events add their buttons here
    std::vector<Ref<Object>> top, bottom;

    /// Pass false to hide them while something else replaces the map, such as an event's own map.
    void UpdatePanelStatus(bool value);
    Signal<bool> OnUIHideShow;
    bool isShown() const { return wanted_ && !covered_; }

    void onWake() override;

private:
    void slide();
    bool wanted_ = true, covered_ = false;
    float away_ = 0;  // 0 is on screen, 1 is beyond the edge
    Tween sliding_;
};

}  // namespace vantorel
