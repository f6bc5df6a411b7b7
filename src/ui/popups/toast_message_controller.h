// A toast is a short message that appears for a moment and then hides itself:
//
//     ToastMessageController::ShowToastMessage("Copied");
#pragma once
#include <string>

#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/ui/text.h"
#include "engine/view/canvas.h"

namespace vantorel {

/// Each scene has one, in the template ui/popup_layer.
class ToastMessageController : public Component {
    COMPONENT(ToastMessageController, toastMessage, message, spaceOffsetPos, hasDelay, resizeTextMinSize,
              resizeTextMaxSize, FixedFontSize)

    static inline Ref<ToastMessageController> THIS;

    /// Takes an English text and translates it by default. Does nothing while another toast is shown.
    static void ShowToastMessage(const std::string& message, bool wantToApplyMultiLanguage = true);
    /// The same, but over `place`, for a screen whose middle must stay visible.
    static void showToastOver(const Object& place, const std::string& message);

    Ref<Object> toastMessage;       // the bubble
    Ref<Text> message;              // the text in the bubble
    Vec2 spaceOffsetPos{300, 150};  // how much larger the bubble is than its text
    float hasDelay = .5f;           // seconds until it starts to close
    float FixedFontSize = 60;       // for up to 50 characters; longer texts use the range below
    float resizeTextMinSize = 65, resizeTextMaxSize = 75;

    void onWake() override;

private:
    void SetMessage(const std::string&);
    void ToastOpen();
    void ToastClose();
    Tween opening_, closing_, reading_;
};

}  // namespace vantorel
