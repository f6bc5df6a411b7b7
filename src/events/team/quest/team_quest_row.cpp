/*
 * Shows one quest in one of four looks: ready to claim, running, open or locked. SetUI derives
 * them from the player's state and the team's totals, and stores the index that a later tap uses.
 * It must therefore run before the row can be tapped.
 */
#include "events/team/quest/team_quest_row.h"

#include <algorithm>

#include "events/team/quest/team_quest_detail_popup.h"
#include "events/team/quest/team_quest_event.h"
#include "social/data/current_user.h"
#include "ui/popups/get_popup.h"

namespace vantorel {

DEFINE_COMPONENT(SingleTeamQuestInfoUI)

void SingleTeamQuestInfoUI::SetUI(size_t index, const TeamQuestEvent& event, const TeamQuestData& data,
                                  const TeamQuestEventCalculationData& totals) {
    index_ = index;
    const TeamSingleQuestData& quest = data.quests.at(index);
    const TeamQuestSinglQuestCalculationData& standing = totals.quests.at(index);
    const std::string id = TeamQuestData::GetQuestIDOf(index);
    const bool isRunning = event.GetActiveTaskID() == id, isDone = event.prefs() && event.prefs()->isDone(id);
    // The player's running quest stays open even when its places are full, since the player holds
    // one of them.
    const bool isOpen = !isDone && (isRunning || standing.CanTakeQuest());
    const bool isReady = isRunning && event.IsRewardCollectionPending(id);

    card->picture = isReady     ? inColours("panel_card#normal", ColourRow::Gold, ColourRow::Paper)
                    : isRunning ? "panel_card#selected"
                    : isOpen    ? "panel_card#normal"
                                : "panel_card#locked";
    goals->SetUI(quest.goals);
    info->text = quest.InfoString();
    rewardAmount->text = std::to_string(quest.questReward.Amount);
    reward->setActive(isOpen && !isReady);
    for (size_t i = 0; i < stars.size(); i++)
        stars[i]->setActive(isOpen && !isReady && int(i) < quest.starRewardOfQuest);
    taken->text = standing.takenText();
    taken->object().setActive(!isRunning);
    progress->object().setActive(isRunning && !isReady);
    // Progress may exceed the target: 12 points of 10 are shown as 10.
    progress->InitializeProgressView(quest.TotalTarget(), std::min(event.GetTaskScore(id), quest.TotalTarget()));
    claim->setActive(isReady);
    // This also appears on a quest that isn't done but can't be taken.
    claimed->setActive(!isOpen);
}

void SingleTeamQuestInfoUI::OnButtonClick_ShowQuest() {
    const std::string id = TeamQuestData::GetQuestIDOf(index_);
    // The claim itself decides: it returns null when nothing waits, and then the tap opens the
    // details.
    if (TeamQuestEvent::Instance()->OnQuestEventDataClaim(id, &rewardAmount->object()))
        sparks->play();
    else
        getPopup<TeamQuestEventQuestInfoPopUp>().ShowPanel(index_);
}

}  // namespace vantorel
