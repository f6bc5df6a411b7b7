// A quest on the board: the template events/team/quest/quest.
#pragma once
#include <vector>

#include "engine/sprites/particles.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/team/quest/event_target_view.h"
#include "events/team/quest/team_quest_totals.h"

namespace vantorel {

class TeamQuestEvent;

class SingleTeamQuestInfoUI : public Component {
    COMPONENT(SingleTeamQuestInfoUI, card, goals, info, reward, rewardAmount, stars, taken, progress, claim, claimed,
              sparks)
    ACTIONS(OnButtonClick_ShowQuest)

    Ref<Image> card;
    Ref<EventTargetView> goals;
    Ref<Text> info, rewardAmount, taken;
    Ref<Object> reward;
    std::vector<Ref<Object>> stars;  // as many as the team gets are shown
    Ref<TeamQuestProgressView> progress;
    Ref<Object> claim, claimed;
    Ref<Particles> sparks;  // when it is claimed

    void SetUI(size_t index, const TeamQuestEvent&, const TeamQuestData&, const TeamQuestEventCalculationData&);
    /// Claims the completed quest, or else opens its details.
    void OnButtonClick_ShowQuest();

private:
    size_t index_ = 0;
};

}  // namespace vantorel
