// The popup that says how many keys unlock the next truck or the bonus rounds, and leads to a level that has one.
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
    void openForBonusLevels();
    void FindKeyButtonClick();

    Ref<Text> InfoText, KeysText;
    Ref<Image> TruckImg;

private:
    void open(int truck, int truckWithKeys);
};

}  // namespace vantorel
