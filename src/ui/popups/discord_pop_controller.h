// The popup that invites the player to the game's community.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/component.h"
#include "engine/ui/text.h"

namespace vantorel {

/// The PopOpenCloseAnim on the same object opens and closes it.
class DiscordPopController : public Component {
    COMPONENT(DiscordPopController, discordTxt)
    ACTIONS(OpenDiscordLinkClick)

    Ref<Text> discordTxt;  // shows the address, so that the player can type it on another device

    void OpenDiscordLinkClick();
    void onStart() override;
};

}  // namespace vantorel
