// Resizes a scroll area to fit its content, up to a limit.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/ui/scroll_view.h"
#include "engine/view/layout.h"
#include "ui/widgets/layout_refresher.h"

namespace vantorel {

/// The content must size itself, with a Layout and a FitSize; the area follows it in every frame. Scrolling is
/// enabled only while the content doesn't fit.
class ScrollMaintainer : public Arranged {
    COMPONENT_FROM(ScrollMaintainer, Arranged, scrollRect, ScrollParent, IsSetY, Min_X_Size, Max_X_Size, OffsetSpace)
    ACTIONS(UpdateScroll, SetMaxSize)

    Ref<ScrollView> scrollRect;
    Ref<Object> ScrollParent;                  // the object to resize
    bool IsSetY = false;                       // true: sets the height; false: the width
    float Min_X_Size = 150, Max_X_Size = 999;  // limits for the width or the height
    float OffsetSpace = 154;                   // added to the content's height

    void UpdateScroll() { LayoutRefresher::RaiseOnLayoutRefresh(); }  // now, not at the frame's end
    void SetMaxSize(float);
    bool measure() override;
};

/// Chooses a ScrollMaintainer's limit by the shape of the screen.
class SetMaxHeightForScroll : public Component {
    COMPONENT(SetMaxHeightForScroll, callOnSwitchOn, premadeValues, scrollMaintainer, currentType)
    ACTIONS(SetMaxValueInScrollmantainer)
    INNER_ENUM(DeviceType, Normal = 0, Tablet = 1, slim = 2)

    struct DeviceTypeAndMaxSize {
        DeviceType type = DeviceType::Normal;
        float valueToSet = 0;
        float aspectRatioToCompare = 0;  // the least height divided by width
        RECORD(DeviceTypeAndMaxSize, type, valueToSet, aspectRatioToCompare)
    };

    bool callOnSwitchOn = false;
    std::vector<DeviceTypeAndMaxSize> premadeValues;  // the first that fits applies, so list tall screens first
    Ref<ScrollMaintainer> scrollMaintainer;
    DeviceType currentType = DeviceType::Normal;

    void SetMaxValueInScrollmantainer();
    void onEnable() override;
};

}  // namespace vantorel
