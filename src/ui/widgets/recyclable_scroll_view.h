// A LongList whose subclass supplies the rows.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/long_list.h"

namespace vantorel {

/// Add it after the ScrollView on the same object. It refills itself each time it is enabled.
class VerticleRecyclableScrollView : public LongList {
    COMPONENT_FROM(VerticleRecyclableScrollView, LongList)

    virtual int GetListCount() = 0;
    virtual void SetCell(Object& cell, int index) = 0;

    virtual void InitializeScrollView() {
        scrollTo(0);  // before refilling, or a shorter list would start out of sight
        show(GetListCount(), [this](Object& cell, int index) { SetCell(cell, index); });
        InitializeScrollStartPosition();
    }
    virtual void InitializeScrollStartPosition() {}  // override it to start at another row

    void onEnable() override { InitializeScrollView(); }
};

/// The same list as a grid.
class GridSupportVerticleRecyclableScrollView : public VerticleRecyclableScrollView {
    COMPONENT_FROM(GridSupportVerticleRecyclableScrollView, VerticleRecyclableScrollView, coloumnCount,
                   horizontalSpacing)

    int coloumnCount = 1, horizontalSpacing = 0;

    void InitializeScrollView() override;
};

}  // namespace vantorel
