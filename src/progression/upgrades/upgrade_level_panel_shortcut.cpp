/*
 * Offers one upgrade in a panel that unfolds sideways. ShowPanel checks the condition, offerNext
 * fills the panel with the advised item, and unfold opens it. A purchase raises UpgradeBought,
 * whose listener plays the upgrade, folds the panel and offers the next item. These steps share
 * one tween, which is killed before a new run so that two never scale the panel at once.
 */
#include "progression/upgrades/upgrade_level_panel_shortcut.h"

#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/progress_sounds.h"
#include "progression/upgrades/upgrade_advice.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "rewards/balances/balances_in_view.h"
#include "ui/popups/open_popup_container.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {

DEFINE_COMPONENT(UpgradeLevelPanelShortcut)

static constexpr float Fold = .15f;

void UpgradeLevelPanelShortcut::onWake() {
    // The new level is already saved here, so SetInfo is told to show the previous one and to
    // disable the button. The picture changes at the peak of the bounce, after about 1 second, and
    // the panel is folded after 1.65.
    state<UpgradeBought>().listen(*this, [this](const ItemMaster& item, const UpgradePrice&) {
        if (!panel->object().activeInTree()) return;
        panel->SetInfo(item, true);
        SoundManager::PlayGameplayAudios(ProgressSounds::ITEM_UPGRADE);
        sequence.kill();
        sequence = Sequence(panel->object())
                       .wait(.9f)  // the coins arrive
                       .append(scaleTo(panel->object(), 1.08f, .12f))
                       .call([this, &item] { panel->itemImage->Show(item, upgradeLevel(item)); })
                       .append(scaleTo(panel->object(), 1, .12f))
                       .wait(.36f)
                       .append(scaleTo(panel->object(), {0, 1}, Fold))
                       .call([this] {
                           panel->object().setActive(false);
                           if (!service<TutorialState>().IsTutorialAvailable()) offerNext(0);
                       })
                       .realTime();
    });
}

// From level 3 on, odd levels qualify, and even ones need the no-ads purchase: 5 passes for
// everyone, 6 does not. The first level of a truck is refused in either case.
bool UpgradeLevelPanelShortcut::CheckShowCondition() {
    const int reached = highestLevelUnlocked();
    const int truckStart =
        state<TrucksLevelMaintain>().CurrentTruckStart(AlwaysAliveScript::instance->CurrentTruckIndex);
    const bool isFirstLevelOfTruck = SPrefs::GetInt(DBKeys::LastHighestLevelCompleted) == truckStart;
    return !isFirstLevelOfTruck && reached >= 3 && (reached % 2 == 1 || GameUtilities::IsPurchasedNoAds());
}

// The panel is hidden even when Show is true, so it stays closed if the condition fails or there
// is no advice.
void UpgradeLevelPanelShortcut::ShowPanel(bool Show) {
    sequence.kill();
    panel->object().setActive(false);
    if (Show && CheckShowCondition()) offerNext(.3f);
}

// This picks no item, so SetUpgradeItem has to be called first.
void UpgradeLevelPanelShortcut::ShowPanelTutorial() {
    sequence.kill();
    unfold(0);
}

void UpgradeLevelPanelShortcut::onDisable() {
    state<BalancesInView>().coins.drop(*this);
    state<BalancesInView>().plusButtons.drop(*this);
}

void UpgradeLevelPanelShortcut::offerNext(float delay) {
    const ItemMaster* item = state<UpgradeAdvice>().offered();
    if (!item) return;
    SetUpgradeItem(*item);
    unfold(delay);
}

void UpgradeLevelPanelShortcut::unfold(float delay) {
    panel->object().setActive(true);
    service<MoreAppsPanel>().CloseMoreAppsPanel();  // it lies at the same edge
    state<BalancesInView>().coins.take(*this);
    state<BalancesInView>().plusButtons.take(*this);
    panel->object().scale = {0, 1};
    sequence = scaleTo(panel->object(), 1, Fold).delay(delay).realTime();
    // The pulse is endless and unfold runs again for each offer, so the old one is stopped and the
    // size reset before it restarts.
    recomendAnim.kill();
    Recomended->scale = {1, 1};
    recomendAnim = scaleTo(*Recomended, 1.1f, .5f).yoyo().endless().realTime();
}

}  // namespace vantorel
