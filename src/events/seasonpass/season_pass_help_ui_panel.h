// Explains a season pass, and offers its dates in the calendar.
#pragma once
#include "engine/ui/text.h"
#include "events/seasonpass/season_pass_controller.h"

namespace vantorel {

class SeasonPassHelpUIPanel : public Component {
    COMPONENT(SeasonPassHelpUIPanel, passName)

    Ref<Text> passName;

    void OnButtonClick_ShowHint(const SeasonPassController&);
};

}  // namespace vantorel
