/*
 * Plays short games beside a ledger and checks what it books for each change of coins, hearts and
 * boosters, and under which name. The tests store amounts, let the game step and then read the
 * ledger's sums or the game's error count. Games of one test share a temporary folder, so a later
 * game goes on with what an earlier one saved.
 */
#include "playtest/ledger.h"

#include <gtest/gtest.h>

#include <fstream>

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "progression/lives/heart_refill_timer.h"
#include "rewards/claim.h"
#include "support/temp_folder.h"

using namespace vantorel;

namespace {

struct LedgerTest : testing::Test {
    const TempFolder folder;
    GameOptions options;
    LedgerTest() { options.data = folder.path; }
};

}  // namespace

TEST_F(LedgerTest, BooksEachKindOfChangeToTheCodeThatMadeIt) {
    Game game(options);
    const Ledger ledger;
    MyDB::installWhenFresh();
    game.step(1);
    claim({.header = "Gift"}, {{RewardType::Coin, 50}, {RewardType::NoBurn, 2}, {RewardType::InfiniteHeartTime, 60}},
          [] { MyDB::SaveRewardData(RewardType::Diamond, -20); });
    state<HeartRefillTimer>().SetLife(3);
    game.step(1);
    // Eight days end the infinite hearts from the claim and bring the next bookings into a second
    // week.
    game.clock.utc = game.clock.utc + Span::days(8);
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 60);
    MyDB::SaveRewardData(RewardType::InfiniteHeartTime, 60);  // only up to 100 minutes
    game.step(1);

    EXPECT_EQ(game.errors(), 0) << testing::PrintToString(game.errorTexts());
    EXPECT_EQ(ledger.sum("start", {RewardType::Coin}).earned, 800);
    EXPECT_EQ(ledger.sum(": Gift", {RewardType::Coin, RewardType::NoBurn}).earned, 52);
    EXPECT_EQ(ledger.sum("ledger_test", {RewardType::Diamond}).spent, 20);
    EXPECT_EQ(ledger.sum("ledger_test", {RewardType::NormalHeart}).spent, 2);
    // The claim gave 60. After it had run out, the two calls gave 60 and 40 up to the limit of
    // 100, which makes 160.
    EXPECT_EQ(ledger.sum("", {RewardType::InfiniteHeartTime}).earned, 160);
    EXPECT_EQ(ledger.weeks().size(), 2);
}

TEST_F(LedgerTest, ReportsWhatNothingExplains) {
    Game game(options);
    const Ledger ledger;
    MyDB::installWhenFresh();
    game.step(1);
    for (const char* key : {DBKeys::GameTotalCoins, DBKeys::NoBurnBoosterStorage, DBKeys::LifeStorage}) {
        const int errors = game.errors();
        // Writes the value directly instead of through MyDB, so the ledger has no source for the
        // extra 1 and reports one error for it.
        SPrefs::SetInt(key, SPrefs::GetInt(key) + 1);
        game.step(1);
        EXPECT_EQ(game.errors(), errors + 1) << key;
    }
}

TEST_F(LedgerTest, BooksWhatIsStoredAfterTheLastFrame) {
    for (int coins = 800; coins < 803; coins++) {
        Game game(options);
        state<Ledger>();
        MyDB::installWhenFresh();
        game.step(1);
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), coins);
        EXPECT_EQ(game.errors(), 0) << testing::PrintToString(game.errorTexts());
        // No step follows, so this coin must be booked outside the frames. The next pass expects
        // it in the total and no error.
        MyDB::SaveRewardData(RewardType::Coin, 1);
    }
}

TEST_F(LedgerTest, GoesOnAfterAPageThatAKillCutShort) {
    for (int coins = 800; coins < 803; coins++) {
        Game game(options);
        const Ledger ledger;
        MyDB::installWhenFresh();
        EXPECT_EQ(MyDB::GetRewardData(RewardType::Coin), coins);
        MyDB::SaveRewardData(RewardType::Coin, 1);
        game.step(1);
        EXPECT_EQ(game.errors(), 0) << testing::PrintToString(game.errorTexts());
        // Leaves half a record at the end of the file, which the next pass has to get over without
        // an error.
        std::ofstream(folder.path / "ledger", std::ios::app) << R"({"save":"12)";
    }
}
