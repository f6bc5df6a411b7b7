// A participant in the standings of a race: the template events/rivals/row.
#pragma once
#include <vector>

#include "engine/motion/tween.h"
#include "events/rivals/rival_event.h"
#include "social/teams/leaderboard_rows.h"

namespace vantorel {

/// Returns the participant as the social screens show players. For a signed-in player it is their own record.
Player asPlayer(const Rival&);

class RivalRow : public CommonCell {
    COMPONENT_FROM(RivalRow, CommonCell, portrait, scoreIcon, gift, prize, prizeAmount, pace)
    ACTIONS(OnClick, AboutClick, GiftInfoClick)

    Ref<ProfilePictureController> portrait;
    Ref<Image> scoreIcon;
    Ref<Object> gift;  // stands for several rewards; a single one is shown itself
    Ref<Image> prize;
    Ref<Text> prizeAmount;
    Ref<Text> pace;  // for testers

    /// `place` counts from 0. The score counts up to its new value in so many seconds.
    void SetData(const RivalEvent&, const RivalGroup&, const Rival&, int place, float seconds = 0);

    void OnClick();  // the team's badge
    void AboutClick();
    void GiftInfoClick();

private:
    void showPrize(const RivalEvent&, int place);

    Player user_;
    std::vector<RewardDataType> prize_;
    int score_ = 0;
};

}  // namespace vantorel
