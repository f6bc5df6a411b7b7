/*
 * Pays rewards through claim() and checks what is stored, what is reported and what the player
 * sees. The mark of the source and the rewards go into the save together or not at all; then
 * listeners of RewardsPaid are told and a Payout goes to the RewardShow. The balance shown stays
 * behind the stored one until a reward lands or its payout is destroyed. The fixture's show keeps
 * the payouts, so a test decides when that happens.
 */
#include "rewards/claim.h"

#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <limits>

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/shown_balance.h"
#include "core/store/sprefs.h"
#include "engine/platform/storage.h"
#include "rewards/payout.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

/// Holds every payout until the test lets go.
struct SlowShow : RewardShow {
    // Refers to the fixture's own list, because the show itself is handed over to provide() and
    // the tests still need to reach the payouts.
    std::vector<std::shared_ptr<Payout>>& shown;
    explicit SlowShow(std::vector<std::shared_ptr<Payout>>& s) : shown(s) {}
    void show(std::shared_ptr<Payout> payout) override { shown.push_back(std::move(payout)); }
};

struct ClaimTest : GameTest {
    ClaimTest() {
        MyDB::installWhenFresh();
        // Read after the fresh save was set up, so the tests can check differences and need not
        // know the starting amounts.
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
    // Coins appear twice and are merged: 50 + 100 become one reward of 150, which is why the
    // payout holds two rewards and not three.
    const std::vector<RewardDataType> gift{{RewardType::Coin, 50}, {RewardType::Diamond, 2}, {RewardType::Coin, 100}};
    for (int time = 1; time <= 2; time++) {  // a claim changes nothing about the next one
        claim({.header = "Gift"}, gift, NoMark)->listen([this] { over++; });
        EXPECT_EQ(owned(RewardType::Coin), coins + 150 * time);
        EXPECT_EQ(owned(RewardType::Diamond), diamonds + 2 * time);
        EXPECT_EQ(shows.back()->rewards().size(), 2u);
    }
    EXPECT_EQ(reports, 2);
    // Time alone does not end a payout. Both are still held in shows, so neither listener may have
    // been called.
    steps(1);
    EXPECT_EQ(over, 0);

    EXPECT_EQ(shownBalance(RewardType::Coin), coins);
    shows[0]->land(RewardType::Coin);
    // Landing the same kind again adds nothing. The shown coins rise by the 150 of this payout
    // once, and its diamonds still wait.
    shows[0]->land(RewardType::Coin);
    EXPECT_EQ(shownBalance(RewardType::Coin), coins + 150);
    EXPECT_EQ(shownBalance(RewardType::Diamond), diamonds);
    // Destroying the payouts lands whatever is left: 150 coins of the second and 2 diamonds of
    // each.
    shows.clear();  // cut short
    EXPECT_EQ(shownBalance(RewardType::Coin), coins + 300);
    EXPECT_EQ(shownBalance(RewardType::Diamond), diamonds + 4);
    steps(1);
    EXPECT_EQ(over, 2);
    EXPECT_EQ(owned(RewardType::Coin), coins + 300);
}

TEST_F(ClaimTest, AMarkThatThrowsLeavesTheSaveAsItWas) {
    // Copies the stored pairs as they are, so that a leftover key is noticed even if no check
    // below asks for it by name.
    const auto rawSave = [] {
        std::map<std::string, std::string> all;
        SPrefs::plainPreferences().each([&](const std::string& key, const std::string& value) { all[key] = value; });
        return all;
    };
    // Both values exist beforehand, so undoing has to restore a changed key and a deleted one,
    // besides removing the new key "Taken".
    SPrefs::SetInt("Day", 3);
    SPrefs::SetString("Offer", "gift");
    const auto before = rawSave();
    const auto mark = [] {
        SPrefs::SetBool("Taken", true);
        SPrefs::SetInt("Day", 4);
        // The end of an inner transaction must not make its changes final. When the outer one
        // fails, "Day" goes back to 3, neither to 5 nor to 4.
        SPrefs::transaction([] { SPrefs::SetInt("Day", 5); });
        SPrefs::DeleteKey("Offer");
        MyDB::SaveRewardData(RewardType::Diamond, -10);
        throw std::runtime_error("broken on purpose");
    };
    EXPECT_THROW(claim({.header = "Gift"}, {{RewardType::Coin, 50}}, mark), std::runtime_error);
    EXPECT_FALSE(SPrefs::HasKey("Taken"));
    EXPECT_EQ(SPrefs::GetInt("Day"), 3);
    EXPECT_EQ(SPrefs::GetString("Offer"), "gift");
    EXPECT_EQ(owned(RewardType::Diamond), diamonds);
    EXPECT_TRUE(rawSave() == before);
    EXPECT_TRUE(shows.empty());
    EXPECT_EQ(reports, 0);
}

TEST_F(ClaimTest, RefusesNegativeAmounts) {
    using enum RewardType;
    // Every amount is checked by itself, before anything is stored: 700 and -600 are refused
    // although they add up to 100, and the 5 diamonds ahead of a bad amount are not paid.
    const std::vector<RewardDataType> cases[] = {
        {{Coin, -900}},
        {{Diamond, 5}, {Coin, -1}},
        {{Coin, 700}, {Coin, -600}},
        {{Coin, std::numeric_limits<int>::max()}, {Coin, 1}},  // the sum would wrap around
    };
    for (const auto& rewards : cases) {
        SCOPED_TRACE(toJson(rewards));
        EXPECT_THROW(claim({}, rewards, [] { SPrefs::SetBool("Taken", true); }), std::invalid_argument);
        EXPECT_FALSE(SPrefs::HasKey("Taken"));
        EXPECT_EQ(owned(Coin), coins);
        EXPECT_EQ(owned(Diamond), diamonds);
    }
}

TEST(ClaimKilled, TheSaveHasTheMarkAndTheRewardsOrNeither) {
    GameOptions options;
    // The process number keeps test runs apart, while the child and its parent use the same
    // folder.
    options.data = std::filesystem::temp_directory_path() / ("claim-" + std::to_string(getpid()));
    enum Moment { AfterTheMark, AfterTheClaim, AfterTheFrame };
    // All moments share one save, so the one that really stores something has to come last. Before
    // it, the coins would otherwise not be 0.
    for (const Moment moment : {AfterTheMark, AfterTheClaim, AfterTheFrame}) {
        const pid_t child = fork();
        if (child == 0) {
            // The child runs a game of its own and ends by SIGKILL, so no destructor or exit
            // handler gets a chance to write the save.
            Game game(options);
            claim({}, {{RewardType::Coin, 50}}, [moment] {
                SPrefs::SetBool("Taken", true);
                if (moment == AfterTheMark) raise(SIGKILL);
            });
            // The step is what brings the claim to disk. Killed before it, the game loses the mark
            // and the 50 coins alike.
            if (moment == AfterTheFrame) game.step(.1);
            raise(SIGKILL);
        }
        // The parent may open the save only after the child is gone, or two games would use the
        // same files.
        waitpid(child, nullptr, 0);
        const Game game(options);
        EXPECT_EQ(SPrefs::GetBool("Taken"), moment == AfterTheFrame) << moment;
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), moment == AfterTheFrame ? 50 : 0) << moment;
    }
    std::filesystem::remove_all(options.data);
}

TEST_F(ClaimTest, WhatTheSourceStoredIsOnlyShown) {
    // The source has already paid here, so showStored must not add the 10 again or report them. It
    // only holds them back from the shown balance until the payout ends.
    MyDB::SaveRewardData(RewardType::Coin, 10);
    showStored({}, {{RewardType::Coin, 10}})->listen([this] { over++; });
    EXPECT_EQ(owned(RewardType::Coin), coins + 10);
    EXPECT_EQ(shownBalance(RewardType::Coin), coins);
    EXPECT_FALSE(shows.back()->canDouble());
    EXPECT_EQ(reports, 0);
    shows.clear();
    steps(.1);
    EXPECT_EQ(over, 1);
}

TEST_F(ClaimTest, AnAdDoublesSmallRewardsOnce) {
    // An ad is offered for a single kind of reward in a small amount: up to 199 coins, 3 diamonds
    // or 1 booster. Coins of 100 and 50 count as one kind, but 10 coins with 1 diamond are two and
    // get no offer.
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
        claim({}, rewards, NoMark);
        EXPECT_EQ(shows.back()->canDouble(), offered) << toJson(rewards);
    }
    claim({.header = "Gift"}, {{RewardType::Coin, 30}}, NoMark);
    // Taken after the claim, so the first 30 coins are already in before. Three taps add 30 just
    // once, and the shown balance does not move while the payout is held.
    const int before = owned(RewardType::Coin), seen = shownBalance(RewardType::Coin);
    for (int tap = 0; tap < 3; tap++) shows.back()->Double();
    EXPECT_EQ(owned(RewardType::Coin), before + 30);
    EXPECT_EQ(shownBalance(RewardType::Coin), seen);
    EXPECT_EQ(shows.back()->rewards().front().Amount, 60);
    EXPECT_EQ(reported, 60);
}

TEST_F(ClaimTest, AFaultWhileShowingCostsNothing) {
    struct Broken : RewardShow {
        void show(std::shared_ptr<Payout>) override { throw std::runtime_error("no box"); }
    };
    provide<RewardShow>(std::make_unique<Broken>());
    expectedErrors = 1;
    // The rewards are stored before the show is asked, so its exception is logged as an error, the
    // payout ends at once and the 5 coins still appear.
    claim({}, {{RewardType::Coin, 5}}, NoMark)->listen([this] { over++; });
    steps(.1);
    EXPECT_EQ(over, 1);
    EXPECT_EQ(shownBalance(RewardType::Coin), coins + 5);
}
