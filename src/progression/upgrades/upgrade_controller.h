// The screen on which the player upgrades the kitchen of the present truck. It lies over the map of levels.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "progression/upgrades/upgrade_item_handler.h"
#include "progression/upgrades/upgrade_panel_handler.h"
#include "ui/popups/open_popup_container.h"

namespace vantorel {

class UpgradeController : public Component {
    COMPONENT(UpgradeController, upgradeCanvas, rows, upgradePanelHandler, LevelText, more)
    ACTIONS(OnUpgradeButtonClicked, ContinueButtonClicked, LevelButtonClick, ShowMore)

    static inline Ref<UpgradeController> instance;

    Ref<OtherPopup> upgradeCanvas;
    Ref<ScrollView> rows;  // of cards
    Ref<UpgradePanelHandler> upgradePanelHandler;
    Ref<Text> LevelText;  // on the play button
    Ref<Object> more;     // an arrow, while there are cards further down

    void OnUpgradeButtonClicked();  // opens it behind the loading screen
    void ContinueButtonClicked();   // back to the levels, also by the back key
    void LevelButtonClick();        // into the chosen level
    void ShowMore() { rows->scrollTo({0, 1}, .3f); }
    bool IsUpgradePanelOpen() const { return upgradeCanvas->object().active(); }

    // The two halves of opening, for whoever shows a loading screen already.
    void ChangeToUpgradeScene();
    void OnUpgradeSceneLoadComplete();

    void OpenUpgradePanel(UpgradeItemHandler&);  // a tapped card

    void onWake() override;
    void onStart() override;
    void onLateUpdate(float) override;

private:
    Routine change(bool open);
    void InitializeUpgrades();
    void celebrateNewItems();
    bool isCardMoving() const;
    Routine nameDueUpgrade();
    void bought(const ItemMaster&);
    void leave();
    std::vector<Ref<UpgradeItemHandler>> upgradeItemHandlerList;
};

/// Arrivals at the level scene can lead on to it.
void provideUpgradeScreen();

}  // namespace vantorel
