#include "ui/top_panel_objects.h"

#include "engine/scene/world.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(TopPanelObjects)

Signal<int>& TopPanelObjects::ShopWanted() {
    struct Wanted : Signal<int> {};
    return state<Wanted>();
}

void TopPanelObjects::onWake() {
    firstWins(instance, *this);
    state<PopupEvents>().anyOpen.listen(*this, [this](bool open) { open ? PlayOutAnimation() : PlayInAnimation(); });
}

void TopPanelObjects::onStart() {
    for (const auto& button : shopButtons) button->setActive(ShopWanted().hasListeners());
}

void TopPanelObjects::PlayOutAnimation() { slide(yMoveToPoss, outSpeed); }
void TopPanelObjects::PlayInAnimation() { slide(yInitPoss, inSpeed); }
void TopPanelObjects::slide(float y, float seconds) {
    sliding_.kill();
    sliding_ = moveToY(*mainTransform, y, seconds).realTime();
}

void TopPanelObjects::PlayHeartCollect() {
    if (heartParticles) {
        heartParticles->object().setActive(true);
        heartParticles->play();
    }
    SoundManager::PlayGameplayAudios(SoundManager::UI_OJECT_ADD_SPARKLE);
    Sequence(*HeartTab)
        .append(scaleTo(*HeartTab, .9f, .1f))
        .append(scaleTo(*HeartTab, 1.2f, .15f))
        .append(scaleTo(*HeartTab, .95f, .1f))
        .append(scaleTo(*HeartTab, 1, .15f))
        .realTime();
}

}  // namespace vantorel
