// Counts for the daily tasks what happens in levels and in the kitchen.
#include <algorithm>

#include "engagement/tasks/daily_task_master.h"
#include "engagement/tasks/start_tasks.h"
#include "levelplay/boosters/pre_level_boosters.h"
#include "levelplay/driver/level_events.h"
#include "progression/ending/level_won.h"
#include "progression/upgrades/upgrade_purchase.h"

namespace vantorel {
namespace {

/// A booster that is unlimited at the moment costs nothing, so it doesn't count as a used one.
bool isUnlimited(RewardType booster) {
    // A booster that isn't in PreLevelBoosters has no timer to look up, so it's never unlimited
    // here and counts as used.
    return std::ranges::any_of(PreLevelBoosters, [&](const PreLevelBooster& each) {
        return each.reward == booster && AlwaysAliveScript::instance->IsUnlimitedTimerRunning(each.timer);
    });
}

// One use can advance two tasks. A candy booster adds 1 to CandyBooster and 1 to AnyBooster, but
// while it's unlimited it adds only the first.
void countBooster(RewardType booster) {
    if (booster == RewardType::CandyBooster) DailyTaskMaster::Count(TaskType::CandyBooster, 1);
    if (booster == RewardType::TwoXCoin) DailyTaskMaster::Count(TaskType::TwoX, 1);
    if (!isUnlimited(booster)) DailyTaskMaster::Count(TaskType::AnyBooster, 1);
}

// A tip counts with its amount and a combo with its coins, while a served customer counts as 1
// whatever was ordered.
void countEvent(const LevelEvent& event) {
    if (event.kind == LevelEvent::Started) DailyTaskMaster::levelStarts();
    if (event.kind == LevelEvent::CustomerServed) DailyTaskMaster::Count(TaskType::CustomerServe, 1);
    if (event.kind == LevelEvent::Tip) DailyTaskMaster::Count(TaskType::Tips, event.amount);
    if (event.kind == LevelEvent::Combo) DailyTaskMaster::Count(TaskType::ComboCoin, event.coins);
    if (event.kind == LevelEvent::BoosterUsed) countBooster(event.booster);
}

// Each win is worth one key, whereas dishes and coins add what this level brought.
void countWin(const WonLevel& won) {
    DailyTaskMaster::Count(TaskType::KeyCollect, 1);
    DailyTaskMaster::Count(TaskType::Dish, won.play.GetDishServerd());
    DailyTaskMaster::Count(TaskType::Coin, won.coins);
}

}  // namespace

void countForDailyTasks() {
    levelEvents().listen(countEvent);
    state<LevelWon>().add(LevelWonPlace::DailyTaskKeys, countWin);
    // The task counts the coins spent and not the number of upgrades. An upgrade without a price
    // in coins adds nothing, because Count ignores amounts of 0.
    state<UpgradeBought>().listen([](const ItemMaster&, const UpgradePrice& price) {
        DailyTaskMaster::Count(TaskType::KitchenUpgrade, price.coins);
    });
}

}  // namespace vantorel
