// What is shown of a payment always comes to its end, and never changes what was paid.
#include "core/store/db_keys.h"
#include "core/store/shown_balance.h"
#include "engine/loading/scenes.h"
#include "engine/ui/button.h"
#include "rewards/balances/balances_in_view.h"
#include "rewards/balances/reward_target.h"
#include "rewards/balances/side_diamond_coin_panel.h"
#include "rewards/box/red_chest_gifter.h"
#include "rewards/popups/truck_complete_new_script.h"
#include "rewards/start.h"
#include "support/game_test.h"
#include "support/ready_ads.h"

using namespace vantorel;

namespace {

struct ShowTest : GameTest {
    // The save and the reward services come first, then the balances and the layer they show on.
    // The starting coins are read last, so shown() counts from 0.
    ShowTest() {
        MyDB::installWhenFresh();
        startRewards();
        balances = &create("rewards/side_balances", world().kept());
        layer = &create("ui/popup_layer", world().scene());
        steps(.1);
        coins = MyDB::GetRewardData(RewardType::Coin);
    }
    void pay(const RewardSource& source, const std::vector<RewardDataType>& rewards) {
        // Counts payments whose showing has ended, however it ended.
        claim(source, rewards, NoMark)->listen([this] { over++; });
    }
    // Null while no box is open, which the tests use to see that one has gone.
    RedChestGifter* box() { return findFirst<RedChestGifter>(); }
    int shown() { return shownBalance(RewardType::Coin) - coins; }

    Ref<Object> balances, layer;
    int coins = 0, over = 0;
};

}  // namespace

TEST_F(ShowTest, ABoxEndsWithItsSceneAndTheNextOneWaitsForAPlaceToBe) {
    pay({}, {{RewardType::Coin, 10}});
    pay({}, {{RewardType::Coin, 5}});
    // An empty payment ends by itself, so over is already 1 while the first box is open and the
    // second payment waits behind it.
    pay({}, {});  // needs no box
    steps(1);
    ASSERT_TRUE(box());
    EXPECT_EQ(over, 1);
    EXPECT_EQ(shown(), 0);
    // The open box goes with its scene and its 10 coins count as shown. The waiting payment finds
    // no popup layer and ends without a box, which adds its 5.
    world().replaceScene("Other");  // without popups
    steps(.1);
    EXPECT_FALSE(box());
    EXPECT_EQ(over, 3);
    EXPECT_EQ(shown(), 15);
}

TEST_F(ShowTest, FlightsEndWithTheBalancesOrWithoutACounter) {
    const RewardSource here{.flyFrom = layer};
    pay(here, {{RewardType::Coin, 10}, {RewardType::Spoon, 3}, {RewardType::NoBurnInfinite, 30}});
    steps(.5);
    EXPECT_EQ(shown(), 0);
    // Input is locked while rewards fly. Each way a flight can end has to release the lock, or the
    // player could no longer tap.
    EXPECT_TRUE(state<Input>().locks.held());
    steps(1.5);
    EXPECT_EQ(over, 1);
    EXPECT_EQ(shown(), 10);
    EXPECT_FALSE(state<Input>().locks.held());

    pay(here, {{RewardType::Coin, 10}});
    steps(.3);
    // Takes away the counter in mid-flight. The payment must still end, show its 10 coins and
    // unlock the input.
    destroy(*balances);
    steps(.1);
    EXPECT_EQ(over, 2);
    EXPECT_EQ(shown(), 20);
    EXPECT_FALSE(state<Input>().locks.held());
}

TEST_F(ShowTest, BalancesSlideInForWhoeverWantsThem) {
    auto isShown = [&](const char* balance) { return balances->need(balance).activeInTree(); };
    auto& view = state<BalancesInView>();
    view.coins.take(*layer);
    // Only the balances asked for slide in: the row of NoBurn appears, while that of TwoXCoin
    // stays away.
    SideDiamondCoinPanel::instance->holdBalances({{RewardType::NoBurn, 2}}, *layer);
    steps(.3);
    EXPECT_TRUE(isShown("Edge/LeftStorage/CoinStock"));
    EXPECT_TRUE(isShown("Edge/BoosterStorage/NoBurn"));
    EXPECT_FALSE(isShown("Edge/BoosterStorage/TwoXCoin"));
    EXPECT_FALSE(isShown("Edge/HeartTab/LifeStock"));

    view.coins.drop(*layer);
    SideDiamondCoinPanel::instance->dropBalances(*layer);
    // Too short for the balances to finish leaving, so the payment has to turn them around
    // halfway.
    game.step(.05);
    pay({.flyFrom = layer}, {{RewardType::Coin, 10}});  // while they slide out
    steps(.3);
    EXPECT_TRUE(isShown("Edge/LeftStorage/CoinStock"));
    // A wish to hide outweighs the payment that wants the coins in view, yet that payment still
    // comes to its end.
    view.hidden.take(*layer);
    steps(.3);
    EXPECT_FALSE(isShown("Edge/LeftStorage/CoinStock"));
    steps(1);
    EXPECT_EQ(over, 1);
}

TEST_F(ShowTest, LivesAreCountedUnlessTheyAreUnlimited) {
    state<BalancesInView>().hearts.take(*layer);
    const auto shows = [&](const char* text) {
        steps(.2);
        EXPECT_EQ(balances->need("Edge/HeartTab/LifeStock/Amount").need<Text>().text, text);
    };
    shows("Full");
    // Lives may exceed the usual 5, and then the count is shown instead of "Full".
    MyDB::SETDATA(DBKeys::LifeStorage, 8);
    shows("8 / 5");
    const Image& heart = balances->need("Edge/HeartTab/LifeStock/Picture").need<Image>();
    EXPECT_EQ(heart.picture.name(), "icon_heart");
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 60);
    // The 60 stored are minutes, and the short wait inside shows() has already used up part of the
    // first second.
    shows("59m 59s");
    EXPECT_EQ(heart.picture.name(), "icon_heart_unlimited");
}

TEST_F(ShowTest, AnAdDoublesWhatTheBoxHolds) {
    ReadyAds& ads = ReadyAds::provide();
    // The ad may end before, during or after the flight of the rewards. Whichever it is, an earned
    // ad makes 50 into 100 and a skipped one leaves 50.
    const struct {
        const char* what;
        bool claimsFirst;
        double adSeconds;
        bool earned;
    } cases[] = {
        {"the box waits for the ad", false, .1, true},
        {"the rewards are flying when the ad ends", true, .1, true},
        {"the box is gone when the ad ends", true, 5, true},
        {"the ad is skipped", true, .1, false},
    };
    for (const auto& [what, claimsFirst, adSeconds, earned] : cases) {
        SCOPED_TRACE(what);
        const int before = MyDB::GetRewardData(RewardType::Coin);
        pay({.box = RewardBoxType::None}, {{RewardType::Coin, 50}});
        steps(1);
        ASSERT_TRUE(box());
        box()->WatchAds();
        if (claimsFirst) box()->ClaimReward();
        steps(adSeconds);
        if (earned) ads.watcher->GiveAdWatchReward();
        steps(4);
        EXPECT_FALSE(box());
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), before + (earned ? 100 : 50));
        // Once the box is gone, the shown balance has to agree with the stored one, so nothing may
        // stay held back after a late ad.
        EXPECT_EQ(shown(), MyDB::GetRewardData(RewardType::Coin) - coins);
    }
    EXPECT_EQ(over, 4);
}

TEST_F(ShowTest, TheGiftsOfANewTruckCanBeDoubledOnce) {
    ReadyAds& ads = ReadyAds::provide();
    auto& panel = create("rewards/truck_complete", *layer).need<TruckCompleteNewScript>();
    const std::vector<RewardDataType> gifts{{RewardType::Coin, 500}, {RewardType::Diamond, 10}};
    // The gifts are stored by hand, because a Payout only shows rewards. Its existence keeps them
    // out of the shown balance, which is still 0 a second later.
    for (const auto& gift : gifts) MyDB::SaveRewardData(gift.rewardType, gift.Amount);
    panel.Open(std::make_shared<Payout>(RewardSource{}, gifts, true), [this] { over++; });
    steps(1);
    EXPECT_EQ(shown(), 0);
    panel.WatchAds();
    ads.watcher->GiveAdWatchReward();
    // The second call must pay nothing: 500 coins doubled once are 1000, not 1500.
    ads.watcher->GiveAdWatchReward();
    panel.ClaimClick();
    steps(4);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), coins + 1000);
    EXPECT_EQ(shown(), 1000);
    EXPECT_EQ(over, 1);
    EXPECT_FALSE(panel.isPopupOn);
}

TEST_F(ShowTest, AShowThatBreaksOffLeavesNothingInTheWay) {
    pay({}, {{RewardType::Coin, 10}});
    steps(1);
    // The box needs this object to lay out its rewards, so opening it now fails. The error is
    // expected, but the box must still close and the payment end.
    destroy(*box()->RewardParent);
    box()->OpenClick();
    expectedErrors = 1;
    steps(4);
    EXPECT_FALSE(box());
    EXPECT_EQ(over, 1);

    auto& panel = create("rewards/truck_complete", *layer).need<TruckCompleteNewScript>();
    const std::vector<RewardDataType> gifts{{RewardType::Coin, 5}, {RewardType::Diamond, 1}};
    panel.Open(std::make_shared<Payout>(RewardSource{}, gifts, true), [this] { over++; });
    steps(1);
    // Breaks only the second of the two rewards, so the claim fails partway through the list and
    // the panel still has to close.
    destroy(panel.RewardUiList[1]->object());
    panel.ClaimClick();
    // The number is a total for the whole test and includes the error of the box above.
    expectedErrors = 2;
    steps(4);
    EXPECT_FALSE(panel.isPopupOn);
    EXPECT_EQ(over, 2);
}
