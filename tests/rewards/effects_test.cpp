/*
 * Plays the animation that adds doubled coins to a total, once cut short and once to its end, and
 * checks that both leave the parts ready for the next play.
 */
#include "engine/loading/scenes.h"
#include "engine/ui/text.h"
#include "rewards/effects/two_x_coin_add_animation.h"
#include "support/game_test.h"

using namespace vantorel;

using RewardEffectsTest = GameTest;

TEST_F(RewardEffectsTest, DoubledCoinsJoinTheTotalAndCanBeCutShort) {
    Object& total = world().scene().add("Total");
    auto& amount = total.add<Text>();
    auto& doubled = create("rewards/double_coins", world().scene()).need<TwoXCoinAddAnimation>();
    doubled.coinAmountText = &amount;
    const Vec2 place = doubled.parentHolder->position;
    // The cut comes first, so the full run starts from what an interrupted one left behind. Its
    // 120 coins and the extra 80 make the 200 checked at the end.
    for (bool isCut : {true, false}) {
        Routine playing = doubled.PlayExtraCoinCollectAnimation(120, 80);
        steps(isCut ? 1.5 : .9);
        EXPECT_EQ(doubled.twoXCoinCount->text, "+80");
        if (!isCut) steps(2);
        playing.stop();
        doubled.ScaleZero();
        EXPECT_FALSE(playing.running());
        EXPECT_EQ(doubled.parentHolder->position, place);
        EXPECT_EQ(doubled.coinImage->scale, Vec2());
    }
    EXPECT_EQ(amount.text, "200");
}
