/*
 * Connects the game's signals to the analytics senders. startAnalytics provides the services,
 * removes stored data that consent no longer covers, and then registers the listeners; from there
 * on, level, ending, upgrade and reward signals drive the functions above it. These read the
 * current level and its progress from AlwaysAliveScript, and the play time from GameController. A
 * level's outcome takes two routes: AnalyticsEvents gets the level numbers, and ByteBrewEvents
 * gets the full record.
 */
#include "ads_analytics/analytics/start_analytics.h"

#include <algorithm>
#include <utility>

#include "ads_analytics/ad_keys.h"
#include "ads_analytics/ads/consent_controller.h"
#include "ads_analytics/analytics/analytics_events.h"
#include "ads_analytics/analytics/analytics_log.h"
#include "ads_analytics/analytics/analytics_records.h"
#include "ads_analytics/analytics/byte_brew_events.h"
#include "ads_analytics/analytics/play_time_buckets.h"
#include "ads_analytics/analytics/stored_statistics.h"
#include "ads_analytics/analytics/user_session_progress.h"
#include "core/services/boot.h"
#include "core/session/always_alive_script.h"
#include "core/session/player_state.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/ending_signals.h"
#include "progression/upgrades/upgrade_purchase.h"
#include "rewards/payout.h"

namespace vantorel {
namespace {

// Lets code that only knows the AnalyticsService interface reach ByteBrewEvents, with its tester
// and empty-header checks.
class GameAnalytics : public AnalyticsService {
    void GameEventsEvent(const std::string& header, AnalyticsParameters parameters) override {
        ByteBrewEvents::GameEventsEvent(header, std::move(parameters));
    }
};

void sendEarlierCounts() {
    // Consent is asked when the signal arrives, not at registration, so a choice made in between
    // is respected.
    if (!GoogleMobileAdsConsentController::allowed().analyticsStorage) return;
    auto& progress = playerState<UserSessionProgress>();
    progress.WritePerSessionData();
    progress.WritePerDayData();
}

// Takes the sender as a plain function pointer, so that entry, win and failure share one lookup of
// the level. Without a player instance nothing is reported.
void reportCurrentLevel(void (*report)(int truck, int level, int subLevel)) {
    if (!AlwaysAliveScript::instance) return;
    const auto [truck, level, subLevel] = AlwaysAliveScript::instance->GetCurrentTruck_Level_SublevelValues();
    report(truck, level, subLevel);
}

float secondsPlayed() { return GameController::instance ? GameController::instance->gameTime : 0; }

/// Sends "LevelFail" if the level has run out of time or customers. Breaking a special rule doesn't count.
void sendFailure() {
    // Needs an existing player instance, as sendWin does.
    const AlwaysAliveScript& player = *AlwaysAliveScript::instance;
    if (player.IsSecondChanceOpen && player.CurrentLevelProgress)
        ByteBrewEvents::FailEvent(ToDictionary(*player.CurrentLevelProgress, true, secondsPlayed()));
}

void sendWin() {
    AlwaysAliveScript& player = *AlwaysAliveScript::instance;
    // Returning here leaves the purchase counter untouched, so its purchases stay for a later win.
    if (!player.CurrentLevelProgress) return;
    // Moves the purchases into this win and restarts the counter: with 2 counted, the record gets
    // 2 and the next level begins at 0. This must come before ToDictionary, which reads the
    // record.
    player.CurrentLevelProgress->InApp = std::exchange(player.InAppPurchaseCounter, 0);
    ByteBrewEvents::WinEvent(ToDictionary(*player.CurrentLevelProgress, false, secondsPlayed()));
    // The balance takes the level's position at this moment, and the player keeps the record after
    // it is sent.
    player.CurrencyBalance = std::make_shared<CurrencyBalance>(
        CurrencyBalance{player.CurrentTruckIndex, player.ThiscurrentLevel, player.SubLevel});
    ByteBrewEvents::CurrencyBalanceEvent(player.CurrencyBalance->ToDictionary());
}

void handleLevelEvent(const LevelEvent& event) {
    if (event.kind == LevelEvent::Started) reportCurrentLevel(AnalyticsEvents::LogEvent_LevelEntry);
    // Only an extra-chance event goes further; a start is finished after its report.
    if (event.kind != LevelEvent::ExtraChance) return;
    // Counts every extra-chance event, including one for a special rule, for which no failure is
    // sent.
    playerState<UserSessionProgress>().Increase(UserSessionType::FSCFailed);
    if (event.chance != ExtraChanceType::Constraint) sendFailure();
}

void sendUpgrade(const ItemMaster& item, const UpgradePrice& price) {
    const auto current =
        AlwaysAliveScript::instance ? AlwaysAliveScript::instance->GetCurrentLevel() : AlwaysAliveScript::Level{};
    AnalyticsParameters map;
    // std::max keeps the numbers at 1 or above: a truck of 0 goes out as "01", and 7 as "07". The
    // level has the same lower limit but is sent without padding.
    map.add("Truck", zeroPadded(std::max(1, current.truck), 2));
    map.add("Level", std::max(1, current.level));
    map.add("ItemName", item._ItemName());
    map.add("ItemUpgradeLevel", upgradeLevel(item));
    map.add("ItemPrice", price.cost);
    map.add("ItemSpendCoins", price.coins);
    map.add("ItemSpendGems", price.diamonds);
    map.add("RemainCoins", MyDB::GetRewardData(RewardType::Coin));
    map.add("RemainGems", MyDB::GetRewardData(RewardType::Diamond));
    map.addTesterFlag();
    ByteBrewEvents::UpgradeEvent(std::move(map));
}

}  // namespace

void deleteRefusedAnalytics() {
    const Consent allowed = GoogleMobileAdsConsentController::allowed();
    state<AnalyticsLog>().deleteRefused();
    deleteRefusedStatistics();
    if (!allowed.analyticsStorage) playerState<UserSessionProgress>().forget();
    // The ad totals follow the consent for ad storage, which is separate from the one for
    // analytics. A player can refuse one and keep the other.
    if (!allowed.adStorage)
        for (const char* total : {AdKeys::TotalAdImpression, AdKeys::TotalRewardWatchedCounter})
            SPrefs::DeleteKey(total);
}

void startAnalytics() {
    provide<AnalyticsService>(std::make_unique<GameAnalytics>());
    // Must precede deleteRefusedAnalytics below, because deleteRefusedStatistics asks the
    // Statistics service whether statistics are allowed.
    provideStatistics();
    state<BootState>().played.listen(sendEarlierCounts);
    GameDelegates::deleteUserDataInvoke().listen([] { state<AnalyticsLog>().deleteFiles(); });
    deleteRefusedAnalytics();  // what an earlier version has stored, or a kill has left
    levelEvents().listen(handleLevelEvent);

    auto& ending = state<EndingSignals>();
    ending.completeOpened.listen([] { reportCurrentLevel(AnalyticsEvents::LogEvent_LevelWin); });
    // The full win record waits until the screen is left, so purchases counted while it is open
    // still belong to this win. The opening only reports the level numbers.
    ending.completeLeft.listen(sendWin);
    ending.failedOpened.listen([] { reportCurrentLevel(AnalyticsEvents::LogEvent_LevelFailed); });
    ending.extraChanceClosed.listen(sendFailure);

    state<UpgradeBought>().listen(sendUpgrade);
    state<RewardsPaid>().listen([](const RewardSource& source, const std::vector<RewardDataType>& rewards) {
        GameEventsDataCollect::AddEventRewardData(source.header, rewards);
    });
    if (PlayTimeBuckets.get()) state<QuarnAppsflyerScript>().UserPlayTimeBucket();
}

}  // namespace vantorel
