// Shows the current truck's name and picture on the button that opens the list of trucks.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"

namespace vantorel {

class TruckNameSetter : public Component {
    COMPONENT(TruckNameSetter, TruckNameText, picture)

    Ref<Text> TruckNameText;
    Ref<Image> picture;

    void SetTruckNameText();
    void onWake() override;
};

}  // namespace vantorel
