// The save keys of the player's account.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct AccountKeys {
    SAVE_KEYS(IsWriteDeviceIDData, LoggedInDate, IsCollectFBReward, IsCollectGoogleReward, IsInviteOnce,
              EmailEntrysForDBDocument, UserUniqueIDForDataSave, AppleUserId, CurrentUser_TeamID)

    static constexpr const char* MultipleSessonPopupPath = "MultipleSessonPopup/MultipleSessonPopupController";
};

}  // namespace vantorel
