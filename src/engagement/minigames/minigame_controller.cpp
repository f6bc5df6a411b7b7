/*
 * Shows the mini-game icon on the map once the player has come far enough, and lights its dot when
 * there is something new. The dot's state is kept in MinigameDataHelper: AfterDataLoaded may set
 * it, DecideNotificationView copies it to the icon, and openList clears it. A click reaches the
 * list only through the downloader, which first has to have every due pack.
 */
#include "engagement/minigames/minigame_controller.h"

#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engagement/minigames/minigame_asset_bundle_downloader.h"
#include "engagement/minigames/minigame_data_helper.h"
#include "engagement/minigames/minigame_selection_popup_controller.h"
#include "progression/map/level_screen_bottom_notification_setter.h"

namespace vantorel {

DEFINE_COMPONENT(MinigameController)

void MinigameController::onWake() {
    state<MinigameDataHelper>().MinigamePlayerprefLoaded.listen(*this, [this] { AfterDataLoaded(); });
    // The icon goes by the highest unlocked level, while the dot goes by the highest completed
    // one.
    minigameIcon->setActive(!IsMiniGameOff.get() &&
                            SPrefs::GetInt(DBKeys::LastHighestLevelUnlocked) >= minigameUnlockLevel);
}

void MinigameController::onStart() {
    state<MiniGameAssetBundleDownloader>().GatherDownloadedResourceInfo();
    if (const auto& mapTab = LevelScreenBottomNotificationSetter::instance) mapTab->watch(*redExclaminationIcon);
    AfterDataLoaded();  // the state was loaded before the map
}

void MinigameController::AfterDataLoaded() {
    const int level = SPrefs::GetInt(DBKeys::LastHighestLevelCompleted);
    if (IsMiniGameOff.get() || level < minigameUnlockLevel) return;
    auto& minigames = state<MinigameDataHelper>();
    const bool won = AlwaysAliveScript::instance && AlwaysAliveScript::instance->winLastLevel;
    // The stored level keeps a cleared dot from coming back: opening the list at level 12 stores
    // 12, and then 12 < 12 fails.
    if (won && minigames.LastNotificationShowLevel() < level && minigames.IsMinigameUnlockedAtLevel(level))
        minigames.SetNotificationStatus(true);
    DecideNotificationView();
}

void MinigameController::DecideNotificationView() {
    NotificationIconStatus(state<MinigameDataHelper>().NotificationValue());
}

void MinigameController::NotificationIconStatus(bool shown) {
    redExclaminationIcon->setActive(shown);
    if (const auto& mapTab = LevelScreenBottomNotificationSetter::instance) mapTab->CheckForNotification();
}

void MinigameController::OnMinigameIconClicked() {
    if (IsMiniGameOff.get()) return;
    auto& downloader = state<MiniGameAssetBundleDownloader>();
    if (!downloader.IsDownloaded()) return downloader.CheckForAssetBundleDownloads();
    // Holds a Ref, because the icon may be gone when the load ends. The list then stays closed.
    downloader.CheckForNewBundlesToLoad([icon = Ref(this)] {
        if (icon) icon->openList();
    });
}

void MinigameController::openList() {
    MinigameSelectionPopupController::instance->OpenPanel();
    if (!redExclaminationIcon->active()) return;
    NotificationIconStatus(false);
    auto& minigames = state<MinigameDataHelper>();
    minigames.SetNotificationStatus(false);
    minigames.SetLastNotificationShowLevel(SPrefs::GetInt(DBKeys::LastHighestLevelCompleted));
}

}  // namespace vantorel
