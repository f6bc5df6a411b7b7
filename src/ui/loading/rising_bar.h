// A bar that rises to what is done, with its percentage and something that rides on it.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Stands on the track. Goes on while the game's time stands still.
class RisingBar : public Component {
    COMPONENT(RisingBar, fill, percent, rider, pace)

    Ref<Object> fill;   // lies in the track, from its left end
    Ref<Text> percent;  // "45%"
    Ref<Object> rider;  // its pivot keeps to the end of the fill
    float pace = 1;     // full bars a second

    void riseTo(float part);  // a lower one is taken at once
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
