// A label that leads to the players' community.
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/ui/text.h"

namespace vantorel {

/// A button beside it makes the whole label a link. Without one, only the links inside the text lead there.
class LiveSupportLink : public Component {
    COMPONENT(LiveSupportLink, textUI, textString)
    ACTIONS(OnClickLink)

    Ref<Text> textUI;
    std::string textString = "{0}";  // an English text; {0} stands for the address

    void OnClickLink();

    void onWake() override;
    void onEnable() override { refresh(); }

private:
    void refresh();
};

}  // namespace vantorel
