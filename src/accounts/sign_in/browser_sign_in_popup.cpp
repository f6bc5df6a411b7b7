/*
 * Defines the component whose behaviour is written inline in its header.
 */
#include "accounts/sign_in/browser_sign_in_popup.h"

namespace vantorel {

DEFINE_COMPONENT(BrowserSignInPopup)

}  // namespace vantorel
