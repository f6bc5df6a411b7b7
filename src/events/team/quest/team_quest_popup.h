// The board of the Team Quest: the team's stars with the chests that they open, the quests, and what each member has
// done.
#pragma once
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/scroll_view.h"
#include "engine/ui/text.h"
#include "engine/ui/text_field.h"
#include "events/framework/ranked_list.h"
#include "events/team/quest/team_quest_event.h"
#include "events/team/quest/team_quest_row.h"
#include "rewards/widgets/milestone_bar.h"
#include "ui/language/label.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

class TeamQuestMainPopUp : public PopOpenCloseAnim {
    COMPONENT_FROM(TeamQuestMainPopUp, PopOpenCloseAnim, teamIcon, teamName, stars, starIcon, sparks, chests, tabs,
                   view, rows, members, noReward, helpers, flyingStar)
    ACTIONS(onButtonClickTasks, OnButtonClick_TeamMembers, OnCloseButtonClicked)

    Ref<Image> teamIcon;
    Ref<Text> teamName, stars;
    Ref<Object> starIcon;
    Ref<Particles> sparks;  // when the team gets stars
    Ref<MilestoneBar> chests;
    std::vector<ThemeChangerButton> tabs;  // the quests and the members
    Ref<ScrollView> view;                  // of the quests
    Ref<Object> rows;
    Ref<RankedList> members;
    Ref<MultiLanguage_TextSet> noReward;  // the line above the members who have completed no quest
    Ref<Text> helpers;                    // how many members have completed a quest
    Ref<Object> flyingStar;

    void onButtonClickTasks() { selectTab(tabs, 0); }
    void OnButtonClick_TeamMembers();
    /// Collects a waiting chest first, and closes when there is none.
    void OnCloseButtonClicked();

    void onCreated() override;
    void onOpening() override;
    void onOpened() override;
    void onClosed() override;

private:
    TeamQuestEvent& event() const { return *TeamQuestEvent::Instance(); }
    void UpdateView();
    void showChests(int stars);
    void showMembers(const TeamQuestEventCalculationData&, bool isUpdate);
    void claimChest(size_t);
    Routine OnPlayProgressAnimation(TeamQuestProgressAnimationData);
    Routine flyStar(Object& from);

    std::vector<Ref<SingleTeamQuestInfoUI>> quests_;
};

/// Lets testers change the player's quests: the template events/team/quest/testers.
class TeamQuestTestView : public Component {
    COMPONENT(TeamQuestTestView, root, amount, quest)
    ACTIONS(Toggle, Increase, Complete, Chest, Clear)

    Ref<Object> root;
    Ref<TextField> amount, quest;

    void Toggle();
    void Increase();
    void Complete();
    void Chest();  // lets the chest with this number be claimed, also again
    void Clear();
};

}  // namespace vantorel
