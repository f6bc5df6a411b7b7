/*
 * Checks what gift boxes draw and how the two gift panels, the chest and the box, react to taps
 * and ads. claimWithoutShowing stores the gifts first and returns a payout, which a panel then
 * only displays, so coins change at the claim and again only through an ad. The fixture needs a
 * fresh save and the started rewards before it builds the balances and the popup layer.
 */
#include "core/store/my_db.h"
#include "engine/loading/scenes.h"
#include "rewards/gifts/gift_box_rules.h"
#include "rewards/gifts/gift_open_panel.h"
#include "rewards/gifts/gifts_controller.h"
#include "rewards/gifts/random_gift_generator.h"
#include "rewards/start.h"
#include "support/game_test.h"
#include "support/ready_ads.h"

using namespace vantorel;

namespace {

struct GiftsTest : GameTest {
    GiftsTest() {
        MyDB::installWhenFresh();
        startRewards();
        create("rewards/side_balances", world().kept());
        layer = &create("ui/popup_layer", world().scene());
        // Gives the new objects a few frames to start before a test uses them.
        steps(.1);
    }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }
    Ref<Object> layer;
};

}  // namespace

TEST_F(GiftsTest, ABoxHoldsDifferentGiftsAndNeverMoreThanThereAre) {
    // Asking for 50 gives 10, as there are only ten different gifts, and asking for 0 gives an
    // empty box.
    for (const auto& [wanted, held] : {std::pair(4, 4), std::pair(50, 10), std::pair(0, 0)}) {
        const auto gifts = drawGifts(wanted);
        std::set<RewardType> types;
        for (const auto& [type, amount, config] : gifts) {
            types.insert(type);
            EXPECT_TRUE(amount >= 1 && amount <= 4) << amount;
        }
        EXPECT_EQ(int(gifts.size()), held);
        EXPECT_EQ(types.size(), gifts.size());
    }
}

TEST_F(GiftsTest, ADishGiftLeadsToTheLastUnfinishedDish) {
    const auto set = [](const std::array<int, 4>& counts) {
        for (size_t i = 0; i < 4; i++) MyDB::SETDATA("SignatureDishCurrentTask" + std::to_string(i), counts[i]);
    };
    set({0, 0, 150, 0});
    EXPECT_EQ(dishProgress(2)->rewardType, RewardType::Dish3);
    EXPECT_EQ(dishProgress(2)->Amount, 4);
    set({0, 0, 200, 300});
    EXPECT_EQ(dishProgress(2)->rewardType, RewardType::Dish2);
    payGiftBox(0, 2);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Dish2), 5);
    set({400, 300, 200, 300});
    EXPECT_FALSE(dishProgress(2));
    // With no unfinished dish left, the box pays nothing to a dish and the third one stays at 200.
    payGiftBox(1, 2);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Dish3), 200);
}

TEST_F(GiftsTest, TheChestShowsStoredGiftsAndAnAdPaysThemOnceMore) {
    ReadyAds& ads = ReadyAds::provide();
    auto& panel = create("rewards/gifts/chest", *layer).need<GiftOpenPAnel>();
    for (bool watches : {false, true}) {
        // Read before Open, because the claim in its argument already stores the first 500 coins.
        const int before = coins();
        int closed = 0;
        panel.Open(claimWithoutShowing({}, {{RewardType::Coin, 500}, {RewardType::NoBurn, 2}}, NoMark),
                   [&] { closed++; });
        panel.ClaimMyGifts();  // too early, but it must not spoil the real one
        steps(4);
        ASSERT_TRUE(panel.ClaimButton->active());
        if (watches) {
            panel.WatchAds();
            panel.ClaimMyGifts();  // a hasty tap must not waste the ad
            steps(.6);
            EXPECT_TRUE(panel.ClaimButton->active());
            ads.watcher->GiveAdWatchReward();
        } else {
            panel.ClaimMyGifts();
        }
        // After an ad this is the tap that closes the chest. Without one it is a second tap on a
        // closing chest, which must not call the listener again, hence closed is 1 both times.
        panel.ClaimMyGifts();
        steps(4);
        EXPECT_EQ(coins(), before + (watches ? 1000 : 500));
        EXPECT_EQ(closed, 1);
        EXPECT_FALSE(panel.isPopupOn);
    }
}

TEST_F(GiftsTest, TheGiftBoxOpensWithOneTapAndEndsWithTheNext) {
    auto& box = create("rewards/gifts/gift_box", *layer).need<GiftsController>();
    const int before = coins();
    box.Open(claimWithoutShowing({}, {{RewardType::Coin, 250}}, NoMark));
    steps(2);
    box.TaptoContinue();
    box.TaptoContinue();  // the gifts are still coming out
    steps(2);
    EXPECT_TRUE(box.isPopupOn);
    box.TaptoContinue();
    // A repeated tap while the box is closing must neither end it twice nor pay again: the 250
    // coins come from the claim alone.
    box.TaptoContinue();
    steps(4);
    EXPECT_FALSE(box.isPopupOn);
    EXPECT_EQ(coins(), before + 250);
}

TEST_F(GiftsTest, DrawnGiftsAreOfTheirKinds) {
    std::map<RewardType, int> daily;
    for (int i = 0; i < 700; i++) {
        daily[RandomGiftGenerator::GenerateGiftsForDailyTask().rewardType]++;
        const auto three = RandomGiftGenerator::GenerateGiftsForNewTruckUnlock();
        ASSERT_EQ(three.size(), 3u);
        EXPECT_NE(three[0].rewardType, three[1].rewardType);
    }
    EXPECT_EQ(daily.size(), 6u);
    // About 700 * 2 / 7 = 200 are expected, so 150 leaves ample room for chance.
    EXPECT_GT(daily[RewardType::MagicBooster], 150);  // two chances in seven
}
