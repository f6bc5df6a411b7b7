// Shows the current truck's name and picture on the button that opens the list of trucks.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "ui/language/label.h"

namespace vantorel {

class TruckNameSetter : public Component {
    COMPONENT(TruckNameSetter, TruckNameText, picture)

    Ref<MultiLanguage_TextSet> TruckNameText;
    Ref<Image> picture;

    void SetTruckNameText();
    void onWake() override;
};

}  // namespace vantorel
