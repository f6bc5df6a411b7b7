// Beside the start panel: one upgrade, to be bought on the way into the level.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "progression/upgrades/upgrade_panel_handler.h"

namespace vantorel {

class UpgradeLevelPanelShortcut : public Component {
    COMPONENT(UpgradeLevelPanelShortcut, panel, Recomended)

    Ref<UpgradePanelHandler> panel;
    Ref<Object> Recomended;  // a label that draws the eye

    void ShowPanel(bool Show);
    /// Not at every level, and not in a kitchen that has just opened.
    static bool CheckShowCondition();

    void onWake() override;
    void onDisable() override;

private:
    void unfold(float delay);
    Tween sequence, recomendAnim;
};

}  // namespace vantorel
