/*
 * Moves the bar between its two heights whenever the popups report that one is open or that none
 * is, and plays the heart's reward effect. It also opens the key hint inside the popups' canvas,
 * whose scaling it changes for that time and puts back when the overlay calls CloseKeyHint().
 */
#include "ui/top_panel_objects.h"

#include <utility>

#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "ui/hints/hint_info.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TopPanelObjects)

Signal<int>& TopPanelObjects::shopWanted() {
    // The local type gives this signal a state of its own, apart from any other Signal<int>.
    struct Wanted : Signal<int> {};
    return state<Wanted>();
}

void TopPanelObjects::onWake() {
    firstWins(instance, *this);
    state<PopupEvents>().anyOpen.listen(*this, [this](bool open) { open ? PlayOutAnimation() : PlayInAnimation(); });
}

void TopPanelObjects::PlayOutAnimation() { slide(yMoveToPoss, outSpeed); }
void TopPanelObjects::PlayInAnimation() { slide(yInitPoss, inSpeed); }
void TopPanelObjects::slide(float y, float seconds) {
    // A popup can close while the bar is still sliding out. Without the kill, two tweens would
    // pull at the same height.
    sliding_.kill();
    sliding_ = moveToY(*mainTransform, y, seconds).realTime();
}

void TopPanelObjects::PlayHeartCollect() {
    if (heartParticles) {
        heartParticles->object().setActive(true);
        heartParticles->play();
    }
    SoundManager::PlayGameplayAudios(SoundManager::UI_OJECT_ADD_SPARKLE);
    // The pulse takes .1 + .15 + .1 + .15 = .5 seconds and ends at scale 1. HeartTab has to be
    // set, while the particles are optional.
    Sequence(*HeartTab)
        .append(scaleTo(*HeartTab, .9f, .1f))
        .append(scaleTo(*HeartTab, 1.2f, .15f))
        .append(scaleTo(*HeartTab, .95f, .1f))
        .append(scaleTo(*HeartTab, 1, .15f))
        .realTime();
}

void TopPanelObjects::LoadKeyHint_i_ButtonPress() {
    const auto& popups = OpenPopupContainer::instance;
    // A second press while the hint exists must stop here: it would save .55 as the old match, and
    // closing could no longer bring back the real one.
    if (!popups || keyHint_) return;
    // The overlay has empty sides, so it can grow in a window that is narrower than the reference.
    oldMatch_ = std::exchange(popups->PopTargetCanvas->match, .55f);
    popups->PopTargetCanvas->fit();
    keyHint_ = &create("Hints/KeyHint", *popups->popupParent);
    auto& hint = keyHint_->need<HintInfo>();
    hint.IsKeyHint = true;
    hint.ShowHint(true);
}

void TopPanelObjects::CloseKeyHint() {
    // Call this only after the hint was opened, because oldMatch_ is empty before that and would
    // overwrite the canvas's value.
    if (const auto& popups = OpenPopupContainer::instance) popups->PopTargetCanvas->match = oldMatch_;
}

}  // namespace vantorel
