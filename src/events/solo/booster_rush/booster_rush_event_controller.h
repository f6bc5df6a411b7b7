// The popups of the booster rush: the streak on its way to three boosters, and the explanation behind the info button.
#pragma once
#include <vector>

#include "engine/motion/animator.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// A booster that the streak lends: grey until its target is reached.
class BoosterRushTier : public Component {
    COMPONENT(BoosterRushTier, card, picture, glow, target, time)

    Ref<Image> card, picture;
    Ref<Object> glow;
    Ref<Text> target, time;

    void show(int tier);
};

class BoosterRushEventController : public PopOpenCloseAnim {
    COMPONENT_FROM(BoosterRushEventController, PopOpenCloseAnim, progressBar, pointer, progressText, currentAnimation,
                   stageBoosters, tiers, promo)
    ACTIONS(OpenInfoPanel, Play, addWin, Clear, interruptLevel)

    Ref<Image> progressBar;
    Ref<Object> pointer;  // shows the streak, above the booster that comes next
    Ref<Text> progressText;
    Ref<Animator> currentAnimation;  // of the crown
    std::vector<Ref<Image>> stageBoosters;
    std::vector<Ref<BoosterRushTier>> tiers;
    Ref<Object> promo;

    void OpenInfoPanel();
    void Play();

    // For testers. They do nothing on other devices.
    void addWin();
    void Clear();
    void interruptLevel();

    void onOpening() override;

private:
    void refresh(bool animate);
    void UpdateProgressBar(bool animate);
    void UpdatePointerStatus();
    int currentIndex = 0;  // 1 to 3: the booster that comes next
};

class BoosterRushInfoPanel : public PopOpenCloseAnim {
    COMPONENT_FROM(BoosterRushInfoPanel, PopOpenCloseAnim, progressBarInfo, progresssTextInfo, tiers, runTime)

    Ref<Image> progressBarInfo;
    Ref<Text> progresssTextInfo, runTime;
    std::vector<Ref<BoosterRushTier>> tiers;

    void onOpening() override;
};

}  // namespace vantorel
