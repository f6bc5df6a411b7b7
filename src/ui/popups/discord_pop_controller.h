// The invitation to where players talk to each other and to the makers.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Stands beside the popup's PopOpenCloseAnim, which opens and closes it.
class DiscordPopController : public Component {
    COMPONENT(DiscordPopController, discordTxt)
    ACTIONS(OpenDiscordLinkClick)

    Ref<Text> discordTxt;  // shows the address, for who wants to type it elsewhere

    void OpenDiscordLinkClick();
    void onStart() override;
};

}  // namespace vantorel
