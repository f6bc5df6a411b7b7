// All trucks of the game side by side: those one has, the next one, and those that wait.
#pragma once
#include "core/vantorel.h"
#include "engine/data/describe.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

ENUM(TruckTabButtonState, UnLocked = 0, Locked = 1, Download = 2, Active = 3)  // Active: its keys are being won

class MyTruckButton : public Component {
    COMPONENT(MyTruckButton, card, TruckImage, TruckNameText, TruckLimitText, TruckKeysText, KeyImage, LockObj,
              TruckUnlockParticles)
    ACTIONS(TruckButtonClicked)

    Ref<Image> card, TruckImage, KeyImage;
    Ref<Text> TruckNameText, TruckLimitText, TruckKeysText;
    Ref<Object> LockObj, TruckUnlockParticles;

    void InitTruckTabButton(int truck, TruckTabButtonState);
    void ShowUnlocked();
    void TruckButtonClicked();

private:
    int truck_ = 0;
    TruckTabButtonState state_ = TruckTabButtonState::Locked;
};

class AllTruckTabInitializer : public PopOpenCloseAnim {
    COMPONENT_FROM(AllTruckTabInitializer, PopOpenCloseAnim, list, KeyInfo)

    static inline const PopupRef<AllTruckTabInitializer> instance;

    Ref<LongList> list;
    Ref<Text> KeyInfo;  // the keys of all trucks

    TruckTabButtonState StateOf(int truck) const;

    /// Opens with the newest truck still locked; then its lock bursts.
    void OpenBeforeUnlocking();
    void ShowUnlocked();

    void onOpening() override;

private:
    int stillLocked_ = 0;
};

}  // namespace vantorel
