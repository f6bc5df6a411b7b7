// The goals of a quest, as pictures with their amounts. Its template is events/team/quest/goals.
#pragma once
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "leveldata/sheets/sheet_tables.h"

namespace vantorel {

class EventTargetView : public Component {
    COMPONENT(EventTargetView, pictures, amounts, shared)

    std::vector<Ref<Image>> pictures;  // one for each goal that it has room for
    std::vector<Ref<Text>> amounts;
    Ref<Text> shared;  // takes the place of two equal amounts

    void SetUI(const std::vector<TaskSingleQuestGoalData>&);
};

/// A progress bar with its count. Its template is events/team/quest/progress.
class TeamQuestProgressView : public Component {
    COMPONENT(TeamQuestProgressView, fill, label)

    Ref<Image> fill;
    Ref<Text> label;  // "12/40"

    void InitializeProgressView(int max, int current);
    void SetProgress(double current);
    /// Moves from one value to another in so many seconds, after a delay.
    void SetProgressAnimation(int current, int target, float seconds, float delay = 0);

private:
    int max_ = 0;
};

}  // namespace vantorel
