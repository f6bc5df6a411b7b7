// The leaderboards of players and teams, in the world and in the player's country. The podium in the friends panel
// opens it.
#pragma once
#include <vector>

#include "core/vantorel.h"
#include "social/teams/leaderboard_scroller.h"
#include "ui/popups/pop_open_close_anim.h"
#include "ui/widgets/theme_changer.h"

namespace vantorel {

class LeaderBoardNewPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(LeaderBoardNewPopupController, PopOpenCloseAnim, topbar1, topbar2, list, promo)
    ACTIONS(Topbar1BtnClick, Topbar2BtnClick)

    std::vector<ThemeChangerButton> topbar1;  // players and teams
    std::vector<ThemeChangerButton> topbar2;  // the world and the player's country
    Ref<LeaderBoardScroller> list;
    Ref<Object> promo;  // the place of the shop's button

    /// Opens it when the players and teams are loaded. Offline it opens the notice instead.
    static void OpenPopup();

    /// Also selects the tab with the same index in the other row.
    void Topbar1BtnClick(int index);
    void Topbar2BtnClick(int index);

    void onOpening() override;
    void onFocus(bool) override;

private:
    int CurrentActivateBlock = 0;
};

}  // namespace vantorel
