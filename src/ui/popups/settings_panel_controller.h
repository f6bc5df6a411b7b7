// The settings popup. Its rows work by themselves, and some belong to later modules.
#pragma once
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class SettingsPanelController : public PopOpenCloseAnim {
    COMPONENT_FROM(SettingsPanelController, PopOpenCloseAnim)

    void onOpening() override;
    void onClosed() override;
};

}  // namespace vantorel
