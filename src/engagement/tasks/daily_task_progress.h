// Shows on the "level complete" popup which of the day's tasks the level has advanced.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engagement/tasks/daily_task_master.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "ui/loading/rising_bar.h"

namespace vantorel {

/// One task.
class TotalTask : public Component {
    COMPONENT(TotalTask, TaskImg, TaskText, TaskProgress, AchievedTxt, done)

    Ref<Image> TaskImg;
    Ref<Text> TaskText;
    Ref<RisingBar> TaskProgress;
    Ref<Text> AchievedTxt;  // "12 / 50"
    Ref<Object> done;

    /// Pops in, and fills the bar from where it was before the level.
    Routine show(DailyTaskMaster::Advance);
};

/// The tasks appear one after another, when the level's coins have reached their counter.
class TotalDailyTask : public Component {
    COMPONENT(TotalDailyTask, tasks)
    ACTIONS(ShowDailyTaskProgress)

    std::vector<Ref<TotalTask>> tasks;

    void ShowDailyTaskProgress();
    void onWake() override;
};

}  // namespace vantorel
