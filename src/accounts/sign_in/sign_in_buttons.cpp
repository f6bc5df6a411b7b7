/*
 * Keeps a screen's sign-in and sign-out buttons, id line and reward hint in step with the stored
 * sign-in state. SetBtns derives all of them afresh, so it can run at any time and in any order.
 * The click handlers don't change which buttons are visible: they start a sign-in or sign-out
 * elsewhere, and the status signal this raises leads back to SetBtns. The same path pays the
 * reward, when showHint finds the player signed in while the hint is still visible.
 */
#include "accounts/sign_in/sign_in_buttons.h"

#include "accounts/account_keys.h"
#include "accounts/cloud_save/login_server_read_write_controller.h"
#include "accounts/identity/identity.h"
#include "accounts/sign_in/google_sign_in.h"
#include "accounts/sign_in/sign_in_flow.h"
#include "accounts/sign_in/sign_in_reward.h"
#include "accounts/sign_in/sign_in_toast.h"
#include "accounts/sign_in/social_login.h"
#include "core/game_delegates.h"
#include "core/game_utilities.h"
#include "core/online/internet.h"
#include "core/online/server_sign_in.h"
#include "core/store/sprefs.h"
#include "rewards/tooltip/reward_info_popup.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(MainScreenSignInButtonScript)

namespace {

using enum SignInPlatform;

// SignInFlow stores LoggedInDate for Google only, so the Facebook path writes it here, as ticks in
// text form.
void recordSocialLogin() {
    SPrefs::SetString(AccountKeys::LoggedInDate, std::to_string(GameUtilities::Now().ticks));
    GameDelegates::RaiseOnUserProfileChange();
    GameDelegates::RaiseOnLoginWithFacebook();
}

}  // namespace

// The welcome and the user document can arrive without a change of the sign-in status, yet the id
// line may depend on them, so they refresh it too.
void MainScreenSignInButtonScript::onWake() {
    GameDelegates::onUpdateLogInStatus().listen(*this, [this] { SetBtns(); });
    state<LocalizationManager>().LanguageChanged.listen(*this, [this] { SetBtns(); });
    state<ServerSignIn>().onWelcome.listen(*this, [this] { SetBtns(); });
    state<LoginServerReadWriteController>().userDocumentDue.listen(*this, [this](const std::string&) { SetBtns(); });
}

void MainScreenSignInButtonScript::onEnable() {
    SetBtns();
    if (Identity::isSignedIn()) state<SignInFlow>().onUserDocumentWanted.raise();
}

void MainScreenSignInButtonScript::SetBtns() {
    const bool signedIn = Identity::isSignedIn();
    const bool hasGoogle = providerOf(Google), hasApple = providerOf(Apple),
               hasSocial = ShowFbBtn && providerOf(Facebook);
    // Example: if all three Show flags are false, this is true, and Apple's button appears where
    // Apple has a provider, otherwise Google's. Where Apple has one, Facebook doesn't count as an
    // offer: with only ShowFbBtn set, Apple's button appears beside Facebook's.
    const bool offersNone = !ShowGoogleBtn && (hasApple ? !ShowAppleBtn : !hasSocial);
    SignInWithGoogle->object().setActive(!signedIn && hasGoogle && (ShowGoogleBtn || (offersNone && !hasApple)));
    SignInWithApple->object().setActive(!signedIn && hasApple && (ShowAppleBtn || offersNone));
    SignInWithFacebook->object().setActive(!signedIn && hasSocial);

    const auto signedInWith = [&](SignInPlatform platform) {
        return signedIn && StaticGameVariables::CheckIsLoggedInId(platform);
    };
    LoggedInBtn_Google->object().setActive(signedInWith(Google));
    LoggedInBtn_Apple->object().setActive(signedInWith(Apple) && !isHideAfterLogIn);
    LoggedInBtn_FB->object().setActive(signedInWith(Facebook));

    if (chestObj) showHint(signedIn);
    if (!UniqueIdText) return;
    UniqueIdText->object().setActive(signedIn);
    // While progress is missing, the message takes the place of the id. The dashes are only set on
    // a hidden line, since the object is inactive for a guest.
    UniqueIdText->text = state<LoginServerReadWriteController>().isProgressMissing()
                             ? GetLocalizedString("Your progress is on its way.")
                             : GetLocalizedString("USER ID: ", signedIn ? Identity::saveId() : "  ---   ");
}

void MainScreenSignInButtonScript::showHint(bool signedIn) {
    Object& hint = *chestObj->parent();
    // The visible hint is the condition for paying. It must be read before the next line hides it,
    // and once hidden it keeps later refreshes from starting another payment.
    if (signedIn && hint.activeInTree()) pay();
    hint.setActive(!signedIn && !isSignInRewardPaid(AccountKeys::IsCollectGoogleReward));
}

// The status signal that leads here is raised before the sync, which looks for holds a frame
// later, so the hold must be taken before the first co_await. Each outcome drops it: a null answer
// at once, a payment when its display signals. SignInFlow waits 1.5 real seconds at most.
Routine MainScreenSignInButtonScript::pay() {
    Holds& delays = state<SignInFlow>().syncDelays;
    delays.take(*this);  // the sync may restart the game
    if (const Shown shown = co_await paySignInReward(AccountKeys::IsCollectGoogleReward, chestObj))
        shown->listen(*this, [this] { state<SignInFlow>().syncDelays.drop(*this); });
    else
        delays.drop(*this);
}

void MainScreenSignInButtonScript::SignInBtnState(bool interactable) {
    for (const auto& button : {SignInWithGoogle, SignInWithApple, SignInWithFacebook})
        button->interactable = interactable;
}

void MainScreenSignInButtonScript::SignInWithGoogleClick() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    GameUtilities::HideBannerAD();
    GoogleSignInDemo::SignInWithGoogle();
}

void MainScreenSignInButtonScript::SignOutWithGoogleClick() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    GameUtilities::HideBannerAD();
    SignInOutToastMessage::ShowLogOutToast();
    GoogleSignInDemo::SignOutFromGoogle();
}

void MainScreenSignInButtonScript::SignInWithAppleButtonPressed() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    GameUtilities::HideBannerAD();
    // Runs on the lasting host and captures nothing of this component, so the sign-in goes on if
    // the screen is closed meanwhile.
    run(lastingHost(), []() -> Routine {
        if (co_await state<SignInFlow>().signIn(Apple)) GameUtilities::HideBannerAD();
    });
}

void MainScreenSignInButtonScript::signOutWithAppleClick() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    // The player stays signed in for the second that the toast is up, and the buttons change after
    // it.
    afterReal(lastingHost(), SignInOutToastMessage::LogOutSeconds, [] { state<SignInFlow>().signOut(Apple); });
    SignInOutToastMessage::ShowLogOutToast();  // last, so that its listeners find the player signed out
}

void MainScreenSignInButtonScript::SignInWithFacebookClick() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    GameUtilities::HideBannerAD();
    // Blocks further clicks until the callback, which also comes after a failed or cancelled login
    // and so unlocks the buttons in each case.
    SignInBtnState(false);
    state<facebookLoginScript>().ModifyFBLogin([buttons = Ref(this)](const FBUserData& user) {
        GameUtilities::HideBannerAD();
        // The screen may be gone by now, but the login is still recorded below. An empty UserID
        // means that it didn't succeed.
        if (buttons) buttons->SignInBtnState(true);
        if (!user.UserID.empty()) recordSocialLogin();
    });
}

void MainScreenSignInButtonScript::SignOutWithFacebookClick() {
    if (InternetConnection::promptIfStoreIsOff()) return;
    SignInOutToastMessage::ShowLogOutToast();
    state<facebookLoginScript>().LogOut();
}

void MainScreenSignInButtonScript::ShowReward() {
    // Uses the same constant as the payment, so the popup and the amount paid agree.
    if (chestObj) showRewardInfo(*chestObj, {.rewards = {SignInReward}});
}

}  // namespace vantorel
