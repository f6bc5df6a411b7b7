/*
 * Remembers which save another device has claimed and, on OK, claims it for this device and syncs
 * it.
 */
#include "accounts/screens/other_device_popup.h"

#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/screens/login_popup.h"
#include "core/online/internet.h"
#include "engine/scene/game.h"

namespace vantorel {

DEFINE_COMPONENT(MultipleSessonPoupController)

void MultipleSessonPoupController::OpenPopup(const std::string& userid) {
    // An open popup keeps the id it was opened with.
    if (isOpen()) return;
    UserId = userid;
    OpenPanel();
}

void MultipleSessonPoupController::OkBtnClick() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    ClosePanel();
    if (auto* login = builtPopup<LoginPopupController>()) login->ClosePopup();
    // The lasting host and the copied id let the claim go ahead even if this popup is destroyed
    // within the quarter second.
    afterReal(lastingHost(), .25,
              [id = UserId] { state<LoginServerReadWriteController>().WriteDeviceId_And_DoFullSyncOnSignIn(id); });
}

}  // namespace vantorel
