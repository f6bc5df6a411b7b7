// The community popup of the Leaderboard tab: the leaderboards, and beside them the player's team with its chat, the
// team form, and the teams to join.
//
//     NewComunityPopup::OpenPopup();
//     NewComunityPopup::showTab(CommunityTab::Chat);  // after the player has joined a team
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "social/teams/leaderboard_scroller.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

/// The tabs at the popup's side. A leader edits the team in Create, and without a team Chat lists the teams to join.
ENUM(CommunityTab, Create = 0, Chat = 1, Leaderboards = 2, Connect = 3, MyTeam = 5)

class NewComunityPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(NewComunityPopup, PopOpenCloseAnim, scroller, tabs, areas, sidetabs, CreatePanel, ChatPanel,
                   JoinPanel, RankingPanel, MyTeamPanel, ConnectPanel, SearchButton, TeamIcon, TeamName, TeamMembers,
                   TeamScore, facts, invitation, stage)
    ACTIONS(TopTabClick, GlobalClick, LocalClick, UpdateSideButtons, TeamIconClick, AboutMyTeamClick, InviteClick,
            RandomButtonClick, findTeamClick, InfoClick, SignInWithGoogleClick)

    INNER_ENUM(For, Everybody, Members, Others)
    struct SideTab : ThemeChangerButton {
        CommunityTab tab = CommunityTab::Leaderboards;
        For whom = For::Everybody;
        Ref<Object> shown;  // the whole tab
        RECORD(SideTab, themeChangers, tab, whom, shown)
    };

    Ref<LeaderBoardScroller> scroller;
    std::vector<ThemeChangerButton> tabs;   // by LeaderBoardType
    std::vector<ThemeChangerButton> areas;  // the world and the player's country
    std::vector<SideTab> sidetabs;
    Ref<Object> CreatePanel, ChatPanel, JoinPanel, RankingPanel, MyTeamPanel, ConnectPanel;
    Ref<Object> SearchButton;  // beside the top teams
    Ref<Image> TeamIcon;
    Ref<Text> TeamName, TeamMembers, TeamScore;
    Ref<Object> stage;              // the player's team; the form takes its place
    Ref<Object> facts, invitation;  // below the team's name, with and without a team

    /// Opens the popup, if it isn't open yet, and returns it. Offline it opens the notice and returns null.
    static NewComunityPopup* OpenPopup();

    /// Closes the popups of teams. If the community is open, it comes to the front with this tab.
    static void showTab(CommunityTab);
    /// Does the same when the change has succeeded, unless the player has opened another popup meanwhile.
    static void showTabAfter(const Answer<bool>& change, CommunityTab);

    /// Selects a side tab, or the one that takes its place in the player's situation.
    void UpdateSideButtons(CommunityTab);
    void TopTabClick(LeaderBoardType);
    void GlobalClick() { showArea(true); }
    void LocalClick() { showArea(false); }
    void TeamIconClick();
    void AboutMyTeamClick();
    void InviteClick();
    void RandomButtonClick();
    void findTeamClick();
    void InfoClick();
    void SignInWithGoogleClick();

    void onCreated() override;
    void onOpening() override;
    void onClosed() override;
    void onFocus(bool) override;

private:
    Routine load();
    void uncover();
    bool hasMoved();
    void UpdateAccordingToCurrentUser();
    bool has(CommunityTab) const;
    void showArea(bool isGlobal);

    CommunityTab tab_ = CommunityTab::Leaderboards;
    std::string team_;  // the player's, when the popup was last updated
    bool IsLoadingOnce = false;
};

}  // namespace vantorel
