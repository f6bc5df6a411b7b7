// The account's part of the settings popup: who the player is, and the buttons to save, invite and delete.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"

namespace vantorel {

class AccountSettings : public Component {
    COMPONENT(AccountSettings, status, UniqueIdText)
    ACTIONS(SaveProgressClick, InviteClick, DeleteBtnClick, OnCopyButtonCLick)

    Ref<Text> status, UniqueIdText;

    /// Syncs the cloud save, and then opens the save-progress popup. A guest's save is synced only once in a run.
    void SaveProgressClick();
    void InviteClick();
    void DeleteBtnClick();
    void OnCopyButtonCLick();

    void onWake() override;
    void onEnable() override;

private:
    void SetUniqueId();
    static Routine sync(Ref<AccountSettings>);

    double NextTapTime = 0;  // the real time before which taps on "Save Progress" are ignored
};

}  // namespace vantorel
