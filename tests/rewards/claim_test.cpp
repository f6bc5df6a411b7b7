#include "rewards/claim.h"

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/shown_balance.h"
#include "rewards/payout.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

/// Holds every payout until the test lets go.
struct SlowShow : RewardShow {
    std::vector<std::shared_ptr<Payout>>& shown;
    explicit SlowShow(std::vector<std::shared_ptr<Payout>>& s) : shown(s) {}
    void show(std::shared_ptr<Payout> payout) override { shown.push_back(std::move(payout)); }
};

struct ClaimTest : GameTest {
    ClaimTest() {
        MyDB::InstallWhenFresh();
        coins = owned(RewardType::Coin), diamonds = owned(RewardType::Diamond);
        provide<RewardShow>(std::make_unique<SlowShow>(shows));
        state<RewardsPaid>().listen([this](const RewardSource&, const auto& rewards) {
            reports++;
            for (const RewardDataType& reward : rewards) reported += reward.Amount;
        });
    }
    int owned(RewardType type) { return MyDB::GetRewardData(type); }

    std::vector<std::shared_ptr<Payout>> shows;
    int reports = 0, over = 0;
    int reported = 0;     // of all kinds
    int coins, diamonds;  // before
};

}  // namespace

TEST_F(ClaimTest, StoresOnceAndTellsOnceThatAllWasSeen) {
    const std::vector<RewardDataType> gift{{RewardType::Coin, 50}, {RewardType::Diamond, 2}, {RewardType::Coin, 100}};
    for (int time = 1; time <= 2; time++) {  // a claim changes nothing about the next one
        claim({.header = "Gift"}, gift)->listen([this] { over++; });
        EXPECT_EQ(owned(RewardType::Coin), coins + 150 * time);
        EXPECT_EQ(owned(RewardType::Diamond), diamonds + 2 * time);
        EXPECT_EQ(shows.back()->rewards().size(), 2u);
    }
    EXPECT_EQ(reports, 2);
    steps(1);
    EXPECT_EQ(over, 0);

    EXPECT_EQ(ShownBalance(RewardType::Coin), coins);
    shows[0]->land(RewardType::Coin);
    shows[0]->land(RewardType::Coin);
    EXPECT_EQ(ShownBalance(RewardType::Coin), coins + 150);
    EXPECT_EQ(ShownBalance(RewardType::Diamond), diamonds);
    shows.clear();  // cut short
    EXPECT_EQ(ShownBalance(RewardType::Coin), coins + 300);
    EXPECT_EQ(ShownBalance(RewardType::Diamond), diamonds + 4);
    steps(1);
    EXPECT_EQ(over, 2);
    EXPECT_EQ(owned(RewardType::Coin), coins + 300);
}

TEST_F(ClaimTest, WhatTheSourceStoredIsOnlyShown) {
    MyDB::SaveRewardData(RewardType::Coin, 10);
    showStored({}, {{RewardType::Coin, 10}})->listen([this] { over++; });
    EXPECT_EQ(owned(RewardType::Coin), coins + 10);
    EXPECT_EQ(ShownBalance(RewardType::Coin), coins);
    EXPECT_FALSE(shows.back()->canDouble());
    EXPECT_EQ(reports, 0);
    shows.clear();
    steps(.1);
    EXPECT_EQ(over, 1);
}

TEST_F(ClaimTest, AnAdDoublesSmallRewardsOnce) {
    struct Case {
        std::vector<RewardDataType> rewards;
        bool offered;
    } cases[] = {
        {{{RewardType::Coin, 199}}, true},
        {{{RewardType::Coin, 200}}, false},
        {{{RewardType::Coin, 100}, {RewardType::Coin, 50}}, true},
        {{{RewardType::Coin, 10}, {RewardType::Diamond, 1}}, false},
        {{{RewardType::Diamond, 3}}, true},
        {{{RewardType::Diamond, 4}}, false},
        {{{RewardType::MagicBooster, 1}}, true},
        {{{RewardType::MagicBooster, 2}}, false},
        {{{RewardType::NoBurnInfinite, 1}}, false},
    };
    for (const auto& [rewards, offered] : cases) {
        claim({}, rewards);
        EXPECT_EQ(shows.back()->canDouble(), offered) << toJson(rewards);
    }
    claim({.header = "Gift"}, {{RewardType::Coin, 30}});
    const int before = owned(RewardType::Coin), seen = ShownBalance(RewardType::Coin);
    for (int tap = 0; tap < 3; tap++) shows.back()->Double();
    EXPECT_EQ(owned(RewardType::Coin), before + 30);
    EXPECT_EQ(ShownBalance(RewardType::Coin), seen);
    EXPECT_EQ(shows.back()->rewards().front().Amount, 60);
    EXPECT_EQ(reported, 60);
}

TEST_F(ClaimTest, AFaultWhileShowingCostsNothing) {
    struct Broken : RewardShow {
        void show(std::shared_ptr<Payout>) override { throw std::runtime_error("no box"); }
    };
    provide<RewardShow>(std::make_unique<Broken>());
    expectedErrors = 1;
    claim({}, {{RewardType::Coin, 5}})->listen([this] { over++; });
    steps(.1);
    EXPECT_EQ(over, 1);
    EXPECT_EQ(ShownBalance(RewardType::Coin), coins + 5);
}
