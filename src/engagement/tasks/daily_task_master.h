// The rules of the daily tasks. Each day has three, one from each group of assets/data/engagement/tasks.xml. A
// task counts one kind of play and pays when it reaches its target. The third claim also opens the day's chest.
//
//     DailyTaskMaster::Count(TaskType::Tips, 1);
//
// daily_task_counting.cpp reports everything that is counted.
#pragma once
#include <memory>
#include <string>
#include <vector>

#include "core/store/reward.h"
#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/base/date.h"
#include "engine/base/signal.h"
#include "engine/scene/object.h"
#include "leveldata/sheets/sheet_enums.h"

namespace vantorel {

class Payout;

ENUM(TaskType, CandyBooster, Coin, ComboCoin, Diamond, Dish, Like, CustomerServe, Tips, KitchenUpgrade, AnyBooster,
     KeyCollect, TwoX, WatchAd, ChestBox)

/// A task that can be drawn.
struct DailyTask {
    std::string name;  // part of the save, so it never changes
    TaskType Task{};
    int taskGroup = 0;  // from 1 to 3
    int TargetValue = 0;
    std::string title, moreInfoString;  // in English; {0} is the target
    PictureName picture;
    RECORD(DailyTask, name, Task, taskGroup, TargetValue, title, moreInfoString, picture)

    std::string key() const;  // of its counter
    int progress() const;     // at most the target
    bool isClaimed() const;
    bool isClaimable() const;
};

class DailyTaskMaster {
public:
    static constexpr int DailyTaskUnlockAfterLevel = 2;
    static constexpr int RefreshPrice = 5;  // diamonds
    static constexpr int TasksOfADay = 3;

    static bool CheckIsActive();
    /// Starts a new day if the date has changed, and returns whether it did. Call it before anything depends on the
    /// day.
    static bool CheckForTodaysTasks();
    static std::vector<DailyTask> Today();  // empty while the tasks are locked

    /// A task that a level has advanced, and how far it was before.
    struct Advance {
        DailyTask task;
        int before = 0;
    };
    static void levelStarts();  // remembers how far the tasks are
    static std::vector<Advance> advancedInLevel();

    /// Counts only while the day has an unclaimed task of this kind.
    static void Count(TaskType, int amount);

    static bool IsAnyRewardClaimable();
    static int claimedToday();
    static bool isChestOpen();
    /// Pays a completed task, and the chest with the third one. Returns the chest's payout, which isn't shown yet, or
    /// null.
    static std::shared_ptr<Payout> Claim(const DailyTask&, Object& flyFrom);

    static bool costsDiamonds();  // otherwise replacing a task costs an ad
    enum class Refreshed { Done, NotEnoughDiamonds, NoOtherTask };
    /// Replaces an uncompleted task by another of its group.
    static Refreshed RefreshTask(const DailyTask&, bool paysDiamonds);

    static std::vector<RewardDataType> Rewards(DailyTaskRewardType);
    static RewardDataType rewardOf(const DailyTask&);

    /// Reports to analytics that the player looks at today's tasks.
    static void StartEvent();
};

}  // namespace vantorel
