/*
 * Pops a tooltip up and takes it away again without further calls: the end of the entrance starts
 * ClosePanel, and the end of the exit runs hide. Both tweens are killed before new ones start, so
 * a call in the middle of a showing takes over from it.
 */
#include "ui/hints/event_coming_soon_script.h"

namespace vantorel {

DEFINE_COMPONENT(EventComingSoonScript)

void EventComingSoonScript::hide() {
    if (!MyPanel || !MyCanvasGroup) return;
    scaling_.kill();
    fading_.kill();
    MyPanel->scale = {};
    MyCanvasGroup->alpha = 0;
}

void EventComingSoonScript::OpenComingSoonTextAnim() {
    if (!MyPanel || !MyCanvasGroup) return;
    hide();
    fading_ = fadeTo(*MyCanvasGroup, 1, .2f).realTime();
    // The steps last .27 + .2 + .2 + .15 = .82 seconds, and then the exit begins.
    scaling_ = Sequence(*this)
                   .append(scaleTo(*MyPanel, 1.08f, .27f))
                   .append(scaleTo(*MyPanel, .99f, .2f))
                   .append(scaleTo(*MyPanel, 1.01f, .2f))
                   .append(scaleTo(*MyPanel, 1, .15f))
                   .ease(CustomEase)
                   .realTime()
                   .then([this] { ClosePanel(); });
}

void EventComingSoonScript::ClosePanel() {
    if (!MyPanel || !MyCanvasGroup) return;
    scaling_.kill();
    fading_.kill();
    fading_ = fadeTo(*MyCanvasGroup, 0, .2f).realTime();
    // The group has faded out after .2 seconds, so the last shrinking step, up to .3, happens
    // unseen.
    scaling_ = Sequence(*this)
                   .append(scaleTo(*MyPanel, 1.05f, .1f))
                   .append(scaleTo(*MyPanel, 1.07f, .1f))
                   .append(scaleTo(*MyPanel, .3f, .1f))
                   .ease(CustomEase)
                   .realTime()
                   .then([this] { hide(); });
}

}  // namespace vantorel
