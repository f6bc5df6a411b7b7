// The banner that announces a newly reached achievement when the player arrives on the map. It leaves by itself, and a
// tap opens the achievements.
#pragma once
#include <functional>

#include "core/vantorel.h"
#include "engine/motion/animator.h"
#include "engine/sprites/particles.h"
#include "engine/ui/text.h"
#include "ui/arrival/arrival_panels.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

class AchievementPopAnimation : public PopOpenCloseAnim, public IBasePanelOpenConditionInterface {
    COMPONENT_FROM(AchievementPopAnimation, PopOpenCloseAnim, Header, trophy, particle, banner)
    ACTIONS(Click)

    Ref<Text> Header;
    Ref<Image> trophy;  // in the finish that the claim will give it
    Ref<Particles> particle;
    Ref<Animator> banner;

    void InitialPanelOpenCall(std::function<void()> closeCallback) override;
    /// Closes the banner early.
    void Click(bool wantOpenPopup);

private:
    void onOpening() override;
    void onClosed() override;
    Routine hold();
    Routine leave();

    bool hasClicked_ = false, wantOpenPopup_ = false;
    std::function<void()> panelCloseCall_;
};

}  // namespace vantorel
