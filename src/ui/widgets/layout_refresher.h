// Everything is laid out at the end of each frame. Who measures what it has just filled wants it at once.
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
