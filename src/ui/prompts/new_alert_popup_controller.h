// The "Your clock is wrong" popup. While the clock is wrong, no other popup opens by itself.
#pragma once
#include "core/vantorel.h"
#include "ui/arrival/event_base_panel_initialzer.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Closes by itself when the player returns with the right time.
class NewAlertPopupController : public EventBasePanelInitialzer {
    COMPONENT_FROM(NewAlertPopupController, EventBasePanelInitialzer, popOpenCloseAnim)
    ACTIONS(OnButtonClick_Ok, ClosePopup)

    /// Returns true when the device's clock is hours away from the server's.
    static bool CheckServerTimeIsMisMatched();
    /// The arrival queue asks only while the clock is wrong.
    static bool wantsToOpen();

    std::string GetEventCode() const override { return "AlertPop"; }
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void OnButtonClick_Ok();  // opens the system's date settings
    void ClosePopup() { popOpenCloseAnim->ClosePanel(); }

    Ref<PopOpenCloseAnim> popOpenCloseAnim;

    void onWake() override;
    void onFocus(bool) override;
};

}  // namespace vantorel
