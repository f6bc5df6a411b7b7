// The tags that hang beside the start popup.
#pragma once
#include "core/vantorel.h"
#include "engine/scene/object.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Shows the number of levels won in a row, from ProgressKeys::MinStreakCount on.
class CheckhasStreak : public Component {
    COMPONENT(CheckhasStreak, StreakCount, TagParent)

    Ref<Text> StreakCount;
    Ref<Object> TagParent;

    void onEnable() override;
};

/// Shows how many players have come less far than this one.
class UsersWonPercentage : public Component {
    COMPONENT(UsersWonPercentage, PercentageText, TagParent)

    Ref<Text> PercentageText;
    Ref<Object> TagParent;

    void onEnable() override;

private:
    float percentage();
    bool IsChecked = false;  // it is computed once per scene
};

}  // namespace vantorel
