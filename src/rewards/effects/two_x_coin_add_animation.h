// When a level is won: the coins of the double-coins booster pop up beside the others and jump onto them.
#pragma once
#include "core/vantorel.h"
#include "engine/motion/tween.h"
#include "engine/scene/object.h"
#include "engine/scene/routine.h"
#include "engine/ui/text.h"

namespace vantorel {

/// Template rewards/double_coins.
class TwoXCoinAddAnimation : public Component {
    COMPONENT(TwoXCoinAddAnimation, parentHolder, coinImage, twoXIcon, twoXCoinCount, coinAmountText)

    Ref<Object> parentHolder;  // of what pops up
    Ref<Object> coinImage, twoXIcon;
    Ref<Text> twoXCoinCount;
    Ref<Text> coinAmountText;  // the total, on which it all lands

    /// Wait for it: co_await doubled->PlayExtraCoinCollectAnimation(...)
    Routine PlayExtraCoinCollectAnimation(int coinsWithout, int extraCoins);
    void ScaleZero();  // hides what has popped up, also after a routine that was stopped

    void onWake() override;

private:
    Vec2 place_;  // of the group
    Tween count(Text&, const std::string& before, int from, int to);
};

}  // namespace vantorel
