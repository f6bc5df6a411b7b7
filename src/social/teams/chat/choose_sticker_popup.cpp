/*
 * Keeps the caller's function while the player picks a sticker, and calls it with the chosen index
 * after the popup has been told to close.
 */
#include "social/teams/chat/choose_sticker_popup.h"

#include "core/online/internet.h"
#include "social/data/team_module_scriptable.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(Emoji)
DEFINE_COMPONENT(ChooseStickerPopup)

void ChooseStickerPopup::choose(std::function<void(int)> send) {
    send_ = std::move(send);
    OpenPanel();
}

void ChooseStickerPopup::onOpening() {
    list->show(int(socialScreens().EmojiList.size()), [this](Object& cell, int index) {
        auto& emoji = cell.need<Emoji>();
        emoji.picture->picture = socialScreens().EmojiList[size_t(index)];
        emoji.select->setActive(index == SelectedIndex);
        emoji.chosen = [this, index] {
            SelectedIndex = index;
            // Two cells change, the one that loses its mark and the one that gets it, so the whole
            // list is refreshed.
            list->refresh();
        };
    });
    list->scrollTo(0);
}

void ChooseStickerPopup::OnSelectEmojiClick() {
    // The popup stays open here and keeps the choice, so the player can press the button again
    // later.
    if (InternetConnection::isStoreOff())
        return ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    ClosePanel();
    if (send_) send_(SelectedIndex);
}

}  // namespace vantorel
