// The buttons to sign in and out, and the line with the player's id. Use the template accounts/sign_in/buttons.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/button.h"
#include "engine/ui/text.h"

namespace vantorel {

/// It follows the sign-in state by itself, and shows no button for a platform without a provider.
class MainScreenSignInButtonScript : public Component {
    COMPONENT(MainScreenSignInButtonScript, SignInWithGoogle, SignInWithApple, SignInWithFacebook, LoggedInBtn_Google,
              LoggedInBtn_Apple, LoggedInBtn_FB, ShowGoogleBtn, ShowAppleBtn, ShowFbBtn, isHideAfterLogIn, UniqueIdText,
              chestObj)
    ACTIONS(SignInWithGoogleClick, SignOutWithGoogleClick, SignInWithAppleButtonPressed, signOutWithAppleClick,
            SignInWithFacebookClick, SignOutWithFacebookClick, ShowReward)

    Ref<Button> SignInWithGoogle, SignInWithApple, SignInWithFacebook;
    Ref<Button> LoggedInBtn_Google, LoggedInBtn_Apple, LoggedInBtn_FB;  // these sign out
    /// Which sign-ins this screen offers. When none of them is available, it offers the system's own.
    bool ShowGoogleBtn = true, ShowAppleBtn = true, ShowFbBtn = true;
    bool isHideAfterLogIn = false;  // hides Apple's sign-out button
    Ref<Text> UniqueIdText;         // optional
    /// Optional. It announces the reward for the first sign-in, which is then paid. Its parent is shown until then.
    Ref<Object> chestObj;

    void SetBtns();
    void SignInBtnState(bool interactable);

    void SignInWithGoogleClick();
    void SignOutWithGoogleClick();
    void SignInWithAppleButtonPressed();
    void signOutWithAppleClick();
    void SignInWithFacebookClick();
    void SignOutWithFacebookClick();
    void ShowReward();

    void onWake() override;
    void onEnable() override;

private:
    void showHint(bool signedIn);
    Routine pay();
};

}  // namespace vantorel
