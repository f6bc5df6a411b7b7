// The list of all trucks, unlocked and locked.
#pragma once
#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "progression/downloads/truck_downloader.h"
#include "progression/downloads/update_truck_download.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Active: the player is collecting its keys.
ENUM(TruckTabButtonState, UnLocked = 0, Locked = 1, Download = 2, Active = 3)

class MyTruckButton : public Component {
    COMPONENT(MyTruckButton, card, TruckImage, TruckNameText, serves, TruckLimitText, TruckKeysText, KeyImage, LockObj,
              TruckUnlockParticles, DownloadObj, TruckUpdater, downloader)
    ACTIONS(TruckButtonClicked)

    Ref<Image> card, TruckImage, KeyImage;
    Ref<Text> TruckNameText, serves, TruckLimitText, TruckKeysText;
    Ref<Object> LockObj, TruckUnlockParticles, DownloadObj;
    Ref<UpdateTruckDownload> TruckUpdater;
    Ref<TruckDownloader> downloader;

    void InitTruckTabButton(int truck, TruckTabButtonState);
    void showUnlocked(TruckTabButtonState);
    void TruckButtonClicked();
    void GenerateMessage(const std::string& msg);

private:
    int truck_ = 0;
    TruckTabButtonState state_ = TruckTabButtonState::Locked;
};

class AllTruckTabInitializer : public PopOpenCloseAnim {
    COMPONENT_FROM(AllTruckTabInitializer, PopOpenCloseAnim, list, KeyInfo, BonusLevelButton)
    ACTIONS(OnBonusLevelPlayButtonClick)

    static inline const PopupRef<AllTruckTabInitializer> instance;

    Ref<LongList> list;
    Ref<Text> KeyInfo;             // shows the keys of all trucks together
    Ref<Object> BonusLevelButton;  // the card after the last truck

    TruckTabButtonState stateOf(int truck) const;

    /// Opens the list with the newest truck still shown as locked. showUnlocked then breaks its lock.
    void openBeforeUnlocking();
    void showUnlocked();
    /// Closes the list, and shows the map of the newest unlocked truck that is on the device.
    void LoadLevelScreenByCloseButton();
    /// Opens the bonus rounds, or says which keys are still missing.
    void OnBonusLevelPlayButtonClick();

    void onCreated() override;
    void onOpening() override;

private:
    int stillLocked_ = 0;
};

}  // namespace vantorel
