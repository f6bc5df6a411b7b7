// Tests how fast the rivals are, who wins a race and what it pays, with one table for all races.
#include <algorithm>
#include <memory>
#include <set>

#include "core/session/bonus_level_static_variables.h"
#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/rivals/bonus_level.h"
#include "events/rivals/bot_handler.h"
#include "events/rivals/lightning_clash.h"
#include "events/rivals/races.h"
#include "events/rivals/rival_keys.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct RivalsTest : GameTest {
    RivalsTest() {
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetInt(DBKeys::TotalKeysToCollect, 100);
        SPrefs::SetString(DBKeys::Login_UserID, "Me");
        StaticGameVariables::SetAllLevelCompleted(true);
    }
    void itIs(const char* date) {
        game.clock.utc = *Date::parse(date);
        state<GameCalendar>().update();
    }
    void pass(int seconds) { game.clock.utc = game.clock.utc + Span::seconds(seconds); }

    /// Changes the stored group. `change` gets each row, the player's first.
    static void edit(const RivalEvent& race, const std::function<void(Data&, size_t)>& change) {
        Data group = Data::fromJson(SPrefs::GetString(race.rules().dataKey));
        Data::List& rows = group["eventGrpUsers"].list();
        for (size_t i = 0; i < rows.size(); i++) change(rows[i], i);
        SPrefs::SetString(race.rules().dataKey, group.toJson());
    }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }
};

/// Rivals who need 100 seconds for a point.
struct Pace {
    const char* name;
    std::unique_ptr<RivalEvent> (*make)();
    const char *date, *later;  // in its window, and after it
    size_t smallest, largest;  // the group
    std::pair<int, int> afterAnHour, afterTwoDays;
    int paidRanks;
};

template <class Race>
std::unique_ptr<RivalEvent> make() {
    return std::make_unique<Race>();
}

const Pace Paces[] = {
    {"LikeTizzo", make<LikeTizzo>, "2026-12-28", "2026-12-30", 5, 5, {36, 108}, {72, 216}, 1},
    {"SpringSeason", make<SpringSeason>, "2027-01-08", "2027-01-16", 5, 5, {360, 360}, {1440, 1440}, 1},
    {"KeyLeague", make<KeyLeague>, "2026-12-26", "2026-12-28", 10, 19, {36, 36}, {100, 100}, 10},
    {"CarRace", make<CarRace>, "2026-12-30", "2027-01-01", 5, 5, {15, 15}, {15, 15}, 3},
    {"BonusLevel", make<BonusLevel>, "2026-12-28", "2027-01-05", 10, 10, {37, 40}, {289, 292}, 5},
};

struct RaceTest : RivalsTest, testing::WithParamInterface<Pace> {};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Rivals, RaceTest, testing::ValuesIn(Paces), [](const auto& race) { return race.param.name; });

TEST_P(RaceTest, RivalsKeepTheirPaceUntilTheCap) {
    const Pace& expected = GetParam();
    itIs(expected.date);
    const auto race = expected.make();
    EXPECT_EQ(race->eventState(), OnlineEventState::NotActivate);
    race->Activate();
    const size_t size = race->group()->eventGrpUsers.size();
    EXPECT_GE(size, expected.smallest);
    EXPECT_LE(size, expected.largest);
    race->standingsClosed();
    edit(*race, [](Data& row, size_t i) { row["LevelTime"] = i ? 100 : 0; });

    for (const auto& [seconds, range] :
         {std::pair{3600, expected.afterAnHour}, std::pair{2 * 86400, expected.afterTwoDays}}) {
        pass(seconds);
        const RivalGroup group = *race->Update();
        for (const Rival& rival : group.eventGrpUsers) {
            if (rival.isPlayer()) continue;
            EXPECT_GE(rival.ReachScore, range.first) << "after " << seconds << " s";
            EXPECT_LE(rival.ReachScore, range.second) << "after " << seconds << " s";
        }
    }
}

TEST_P(RaceTest, ThePlayerWinsATieAndIsPaidOnceWhenTheRaceIsOver) {
    const Pace& expected = GetParam();
    itIs(expected.date);
    const auto race = expected.make();
    race->Activate();
    race->standingsClosed();
    // The rivals stay where they are: at the player's score.
    SPrefs::SetInt(race->rules().scoreKey, 15);
    const int standing = race->Update()->player().ReachScore;
    edit(*race, [&](Data& row, size_t i) {
        if (i) row["LevelTime"] = 1 << 30, row[race->rules().fields.score] = standing;
    });
    const bool paysAtOnce = race->row().id == "CarRace";
    EXPECT_EQ(race->HasClaimAvailable(), paysAtOnce);
    EXPECT_EQ(race->GetRank(*race->Update(), race->group()->CurrentUserID), 0);

    itIs(expected.later);
    EXPECT_EQ(race->eventState(), OnlineEventState::Win);
    EXPECT_EQ(int(race->rewards().ranks.size()), expected.paidRanks);
    const int before = coins();
    EXPECT_TRUE(race->collect({}));
    EXPECT_GT(coins(), before);
    const int after = coins();
    EXPECT_FALSE(race->collect({}));
    EXPECT_EQ(coins(), after);
    EXPECT_FALSE(race->HasClaimAvailable());
    race->ClearDataKey();
    EXPECT_FALSE(race->group());
}

TEST_F(RivalsTest, WhatIsEarnedAfterTheWindowChangesNothing) {
    itIs("2026-12-26");
    KeyLeague league;
    league.Activate();
    SPrefs::SetInt(RivalKeys::KeyLeagueScore, 1);
    itIs("2026-12-28");
    league.ended();
    const RivalGroup result = *league.Update();
    EXPECT_EQ(result.player().ReachScore, 1);
    SPrefs::SetInt(RivalKeys::KeyLeagueScore, 99);
    pass(86400);
    const RivalGroup later = *league.Update();
    for (size_t i = 0; i < later.eventGrpUsers.size(); i++)
        EXPECT_EQ(later.eventGrpUsers[i].ReachScore, result.eventGrpUsers[i].ReachScore);
}

TEST_P(RaceTest, NobodyIsPaidWithoutAGainOrAPaidRank) {
    const Pace& expected = GetParam();
    itIs(expected.date);
    const auto race = expected.make();
    race->Activate();
    race->standingsClosed();
    edit(*race, [](Data& row, size_t i) { row["LevelTime"] = i ? 60 : 0; });
    pass(3600);
    itIs(expected.later);
    if (expected.paidRanks < 10) EXPECT_FALSE(race->HasClaimAvailable());
    EXPECT_EQ(race->eventState(), OnlineEventState::Loss);
}

TEST_P(RaceTest, AnUnusableGroupIsDeletedAndBlocksNothing) {
    itIs(GetParam().date);
    const auto race = GetParam().make();
    race->Activate();
    expectedErrors = 2;  // for the two texts that are no JSON
    const std::string good = SPrefs::GetString(race->rules().dataKey);
    for (const std::string& text : {std::string("{"), std::string("{}"), good.substr(0, good.size() / 2),
                                    std::string(R"({"CurrentUserID":"Guest","eventGrpUsers":[{"UserID":"Guest"}]})")}) {
        SPrefs::SetString(race->rules().dataKey, text);
        EXPECT_FALSE(race->HasClaimAvailable());
        race->Activate();
        EXPECT_TRUE(race->group()) << text;
    }
}

TEST_F(RivalsTest, ThePacesFollowThePlayers) {
    const std::set<int> fast{190, 200, 210}, slow{240, 260, 270, 280, 300, 320};
    const std::vector<int> forBeginners = BotHandler::GetBotTimersNew(5, 200, 10);
    for (size_t i = 0; i < 5; i++) EXPECT_TRUE((i % 2 ? slow : fast).contains(forBeginners[i])) << forBeginners[i];

    const std::vector<int> timers = BotHandler::GetBotTimersNew(26, 200, 90);
    const std::set<int> all{260, 270, 280, 290, 310, 330, 340, 350, 370, 390, 420, 430, 450};
    EXPECT_EQ(std::set(timers.begin(), timers.begin() + 13), all);
    EXPECT_EQ(std::set(timers.begin() + 13, timers.end()), all);
}

TEST_F(RivalsTest, CarsRankByTheirFinishAndARaceEndsWithTheThird) {
    itIs("2026-12-30");
    CarRace race;
    race.Activate();
    SPrefs::SetInt(RivalKeys::CarRaceScore, 16);
    // The player finishes between the third and the first rival. The others have the same score.
    const int64_t now = game.clock.utc.ticks;
    edit(race, [&](Data& row, size_t i) {
        const int64_t finish[]{now + 20, now + 30, 0, now + 10, 0};
        row["FinishedDate"] = finish[i];
        row["ReachLevel"] = finish[i] ? 15 : 12;
        if (i) row["LevelTime"] = 1 << 30;
    });
    const RivalGroup group = *race.Update();
    std::vector<int> ranks;
    for (const Rival& row : group.eventGrpUsers) ranks.push_back(row.Rank);
    EXPECT_EQ(ranks, (std::vector{2, 3, 4, 1, 4}));

    EXPECT_TRUE(race.collect({}));
    race.trackClosed();
    EXPECT_FALSE(race.group());
    race.Activate();  // the next race in the same window
    EXPECT_EQ(race.group()->player().ReachScore, 0);
    race.trackClosed();
    EXPECT_TRUE(race.group()) << "it has only begun";
}

TEST_F(RivalsTest, ADuelIsWonByMoreLevelsAndTheNextOneCosts) {
    itIs("2027-01-01");
    LightningClash duel;
    MyDB::SaveRewardData(RewardType::Coin, 1000 - coins());
    for (const auto& [wins, isWon, left] : {std::tuple{100, true, 1000}, {0, false, 1500}, {100, true, 1000}}) {
        ASSERT_TRUE(duel.start());
        EXPECT_FALSE(duel.start()) << "it is running";
        SPrefs::SetInt(RivalKeys::LightningClashScore, wins);
        EXPECT_EQ(duel.eventState(), OnlineEventState::Running);
        EXPECT_FALSE(duel.collect({}));
        EXPECT_EQ(coins(), left);
        pass(30 * 60);
        EXPECT_EQ(duel.eventState(), isWon ? OnlineEventState::Win : OnlineEventState::Loss);
        EXPECT_EQ(duel.collect({}) != nullptr, isWon);
        duel.giveUp();
        EXPECT_EQ(duel.eventState(), OnlineEventState::NotActivate);
    }
    MyDB::SaveRewardData(RewardType::Coin, 499 - coins());
    EXPECT_FALSE(duel.start());
    EXPECT_EQ(coins(), 499);
}

TEST_F(RivalsTest, AWonDuelWaitsForTheNextWindowAndThenStopsCounting) {
    itIs("2027-01-01");
    LightningClash duel;
    ASSERT_TRUE(duel.start());
    SPrefs::SetInt(RivalKeys::LightningClashScore, 100);
    itIs("2027-01-02");
    EXPECT_FALSE(duel.hasPrize()) << "its window is over";
    itIs("2027-01-08");
    EXPECT_TRUE(duel.hasPrize());
    EXPECT_TRUE(duel.collect({}));
    EXPECT_FALSE(SPrefs::HasKey(RivalKeys::LightningClashDataKey));
    EXPECT_FALSE(duel.costsCoins()) << "the first duel of each window is free";

    // The clock was set back: the duel counts as over, rather than lasting longer.
    ASSERT_TRUE(duel.start());
    pass(-3600);
    EXPECT_EQ(duel.eventState(), OnlineEventState::Loss);
}

TEST_F(RivalsTest, BonusRoundsCountFromRaceToRaceUntilNewLevelsCome) {
    using Rounds = BonusLevelStaticVariables;
    itIs("2026-12-28");
    BonusLevel race;
    EXPECT_FALSE(race.canStart());
    Rounds::SetCurrentLevel(3);
    ASSERT_TRUE(race.canStart());
    race.Activate();
    EXPECT_EQ(race.Update()->player().ReachScore, 1);  // the last round counts
    Rounds::SetCurrentLevel(5);
    EXPECT_EQ(race.Update()->player().ReachScore, 3);

    race.resultSeen();
    EXPECT_FALSE(race.canStart()) << "no round was won since";
    Rounds::SetCurrentLevel(6);
    ASSERT_TRUE(race.canStart());
    race.Activate();

    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 140);
    race.resultSeen();
    EXPECT_EQ(Rounds::GetCurrentScore(), 0);
    Rounds::SetCurrentLevel(1);
    EXPECT_TRUE(race.canStart());
}
