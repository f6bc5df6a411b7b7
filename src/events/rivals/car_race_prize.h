// The car race's prizes: the trophy that pays, and the cards that tell what there is to win.
#pragma once
#include "engine/ui/button.h"
#include "events/rivals/races.h"
#include "rewards/payout.h"
#include "rewards/widgets/reward_row.h"
#include "ui/popups/pop_open_close_anim.h"

namespace vantorel {

PictureName trophyOf(int rank);
/// Squashes and stretches a thing once, after so many seconds.
void popIn(Object&, float delay = 0);

class CarRace_ClaimPopup : public PopOpenCloseAnim {
    COMPONENT_FROM(CarRace_ClaimPopup, PopOpenCloseAnim, cup, lid, light, ClaimBtn, words, rewards)
    ACTIONS(TapToClaimClick)

    Ref<Image> cup, lid;
    Ref<Object> light;  // shines from the open cup
    Ref<Button> ClaimBtn;
    Ref<Text> words;         // says which place it is for
    Ref<RewardRow> rewards;  // what is in it

    void OpenPopup(int rank);
    void TapToClaimClick();

private:
    Routine RewardGift();
};

/// Shows a rank's rewards for a moment and then removes itself.
class CarRace_RewardInfoPop : public Component {
    COMPONENT(CarRace_RewardInfoPop, Header, trophy, rewards)

    Ref<Text> Header;
    Ref<Image> trophy;
    Ref<RewardRow> rewards;

    void SetData(int rank, const std::vector<RewardDataType>&);

private:
    Routine showForAMoment();
};

/// The player's own state, on the overlay that explains the race.
class CarRace_Hint : public Component {
    COMPONENT(CarRace_Hint, ProfileImg, UserNameText, ScoreText, RankImg)

    Ref<Image> ProfileImg, RankImg;
    Ref<Text> UserNameText, ScoreText;

    void onWake() override { SetData(); }

private:
    void SetData();
};

}  // namespace vantorel
