// The details of a quest: its goals, who has taken it, and the buttons to take or to leave it.
#pragma once
#include <string>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/team/quest/event_target_view.h"
#include "events/team/quest/team_quest_totals.h"
#include "social/friends/profile_picture_controller.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// One of the quest's places: the template events/team/quest/place.
class TeamQuestPlace : public Component {
    COMPONENT(TeamQuestPlace, card, portrait, name, done, nobody)

    Ref<Image> card;
    Ref<ProfilePictureController> portrait;
    Ref<Text> name;
    Ref<Object> done, nobody;

    /// Without a player the place is free.
    void show(const Player&, bool isOwn, bool isDone);
};

class TeamQuestEventQuestInfoPopUp : public PopOpenCloseAnim {
    COMPONENT_FROM(TeamQuestEventQuestInfoPopUp, PopOpenCloseAnim, goals, info, stars, reward, rewardAmount, starAmount,
                   places, progress, select, selectLabel, leave, tick)
    ACTIONS(OnButtonClick_SelectTask, OnButtonClick_LevelTask)

    Ref<EventTargetView> goals;
    Ref<Text> info;                  // what to do
    std::vector<Ref<Object>> stars;  // as many as the team gets are shown
    Ref<Object> reward;
    Ref<Text> rewardAmount, starAmount;
    std::vector<Ref<TeamQuestPlace>> places;           // the first is the player's
    std::vector<Ref<TeamQuestProgressView>> progress;  // one for each goal
    Ref<Object> select, leave, tick;
    Ref<Text> selectLabel;  // "Choose" or "Switch"

    void ShowPanel(size_t quest);
    void OnButtonClick_SelectTask();
    void OnButtonClick_LevelTask();  // leaves the quest

    void onCreated() override;
    void onOpening() override;

private:
    Routine closeWhenOutdated();
    Routine followTeam();
    void refresh();
    void showPlaces(const TeamQuestEventCalculationData&);
    void askToEndTask(const std::string& button, const std::string& question,
                      void (TeamQuestEventQuestInfoPopUp::*next)());
    void OnChooseSelectedTask();
    void OnChooseToLeaveTask();
    std::string id() const { return TeamQuestData::GetQuestIDOf(quest_); }

    size_t quest_ = 0;
    std::vector<std::string> holders_;  // the member in each place, or nothing in a free one
    Routine following_;
};

}  // namespace vantorel
