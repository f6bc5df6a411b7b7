/*
 * Lets a guest sign in with Google or Facebook, and pays a reward once for each of them. A click
 * takes a hold if that reward is still unpaid, then starts the platform's sign-in with a callback.
 * After a success the callback goes on to welcome, which pays and closes the popup. The popup may
 * be destroyed during any of these waits, so the callbacks keep a Ref and test it before use.
 */
#include "accounts/screens/login_popup.h"

#include "accounts/account_keys.h"
#include "accounts/sign_in/google_sign_in.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "accounts/sign_in/sign_in_reward.h"
#include "accounts/sign_in/social_login.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/store/sprefs.h"
#include "progression/start/new_level_panel.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/claim.h"
#include "ui/popups/toast_message_controller.h"

namespace vantorel {

DEFINE_COMPONENT(LoginPopupController)

namespace {

bool toastIfOffline() {
    if (!InternetConnection::isStoreOff()) return false;
    ToastMessageController::ShowToastMessage("Please Check Your Internet Connection");
    return true;
}

}  // namespace

void LoginPopupController::OpenPopup() {
    if (!canSignIn()) return ToastMessageController::ShowToastMessage("This server has no accounts yet.");
    OpenPanel();
}

void LoginPopupController::onOpening() {
    SetObjects();
    GoogleButton->object().setActive(providerOf(SignInPlatform::Google));
    FbButton->object().setActive(facebookLoginScript::isAvailable());
    // A successful Google sign-in leaves the Facebook button disabled, so it has to be enabled
    // again for the next opening.
    SetConnectFBBtnState(true);
}

// Releases the hold from FacebookLoginClick. A failed Facebook sign-in keeps that hold until the
// popup closes.
void LoginPopupController::onClosed() { state<BalancesInView>().coins.drop(*this); }

void LoginPopupController::SetObjects() {
    // Only Google's key decides which display is shown. A paid Facebook reward doesn't hide the
    // announcement.
    const bool isPaid = isSignInRewardPaid(AccountKeys::IsCollectGoogleReward);
    for (const auto& part : RewardObjects) part->setActive(!isPaid);
    withoutReward->setActive(isPaid);
    reward->show({SignInReward});
}

void LoginPopupController::GmailLoginClick() {
    if (toastIfOffline()) return;
    if (auto* start = builtPopup<NewLevelPanel>()) start->PopAnimInstance->ClosePanel();
    SetConnectFBBtnState(false);
    // The hold keeps the sync back until the reward is settled. The callback drops it after a
    // failure, and welcome after a success.
    if (!isSignInRewardPaid(AccountKeys::IsCollectGoogleReward)) state<SignInFlow>().syncDelays.take(*this);
    GoogleSignInDemo::GoogleSignWithCallback([popup = Ref(this)](bool signedIn) {
        if (signedIn) return welcome(popup, AccountKeys::IsCollectGoogleReward);
        if (!popup) return;
        popup->SetConnectFBBtnState(true);
        state<SignInFlow>().syncDelays.drop(*popup);
    });
}

void LoginPopupController::FacebookLoginClick() {
    if (toastIfOffline()) return;
    if (!isSignInRewardPaid(AccountKeys::IsCollectFBReward)) state<BalancesInView>().coins.take(*this);
    SetConnectFBBtnState(false);
    state<facebookLoginScript>().ModifyFBLogin([popup = Ref(this)](const FBUserData& user) {
        if (popup) popup->SetConnectFBBtnState(true);
        // An empty id means that nobody has signed in, so there is neither a reward nor an event.
        if (user.UserID.empty()) return;
        welcome(popup, AccountKeys::IsCollectFBReward);
        GameDelegates::RaiseOnLoginWithFacebook();
    });
}

void LoginPopupController::welcome(const Ref<LoginPopupController>& popup, const char* paidKey) {
    // Later sign-ins keep the first date, which is stored as a decimal number of ticks.
    if (!SPrefs::HasKey(AccountKeys::LoggedInDate))
        SPrefs::SetString(AccountKeys::LoggedInDate, std::to_string(GameUtilities::Now().ticks));
    // The routine captures the pointer `paidKey` and not its text, so callers must pass a string
    // that lives on, such as a constant.
    run(lastingHost(), [popup, paidKey]() -> Routine {
        const auto close = [popup] {
            if (popup) popup->ClosePopup();
        };
        const auto sync = [popup] {
            if (popup) state<SignInFlow>().syncDelays.drop(*popup);
        };
        const Shown shown = co_await paySignInReward(paidKey, popup ? &popup->reward->object() : nullptr);
        if (shown) {
            // While a reward is on show, the sync stays held until `shown` reports, but the popup
            // closes after half a real second. With nothing to show, both happen at once.
            shown->listen(sync);
            afterReal(lastingHost(), .5, close);
        } else {
            sync();
            close();
        }
    });
}

}  // namespace vantorel
