// The row in the settings that opens the privacy form.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"

namespace vantorel {

/// Put it on an object that has a Button. It disables the button in a run without an ad network, which has no form.
class PrivacyRow : public Component {
    COMPONENT(PrivacyRow)
    ACTIONS(open)

    void open();
    void UpdatePrivacyButton();

    void onEnable() override { UpdatePrivacyButton(); }
};

}  // namespace vantorel
