// A few words that pop in, stay a moment and go by themselves:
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

    /// An English text, which it translates unless told otherwise. While another one is being read nothing happens.
    static void ShowToastMessage(const std::string& message, bool wantToApplyMultiLanguage = true);

    Ref<Object> toastMessage;       // the bubble
    Ref<Text> message;              // in it
    Vec2 spaceOffsetPos{300, 150};  // what the bubble is larger than its words
    float hasDelay = .5f;           // seconds to read it
    float FixedFontSize = 60;       // of up to 50 characters; longer texts shrink between the next two
    float resizeTextMinSize = 65, resizeTextMaxSize = 75;

    void onWake() override;

private:
    void SetMessage(const std::string&);
    void ToastOpen();
    void ToastClose();
    Tween opening_, closing_, reading_;
};

}  // namespace vantorel
