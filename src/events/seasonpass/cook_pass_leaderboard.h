// The popup that ranks the players by their stars in the main season pass.
#pragma once
#include <string>
#include <vector>

#include "engine/base/date.h"
#include "engine/ui/image.h"
#include "engine/ui/long_list.h"
#include "engine/ui/text.h"
#include "records/players/lb_user_detail.h"
#include "social/friends/profile_picture_controller.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

/// Returns the players to list, the best first. The player is always among them, and a short list is filled up with
/// players of a similar level.
std::vector<Player> cookPassRanking();
/// Returns "3d 4h", "2h 5m", "4m 3s" or "46s", or an empty text when `end` isn't after `start`.
std::string passedTime(Date start, Date end);

class CookPass_LbUserDetails : public Component {
    COMPONENT(CookPass_LbUserDetails, card, rankText, highestRankBlock, profilePictureController, DisplayName, Slogan,
              Gender, VipTag, Team_icon, level, CookPassTime)
    ACTIONS(OnClick)

    Ref<Image> card, highestRankBlock, Gender, Team_icon;
    Ref<Text> rankText, DisplayName, Slogan, level, CookPassTime;
    Ref<ProfilePictureController> profilePictureController;
    Ref<Object> VipTag;

    void SetData(const Player&, int index);
    void OnClick();  // shows the button that opens the player's team

private:
    Player user_;
};

class CookPass_LBPopupController : public PopOpenCloseAnim {
    COMPONENT_FROM(CookPass_LBPopupController, PopOpenCloseAnim, leaderBoard, Loader, empty)

    Ref<LongList> leaderBoard;
    Ref<Object> Loader, empty;

    /// Explains how to get stars to a player who has none, and else opens the popup when the players are loaded.
    static void OpenPopup();

private:
    void onCreated() override;
    void onOpening() override;
    Routine fill();
    std::vector<Player> players_;
};

}  // namespace vantorel
