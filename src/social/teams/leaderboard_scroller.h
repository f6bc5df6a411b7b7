// A list of the best players or teams, of a team's members, or of teams to join:
//
//     <LeaderBoardScroller leaderBoardType="TopTeams" list="List" playerRow="List/Player" teamRow="List/Team"/>
//
// It fills itself whenever it is shown, and follows the players and teams that change meanwhile.
#pragma once
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/scene/routine.h"
#include "engine/ui/long_list.h"
#include "social/teams/leaderboard_rows.h"
#include "ui/widgets/empty_notice.h"

namespace vantorel {

class LeaderBoardScroller : public Component {
    COMPONENT(LeaderBoardScroller, leaderBoardType, IsGlobal, list, playerRow, teamRow, NoRecordFound, ownRow,
              ownTeamRow, ownRowSpace, followsNewcomers)
    ACTIONS(GlobalClick, LocalClick)

    LeaderBoardType leaderBoardType = LeaderBoardType::TopPlayers;
    bool IsGlobal = true;  // false: only the player's country
    /// Once all have loaded, rows keep their places until the next showing, or taps would miss. Whether those who come
    /// or go meanwhile do so in the list, too:
    bool followsNewcomers = false;
    std::vector<std::string> foundTeams;  // what FindTeams lists
    Ref<LongList> list;
    Ref<Object> playerRow, teamRow;  // the patterns
    Ref<EmptyNotice> NoRecordFound;
    Ref<PlayerCell> ownRow;    // optional: where the player stands, below the list
    Ref<TeamCell> ownTeamRow;  // the same for the player's team
    float ownRowSpace = 0;     // how much the list grows when neither is shown

    void GlobalClick() { show(leaderBoardType, true); }
    void LocalClick() { show(leaderBoardType, false); }
    void show(LeaderBoardType, bool isGlobal);
    void reload();  // lists the current players or teams anew, from the top

    void onEnable() override;
    void onDisable() override;

private:
    std::vector<std::string> GetData() const;
    bool isMissing() const;
    void listRecords(bool keepsPlaces = false);
    Routine listWhenBack();
    void fill(Object& row, int index) const;
    void refreshSoon();
    void showNotice();  // in the place of missing rows
    void showAround();
    bool showOwn();

    std::vector<std::string> ids_;
    bool isShortened_ = true;
    bool isLoading_ = false;  // rows are missing
    Routine refreshing_;
};

}  // namespace vantorel
