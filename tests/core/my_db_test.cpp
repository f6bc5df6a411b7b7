/*
 * Checks how MyDB keeps balances, timed rewards and defaults on top of SPrefs. The tests change
 * values through MyDB and often read the raw SPrefs entry afterwards, so the stored key names are
 * part of what they pin down. They move time themselves, with game.step or by turning
 * game.clock.utc, so that the ends of timers can be compared. Where the running game has to react,
 * startCore comes first; the other tests use MyDB alone.
 */
#include "core/store/my_db.h"

#include <climits>

#include "core/game_delegates.h"
#include "core/script_commands.h"
#include "core/session/static_game_variables.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "engine/script/script.h"
#include "support/game_test.h"

namespace vantorel {
namespace {

struct MyDBTest : GameTest {
    // The defaults must be in place before a test begins: several count on 5 lives, 800 coins or a
    // music volume of 1.
    MyDBTest() { MyDB::installWhenFresh(); }
};

TEST_F(MyDBTest, BalancesAndTheirTotals) {
    using enum RewardType;
    struct Case {
        RewardType type;
        int before, change, after;
        int ledger;  // what was spent while nobody was signed in
    };
    // Coins and Diamonds don't go below zero: spending 900 of 800 gives a new start at 1000, and
    // 60 of 50 Diamonds one at 50, while 50 of 50 leaves 0. NoBurn has no such floor and reaches
    // -1. Earning at INT_MAX stays there instead of overflowing.
    for (const Case& c : {
             Case{Coin, 800, -300, 500, 309},
             Case{Coin, 800, -900, 1000, 0},  // who spends more than there is starts anew
             Case{Diamond, 50, 10, 60, -1},
             Case{Diamond, 50, -50, 0, 59},
             Case{Diamond, 50, -60, 50, 0},
             Case{NoBurn, 0, -1, -1, 10},
             Case{Coin, INT_MAX, 1, INT_MAX, 8},
         }) {
        SCOPED_TRACE(nameOf(c.type) + " " + std::to_string(c.change));
        const std::string key = c.type == Coin      ? DBKeys::GameTotalCoins
                                : c.type == Diamond ? DBKeys::GameTotalDiamonds
                                                    : DBKeys::NoBurnBoosterStorage;
        SPrefs::SetInt(key, c.before);
        // Starting at 9 tells a changed sum from an overwritten one. It ends at 9 minus the
        // change, so 309 after -300 and -1 after +10, and a new start sets it to 0.
        SPrefs::SetInt(key + "OfflinePrefix", 9);
        // The totals run on from row to row, so a row compares with what it found.
        const int earned = MyDB::GetEarnedRewardAmount(c.type), spent = MyDB::GetSpendRewardAmount(c.type);
        MyDB::SaveRewardData(c.type, c.change);
        EXPECT_EQ(MyDB::GetRewardData(c.type), c.after);
        EXPECT_EQ(SPrefs::GetInt(key + "OfflinePrefix"), c.ledger);
        // Totals count the amount asked for, even where the balance took another: +1 at INT_MAX
        // adds 1, and the 900 coins count as spent in full.
        EXPECT_EQ(MyDB::GetEarnedRewardAmount(c.type), earned + std::max(c.change, 0));
        EXPECT_EQ(MyDB::GetSpendRewardAmount(c.type), spent + std::max(-c.change, 0));
        // This balance comes without its sign, so NoBurn's -1 reads as 1.
        EXPECT_EQ(MyDB::GetBalanceRewardAmount(c.type), std::abs(c.after));
    }
    EXPECT_EQ(SPrefs::GetInt("Diamond_Earn"), 10);
    EXPECT_EQ(SPrefs::GetInt("DiamondSP_BS_New"), 110);
    MyDB::DeleteSP_Entries();
    EXPECT_FALSE(SPrefs::HasKey("DiamondSP_BS_New"));

    // From here on spending goes to the SpentSinceLastWrite sum, and the offline sum keeps the 0
    // that the last Diamond row left.
    state<SignInState>().IsLoggedIn = true;
    MyDB::SaveRewardData(Diamond, -5);
    EXPECT_EQ(SPrefs::GetInt("GameTotalDiamondsOfflinePrefix"), 0) << "the server sees it";
    EXPECT_EQ(SPrefs::GetInt("GameTotalDiamondsSpentSinceLastWrite"), 5);
}

TEST_F(MyDBTest, CardsAreKeptOnlyWhileTheirEventRuns) {
    // Without the event the cards are dropped, not kept for later: the 2 saved once it runs make
    // 2, not 4.
    MyDB::SaveRewardData(RewardType::SilverCard, 2);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::SilverCard), 0);
    SPrefs::SetBool("IsCurretlyRunningEventVaruDelivery", true);
    MyDB::SaveRewardData(RewardType::SilverCard, 2);
    EXPECT_EQ(SPrefs::GetInt("VaruDeliveryCard1"), 2);
    EXPECT_FALSE(SPrefs::HasKey("SilverCard_Earn"));
}

TEST_F(MyDBTest, ListenersStillReadTheOldValue) {
    std::vector<std::string> received;
    // The event comes before the write, so a listener that reads the key gets the old value and
    // needs the signed amount to know the new one.
    MyDB::OnGameBalanceChanceEvent().listen([&](bool increased, int amount, const std::string& key) {
        received.push_back(key + (increased ? " +" : " -") + std::to_string(amount) + " from " +
                           std::to_string(SPrefs::GetInt(key)));
    });
    MyDB::SETDATA("LifeStorage", 2);
    // Setting the same value again still raises the event, with amount 0 and increased false.
    MyDB::SETDATA("LifeStorage", 2);
    SPrefs::SetFloat("MusicVolume", .5f);
    EXPECT_EQ(received, (std::vector<std::string>{"LifeStorage -3 from 5", "LifeStorage -0 from 2"}));
}

TEST_F(MyDBTest, TimedRewardsAddUpToAHundredMinutes) {
    const std::string key = "UnlimitedPlayTimeTimer";
    const auto minutesLeft = [&] { return (*MyDB::getTimerEnd(key) - MyDB::Now()).totalMinutes(); };
    int extensions = 0;
    MyDB::timerExtended().listen([&](const std::string& extended) { extensions += extended == key; });

    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 30);
    game.step(60);
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 30);
    EXPECT_DOUBLE_EQ(minutesLeft(), 59);
    EXPECT_EQ(MyDB::GetInfLifeTime(), " 59 min");
    // 59 and 60 would make 119, but a reward fills the timer to 100 minutes at most. The extension
    // is announced all the same.
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 60);
    EXPECT_DOUBLE_EQ(minutesLeft(), 100);
    EXPECT_EQ(extensions, 3);
    // An end beyond the 100 minutes is left as it is, so the limit doesn't shorten a timer.
    SPrefs::SetString("NoburnTimer", (MyDB::Now() + Span::hours(5)).text());
    MyDB::SaveRewardData(RewardType::NoBurnInfinite, 10);
    EXPECT_EQ(*MyDB::getTimerEnd("NoburnTimer") - MyDB::Now(), Span::hours(5)) << "it ran longer already";

    // The end itself counts as expired; one second before it the timer still runs.
    game.step(100 * 60 - 1);
    EXPECT_FALSE(MyDB::IsTimerExpired(key));
    game.step(1);
    EXPECT_TRUE(MyDB::IsTimerExpired(key));
    EXPECT_EQ(MyDB::GetInfLifeTime(), "");
    game.step(600);
    // An expired timer starts from now. Counted from its old end, 10 minutes ago, it would have 20
    // left.
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 30);
    EXPECT_DOUBLE_EQ(minutesLeft(), 30);

    // The end is now 31 minutes ahead, yet the timer counts as expired, so turning the clock back
    // wins no time.
    game.clock.utc = game.clock.utc - Span::minutes(1);
    EXPECT_TRUE(MyDB::IsTimerExpired(key)) << "the clock was set back on the same day";
    SPrefs::SetString(key, "soon");
    EXPECT_TRUE(MyDB::IsTimerExpired(key));
}

TEST_F(MyDBTest, MoreThanAHundredMinutesFollowOneAnother) {
    startCore();
    const auto minutesLeft = [&] { return MyDB::timeLeft("UnlimitedPlayTimeTimer").totalMinutes(); };
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 60);
    // 60 and 200 make 260 minutes: 100 run at first and 160 wait, of which 100 and then 60 follow.
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 200);
    EXPECT_DOUBLE_EQ(minutesLeft(), 100);
    for (const double next : {100, 60, 0}) {
        game.step(100 * 60);
        // One more frame in which no time passes gives the running game the chance to start the
        // next part.
        game.step(0);
        EXPECT_NEAR(minutesLeft(), next, .1);
    }
}

TEST_F(MyDBTest, ACorrectedClockCutsNoPaidTime) {
    startCore();
    const std::string key = "UnlimitedPlayTimeTimer";
    for (const Span correction : {Span::seconds(20), Span::minutes(30)}) {
        SPrefs::DeleteKey(key);
        MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 60);
        // 60 and 90 make 150 minutes, so 50 wait as a whole number under the _Rest key.
        MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 90);
        game.clock.utc = game.clock.utc - correction;
        game.step(2);
        EXPECT_EQ(SPrefs::GetInt(key + "_Rest"), 50) << "It follows the 100 minutes of the timer.";
        // 20 seconds back leave the timer running. 30 minutes back end it, but the next reward
        // brings its 100 minutes back.
        EXPECT_EQ(MyDB::IsTimerExpired(key), correction > Span::minutes(1));
        MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 10);
        EXPECT_NEAR(MyDB::timeLeft(key).totalMinutes(), 100, .1);
        EXPECT_EQ(SPrefs::GetInt(key + "_Rest"), 60);
        // Left in place, these 60 minutes would count in the next round.
        SPrefs::DeleteKey(key + "_Rest");
    }
}

TEST_F(MyDBTest, OnlyAPurchaseOutlivesAResetAndNothingADeletion) {
    startCore();
    SPrefs::SetInt("NoAds_PurchasedKey", 1);
    MyDB::SETDATA("GameTotalCoins", 5);
    MyDB::installWhenFresh();
    EXPECT_EQ(SPrefs::GetInt("GameTotalCoins"), 5);

    MyDB::ResetDatabase(false);
    EXPECT_EQ(SPrefs::GetInt("GameTotalCoins"), 800);
    EXPECT_EQ(SPrefs::GetInt("NoAds_PurchasedKey"), 1);
    // The deletion is raised as an event, not called on MyDB, so the test also covers the link
    // between the two.
    GameDelegates::RaiseOnDeleteUserDataInvoke();
    EXPECT_EQ(SPrefs::GetInt("NoAds_PurchasedKey"), 0);
    EXPECT_EQ(SPrefs::GetFloat("MusicVolume"), 1);
}

TEST_F(MyDBTest, ScriptsSetAndAskForStoredValues) {
    addCoreCommands();
    // The set command is given no kind, so it has to find the right one itself: LifeStorage is
    // read back as an int and MusicVolume as a float.
    Script script("script", R"(expect stored:LifeStorage = 5
set LifeStorage 3
expect stored:LifeStorage = 3
set MusicVolume 0.5
expect stored:MusicVolume = 0.5
set Country "New Zealand"
expect stored:Country = "New Zealand"
set IsVIP true
expect stored:IsVIP = true
expect stored:Nothing = null)");
    EXPECT_EQ(script.run(1), Script::End::Done);
    EXPECT_EQ(SPrefs::GetInt("LifeStorage"), 3);
    EXPECT_EQ(SPrefs::GetFloat("MusicVolume"), .5f);
}

TEST_F(MyDBTest, AmountsOfRewards) {
    using enum RewardType;
    using enum RewardConfigType;
    // The same 30 reads differently by type and config: TwoXCoinInfinite makes it 3 min under
    // RemoteConfigType1, where Coin keeps 30, and InfiniteHeartTime gets no unit.
    EXPECT_EQ((RewardDataType{NoBurnInfinite, 30, Default}).GetAmountString(), "30 min");
    EXPECT_EQ((RewardDataType{TwoXCoinInfinite, 30, RemoteConfigType1}).GetAmountString(), "3 min");
    EXPECT_EQ((RewardDataType{Coin, 30, RemoteConfigType1}).GetAmountString(), "30");
    EXPECT_EQ((RewardDataType{InfiniteHeartTime, 30, Default}).GetAmountString(), "30");
}

}  // namespace
}  // namespace vantorel
