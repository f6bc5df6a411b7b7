// A long list whose class knows what is in it.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/long_list.h"

namespace vantorel {

/// Stands behind the ScrollView on its object. It is filled anew each time it is switched on.
class VerticleRecyclableScrollView : public LongList {
    COMPONENT_FROM(VerticleRecyclableScrollView, LongList)

    virtual int GetListCount() = 0;
    virtual void SetCell(Object& cell, int index) = 0;

    virtual void InitializeScrollView() {
        scrollTo(0);  // while the old content is there: a shorter one would begin out of sight
        show(GetListCount(), [this](Object& cell, int index) { SetCell(cell, index); });
        InitializeScrollStartPosition();
    }
    virtual void InitializeScrollStartPosition() {}  // elsewhere than at the beginning

    void onEnable() override { InitializeScrollView(); }
};

}  // namespace vantorel
