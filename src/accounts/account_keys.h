// The save keys of the player's account.
#pragma once
#include "core/store/save_key.h"

namespace vantorel {

struct AccountKeys {
    SAVE_KEYS(IsWriteDeviceIDData, LoggedInDate, IsCollectFBReward, IsCollectGoogleReward, IsInviteOnce,
              EmailEntrysForDBDocument, UserUniqueIDForDataSave, AppleUserId, CurrentUser_TeamID)
    SAVE_KEYS(ServerOfSaveId)    // empty for the store on this device
    SAVE_KEYS(TeamEventsPlayer)  // the save id of the account that has signed in last, made by keyForStore
    SAVE_KEYS(SaveInDeletion)    // for keyForStore: the save id, until the cloud has answered

    static constexpr const char* MultipleSessonPopupPath = "MultipleSessonPopup/MultipleSessonPopupController";
};

}  // namespace vantorel
