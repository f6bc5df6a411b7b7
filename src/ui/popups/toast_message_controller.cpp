/*
 * Shows one toast at a time in a bubble that is reused. A call fits the bubble to its text, pops
 * it in and starts the reading time, whose end starts the closing animation. The tweens hold the
 * state: while reading_ runs, further toasts are dropped, but a new one may interrupt the closing
 * of the last.
 */
#include "ui/popups/toast_message_controller.h"

#include "engine/draw/letters.h"
#include "engine/scene/game.h"
#include "ui/language/localization.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(ToastMessageController)

namespace {
constexpr float Widest = 1500;  // a wider text wraps
constexpr auto LongText = 50;   // characters
}  // namespace

void ToastMessageController::onWake() {
    THIS = this;
    toastMessage->setActive(false);
}

void ToastMessageController::ShowToastMessage(const std::string& message, bool wantToApplyMultiLanguage) {
    if (!THIS || THIS->reading_.running()) return;
    THIS->SetMessage(wantToApplyMultiLanguage ? GetLocalizedString(message) : message);
    THIS->toastMessage->position = {};
    THIS->ToastOpen();
}

void ToastMessageController::showToastOver(const Object& place, const std::string& message) {
    // Checked here too, since otherwise a refused message would still move the toast on view.
    if (!THIS || THIS->reading_.running()) return;
    ShowToastMessage(message);
    // This comes last because ShowToastMessage resets the position.
    THIS->toastMessage->setWorldPosition(place.worldPosition());
}

void ToastMessageController::SetMessage(const std::string& words) {
    const bool isLong = int(lettersOf(words).size()) > LongText;
    message->text = words;
    message->fontSize = isLong ? resizeTextMaxSize : FixedFontSize;
    message->smallest = isLong ? resizeTextMinSize : 0;
    // The text and its font size must be set before this measures them. With the default offset, a
    // text of 600 by 70 gives a bubble of 900 by 220.
    message->object().size = message->wantedSize(Widest);
    toastMessage->size = message->object().size + spaceOffsetPos;
}

void ToastMessageController::ToastOpen() {
    SoundManager::PlayGameplayAudios(SoundManager::SMALL_POPUP_IN);
    // A closing that went on would switch the new toast off at its end.
    closing_.kill();
    opening_.kill();
    Object& bubble = *toastMessage;
    auto& group = bubble.need<Group>();
    killTweens(group);
    bubble.setActive(true);
    bubble.scale = {};
    group.alpha = 0;
    fadeTo(group, 1, .22f).realTime();
    opening_ = Sequence(bubble)
                   .append(scaleTo(bubble, 1.03f, .25f).ease(Ease::Linear))
                   .append(scaleTo(bubble, .99f, .24f).ease(Ease::Linear))
                   .append(scaleTo(bubble, 1.01f, .23f).ease(Ease::Linear))
                   .append(scaleTo(bubble, 1, .22f).ease(Ease::Linear))
                   .realTime();
    reading_ = Sequence(*this).wait(hasDelay).realTime().then([this] { ToastClose(); });
}

void ToastMessageController::ToastClose() {
    // The opening takes .94 seconds, so with the default delay of .5 it is still running here and
    // would compete for the scale.
    opening_.kill();
    Object& bubble = *toastMessage;
    fadeTo(bubble.need<Group>(), 0, .2f).realTime();
    // This lasts .3 seconds and the fade .2, so the bubble is invisible before it is switched off.
    closing_ = Sequence(bubble)
                   .append(scaleTo(bubble, 1.03f, .1f).ease(Ease::Linear))
                   .append(scaleTo(bubble, 1.05f, .1f).ease(Ease::Linear))
                   .append(scaleTo(bubble, .3f, .1f).ease(Ease::Linear))
                   .realTime()
                   .then([&bubble] { bubble.setActive(false); });
}

}  // namespace vantorel
