// The "No internet" popups that InternetConnection and NoInternetActionPopUp show.
#pragma once

namespace vantorel {

void provideNoInternetPanels();

}  // namespace vantorel
