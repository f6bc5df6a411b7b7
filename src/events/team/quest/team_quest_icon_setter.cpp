/*
 * Adds a sign to the start popup's banners while the event can be played and the player has a
 * running quest. The sign draws its goals on waking and again at each change signal from the
 * event, and hides when no quest is found.
 */
#include "events/team/quest/team_quest_icon_setter.h"

#include "engine/loading/scenes.h"
#include "events/team/quest/team_quest_event.h"
#include "progression/start/level_start.h"

namespace vantorel {

DEFINE_COMPONENT(TeamQuestIconSetter)

void TeamQuestIconSetter::addToStartPopup() {
    state<StartBanners>().add(StartBannerPlace::TeamQuest, [](Object& banners) {
        const auto* event = TeamQuestEvent::Instance();
        if (event && event->canPlay() && !event->GetActiveTaskID().empty()) create("events/team/quest/sign", banners);
    });
}

void TeamQuestIconSetter::onWake() {
    TeamQuestEvent::Instance()->onCurrentQuestDataChanged.listen(*this, [this] { show(); });
    show();
}

void TeamQuestIconSetter::show() {
    const TeamQuestData data = teamQuestData();
    const TeamSingleQuestData* quest = data.GetQuestOf(TeamQuestEvent::Instance()->GetActiveTaskID());
    sign->setActive(quest);
    if (quest) goals->SetUI(quest->goals);
}

}  // namespace vantorel
