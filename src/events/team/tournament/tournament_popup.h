// The board of the Team Tournament: all teams, the members of the player's own team, and the prize of its rank.
#pragma once
#include <vector>

#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "events/framework/ranked_list.h"
#include "events/team/tournament/team_tournament.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

class TournamentPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(TournamentPopupController, PopOpenCloseAnim, teamBadge, teamName, tabs, lists, teams, members,
                   TrophyImg, TeamRankText, RewardAmountText, RunningText, Finished, FinishedText, share, ClaimButton,
                   ClaimText, heightAboveClaim)
    ACTIONS(TournamentButtonClick, MyTeanButtonClick, ClaimButtonClick, TestAdd10Score, TestFinishedEvent)

    Ref<Image> teamBadge;
    Ref<Text> teamName;
    std::vector<ThemeChangerButton> tabs;  // the teams and the members
    Ref<Object> lists;
    Ref<RankedList> teams, members;
    Ref<Image> TrophyImg;
    Ref<Text> TeamRankText, RewardAmountText;  // the whole prize of the team
    Ref<Object> RunningText, Finished;
    Ref<Text> FinishedText;
    Ref<RankedPrize> share;  // what the player gets of it
    Ref<Object> ClaimButton;
    Ref<Text> ClaimText;
    float heightAboveClaim = 0;  // of the lists, while the claim button is shown

    void TournamentButtonClick() { selectTab(tabs, 0); }
    void MyTeanButtonClick() { selectTab(tabs, 1); }
    /// Collects the player's share after the window, and closes. The close button does the same.
    void ClaimButtonClick();
    void TestAdd10Score();
    void TestFinishedEvent();

    void onCreated() override;
    void onOpening() override;

private:
    TeamTournamentManager& event() const { return *TeamTournamentManager::Instance(); }
    void NewSetUp();
    void SetTeamTournamentTeams();
    void SetRank();
    void SetTeamTournamentQuote();

    float fullHeight_ = 0;
    bool isOver_ = false;  // as the board shows it
};

/// A team in the list.
class TeamTournament_TeamDetails : public Component {
    COMPONENT(TeamTournament_TeamDetails)
    ACTIONS(RewardImgClick)

    void RewardImgClick();  // says that the members share the prize
};

}  // namespace vantorel
