// The "Is your clock right?" popup. It opens when the device's date says a reward is due but the game's does not.
#pragma once
#include "core/vantorel.h"
#include "engine/ui/text.h"
#include "ui/popups/get_popup.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Closes by itself when the player returns from the system's settings. The back key doesn't close it.
class TimeMismatchPopUpUI : public PopOpenCloseAnim {
    COMPONENT_FROM(TimeMismatchPopUpUI, PopOpenCloseAnim, serverTimeText, deviceTimeText)
    ACTIONS(OpenAndroidSetting)

    static inline const PopupRef<TimeMismatchPopUpUI> Instance;

    void OnOpenPopup() { OpenPanel(); }
    void OpenAndroidSetting();  // opens the system's date settings

    Ref<Text> serverTimeText, deviceTimeText;  // for testers

    void onOpening() override;
    void onShown() override;
    void onHidden() override;
    void onFocus(bool) override;
};

}  // namespace vantorel
