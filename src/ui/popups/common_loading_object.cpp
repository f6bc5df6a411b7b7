/*
 * Shows and hides the spinner, on request or while an ad is awaited, and counts down until it
 * hides itself. SetLoading keeps three things in step: the spinner object, the timer and this
 * component's hold on IsOpenAnyOtherPopup.
 */
#include "ui/popups/common_loading_object.h"

#include "core/game_utilities.h"
#include "engine/scene/game.h"
#include "engine/scene/setting.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(CommonLoadingObject)

namespace {
const Setting<float> SpinnerTimeout("ui.spinnerTimeout", 5, "Real seconds until the spinner hides itself.");
}

void CommonLoadingObject::onWake() {
    firstWins(Instance, *this);
    GameUtilities::adIsAwaited().listen(*this, [this](bool awaited) {
        // Only the instance that won reacts, so a second one doesn't show its spinner too.
        if (Instance == this) SetLoading(awaited);
    });
}

void CommonLoadingObject::SetLoading(bool state) {
    const auto& spinner = loadingObjInMainScreen ? loadingObjInMainScreen : loadingObj;
    if (!spinner) return;
    if (state) spinner->setIndex(-1);
    spinner->setActive(state);
    timer = state ? SpinnerTimeout.get() : 0;
    if (state)
        OpenPopupContainer::IsOpenAnyOtherPopup().take(*this);
    else
        OpenPopupContainer::IsOpenAnyOtherPopup().drop(*this);
}

void CommonLoadingObject::showFor(float seconds) {
    SetLoading(true);
    // Must follow SetLoading, which has just set the default timeout. The value must be above 0,
    // because onUpdate counts down nothing else.
    timer = seconds;
}

bool CommonLoadingObject::IsLoadingActivate() const {
    return (loadingObj && loadingObj->activeInTree()) ||
           (loadingObjInMainScreen && loadingObjInMainScreen->activeInTree());
}

void CommonLoadingObject::onUpdate(float) {
    if (timer <= 0) return;
    timer -= gameClock().realDelta;
    if (timer <= 0) SetLoading(false);
}

}  // namespace vantorel
