// Shows the current truck and its street on a screen that all trucks share, such as the loading screen.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

/// It updates whenever it is switched on. All its references are optional.
class CurrentTruckView : public Component {
    COMPONENT(CurrentTruckView, street, truck, name)

    Ref<Object> street;  // every Image in it shows the street
    Ref<Image> truck;
    Ref<Text> name;

    void onEnable() override;
};

}  // namespace vantorel
