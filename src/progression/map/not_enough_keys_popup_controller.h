// Tells how many keys open the next truck, and where to win them.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class NotEnoughKeysPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(NotEnoughKeysPopupController, PopOpenCloseAnim, InfoText, KeysText, TruckImg)
    ACTIONS(FindKeyButtonClick)

    static inline const PopupRef<NotEnoughKeysPopupController> instance;

    void OpenPopup(int truck);
    void FindKeyButtonClick();

    Ref<Text> InfoText, KeysText;
    Ref<Image> TruckImg;
};

}  // namespace vantorel
