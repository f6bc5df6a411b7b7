// Tests how fast the rivals are, who wins a race and what it pays, with one table for all races.
#include <algorithm>
#include <memory>
#include <ranges>
#include <set>

#include "core/services/analytics_service.h"
#include "core/session/always_alive_script.h"
#include "core/session/bonus_level_static_variables.h"
#include "core/session/static_game_variables.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "events/framework/event_open_time_controller.h"
#include "events/rivals/bonus_level.h"
#include "events/rivals/bot_handler.h"
#include "events/rivals/lightning_clash.h"
#include "events/rivals/races.h"
#include "events/rivals/rival_keys.h"
#include "events/rivals/start_rivals.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "leveldata/start.h"
#include "playtest/shift.h"
#include "progression/ending/extra_chance_script.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

// Gives the races a player at level 100, a calendar and a way to change the stored group. The
// usual path is to move to a day in the window with itIs, start the race, write the score key for
// what the player earns, and let Update work out the standings for the clock's time. A later date
// ends the window, and collect pays. RaceTest takes the rows of one table along this path, and the
// other tests look at single rules.
struct RivalsTest : GameTest {
    RivalsTest() {
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetInt(DBKeys::TotalKeysToCollect, 100);
        SPrefs::SetString(DBKeys::Login_UserID, "Me");
    }
    void itIs(const char* date) {
        game.clock.utc = *Date::parse(date);
        state<GameCalendar>().update();
    }
    void pass(int seconds) { game.clock.utc = game.clock.utc + Span::seconds(seconds); }

    /// Changes the stored group. `change` gets each row, the player's first.
    static void edit(const RivalEvent& race, const std::function<void(Data&, size_t)>& change) {
        // The change is made in the store, so it counts from the race's next Update on.
        Data group = Data::fromJson(SPrefs::GetString(race.rules().dataKey));
        Data::List& rows = group["eventGrpUsers"].list();
        for (size_t i = 0; i < rows.size(); i++) change(rows[i], i);
        SPrefs::SetString(race.rules().dataKey, group.toJson());
    }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }
};

template <class Race>
std::unique_ptr<TimedEvent> make() {
    return std::make_unique<Race>();
}

enum class Rule {
    Usual,
    PaysAtOnce,  // and not when the window is over
    MayFall,     // the rivals' scores, when the clock is set back
};

/// How fast the rivals of a race are, and who is paid.
struct Expected {
    const char* name;
    std::unique_ptr<TimedEvent> (*make)();
    const char *date, *later;                               // in its window, and after it
    std::pair<int, int> size, pace;                         // of a group, and the rivals' seconds for a point
    // Half an hour gives 18 points at 100 seconds each. Two full days would give 1728, but the
    // races have caps: the cars stop at their finish, 15, and the duel at 18, because it lasts
    // only 30 minutes.
    std::pair<int, int> afterAMinute, halfAnHour, twoDays;  // the scores of rivals who need 100 seconds for a point
    int paidRanks;
    Rule rule = Rule::Usual;
};

// The row of the cars, for example, asks for five members, rivals who need 10 to 164 seconds for a
// point, none after a minute, 15 after half an hour, and prizes for three ranks as soon as they
// are won. Where both numbers of a pair are equal, the value has to be exact.
const Expected Races[] = {
    {"LikeTizzo", make<LikeTizzo>, "2026-12-28", "2026-12-30", {5, 5}, {110, 479}, {0, 0}, {18, 54}, {72, 216}, 1},
    {"SpringSeason",
     make<SpringSeason>,
     "2027-01-08",
     "2027-01-16",
     {5, 5},
     {50, 359},
     {0, 0},
     {180, 180},
     {1440, 1440},
     1},
    {"KeyLeague",
     make<KeyLeague>,
     "2026-12-26",
     "2026-12-28",
     {10, 19},
     {170, 479},
     {0, 0},
     {18, 18},
     {100, 100},
     10,
     Rule::MayFall},
    {"CarRace",
     make<CarRace>,
     "2026-12-30",
     "2027-01-01",
     {5, 5},
     {10, 164},
     {0, 0},
     {15, 15},
     {15, 15},
     3,
     Rule::PaysAtOnce},
    {"BonusLevel",
     make<BonusLevel>,
     "2026-12-28",
     "2027-01-05",
     {10, 10},
     {20, 239},
     {1, 1},
     {19, 22},
     {289, 292},
     5,
     Rule::MayFall},
    {"LightningClash",
     make<LightningClash>,
     "2027-01-01",
     "2027-01-08",
     {2, 2},
     {10, 174},
     {0, 0},
     {18, 18},
     {18, 18},
     1,
     Rule::MayFall},
};

/// Starts and edits any of the races. The duel has a record of its own.
struct RaceTest : RivalsTest, testing::WithParamInterface<Expected> {
    const Expected& expected = GetParam();
    const std::unique_ptr<TimedEvent> event = expected.make();
    // One of these two pointers is set and the other is null, and the helpers below choose their
    // way by that. Both look at the object that event owns.
    RivalEvent* const race = dynamic_cast<RivalEvent*>(event.get());
    LightningClash* const duel = dynamic_cast<LightningClash*>(event.get());

    RaceTest() {
        StaticGameVariables::setAllLevelCompleted(event->row().id == "BonusLevel");
        MyDB::SaveRewardData(RewardType::Coin, 5000);
    }

    void start() {
        itIs(expected.date);
        if (duel) return void(duel->start());
        SPrefs::DeleteKey(race->rules().scoreKey);  // the bonus race keeps it
        race->Activate();
        race->standingsClosed();
    }
    // The player comes first in both cases, so the tests drop one row to get the rivals. Update
    // brings the scores up to the clock's time.
    std::vector<Rival> participants() const {
        if (race) return race->Update()->eventGrpUsers;
        const auto now = duel->duel();
        return {now->CurrentUser, now->OpponentUser};
    }
    void setPace(int seconds) const {
        if (race) return edit(*race, [&](Data& row, size_t i) { row["LevelTime"] = i ? seconds : 0; });
        Data record = Data::fromJson(SPrefs::GetString(RivalKeys::LightningClashDataKey));
        record["OpponentUser"]["LevelTime"] = seconds;
        SPrefs::SetString(RivalKeys::LightningClashDataKey, record.toJson());
    }
    /// So many rivals are ahead of the player, as many have the same score, and the others have none.
    void place(int ahead, int equal) const {
        if (duel) {
            setPace(100);
            // At 100 seconds a level the rival ends with 18 after 30 minutes, so 17, 18 and 19 put
            // the player behind, level or ahead.
            SPrefs::SetInt(RivalKeys::LightningClashScore, ahead ? 17 : equal ? 18 : 19);
            return;
        }
        SPrefs::SetInt(race->rules().scoreKey, CarRace::Finish);
        const int score = race->Update()->player().ReachScore;
        edit(*race, [&](Data& row, size_t i) {
            if (i == 0) return;
            // With two ahead and one equal in a group of five, rows 1 and 2 get score + 1, row 3
            // gets score and row 4 gets 0.
            const int wanted = int(i) <= ahead ? score + 1 : int(i) <= ahead + equal ? score : 0;
            // About 34 years for a point, so the rivals stay at the scores given here.
            row["LevelTime"] = 1 << 30;
            row[race->rules().fields.score] = wanted;
            if (race->row().id == "BonusLevel") row["StartScore"] = wanted - 1;  // everybody begins with a round
            // Cars at the finish have the same score, so an early date is what puts these in front
            // of the player.
            if (int(i) <= ahead) row["FinishedDate"] = 1;
        });
    }
    OnlineEventState eventState() const { return duel ? duel->eventState() : race->eventState(); }
    bool collect() const { return (duel ? duel->collect({}) : race->collect({})) != nullptr; }
};

}  // namespace

INSTANTIATE_TEST_SUITE_P(Rivals, RaceTest, testing::ValuesIn(Races), [](const auto& race) { return race.param.name; });

TEST_P(RaceTest, RivalsKeepTheirPaceUntilTheCap) {
    EXPECT_EQ(eventState(), OnlineEventState::NotActivate);
    start();
    const std::vector<Rival> group = participants();
    EXPECT_GE(int(group.size()), expected.size.first);
    EXPECT_LE(int(group.size()), expected.size.second);
    for (const Rival& rival : group | std::views::drop(1)) {
        EXPECT_GE(rival.LevelTime, expected.pace.first);
        EXPECT_LE(rival.LevelTime, expected.pace.second);
    }
    // The drawn paces were checked above. Exact scores need a known one.
    setPace(100);
    const Date begin = game.clock.utc;
    for (const auto& [seconds, scores] :
         {std::pair{60, expected.afterAMinute}, {1800, expected.halfAnHour}, {2 * 86400, expected.twoDays}}) {
        game.clock.utc = begin + Span::seconds(seconds);
        for (const Rival& rival : participants() | std::views::drop(1)) {
            EXPECT_GE(rival.ReachScore, scores.first) << "after " << seconds << " s";
            EXPECT_LE(rival.ReachScore, scores.second) << "after " << seconds << " s";
        }
    }
    const std::vector<Rival> last = participants();
    game.clock.utc = begin;
    const std::vector<Rival> now = participants();
    // With the clock back at the start, the scores of some races fall again, while the others keep
    // what the rivals had reached. Each rival has to agree with the rule in the table.
    for (size_t i = 1; i < now.size(); i++)
        EXPECT_EQ(now[i].ReachScore < last[i].ReachScore, expected.rule == Rule::MayFall);
}

TEST_P(RaceTest, OnlyThePaidRanksWin) {
    EXPECT_EQ(int(rivalRewards().of(event->row().id).ranks.size()), expected.paidRanks);
    // Goes up to the last place in the smallest group. For the cars, 0, 1 or 2 ahead still win and
    // 3 or 4 don't; in the key league even nine ahead leave a paid rank.
    for (int ahead = 0; ahead < expected.size.first; ahead++) {
        start();
        place(ahead, 0);
        itIs(expected.later);
        EXPECT_EQ(eventState() == OnlineEventState::Win, ahead < expected.paidRanks) << ahead << " are ahead";
        // Removes the old record, so that the next round starts afresh.
        duel ? duel->giveUp() : race->ClearDataKey();
        if (duel && ahead == 0) break;
    }
}

TEST_P(RaceTest, ATieIsDecidedAndAPrizeIsPaidOnceWhenTheRaceIsOver) {
    start();
    // All rivals get the player's score. The races rank the player first in such a tie, but a duel
    // needs one level more, so it is lost until place(0, 0) raises the player to 19 against 18.
    place(0, expected.size.first - 1);
    EXPECT_EQ(eventState(), OnlineEventState::Running);
    EXPECT_EQ(event->hasPrize(), expected.rule == Rule::PaysAtOnce);

    itIs(expected.later);
    EXPECT_EQ(eventState(), !duel ? OnlineEventState::Win : OnlineEventState::Loss);
    if (duel) place(0, 0);
    const int before = coins();
    EXPECT_TRUE(collect());
    EXPECT_GT(coins(), before);
    const int after = coins();
    EXPECT_FALSE(collect());
    EXPECT_EQ(coins(), after);
    EXPECT_FALSE(event->hasPrize());
}

// Last place can be a paid rank, as the key league pays ten and may have just ten members. A
// player without a point must lose all the same.
TEST_P(RaceTest, WhoEarnsNothingIsNotPaid) {
    start();
    setPace(60);
    itIs(expected.later);
    EXPECT_EQ(eventState(), OnlineEventState::Loss);
    EXPECT_FALSE(collect());
}

TEST_P(RaceTest, AnUnusableRecordIsDeletedAndBlocksNothing) {
    start();
    const std::string& key = duel ? RivalKeys::LightningClashDataKey : race->rules().dataKey;
    const std::string good = SPrefs::GetString(key);
    std::vector<std::string> texts{"{", good.substr(0, good.size() / 2), "{}"};
    expectedErrors = 2;  // for the two texts that are no JSON
    if (race) {
        // Valid JSON, but for another user and without a rival.
        texts.emplace_back(R"({"CurrentUserID":"Guest","eventGrpUsers":[{"UserID":"Guest"}]})");
        if (!race->rules().canBeLarger) {
            Data larger = Data::fromJson(good);
            larger["eventGrpUsers"].list().push_back(larger["eventGrpUsers"].list().back());
            texts.push_back(larger.toJson());
        }
    }
    for (const std::string& text : texts) {
        SPrefs::SetString(key, text);
        EXPECT_FALSE(event->hasPrize());
        // A new start must work over the bad text, and the state Running shows that a usable
        // record took its place.
        start();
        EXPECT_EQ(eventState(), OnlineEventState::Running) << text;
    }
    if (!duel) return;
    // A duel's time is stored apart from its record, so a good record with a time that can't be
    // read has to count as no duel.
    SPrefs::SetString("_30MinTimer", "soon");
    EXPECT_EQ(eventState(), OnlineEventState::NotActivate);
}

TEST_P(RaceTest, ABrokenSheetKeepsTheBuiltInPrizesAndStopsNothing) {
    // These are rows that aren't objects, an empty list, missing fields, a rank in words and
    // amounts out of range. With -5 for rank 1 the built-in prize returns, although the row for
    // rank 2 is valid. 99999999999 is more than an int of 32 bits can hold.
    std::vector<const char*> sheets{
        "[7]",
        "[]",
        R"([{"Rank":1,"RewardAmount":5}])",
        R"([{"Rank":1,"RewardType":"Coin"}])",
        R"([{"RewardType":"Coin","RewardAmount":5}])",
        R"([{"Rank":"first","RewardType":"Coin","RewardAmount":5}])",
        R"([{"Rank":1,"RewardType":"Coin","RewardAmount":-5},{"Rank":2,"RewardType":"Coin","RewardAmount":5}])",
        R"([{"Rank":1,"RewardType":"Coin","RewardAmount":99999999999}])",
    };
    const std::string& name = event->row().id;
    if (name == "LikeTizzo" || name == "SpringSeason")  // the winner's prize, but not the one for starting
        sheets.push_back(R"([{"Rank":1,"RewardType":"Coin","RewardAmount":5}])");
    // Read before a sheet is supplied, so it is the built-in prize. The search below doesn't check
    // for a missing result, so the first prize of each race must contain coins.
    const std::vector<RewardDataType> prize = rivalRewards().of(name).ranks.front().givenRewards;
    const int won = std::ranges::find(prize, RewardType::Coin, &RewardDataType::rewardType)->Amount;
    for (const char* sheet : sheets) {
        SCOPED_TRACE(sheet);
        // A refusal ends the whole test for this race, not just this sheet.
        if (!state<ABTestingEventsManager>().supply(name, Data::fromJson(sheet))) return;  // it has no prizes online
        start();
        EXPECT_EQ(eventState(), OnlineEventState::Running);
        place(0, 0);
        itIs(expected.later);
        if (duel) place(0, 0);
        const int before = coins();
        EXPECT_TRUE(collect());
        EXPECT_EQ(coins(), before + won);
        duel ? duel->giveUp() : race->ClearDataKey();
    }
}

TEST_F(RivalsTest, WhatIsEarnedAfterTheWindowChangesNothing) {
    itIs("2026-12-26");
    KeyLeague league;
    league.checkWindow();
    league.Activate();
    SPrefs::SetInt(RivalKeys::KeyLeagueScore, 1);
    itIs("2026-12-28");
    league.checkWindow();
    const RivalGroup result = *league.Update();
    EXPECT_EQ(result.player().ReachScore, 1);
    for (const char* date : {"2026-12-29", "2027-01-02", "2027-01-04"}) {  // the next window begins and ends
        // The key goes on counting, but the result of the closed window must stay at 1 for the
        // player and unchanged for the rivals, even while the next window is open.
        SPrefs::SetInt(RivalKeys::KeyLeagueScore, 99);
        itIs(date);
        league.checkWindow();
        const RivalGroup later = *league.Update();
        for (size_t i = 0; i < later.eventGrpUsers.size(); i++)
            EXPECT_EQ(later.eventGrpUsers[i].ReachScore, result.eventGrpUsers[i].ReachScore) << date;
    }
}

TEST_F(RivalsTest, ARaceGoesOnWhileItsEventWaitsForItsTurn) {
    itIs("2026-12-30");
    CarRace race;
    race.Activate();
    // With this controller it isn't the cars' turn. isRunning and hasResult depend on the turn,
    // while eventState still reports the race that was begun.
    provide<EventActivation>(std::make_unique<EventOpenTimeController>());
    EXPECT_FALSE(race.isRunning());
    EXPECT_FALSE(race.hasResult());
    EXPECT_EQ(race.eventState(), OnlineEventState::Running);
}

TEST_F(RivalsTest, ACarRaceCannotBeWonAfterItsWindow) {
    itIs("2026-12-30");
    CarRace race;
    race.checkWindow();
    race.Activate();
    SPrefs::SetInt(RivalKeys::CarRaceScore, 14);
    itIs("2027-01-01");
    race.checkWindow();
    // The finish is 15 and the window closed at 14, so this last point comes too late for the
    // prize.
    SPrefs::SetInt(RivalKeys::CarRaceScore, 15);
    EXPECT_FALSE(race.hasPrize());
    EXPECT_TRUE(race.hasResult()) << "the player hasn't seen it";
    race.trackClosed();
    EXPECT_FALSE(race.hasResult());
}

/// Bonus rounds and extra shifts bring neither keys nor won levels.
TEST_F(RivalsTest, PlayersWithoutLevelsToWinFinishTheirRacesAndGetNoOthers) {
    StaticGameVariables::setAllLevelCompleted(false);
    itIs("2027-01-01");
    LightningClash duel;
    ASSERT_TRUE(duel.start());
    // Winning the last level during a duel must not stop it; it only keeps the next one from
    // starting.
    StaticGameVariables::setAllLevelCompleted(true);
    EXPECT_TRUE(duel.isRunning());
    pass(30 * 60);
    duel.giveUp();
    EXPECT_FALSE(duel.isRunning());
    EXPECT_FALSE(duel.start());
}

TEST_F(RivalsTest, ThePacesFollowThePlayers) {
    const std::set<int> fast{190, 200, 210}, slow{240, 260, 270, 280, 300, 320};
    const std::vector<int> forBeginners = BotHandler::GetBotTimersNew(5, 200, 10);
    // The two sets alternate: even places get 190 to 210 and odd places 240 to 320.
    for (size_t i = 0; i < 5; i++) EXPECT_TRUE((i % 2 ? slow : fast).contains(forBeginners[i])) << forBeginners[i];

    const std::vector<int> timers = BotHandler::GetBotTimersNew(26, 200, 90);
    const std::set<int> all{260, 270, 280, 290, 310, 330, 340, 350, 370, 390, 420, 430, 450};
    // Thirteen draws that make up a set of thirteen can't contain a value twice. The second half
    // gives the whole set again, so repeats begin only when all values are used.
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
        // Finish times in ticks, 0 for none. Row 3 came in first, then the player, then row 1; the
        // two without a time share rank 4.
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
    // Closing the track removes a finished race but must leave one that still runs.
    race.trackClosed();
    EXPECT_TRUE(race.group()) << "it has only begun";
}

TEST_F(RivalsTest, ADuelIsWonByMoreLevelsAndTheNextOneCosts) {
    itIs("2027-01-01");
    LightningClash duel;
    MyDB::SaveRewardData(RewardType::Coin, 1000 - coins());
    // The last number is the balance after the start. The first duel is free, so 1000 stay, and
    // its prize makes 2000. The second start takes 500 and leaves 1500; that duel is lost, and the
    // third start leaves 1000.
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
    // One coin less than the price of 500. The refused start must not take a part of it.
    MyDB::SaveRewardData(RewardType::Coin, 499 - coins());
    EXPECT_FALSE(duel.start());
    EXPECT_EQ(coins(), 499);
}

TEST_F(RivalsTest, ADuelThatGoesOnAfterMidnightKeepsItsButtonUntilItsResultWasSeen) {
    MyDB::SaveRewardData(RewardType::Coin, 1000);
    for (const int wins : {0, 100}) {
        itIs("2027-01-01");
        pass(23 * 3600 + 50 * 60);
        LightningClash duel;
        ASSERT_TRUE(duel.start());
        SPrefs::SetInt(RivalKeys::LightningClashScore, wins);
        // It is 00:01 on Saturday: the window is closed, but the duel that began at 23:50 has 19
        // minutes left. hasResult keeps the button, as isRunning is already false.
        pass(11 * 60);
        EXPECT_FALSE(duel.isRunning());
        EXPECT_TRUE(duel.hasResult());
        EXPECT_FALSE(duel.hasPrize());
        EXPECT_EQ(duel.runEnd(), duel.end());
        pass(86400);
        EXPECT_TRUE(duel.hasResult());
        EXPECT_EQ(duel.hasPrize(), wins > 0);
        EXPECT_EQ(duel.collect({}) != nullptr, wins > 0);
        duel.giveUp();
        EXPECT_FALSE(duel.hasResult());
    }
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

    // The clock was set back: the duel counts as over, rather than lasting longer, and the rival has played it all.
    ASSERT_TRUE(duel.start());
    SPrefs::SetInt(RivalKeys::LightningClashScore, 1);
    // The clock now stands before the start. A rival needs at most 174 seconds for a level, so a
    // full duel brings at least 10 levels against the player's 1.
    pass(-3600);
    EXPECT_EQ(duel.eventState(), OnlineEventState::Loss);
}

TEST_F(RivalsTest, BonusRoundsCountFromRaceToRaceUntilNewLevelsCome) {
    using Rounds = BonusLevelStaticVariables;
    StaticGameVariables::setAllLevelCompleted(true);
    itIs("2026-12-28");
    BonusLevel race;
    EXPECT_FALSE(race.canStart());
    Rounds::SetCurrentLevel(3);
    ASSERT_TRUE(race.canStart());
    race.Activate();
    // The race counts from one round before its start: 3 gives 1, and 5 gives 3. Rounds that were
    // counted can't open another race, so the next one needs a 6.
    EXPECT_EQ(race.Update()->player().ReachScore, 1);  // the last round counts
    Rounds::SetCurrentLevel(5);
    EXPECT_EQ(race.Update()->player().ReachScore, 3);

    race.resultSeen();
    EXPECT_FALSE(race.canStart()) << "no round was won since";
    Rounds::SetCurrentLevel(6);
    ASSERT_TRUE(race.canStart());
    race.Activate();

    // The highest level goes from 100 to 140, and closing the race then sets the count of bonus
    // rounds to 0. The next start must not reset it again, or the 2 rounds won since would be
    // lost.
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 140);
    race.resultSeen();
    EXPECT_EQ(Rounds::GetCurrentScore(), 0);
    Rounds::SetCurrentLevel(2);
    ASSERT_TRUE(race.canStart());
    race.Activate();
    EXPECT_EQ(Rounds::GetCurrentScore(), 2) << "they were forgotten already";
}

TEST_F(RivalsTest, ALookAtTheBonusRaceInItsLastSecondsDoesNotWinIt) {
    StaticGameVariables::setAllLevelCompleted(true);
    for (const int roundsWon : {0, 1}) {
        itIs("2027-01-04");
        // Five seconds before the window ends. The fastest rival needs 20 seconds for a point, so
        // all ten have the same score and share rank 1. Without another round the player falls to
        // rank 10 once the window is over; with one, rank 1 stays.
        pass(-5);
        BonusLevel race;
        BonusLevelStaticVariables::SetCurrentLevel(1);
        race.Activate();
        EXPECT_EQ(race.Update()->player().Rank, 1);
        BonusLevelStaticVariables::SetCurrentLevel(1 + roundsWon);
        pass(10);
        EXPECT_EQ(race.HasClaimAvailable(), roundsWon > 0);
        EXPECT_EQ(race.Update()->player().Rank, roundsWon ? 1 : 10);
        race.resultSeen();
    }
}

TEST_F(RivalsTest, AnExtraShiftRisksNoLikes) {
    startCore();
    startLevelData();
    startRivals();
    world().kept().add("PlayState").add<AlwaysAliveScript>();
    const CookSkill good{.4f, 0};
    ASSERT_TRUE(workShift(7, 2, &good, {}).won);  // likes are the target of this level
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
    itIs("2026-12-28");
    for (const bool isExtraShift : {false, true}) {
        AlwaysAliveScript::instance->IsExtraShiftLevel = isExtraShift;
        Object& icons = world().scene().add("Icons");
        // Adds a child to the icons for each event at risk, so counting children is enough: one in
        // a usual shift, none in an extra one.
        state<EventsAtRisk>().run(icons);
        EXPECT_EQ(icons.childCount(), isExtraShift ? 0 : 1);
    }
}

TEST_F(RivalsTest, OnlyRacesThatLastForTheWholeWindowReportItsCompletion) {
    struct Counter : AnalyticsService {
        explicit Counter(int& reports) : reports(reports) {}
        void GameEventsEvent(const std::string&, AnalyticsParameters) override { reports++; }
        // Refers to the test's own number, since the service itself is handed over to provide.
        int& reports;
    };
    int reports = 0;
    provide<AnalyticsService>(std::make_unique<Counter>(reports));
    itIs("2026-12-28");
    CarRace cars;
    KeyLeague keys;
    for (int arrival = 0; arrival < 2; arrival++) cars.completed();
    EXPECT_EQ(reports, 0);
    // The second call must not report the same window again. The cars, whose race can end before
    // its window does, report nothing at all.
    for (int arrival = 0; arrival < 2; arrival++) keys.completed();
    EXPECT_EQ(reports, 1);
}
