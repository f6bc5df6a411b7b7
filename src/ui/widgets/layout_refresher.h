// Runs the layout at once instead of at the end of the frame, for code that measures what it has just filled.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/game.h"
#include "engine/view/layout.h"

namespace vantorel {

class LayoutRefresher : public Component {
    COMPONENT(LayoutRefresher)
    ACTIONS(OnRefreshLayout)

    void OnRefreshLayout() { layoutNow(object()); }                  // its object and all below
    static void RaiseOnLayoutRefresh() { state<Layouts>().step(); }  // the whole interface
};

}  // namespace vantorel
