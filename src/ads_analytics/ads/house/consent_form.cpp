/*
 * Shows a form and hands the player's choice to the callback given to open. The buttons and the
 * back key all end in close, which answers once and removes the form.
 */
#include "ads_analytics/ads/house/consent_form.h"

#include <utility>

#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/world.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

DEFINE_COMPONENT(ConsentForm)

void ConsentForm::open(const Consent& current, AdNetwork::FormClosed closed) {
    closed_ = std::move(closed);
    unchanged_ = current;
    // A form without switches skips this, and must not offer saveSwitches, which reads all four.
    if (adStorage) {
        adStorage->set(current.adStorage);
        analyticsStorage->set(current.analyticsStorage);
        adUserData->set(current.adUserData);
        adPersonalization->set(current.adPersonalization);
    }
    OpenPopupContainer::IsOpenAnyOtherPopup().take(*this);
    panel->scale = {.8f, .8f};
    scaleTo(*panel, 1, .25f).ease(Ease::OutBack).realTime();
}

void ConsentForm::saveSwitches() {
    close({adStorage->on, analyticsStorage->on, adUserData->on, adPersonalization->on});
}

void ConsentForm::onLateUpdate(float) {
    if (state<Input>().pressed("back")) close(unchanged_);
}

void ConsentForm::close(const Consent& choice) {
    // Emptying closed_ makes a second close do nothing. The local copy also keeps the callback
    // usable after destroy.
    const auto closed = std::exchange(closed_, nullptr);
    if (!closed) return;
    destroy(object());
    closed(choice, "");
}

}  // namespace vantorel
