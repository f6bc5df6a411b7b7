// The rows of the leaderboards and of all other lists of teams and their members. Their templates are
// social/teams/player_row and social/teams/team_row. LeaderBoardScroller fills them.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "core/vantorel.h"
#include "engine/assets/picture_name.h"
#include "engine/ui/image.h"
#include "engine/ui/text.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "social/friends/profile_picture_controller.h"

namespace vantorel {

ENUM(LeaderBoardType, DailyLeaderBoard, WeeklyLeaderBoard, TopPlayers, TopTeams, JoinTeams, MyTeamMembers, FindTeams)

bool listsTeams(LeaderBoardType);

/// Returns "12/30": the members of a team, and how many it has room for.
std::string memberCount(int members);

/// The colours of the line below a player's name. A team's leader chooses its name, so that looks unlike the player's
/// own words.
inline constexpr uint32_t SloganColour = 0x6E3A2A, TeamNameColour = 0x0B4F66;

/// What the rows of players and teams share.
class CommonCell : public Component {
    COMPONENT(CommonCell, card, highestRankBlock, rankText, Name, Slogan, Team_icon, scoreBlock, ScoreText, medalCards)

    Ref<Image> card, highestRankBlock, Team_icon;
    Ref<Object> scoreBlock;
    Ref<Text> rankText, Name, Slogan, ScoreText;
    std::vector<PictureName> medalCards;  // the cards of the first ranks

protected:
    /// `index` counts from 0, and -1 shows no rank.
    void showRank(int index, bool isOwn);
    /// The owners of a season pass have golden names.
    void showName(const LBUserDetail&);
    /// A name without a slogan below it stands in the middle of the row.
    void showSlogan(const std::string&, uint32_t colour = SloganColour);
};

class PlayerCell : public CommonCell {
    COMPONENT_FROM(PlayerCell, CommonCell, profilePicture, GenderObj, VipTag, HelpBlock, HelpText, levelBlock, level,
                   prefersSlogan)
    ACTIONS(OnClick)

    Ref<ProfilePictureController> profilePicture;
    Ref<Image> GenderObj;
    Ref<Object> VipTag, HelpBlock;  // the lives that a team-mate has given
    Ref<Text> HelpText;
    Ref<Object> levelBlock;  // takes the place of the score where players are ranked by level
    Ref<Text> level;
    bool prefersSlogan = false;  // shows the name of the player's team only if the player has no slogan

    Player user;
    std::function<void()> tapped;  // replaces the profile that a tap on the row opens

    void SetData(const Player&, int index, LeaderBoardType);
    void OnClick();

private:
    bool hasBadge_ = true;
};

class TeamCell : public CommonCell {
    COMPONENT_FROM(TeamCell, CommonCell, MembersText, joinButton)
    ACTIONS(OnClick, JoinClick)

    Ref<Text> MembersText;
    Ref<Object> joinButton;

    Team team;

    void SetData(const Team&, int index, LeaderBoardType);
    void OnClick();  // opens the team
    void JoinClick();
};

}  // namespace vantorel
