// After a won level, the extra coins from the double-coins booster pop up beside the total and jump onto it.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Its template is rewards/double_coins.
class TwoXCoinAddAnimation : public Component {
    COMPONENT(TwoXCoinAddAnimation, parentHolder, coinImage, twoXIconWhite, twoXIcon, twoXCoinCount, coinAmountText)

    Ref<Object> parentHolder;  // the parent of everything that pops up
    Ref<Object> coinImage;
    Ref<Object> twoXIconWhite, twoXIcon;  // a white flash, and the badge that follows it
    Ref<Text> twoXCoinCount;
    Ref<Text> coinAmountText;  // the total that the extra coins land on

    /// The routine ends when the total has been counted up.
    Routine PlayExtraCoinCollectAnimation(int coinsWithout, int extraCoins);
    void ScaleZero();  // hides the extra coins, even if the animation was stopped halfway

    void onWake() override;

private:
    Vec2 restPosition_;  // of parentHolder
    Tween count(Text&, const std::string& before, double from, double to);
};

}  // namespace vantorel
