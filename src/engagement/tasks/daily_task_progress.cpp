#include "engagement/tasks/daily_task_progress.h"

#include "engine/motion/tween.h"
#include "engine/scene/routine.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(TotalTask)
DEFINE_COMPONENT(TotalDailyTask)

void TotalTask::show(const DailyTask& task) {
    const bool isDone = task.progress() == task.TargetValue;
    TaskImg->picture = task.picture;
    TaskText->text = GetLocalizedString(task.title);
    AchievedTxt->text = std::to_string(task.progress()) + " / " + std::to_string(task.TargetValue);
    TaskProgress->riseTo(float(task.progress()) / float(task.TargetValue));
    done->setActive(isDone);
}

/// The popup opens in the middle of the win, before the level has been counted.
void TotalDailyTask::onEnable() {
    for (const auto& task : tasks) task->object().setActive(false);
    run(*this, [this]() -> Routine {
        co_await nextFrame();
        ShowDailyTaskProgress();
    });
}

void TotalDailyTask::ShowDailyTaskProgress() {
    const std::vector<DailyTask> today =
        DailyTaskMaster::CheckIsActive() ? DailyTaskMaster::Today() : std::vector<DailyTask>();
    for (size_t i = 0; i < tasks.size(); i++) {
        tasks[i]->object().setActive(i < today.size());
        if (i < today.size()) tasks[i]->show(today[i]);
    }
}

}  // namespace vantorel
