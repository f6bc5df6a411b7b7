// The frame around the map: buttons at its sides, tabs and the play button below. It slides away while a panel is open.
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

    Ref<Object> LeftSideMenu, RightSideMenu;  // events add their buttons to them
    std::vector<Ref<Object>> top, bottom;

    /// False: something else than the levels is shown, say an event's own map.
    void UpdatePanelStatus(bool value);
    Signal<bool> OnUIHideShow;
    bool isShown() const { return wanted_ && !covered_; }

    void onWake() override;

private:
    void slide();
    bool wanted_ = true, covered_ = false;
    float away_ = 0;  // 0: in its place, 1: beyond the edge
    Tween sliding_;
};

}  // namespace vantorel
