// The parts of the daily tasks that run without their popup.
#pragma once

namespace vantorel {

void startDailyTasks();
void countForDailyTasks();

}  // namespace vantorel
