// Opens the mailbox with the lives for the player, and shows their number. The template social/teams/inbox_button.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"

namespace vantorel {

class InboxButton : public Component {
    COMPONENT(InboxButton, button, mailIndicator, count, needsLives)
    ACTIONS(MailBoxPanelOn)

    Ref<Button> button;
    Ref<Object> mailIndicator;  // shown while lives wait
    Ref<Text> count;
    bool needsLives = false;  // can't be tapped while the mailbox of a signed-in player is empty

    void MailBoxPanelOn();
    void onEnable() override;

private:
    void SetInboxLivesCount();
};

}  // namespace vantorel
