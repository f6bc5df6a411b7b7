// Tells the player that another device has claimed the save, and offers to go on here. Only the setting
// accounts.oneDeviceCheck leads to it.
#pragma once
#include <string>

#include "ui/popups/get_popup.h"

namespace vantorel {

class MultipleSessonPoupController : public PopOpenCloseAnim {
    COMPONENT_FROM(MultipleSessonPoupController, PopOpenCloseAnim, UserId)
    ACTIONS(OkBtnClick)

    static inline const PopupRef<MultipleSessonPoupController> instance;

    std::string UserId;  // the save id

    void OpenPopup(const std::string& userid);  // does nothing while it is open
    void OkBtnClick();                          // claims the save for this device, and syncs it
};

}  // namespace vantorel
