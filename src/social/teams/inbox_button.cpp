/*
 * Shows how many lives wait in the mailbox, and counts again whenever LifeDocListener reports a
 * change. The number is 0 for a guest, the one saved last until the mail is loaded, and then the
 * real one, which is saved in turn.
 */
#include "social/teams/inbox_button.h"

#include "accounts/identity/identity.h"
#include "core/store/save_key.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "social/teams/lives_mail.h"
#include "social/teams/popup_manager.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(InboxButton)

SAVE_KEYS(InboxLivesKey)  // the number of lives that was shown last

void InboxButton::onEnable() {
    auto& changed = state<LifeDocListener>().changed;
    // Leaving first keeps a repeated enabling from listening twice.
    changed.leave(*this);
    changed.listen(*this, [this] { SetInboxLivesCount(); });
    SetInboxLivesCount();
}

void InboxButton::SetInboxLivesCount() {
    const auto& mail = state<LifeDocListener>();
    int lives = 0;
    if (!Identity::isSignedIn()) {
        // Otherwise the next player to sign in would see the former one's number until the mail is
        // loaded.
        SPrefs::DeleteKey(InboxLivesKey);
    } else if (!mail.isLoaded()) {
        lives = SPrefs::GetInt(InboxLivesKey);
    } else {
        lives = int(mail.lives().size());
        SPrefs::SetInt(InboxLivesKey, lives);
    }
    mailIndicator->setActive(lives > 0);
    count->text = std::to_string(lives);
    // A guest can still tap, and so gets the request to log in.
    button->interactable = !needsLives || lives > 0 || !Identity::isSignedIn();
}

void InboxButton::MailBoxPanelOn() {
    if (Identity::isSignedIn())
        PopupManager::MailBoxPanelOn();
    else
        ToastMessageController::ShowToastMessage("Please-Login");
}

}  // namespace vantorel
