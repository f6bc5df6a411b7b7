// "Your clock is wrong": while it is, nothing else opens by itself.
#pragma once
#include "core/vantorel.h"
#include "ui/arrival/event_base_panel_initialzer.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Closes by itself when the player returns with the right time.
class NewAlertPopupController : public EventBasePanelInitialzer {
    COMPONENT_FROM(NewAlertPopupController, EventBasePanelInitialzer, popOpenCloseAnim)
    ACTIONS(OnButtonClick_Ok, ClosePopup)

    /// The device and the server are hours apart.
    static bool CheckServerTimeIsMisMatched();
    /// The arrival queue asks only while the clock is wrong.
    static bool wantsToOpen();

    std::string GetEventCode() const override { return "AlertPop"; }
    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    void OnButtonClick_Ok();  // to the settings of the system's date
    void ClosePopup() { popOpenCloseAnim->ClosePanel(); }

    Ref<PopOpenCloseAnim> popOpenCloseAnim;

    void onWake() override;
    void onFocus(bool) override;
};

}  // namespace vantorel
