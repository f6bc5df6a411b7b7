// A scroll area that is as long as its content until that no longer fits.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/scroll_view.h"
#include "engine/view/layout.h"
#include "ui/widgets/layout_refresher.h"

namespace vantorel {

/// The content finds its own size, with a Layout and a FitSize. This keeps up with it by itself. The area can be
/// scrolled only while something of it is out of sight.
class ScrollMaintainer : public Arranged {
    COMPONENT_FROM(ScrollMaintainer, Arranged, scrollRect, ScrollParent, IsSetY, Min_X_Size, Max_X_Size, OffsetSpace)
    ACTIONS(UpdateScroll, SetMaxSize)

    Ref<ScrollView> scrollRect;
    Ref<Object> ScrollParent;                  // what gets the size
    bool IsSetY = false;                       // its height, else its width
    float Min_X_Size = 150, Max_X_Size = 999;  // for either
    float OffsetSpace = 154;                   // more height than the content's

    void UpdateScroll() { LayoutRefresher::RaiseOnLayoutRefresh(); }  // now, not at the frame's end
    void SetMaxSize(float);
    bool measure() override;
};

}  // namespace vantorel
