// A participant in the standings of a race: the template events/rivals/row.
#pragma once
#include <vector>

#include "engine/motion/tween.h"
#include "events/rivals/rival_event.h"
#include "social/teams/leaderboard_rows.h"

namespace vantorel {

/// Returns the participant as the social screens show players. For a signed-in player it is their own record.
Player asPlayer(const Rival&);

/// The prize of a rank: a gift that stands for several rewards, or a single reward with its amount.
class RivalPrize : public Component {
    COMPONENT(RivalPrize, gift, single, amount)
    ACTIONS(GiftInfoClick)

    Ref<Object> gift;
    Ref<Image> single;
    Ref<Text> amount;

    /// `place` counts from 0. A place without a prize shows nothing.
    void show(const RivalEvent&, const Rival&, int place);
    void GiftInfoClick();  // shows what the gift holds

private:
    std::vector<RewardDataType> rewards_;
};

class RivalRow : public CommonCell {
    COMPONENT_FROM(RivalRow, CommonCell, portrait, scoreIcon, prize, pace)
    ACTIONS(OnClick, AboutClick)

    Ref<ProfilePictureController> portrait;
    Ref<Image> scoreIcon;
    Ref<RivalPrize> prize;
    Ref<Text> pace;  // for testers

    /// `place` counts from 0. The score counts up to its new value in so many seconds.
    void SetData(const RivalEvent&, const RivalGroup&, const Rival&, int place, float seconds = 0);

    void OnClick();  // the team's badge
    void AboutClick();

private:
    Player user_;
    int score_ = 0;
};

}  // namespace vantorel
