// The bar at the top of the main screen with coins and diamonds.
#pragma once
#include <optional>

#include "core/vantorel.h"
#include "engine/base/signal.h"
#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "engine/scene/object.h"
#include "engine/sprites/particles.h"

namespace vantorel {

/// Slides out of the screen while popups are open.
class TopPanelObjects : public Component {
    COMPONENT(TopPanelObjects, heartParticles, HeartTab, mainTransform, inSpeed, outSpeed, yInitPoss, yMoveToPoss)
    ACTIONS(PlayOutAnimation, PlayInAnimation, PlayHeartCollect, OpenPurchasePanel, LoadKeyHint_i_ButtonPress)

    static inline Ref<TopPanelObjects> instance;
    /// Raised with the page that the shop should open.
    static Signal<int>& shopWanted();

    void PlayOutAnimation();
    void PlayInAnimation();
    void PlayHeartCollect();
    void OpenPurchasePanel(int index) { shopWanted().raise(index); }
    void LoadKeyHint_i_ButtonPress();  // opens the overlay that explains keys
    void CloseKeyHint();               // the overlay calls it when it closes

    Ref<Particles> heartParticles;
    Ref<Object> HeartTab;
    Ref<Object> mainTransform;               // the object that slides
    float inSpeed = .3f, outSpeed = .2f;     // seconds
    float yInitPoss = 0, yMoveToPoss = 106;  // shown, hidden

    void onWake() override;

private:
    void slide(float y, float seconds);
    Tween sliding_;
    Ref<Object> keyHint_;
    std::optional<float> oldMatch_;  // of the popups' canvas, while the key hint is open
};

}  // namespace vantorel
