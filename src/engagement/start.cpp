/*
 * Starts the engagement features one after another: the minigame data is loaded right here, and
 * the rest goes through a start function of its own feature.
 */
#include "engagement/start.h"

#include "core/store/my_db.h"
#include "engagement/achievements/start_achievements.h"
#include "engagement/daily_reward/daily_reward_handler.h"
#include "engagement/free_rewards/free_reward_panel_handler.h"
#include "engagement/inbox/start_inbox.h"
#include "engagement/minigames/minigame_asset_bundle_downloader.h"
#include "engagement/minigames/minigame_data_helper.h"
#include "engagement/more_apps/more_apps_side_panel.h"
#include "engagement/play_time/play_time_reward_controller.h"
#include "engagement/tasks/start_tasks.h"
#include "engagement/wheel/spinner_event_handler.h"

namespace vantorel {

void startEngagement() {
    state<MinigameDataHelper>().load();
    // The listener runs only on a reset, so the load above is still needed. After a reset, the
    // data loaded before it no longer matches the save.
    MyDB::wasReset().listen([] {
        state<MiniGameAssetBundleDownloader>().reset();
        state<MinigameDataHelper>().load();
    });
    startDailyReward();
    startSpinWheels();
    startPlayTimeRewards();
    startFreeRewards();
    startAchievements();
    startDailyTasks();
    startInbox();
    provideMoreAppsPanel();
}

}  // namespace vantorel
