// Shows the day's tasks on the "level complete" popup.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "engagement/tasks/daily_task_master.h"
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

    void show(const DailyTask&);
};

class TotalDailyTask : public Component {
    COMPONENT(TotalDailyTask, tasks)
    ACTIONS(ShowDailyTaskProgress)

    std::vector<Ref<TotalTask>> tasks;

    void ShowDailyTaskProgress();
    void onEnable() override;
};

}  // namespace vantorel
