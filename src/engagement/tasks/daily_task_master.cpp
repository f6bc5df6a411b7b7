/*
 * Draws the day's tasks, counts play towards them and pays them out, with nearly all state in
 * SPrefs. The names of the drawn tasks are stored and looked up again in the table, while progress
 * lies in one counter for each kind of task. Whether a key exists carries meaning: without its
 * counter a kind isn't counted, and a mark next to it says that the task was claimed.
 * CheckForTodaysTasks has to run first, since claiming and replacing refuse to work on the tasks
 * of another day.
 */
#include "engagement/tasks/daily_task_master.h"

#include <algorithm>
#include <iterator>

#include "ads_analytics/ad_keys.h"
#include "core/game_utilities.h"
#include "core/progress/game_data_save.h"
#include "core/session/player_state.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/achievements/achievement_static_class.h"
#include "engagement/tasks/daily_task_keys.h"
#include "engine/assets/resource.h"
#include "events/framework/event_reports.h"
#include "leveldata/sheets/ab_testing_events_helper.h"
#include "rewards/payout.h"
#include "ui/language/localization.h"

namespace vantorel {
namespace {

using Keys = DailyTaskKeys;

// The rewards here are the fallback for types that the event sheet doesn't list.
struct DailyTaskTable {
    std::vector<DailyTask> tasks;
    std::vector<DailyTaskRewardClass> rewards;
    RECORD(DailyTaskTable, tasks, rewards)
};

const EventReports Reports{.feature = ByteBrewEventsHeader::DailyTask,
                           .start = {Keys::EventStartKey, ReportPeriod::Day},
                           .completion = {Keys::EventCompleteKey, ReportPeriod::Day}};

// The number is the place in the order of claims and not the task's target: a coin task claimed
// second is reported as Coin_Target_2, and the chest, after three tasks, gets number 4.
void reportClaim(TaskType task, int number, const std::vector<RewardDataType>& rewards) {
    Reports.paid(nameOf(task) + "_Target_" + std::to_string(number), rewards);
}

const DailyTaskTable& table() { return resource<DailyTaskTable>("engagement/tasks"); }

/// Null for the chest, which has no counter.
const char* counterOf(TaskType task) {
    switch (task) {
        case TaskType::CandyBooster:
            return Keys::DailyTaskKeyCandyBooster;
        case TaskType::Coin:
            return Keys::DailyTaskKeyCoin;
        case TaskType::ComboCoin:
            return Keys::DailyTaskKeyComboCoins;
        case TaskType::Diamond:
            return Keys::DailyTaskKeyDiamond;
        case TaskType::Dish:
            return Keys::DailyTaskKeyDish;
        case TaskType::Like:
            return Keys::DailyTaskKeyLike;
        case TaskType::CustomerServe:
            return Keys::DailyTaskKeyCustomerServe;
        case TaskType::Tips:
            return Keys::DailyTaskKeyTips;
        case TaskType::KitchenUpgrade:
            return Keys::DailyTaskKeyKitchenUpgrade;
        case TaskType::AnyBooster:
            return Keys::DailyTaskKeyAnyBooster;
        case TaskType::KeyCollect:
            return Keys::DailyTaskKeyKeysCollect;
        case TaskType::TwoX:
            return Keys::DailyTaskKeyTwoXCoin;
        case TaskType::WatchAd:
            return AdKeys::DailyTaskKeyWatchAD1;
        case TaskType::ChestBox:
            break;
    }
    return nullptr;
}

// The empty part stands for the counter itself, and the other two for its marks.
void deleteCounter(const std::string& key) {
    for (const char* part : {"", Keys::Completed, Keys::Claimed}) SPrefs::DeleteKey(key + part);
}

// The 0 must be written, although a missing counter would mean no progress either: Count skips a
// kind whose key doesn't exist.
void startCounter(const DailyTask& task) {
    deleteCounter(task.key());
    SPrefs::SetInt(task.key(), 0);
}

/// The tasks as they were when the last level started.
struct BeforeLevel {
    std::vector<DailyTaskMaster::Advance> tasks;
};

std::string nameKey(int index) { return Keys::LoadPrefab + std::to_string(index); }

// The day of the month alone isn't enough: on 5 June, tasks of 5 May would still pass the first
// check, and only the whole date tells them apart. A date that can't be parsed counts as another
// day, so new tasks are drawn.
bool isToday() {
    const Date now = GameUtilities::Now();
    if (SPrefs::GetString(Keys::DayStringForDailyTask) != std::to_string(now.day())) return false;
    const auto date = Date::parse(SPrefs::GetString(Keys::DailyTaskDate));
    return date && date->midnight() == now.midnight();
}

/// Draws one task from each group. What the last day has left is lost.
void startDay() {
    // Clears the counters of all kinds and not just those of the last three tasks, because a
    // counter left behind would go on counting. The chest has none and is skipped.
    for (const auto& [name, value] : namesOf(TaskType{}).all())
        if (const char* key = counterOf(TaskType(value))) deleteCounter(key);
    SPrefs::DeleteKey(Keys::TaskClaimCompleted);
    SPrefs::SetInt(Keys::TotalDailyTask, 0);
    // Only the existence of this key matters. The first replacement paid with diamonds deletes it,
    // and from then on a replacement costs an ad until the next day begins.
    SPrefs::SetString(Keys::RefreshMeDiamonds, Keys::RefreshMeDiamonds);
    for (int group = 1; group <= DailyTaskMaster::TasksOfADay; group++) {
        std::vector<DailyTask> choice;
        std::ranges::copy_if(table().tasks, std::back_inserter(choice),
                             [&](const DailyTask& task) { return task.taskGroup == group; });
        const DailyTask& drawn = game().random.pick(choice);
        // Groups count from 1 and the stored places from 0, so the task of group 3 is kept under
        // LoadPrefab2.
        SPrefs::SetString(nameKey(group - 1), drawn.name);
        startCounter(drawn);
    }
    const Date now = GameUtilities::Now();
    SPrefs::SetString(Keys::DayStringForDailyTask, std::to_string(now.day()));
    SPrefs::SetString(Keys::DailyTaskDate, now.midnight().text());
}

}  // namespace

// ---- a task

std::string DailyTask::key() const { return counterOf(Task); }
// Claiming deletes the counter, so a claimed task reports its full target instead of falling back
// to 0. The counter itself may pass the target: 57 of 50 is given as 50, which is why isClaimable
// can compare for equality.
int DailyTask::progress() const { return isClaimed() ? TargetValue : std::min(SPrefs::GetInt(key()), TargetValue); }
bool DailyTask::isClaimed() const { return SPrefs::HasKey(key() + Keys::Claimed); }
bool DailyTask::isClaimable() const { return !isClaimed() && progress() == TargetValue; }

// ---- the day

bool DailyTaskMaster::CheckIsActive() { return highestLevelUnlocked() >= DailyTaskUnlockAfterLevel; }

// A day also starts over if a stored name is no longer in the table, as Today then finds fewer
// than three tasks. This drops the day's counters and claims as well.
bool DailyTaskMaster::CheckForTodaysTasks() {
    if (!CheckIsActive() || (isToday() && Today().size() == TasksOfADay)) return false;
    startDay();
    return true;
}

// The order is that of the stored places, and so of the groups. A name that the table doesn't have
// is left out, which makes the list shorter.
std::vector<DailyTask> DailyTaskMaster::Today() {
    std::vector<DailyTask> tasks;
    for (int i = 0; i < TasksOfADay; i++) {
        const auto task = std::ranges::find(table().tasks, SPrefs::GetString(nameKey(i)), &DailyTask::name);
        if (task != table().tasks.end()) tasks.push_back(*task);
    }
    return tasks;
}

// Replaces what the previous level remembered. It must run before the level counts anything, or
// the early progress would be missing from advancedInLevel.
void DailyTaskMaster::levelStarts() {
    CheckForTodaysTasks();  // midnight may have passed on the map
    auto& before = playerState<BeforeLevel>().tasks;
    before.clear();
    for (const DailyTask& task : Today()) before.push_back({task, task.progress()});
}

// Filters a copy, so it can be asked repeatedly in a level. A task that went from 3 to 5 stays and
// one still at 3 goes, as does one that had reached its target before the level, because progress
// is capped there.
std::vector<DailyTaskMaster::Advance> DailyTaskMaster::advancedInLevel() {
    std::vector<Advance> tasks = playerState<BeforeLevel>().tasks;
    std::erase_if(tasks, [](const Advance& each) { return each.task.progress() <= each.before; });
    return tasks;
}

// Adds to the counter first, since isClaimable reads it back from the save. With a target of 50, a
// count of 45 and an amount of 10, the counter becomes 55 and the task is marked as completed.
void DailyTaskMaster::Count(TaskType type, int amount) {
    const std::string key = counterOf(type);
    if (amount <= 0 || !SPrefs::HasKey(key)) return;
    SPrefs::SetInt(key, SPrefs::GetInt(key) + amount);
    for (const DailyTask& task : Today())
        if (task.Task == type && task.isClaimable()) SPrefs::SetString(key + Keys::Completed, Keys::Completed);
}

// ---- claiming

bool DailyTaskMaster::IsAnyRewardClaimable() {
    return CheckIsActive() && isToday() && std::ranges::any_of(Today(), &DailyTask::isClaimable);
}

int DailyTaskMaster::claimedToday() { return SPrefs::GetInt(Keys::TotalDailyTask); }
bool DailyTaskMaster::isChestOpen() { return SPrefs::HasKey(Keys::TaskClaimCompleted); }

std::shared_ptr<Payout> DailyTaskMaster::Claim(const DailyTask& task, Object& flyFrom) {
    if (!isToday() || !task.isClaimable()) return {};
    const int claimed = claimedToday() + 1;
    reportClaim(task.Task, std::min(claimed, TasksOfADay), {rewardOf(task)});
    claim({.header = "Daily Task", .flyFrom = &flyFrom, .onEachDevice = true}, {rewardOf(task)}, [&] {
        // The order matters: deleteCounter also removes the Claimed mark, so the mark has to be
        // set afterwards. With the counter gone, Count ignores this kind for the rest of the day
        // unless a new task starts it again.
        deleteCounter(task.key());
        SPrefs::SetString(task.key() + Keys::Claimed, Keys::Claimed);
        SPrefs::SetInt(Keys::TotalDailyTask, claimed);
    });
    // The first two claims end here. The third goes on to the chest, unless that was already
    // opened today.
    if (claimed < TasksOfADay || isChestOpen()) return {};
    const std::vector<RewardDataType> rewards = Rewards(DailyTaskRewardType::ChestReward);
    reportClaim(TaskType::ChestBox, TasksOfADay + 1, rewards);
    Reports.completed();
    // The chest is paid here, but showing it is left to the caller, who gets the payout.
    return claimWithoutShowing({.header = translatable("Daily Task Rewards!"), .onEachDevice = true}, rewards, [] {
        SPrefs::SetString(Keys::TaskClaimCompleted, "Done");
        AchievementStaticClass::AddAmount(Achievements::CompleteDailyTask, 1);
    });
}

// Looks in the event sheet first and then in the table, separately for each type, so a sheet may
// replace just some of the rewards. The result is empty if neither has the type.
std::vector<RewardDataType> DailyTaskMaster::Rewards(DailyTaskRewardType type) {
    const auto* sheet = ABTestingEventsHelper::getWholeEventData<DailyTask_GoogleSheet>(QNL_Events::DailyTask);
    for (const auto* list : {sheet ? &sheet->list : nullptr, &table().rewards}) {
        if (!list) continue;
        const auto found = std::ranges::find(*list, type, &DailyTaskRewardClass::type);
        if (found != list->end()) return found->rewardList;
    }
    return {};
}

// A task pays only the first reward of its list, so that list must not be empty.
RewardDataType DailyTaskMaster::rewardOf(const DailyTask& task) {
    using enum DailyTaskRewardType;
    return Rewards(task.Task == TaskType::WatchAd ? WatchAdRewardComplete : SingleTaskReward).front();
}

// The start is reported once a day, so opening the popup again on the same day changes nothing.
void DailyTaskMaster::StartEvent() {
    if (Reports.start.isReported()) return;
    Reports.completed();  // of the day before
    Reports.started();
}

// ---- replacing a task

bool DailyTaskMaster::costsDiamonds() { return SPrefs::HasKey(Keys::RefreshMeDiamonds); }

// Everything that can refuse the exchange is checked before diamonds are taken, so a refusal costs
// nothing. A completed task can't be replaced, as its reward would be lost. If an ad pays, the
// caller must have shown it already.
DailyTaskMaster::Refreshed DailyTaskMaster::RefreshTask(const DailyTask& old, bool paysDiamonds) {
    const std::vector<DailyTask> today = Today();
    const auto place = std::ranges::find(today, old.name, &DailyTask::name);
    if (!isToday() || place == today.end() || old.isClaimed() || old.isClaimable()) return Refreshed::NoOtherTask;
    std::vector<DailyTask> others;
    std::ranges::copy_if(table().tasks, std::back_inserter(others), [&](const DailyTask& task) {
        // Leaves out all of today's tasks, the old one included, so the player really gets a
        // different one.
        return task.taskGroup == old.taskGroup && std::ranges::count(today, task.name, &DailyTask::name) == 0;
    });
    if (others.empty()) return Refreshed::NoOtherTask;
    if (paysDiamonds) {
        if (MyDB::GetRewardData(RewardType::Diamond) < RefreshPrice) return Refreshed::NotEnoughDiamonds;
        MyDB::SaveRewardData(RewardType::Diamond, -RefreshPrice);
        SPrefs::DeleteKey(Keys::RefreshMeDiamonds);
    }
    const DailyTask& fresh = game().random.pick(others);
    // The old counter goes before the new one starts: if both tasks are of the same kind they
    // share a key, and the other order would delete the fresh counter.
    deleteCounter(old.key());
    startCounter(fresh);
    // The new name takes the old one's place, so a task at index 1 of today's list is replaced
    // under LoadPrefab1.
    SPrefs::SetString(nameKey(int(place - today.begin())), fresh.name);
    return Refreshed::Done;
}

}  // namespace vantorel
