// A progress bar that fills smoothly, with a percentage and a marker that follows its end.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Goes on the bar's track object. It keeps running while game time is paused.
class RisingBar : public Component {
    COMPONENT(RisingBar, fill, percent, rider, pace)

    Ref<Object> fill;   // grows from the left end of the track
    Ref<Text> percent;  // "45%"
    Ref<Object> rider;  // its pivot follows the end of the fill
    float pace = 1;     // full bars per second

    void riseTo(float part);  // 0 to 1; a lower value is shown at once
    void set(float part);
    float value() const { return value_; }
    bool hasArrived() const { return value_ == target_; }

    void onEnable() override { show(); }
    void onUpdate(float) override;

private:
    void show();
    float value_ = 0, target_ = 0;
};

}  // namespace vantorel
