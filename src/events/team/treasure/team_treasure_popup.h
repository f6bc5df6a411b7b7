// The board of the Team Treasure: the team's stars with the boxes that they open, what the next box holds, and the
// members.
#pragma once
#include <string>
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/framework/ranked_list.h"
#include "events/team/treasure/team_treasure.h"
#include "rewards/widgets/milestone_bar.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// The panel beside the bar, with what the team plays for.
class TeamTreasure_InfoPopupScript : public Component {
    COMPONENT(TeamTreasure_InfoPopupScript, picture, DescriptionText, TotalRewards)

    Ref<Image> picture;
    Ref<Text> DescriptionText;
    Ref<RewardRow> TotalRewards;

    /// Shows a box that the team hasn't reached.
    void SetData(int collectedStars, int totalStars, const PictureName& box, const std::vector<RewardDataType>&);
    /// Shows anything else. The text is in the player's language.
    void show(const PictureName&, const std::string& text, const std::vector<RewardDataType>&);
};

class TeamTreasurePopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(TeamTreasurePopupController, PopOpenCloseAnim, TeamIcon, TeamNameText, FillerObject, EndFillerObject,
                   info, members, ClaimButton, ClaimText, heightAboveClaim)
    ACTIONS(ClosePopup, TestAdd10Score, TestFinishedEvent)

    Ref<Image> TeamIcon;
    Ref<Text> TeamNameText;
    Ref<MilestoneBar> FillerObject;  // the team's stars and the boxes
    Ref<Object> EndFillerObject;     // takes its place when all boxes are open
    Ref<TeamTreasure_InfoPopupScript> info;
    Ref<RankedList> members;
    Ref<Object> ClaimButton;  // after the window
    Ref<Text> ClaimText;
    float heightAboveClaim = 0;  // of the members' list, while the claim button is shown

    /// Collects what is waiting, and then closes.
    void ClosePopup();
    void TestAdd10Score();
    void TestFinishedEvent();

    void onCreated() override;
    void onOpening() override;

private:
    TeamTreasure& event() const { return *TeamTreasure::Instance(); }
    void NewSetUp(bool isUpdate = false);
    void SetRewardBoxes();
    void showInfo();
    void showMembers(bool isUpdate);
    void OpenBox(int box);

    bool isRewardCollecting_ = false;
    bool isOver_ = false;  // as the board shows it
    int shownStars_ = 0;   // from which the bar moves on
    float fullHeight_ = 0;
};

}  // namespace vantorel
