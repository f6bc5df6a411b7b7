// The sign on the start popup with the goals of the running Team Quest.
#pragma once
#include "events/team/quest/event_target_view.h"

namespace vantorel {

/// Part of the template events/team/quest/sign.
class TeamQuestIconSetter : public Component {
    COMPONENT(TeamQuestIconSetter, sign, goals)

    Ref<Object> sign;  // hidden while no quest runs
    Ref<EventTargetView> goals;

    static void addToStartPopup();

    void onWake() override;

private:
    void show();
};

}  // namespace vantorel
