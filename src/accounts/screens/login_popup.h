// Asks a guest to sign in, and pays a reward for the first sign-in with each platform. Modules before this one open it
// through service<LoginPrompt>().
#pragma once
#include <vector>

#include "engine/ui/button.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

class LoginPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(LoginPopupController, PopOpenCloseAnim, RewardObjects, reward, withoutReward, GoogleButton, FbButton)
    ACTIONS(GmailLoginClick, FacebookLoginClick)

    static inline const PopupRef<LoginPopupController> instance;

    std::vector<Ref<Object>> RewardObjects;  // they announce the reward until Google's is paid
    Ref<RewardRow> reward;
    Ref<Object> withoutReward;           // takes their place afterwards
    Ref<Button> GoogleButton, FbButton;  // hidden without a provider

    void OpenPopup();  // only shows a toast when the server has no accounts
    void ClosePopup() { ClosePanel(); }
    void GmailLoginClick();
    void FacebookLoginClick();

    void onOpening() override;
    void onClosed() override;

private:
    void SetObjects();
    void SetConnectFBBtnState(bool isenable) { FbButton->interactable = isenable; }
    /// Pays the reward unless the save has `paidKey`, and closes the popup, which may be gone by now.
    static void welcome(const Ref<LoginPopupController>&, const char* paidKey);
};

}  // namespace vantorel
