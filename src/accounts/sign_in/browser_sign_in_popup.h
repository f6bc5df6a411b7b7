// Open while the player signs in in the browser.
#pragma once
#include "accounts/sign_in/browser_sign_in.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

class BrowserSignInPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(BrowserSignInPopup, PopOpenCloseAnim)
    ACTIONS(openPage)

    void openPage() { state<BrowserSignIn>().openPage(); }

    void onClosed() override { state<BrowserSignIn>().cancel(); }
    void onDestroyed() override { state<BrowserSignIn>().cancel(); }
};

}  // namespace vantorel
