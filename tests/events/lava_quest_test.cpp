// Tests the rules of the lava quest: its states, its windows of time, the players left and the prize.
#include <algorithm>
#include <utility>

#include "core/game_delegates.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "events/framework/event_info.h"
#include "events/news/news_feed.h"
#include "events/solo/lava_quest/frozen_quest_event.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "progression/progress_keys.h"
#include "support/game_test.h"
#include "support/tester_device.h"
#include "ui/language/localization.h"

using namespace vantorel;
using enum FrozenQuestEventState;

namespace {

// Sets up a player who may just join a quest: enough playing time, a Saturday and a loaded
// calendar. The tests then change the stored streak, the clock or the tester's tools, let
// InitializeBasicEvent compare the store with the run, and read the state that results. A joined
// run goes on until it is won or lost, and OnCheckForEventFinished closes it and begins the break.
struct LavaQuestTest : GameTest {
    LavaQuestTest() {
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 40);
        state<GameTimeRecord>().TimeSinceStart = 20 * 60;
        game.clock.utc = *Date::parse("2026-12-26 10:00");  // a Saturday
        state<GameCalendar>().load("calendar");
        state<GameCalendar>().update();
        quest = &state<StartChecks>().add<FrozenQuestEvent>();
    }
    // Moves the clock and then runs the game for a tenth of a second, so a run can close by time
    // alone, without a call to InitializeBasicEvent.
    void pass(double minutes) {
        game.clock.utc = game.clock.utc + Span::minutes(minutes);
        steps(.1);
    }
    // Sets the total in the store, not the number of new wins. The quest compares it with the
    // total from the start of the match.
    void streakIs(int levels) {
        SPrefs::SetInt(ProgressKeys::StreakCount, levels);
        quest->InitializeBasicEvent();
    }
    // The first call opens a run if one is due, the second joins it. A failed ASSERT leaves only
    // this helper, so the test that called it goes on.
    void startMatch() {
        quest->InitializeBasicEvent();
        quest->OnCheckForNewMatchMakingData();
        ASSERT_EQ(quest->frozenQuestEventState(), EVENT_ONGOING);
    }
    static int coins() { return SPrefs::GetInt(DBKeys::GameTotalCoins); }

    FrozenQuestEvent* quest;
};

}  // namespace

// The match starts at a total of 2, so a total of 3 is step 1, 8 is step 6 and still goes on, and
// 11 would be step 9 but is held at the last one, 7.
TEST_F(LavaQuestTest, SevenWinsInARowPayTheShareOnce) {
    SPrefs::SetInt(ProgressKeys::StreakCount, 2);  // earlier wins don't count
    startMatch();
    streakIs(2);
    EXPECT_EQ(quest->streak(), 0);
    streakIs(3);
    EXPECT_TRUE(quest->CanPlayLevelProgressAnimation(true));
    EXPECT_FALSE(quest->CanPlayLevelProgressAnimation(true));
    streakIs(8);  // several at once, after a time without the map
    EXPECT_EQ(quest->frozenQuestEventState(), EVENT_ONGOING);
    streakIs(11);
    EXPECT_TRUE(quest->isWon());
    EXPECT_EQ(quest->streak(), 7);

    // The prize outlasts the weekend, and no new run replaces it.
    pass(3 * 24 * 60);
    streakIs(0);
    EXPECT_TRUE(quest->isWon());
    EXPECT_TRUE(quest->isShown());
    // Both numbers must be read before the prize is collected. The share is the pot divided by the
    // players left, who are 8 to 16 after seven steps: 16 get 625 coins each, 8 get 1250.
    const int before = coins(), share = quest->GetEventReward().Amount;
    EXPECT_EQ(share, 10000 / quest->GetTotalPlayersLeft(7));
    EXPECT_TRUE(quest->OnCheckForEventFinished());
    EXPECT_EQ(coins(), before + share);
    EXPECT_FALSE(quest->OnCheckForEventFinished());
    quest->CollectEventRewards();
    EXPECT_EQ(coins(), before + share);
    EXPECT_FALSE(quest->isShown());
}

TEST_F(LavaQuestTest, ARunEndsWithALostLevelOrItsTime) {
    startMatch();
    streakIs(0);  // a first level that is lost changes nothing
    EXPECT_EQ(quest->frozenQuestEventState(), EVENT_ONGOING);
    streakIs(1);
    streakIs(0);
    EXPECT_TRUE(quest->isLost());
    EXPECT_EQ(quest->timeLeft(), "Finished");
    // False means that nothing was paid, but the call still closes the lost run. The break of 30
    // minutes begins now: after 29 the quest is hidden, one later the next run opens.
    EXPECT_FALSE(quest->OnCheckForEventFinished());
    EXPECT_EQ(quest->frozenQuestEventState(), EVENT_FINISHED);
    pass(29);
    quest->InitializeBasicEvent();
    EXPECT_FALSE(quest->isShown()) << "the break lasts half an hour";
    pass(1);
    quest->InitializeBasicEvent();
    EXPECT_EQ(quest->frozenQuestEventState(), READY_TO_START_EVENT);

    // A match that begins in the run's last minute still has half an hour.
    pass(29);
    // The run has been open for 29 of its 30 minutes. Joining gives the match 30 of its own, so it
    // still goes on 58 minutes after the opening and is lost at 59.
    startMatch();
    pass(29);
    EXPECT_EQ(quest->frozenQuestEventState(), EVENT_ONGOING);
    EXPECT_TRUE(quest->isShown());
    pass(1);
    EXPECT_TRUE(quest->isLost());
    quest->InitializeBasicEvent();
    EXPECT_TRUE(quest->isLost()) << "the player must see it before the next run";
    quest->OnCheckForEventFinished();

    // A run that nobody joins closes by itself. Only a finished truck shortens the break.
    pass(30);
    quest->InitializeBasicEvent();
    pass(30);
    EXPECT_EQ(quest->frozenQuestEventState(), EVENT_FINISHED);
    quest->OnCheckForNewMatchMakingData();
    EXPECT_EQ(quest->frozenQuestEventState(), EVENT_FINISHED);
    GameDelegates::RaiseOnTruckFinished();
    EXPECT_EQ(quest->frozenQuestEventState(), READY_TO_START_EVENT);
}

TEST_F(LavaQuestTest, ARunBeginsAfterTwentyMinutesOfPlayOnItsDays) {
    state<GameTimeRecord>().TimeSinceStart = 20 * 60 - 1;
    quest->InitializeBasicEvent();
    EXPECT_EQ(quest->frozenQuestEventState(), NONE);
    // Now exactly 1200 seconds are played, which is enough, so it is the day, a Monday, that keeps
    // the quest closed.
    state<GameTimeRecord>().TimeSinceStart++;
    game.clock.utc = *Date::parse("2026-12-28");
    quest->InitializeBasicEvent();
    EXPECT_EQ(quest->frozenQuestEventState(), NONE);
    game.clock.utc = *Date::parse("2027-01-03 23:50");
    startMatch();
    EXPECT_EQ(quest->timeLeft(), "10m 00s") << "it ends with the weekend";
    pass(10);
    EXPECT_TRUE(quest->isLost());

    quest->OnCheckForEventFinished();
    // The end of the last run now lies nine days in the future. A break counted from there would
    // keep the quest closed all that time.
    game.clock.utc = *Date::parse("2026-12-26");  // the clock was ahead
    quest->InitializeBasicEvent();
    EXPECT_EQ(quest->frozenQuestEventState(), READY_TO_START_EVENT);
}

TEST_F(LavaQuestTest, FewerPlayersAreLeftAtEachStep) {
    const FrozenQuestData& data = FrozenQuestData::get();
    // The start values lie outside the expected range, so the first seed replaces both. Comparing
    // for equality afterwards shows that 8 and 16 do occur among the 3000 seeds and aren't just
    // limits.
    int fewest = 100, most = 0;
    for (int seed = 0; seed < 3000; seed++) {
        for (int streak = 1; streak <= 7; streak++)
            ASSERT_LT(data.GetTotalPlayersLeft(seed, streak), data.GetTotalPlayersLeft(seed, streak - 1)) << seed;
        fewest = std::min(fewest, data.GetTotalPlayersLeft(seed, 7));
        most = std::max(most, data.GetTotalPlayersLeft(seed, 7));
    }
    EXPECT_EQ(fewest, 8);
    EXPECT_EQ(most, 16);
}

TEST_F(LavaQuestTest, ABrokenRecordCountsAsNone) {
    for (const char* text : {"{", "[]", "{}", R"({"frozenQuestStartTime":"soon"})"}) {
        SPrefs::SetString("Lava Quest", text);
        quest->InitializeBasicEvent();
        EXPECT_EQ(quest->frozenQuestEventState(), READY_TO_START_EVENT) << text;
    }
    expectedErrors = 3;
}

TEST_F(LavaQuestTest, ASheetReplacesThePot) {
    // Each call replaces the sheet of the call before. An amount of 0 or an unknown type such as
    // "Coins" has to bring back the built-in 10000.
    const auto potAfter = [](const char* rows) {
        state<ABTestingEventsManager>().supply("LavaQuest", Data::fromJson(rows));
        return FrozenQuestData::get()._totalRewardCoins();
    };
    EXPECT_EQ(potAfter(R"([{"Rank":1,"RewardType":"Coin","RewardAmount":20000}])"), 20000);
    EXPECT_EQ(potAfter(R"([{"Rank":1,"RewardType":"Coin","RewardAmount":0}])"), 10000);
    EXPECT_EQ(potAfter(R"([{"Rank":1,"RewardType":"Coins","RewardAmount":5}])"), 10000);
}

TEST_F(LavaQuestTest, TheNewsFeedSendsItsCard) {
    std::vector<EventInfoP> cards;
    GameDelegates::onEventUpdate().listen([&](const EventInfoP& card) { cards.push_back(card); });
    // Empties the list first, so that a card from an earlier change isn't taken for the answer to
    // this request.
    const auto sentStatus = [&] {
        cards.clear();
        state<NewsFeed>().filling.raise();
        return cards.empty() ? std::string("none") : nameOf(cards.back().status);
    };
    EXPECT_EQ(sentStatus(), "completedAndCollected");
    quest->InitializeBasicEvent();
    EXPECT_EQ(sentStatus(), "available");
    startMatch();
    EXPECT_EQ(sentStatus(), "active");
    streakIs(7);
    EXPECT_EQ(sentStatus(), "canCollect");
    EXPECT_EQ(cards.back().rewardDataIfCanCollect.front().Amount, quest->GetEventReward().Amount);
}

TEST_F(LavaQuestTest, OnlyTestersCanChangeARun) {
    startMatch();
    quest->AddWins(3);
    EXPECT_EQ(quest->streak(), 0);
    quest->OnLevelLose();
    EXPECT_EQ(quest->frozenQuestEventState(), EVENT_ONGOING);
}

TEST_F(LavaQuestTest, TestersMoveThroughARun) {
    useTesterDevice();
    startMatch();
    quest->AddWins(9);
    EXPECT_TRUE(quest->isWon());
    EXPECT_EQ(quest->streak(), 7);
    EXPECT_TRUE(quest->IsEventRuntime());
    quest->OnCheckForEventFinished();
    // Takes 30 minutes from the time left, here that of the break, so the next run can open. The
    // call with 31 then outlasts a run that nobody joined and closes it.
    quest->AddEventMinutes(-30);
    quest->InitializeBasicEvent();
    EXPECT_EQ(quest->frozenQuestEventState(), READY_TO_START_EVENT);
    quest->AddEventMinutes(-31);
    EXPECT_EQ(quest->frozenQuestEventState(), EVENT_FINISHED);
    quest->ClearData();
    EXPECT_EQ(quest->frozenQuestEventState(), READY_TO_START_EVENT);
}
