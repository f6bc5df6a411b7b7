// The small popup that reports on signing in and out. Unlike other toasts, it stays until it is closed.
#pragma once
#include <string>

#include "ui/language/label.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

/// The title and the map have one. In other scenes the static functions show nothing.
class SignInOutToastMessage : public PopOpenCloseAnim {
    COMPONENT_FROM(SignInOutToastMessage, PopOpenCloseAnim, MyMessage)

    static inline const PopupRef<SignInOutToastMessage> instance;

    static constexpr double LogOutSeconds = 1;

    Ref<MultiLanguage_TextSet> MyMessage;

    /// Takes an English text and translates it.
    static void ShowMessage(const std::string&);
    static void close();

    /// Shows "Log Out Success" for LogOutSeconds, and then raises `logOutShown`.
    static void ShowLogOutToast();
    static Signal<>& logOutShown();
};

}  // namespace vantorel
