/*
 * Reacts to the arrival of the level's earnings by giving each task that the level advanced a row,
 * as far as there are rows. The rows are hidden at wake-up, and a row without an advanced task
 * stays hidden. Each shown row pops in first, then its bar rises, and the done mark is decided
 * last.
 */
#include "engagement/tasks/daily_task_progress.h"

#include <algorithm>

#include "engine/motion/tween.h"
#include "engine/scene/game.h"
#include "progression/ending/ending_signals.h"
#include "ui/language/localization.h"

namespace vantorel {

DEFINE_COMPONENT(TotalTask)
DEFINE_COMPONENT(TotalDailyTask)

Routine TotalTask::show(DailyTaskMaster::Advance advance) {
    constexpr float PopsIn = .25f;
    const DailyTask& task = advance.task;
    const auto target = float(task.TargetValue);
    TaskImg->picture = task.picture;
    TaskText->text = GetLocalizedString(task.title);
    AchievedTxt->text = std::to_string(task.progress()) + " / " + std::to_string(task.TargetValue);
    // With 12 before the level, 20 now and a target of 50, the bar starts at .24 and rises to .4.
    TaskProgress->set(float(advance.before) / target);
    done->setActive(false);
    object().scale = {};
    co_await scaleTo(object(), 1, PopsIn).ease(Ease::OutBack).realTime();
    TaskProgress->riseTo(float(task.progress()) / target);
    co_await until([this] { return TaskProgress->hasArrived(); });
    done->setActive(task.progress() == task.TargetValue);
}

void TotalDailyTask::onWake() {
    for (const auto& task : tasks) task->object().setActive(false);
    state<EndingSignals>().earningsArrived.listen(*this, [this] { ShowDailyTaskProgress(); });
}

void TotalDailyTask::ShowDailyTaskProgress() {
    const auto advanced = DailyTaskMaster::advancedInLevel();
    // The starts are .15 seconds apart, so the third row begins at .3 seconds.
    for (size_t i = 0; i < std::min(tasks.size(), advanced.size()); i++)
        afterReal(*this, double(i) * .15, [task = tasks[i], advance = advanced[i]] {
            task->object().setActive(true);
            task->show(advance);
        });
}

}  // namespace vantorel
