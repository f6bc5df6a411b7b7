/*
 * Runs a help panel's entrance and keeps its popup records in step with it. The popup entry lasts
 * as long as the object is enabled, while the hold on IsOpenAnyOtherPopup covers the entrance.
 * Closing switches the object off, and onDisable gives up both.
 */
#include "ui/hints/base_hint_ui_view.h"

#include "ui/hints/event_calendar_button.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(BaseHintUIView)

void BaseHintUIView::onEnable() {
    OtherPopup::ensureOn(*this, [this] { OnButtonClick_ClosePanel(); }).AddThisPopup(false);
}

void BaseHintUIView::onDisable() {
    // The panel can close before animateIn reaches its own drop, so the hold is released here too.
    OpenPopupContainer::IsOpenAnyOtherPopup().drop(*this);
    if (auto* entry = object().get<OtherPopup>()) entry->RemoveThisPopup();
}

void BaseHintUIView::OnButtonClick_ShowHint() {
    OnPlayInAnimation();
    service<EventCalendarButton>().ActivateBtn(object());
}

void BaseHintUIView::OnButtonClick_ClosePanel() {
    service<EventCalendarButton>().DeActivateBtn();
    OnPlayOutAnimation();
}

void BaseHintUIView::OnPlayInAnimation() {
    // A second call during the entrance replaces the first routine, so that two never drive the
    // panel together.
    opening_.stop();
    object().setActive(true);
    opening_ = animateIn();
}

void BaseHintUIView::OnPlayOutAnimation() {
    bgImage->object().setActive(false);
    object().setActive(false);
}

Routine BaseHintUIView::animateIn() {
    OpenPopupContainer::IsOpenAnyOtherPopup().take(*this);
    continueButton->interactable = false;
    bgImage->object().setActive(true);
    hintInAnimator->object().setActive(false);
    imageFadeInAnimation->OnPlayImageFadeAnimation(*bgImage, 0, .85f);
    co_await imageFadeInAnimation->GetRunningSequence();
    co_await realSeconds(.2);  // in game time, a panel over a paused level could never be closed
    hintInAnimator->object().setActive(true);
    // With a length of 0 the content simply appears, and the wait below is 0 as well.
    if (GetAnimationTime() > 0) hintInAnimator->playFrom(hintInAnimationID, 0);
    co_await realSeconds(GetAnimationTime());
    continueButton->interactable = true;
    OpenPopupContainer::IsOpenAnyOtherPopup().drop(*this);
}

}  // namespace vantorel
