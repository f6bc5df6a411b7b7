// The screen on which the player upgrades the current truck's kitchen. It covers the map.
#pragma once
#include <string>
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
    COMPONENT(UpgradeController, upgradeCanvas, rows, upgradePanelHandler, LevelText, title, more, advice, sparks)
    ACTIONS(OnUpgradeButtonClicked, ContinueButtonClicked, LevelButtonClick, showMore, HoldAutoRecommendation)

    static inline Ref<UpgradeController> instance;

    Ref<OtherPopup> upgradeCanvas;
    Ref<ScrollView> rows;  // the list of cards
    Ref<UpgradePanelHandler> upgradePanelHandler;
    Ref<Text> LevelText;    // on the play button
    Ref<Object> title;      // a toast appears over it, where it hides no price
    Ref<Object> more;       // an arrow that is shown while there are more cards below
    Ref<Text> advice;       // what the chef recommends
    Ref<Particles> sparks;  // around the chosen item

    void OnUpgradeButtonClicked();  // opens the screen behind the loading screen
    void ContinueButtonClicked();   // returns to the map; the back key does the same
    void LevelButtonClick();        // starts the selected level
    void showMore() { rows->scrollTo({0, 1}, .3f); }
    bool IsUpgradePanelOpen() const { return upgradeCanvas->object().active(); }

    // The two steps of opening the screen, for a caller that already shows a loading screen.
    void ChangeToUpgradeScene();
    void OnUpgradeSceneLoadComplete();

    void OpenUpgradePanel(UpgradeItemHandler&);  // call it when a card is tapped

    // ---- for tutorials
    UpgradeItemHandler* GetUpgradeItemData(const std::string& ID) const;  // null when no card shows the item
    /// Moves the "recommended" marker to the card, and scrolls the card into view.
    void SetRecommendToItem(UpgradeItemHandler&);
    /// While it is held, only SetRecommendToItem places the marker.
    void HoldAutoRecommendation(bool value) { stopAutoRecommendForHint = value; }
    /// Returns the item if its upgrade level is at most 2, and otherwise the truck's first item.
    static const ItemMaster& SetSideUpgradeForTutorial(const std::string& Id);

    void onWake() override;
    void onStart() override;
    void onLateUpdate(float) override;

private:
    void startTutorials();
    void markTutorialsChoice();
    Ref<UpgradeItemHandler> tutorialsChoice_;
    bool stopAutoRecommendForHint = false;

    Routine change(bool open);
    void InitializeUpgrades();
    void celebrateNewItems();
    bool isCardMoving() const;
    void ResetRecommendation();
    void bought(const ItemMaster&);
    void revealed(const UpgradeItemHandler&);
    void leave();
    std::vector<Ref<UpgradeItemHandler>> upgradeItemHandlerList;
    Ref<UpgradeItemHandler> chosen_;
};

/// Provides the service through which other modules open the upgrade screen when the player arrives on the map.
void provideUpgradeScreen();

}  // namespace vantorel
