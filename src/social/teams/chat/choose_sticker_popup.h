// The sticker picker of all chats:
//
//     getPopup<ChooseStickerPopup>().choose([chat = Ref(this)](int sticker) { if (chat) chat->send(sticker); });
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// One sticker.
class Emoji : public Component {
    COMPONENT(Emoji, picture, select)
    ACTIONS(choose)

    Ref<Image> picture;
    Ref<Object> select;  // marks the chosen one
    std::function<void()> chosen;

    void choose() { chosen(); }
};

class ChooseStickerPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(ChooseStickerPopup, PopOpenCloseAnim, list)
    ACTIONS(OnSelectEmojiClick)

    Ref<LongList> list;
    int SelectedIndex = 0;  // stays from one opening to the next

    /// Opens the popup. `send` gets the index of the sticker, unless the player closes it.
    void choose(std::function<void(int)> send);
    void OnSelectEmojiClick();

    void onOpening() override;

private:
    std::function<void(int)> send_;
};

}  // namespace vantorel
