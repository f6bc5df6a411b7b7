// The panel beside the start popup, which offers one upgrade before the level.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "progression/upgrades/upgrade_panel_handler.h"

namespace vantorel {

class UpgradeLevelPanelShortcut : public Component {
    COMPONENT(UpgradeLevelPanelShortcut, panel, Recomended)

    Ref<UpgradePanelHandler> panel;
    Ref<Object> Recomended;  // the animated "recommended" label

    void ShowPanel(bool Show);
    bool isShown() const { return panel->object().active(); }
    /// True if the panel should be shown. It skips some levels, and a kitchen that was just unlocked.
    static bool CheckShowCondition();

    // A tutorial chooses the item, and unfolds the panel whatever CheckShowCondition says.
    void SetUpgradeItem(const ItemMaster& item) { panel->SetInfo(item); }
    void ShowPanelTutorial();

    void onWake() override;
    void onDisable() override;

private:
    void offerNext(float delay);
    void unfold(float delay);
    Tween sequence, recomendAnim;
};

}  // namespace vantorel
