// Tests the rules of the chef's fortune.
#include "core/platform.h"
#include "core/services/purchases.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/solo/fortune/varu_fortune_event.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "support/game_test.h"

using namespace vantorel;
using enum SidePanels;

namespace {

// The record is stored as JSON. The second key holds the end of the period as text, month first:
// for a run on 9 January 2027 it is 01/15/2027, the midnight that closes the window.
constexpr const char *StoredRecord = "VaruFortuneData", *PeriodEnd = "VaruFortuneEventBoardLastSetDate";

struct ChefFortune : GameTest {
    // The order matters: arrive needs the loaded calendar and the event among the start checks, so
    // it comes last. Level and truck are set before it so that the event is unlocked.
    ChefFortune() {
        startCore();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, 5);
        state<GameCalendar>().load("calendar");
        state<StartChecks>().add<VaruFortuneEvent>();
        startVaruFortune();
        arrive("2027-01-09T15:00");
    }
    /// Lets the player arrive on the map on this date.
    void arrive(const char* date) {
        game.clock.utc = *Date::parse(date);
        // Brings the calendar to the new date before the event's start check runs, so that the
        // check doesn't meet the dates of the day before.
        state<GameCalendar>().update();
        event().StartThisEvent();
    }
    static VaruFortuneEvent& event() { return *state<StartChecks>().find<VaruFortuneEvent>(); }
    // Writes the record straight into the save, past the event's own rules, so a test can begin
    // with states that play would not produce.
    static void store(const VaruFortuneData& record) { SPrefs::SetString(StoredRecord, toJson(record)); }
    static void deliver(const char* product) { state<Purchases>().all().at(product).grant({}); }
};

}  // namespace

// A chest costs caps only at the front, which is the furthest counter of the three boards. Chests
// behind it open free and together. With 8 caps, the main board at 3 and Gem at 0, chests 0 to 2
// are free and chest 3 takes the 7 it needs; the last cap is lost.
TEST_F(ChefFortune, AChestTakesAllCapsAndABoardBehindCatchesUp) {
    struct Case {
        const char* what;
        VaruFortuneData before;
        SidePanels board;
        int first, last;  // the chests that open; -1: none
        VaruFortuneData after;
    };
    // The Gem board counts its chests in ChestSpoonCounter. A board that isn't bought opens
    // nothing and leaves the caps alone. The last chest, number 6, is an exception to the rule
    // about caps: the counter goes to 7 and the 15 caps stay.
    const Case cases[] = {
        {"too few caps", {.CapCounter = 1}, MainPanel, -1, -1, {.CapCounter = 1}},
        {"a surplus is lost", {.CapCounter = 40}, MainPanel, 0, 0, {.ChestMainCounter = 1}},
        {"a locked board",
         {.CapCounter = 40, .ChestMainCounter = 2},
         Gem,
         -1,
         -1,
         {.CapCounter = 40, .ChestMainCounter = 2}},
        {"behind, without caps",
         {.CapCounter = 1, .ChestMainCounter = 3, .BoosterBuy = true},
         Booster,
         0,
         2,
         {.CapCounter = 1, .ChestMainCounter = 3, .ChestBoosterCounter = 3, .BoosterBuy = true}},
        {"behind, with the caps for one more",
         {.CapCounter = 8, .ChestMainCounter = 3, .GemBuy = true},
         Gem,
         0,
         3,
         {.ChestMainCounter = 3, .ChestSpoonCounter = 4, .GemBuy = true}},
        {"the main board is behind",
         {.ChestBoosterCounter = 2, .BoosterBuy = true},
         MainPanel,
         0,
         1,
         {.ChestMainCounter = 2, .ChestBoosterCounter = 2, .BoosterBuy = true}},
        {"the last chest",
         {.CapCounter = 15, .ChestMainCounter = 6},
         MainPanel,
         6,
         6,
         {.CapCounter = 15, .ChestMainCounter = 7}},
        {"after the last chest",
         {.CapCounter = 900, .ChestMainCounter = 7},
         MainPanel,
         -1,
         -1,
         {.CapCounter = 900, .ChestMainCounter = 7}},
    };
    for (const Case& each : cases) {
        SCOPED_TRACE(each.what);
        store(each.before);
        const auto opened = event().openChests(each.board);
        EXPECT_EQ(opened ? opened->first : -1, each.first);
        EXPECT_EQ(opened ? opened->last : -1, each.last);
        // Comparing the JSON covers the whole record, so a change to a counter or a purchase that
        // the case doesn't expect fails too.
        EXPECT_EQ(toJson(VaruFortuneEvent::record()), toJson(each.after));
        EXPECT_FALSE(event().openChests(each.board)) << "a second tap opens nothing";
    }
}

TEST_F(ChefFortune, ChestsThatOpenTogetherPayTheSumOfTheirRewards) {
    const int diamonds = MyDB::GetRewardData(RewardType::Diamond);
    // Gem is three chests behind the main board, so its first three open at once without caps.
    store({.ChestMainCounter = 3, .GemBuy = true});
    const auto opened = event().openChests(Gem);
    ASSERT_TRUE(opened);
    // The three diamond rewards are merged into a single one of 37, and openChests has already
    // credited it when it returns.
    ASSERT_EQ(opened->rewards->rewards().size(), 1u);
    EXPECT_EQ(opened->rewards->rewards().front().Amount, 10 + 12 + 15);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::Diamond), diamonds + 37);
}

TEST_F(ChefFortune, TheLastChestOfTheLastBoardEndsTheRun) {
    // Two chests are missing on Gem and the other boards are full. As they lie behind the front,
    // they open without caps and bring all three boards to 7.
    store(
        {.ChestMainCounter = 7, .ChestBoosterCounter = 7, .ChestSpoonCounter = 5, .GemBuy = true, .BoosterBuy = true});
    EXPECT_TRUE(event().hasPrize());
    EXPECT_NE(event().timeLeft(), "Finished");
    EXPECT_TRUE(event().openChests(Gem));
    EXPECT_FALSE(event().isOn());
    EXPECT_EQ(event().timeLeft(), "Finished") << "a tap on its button says so too";
    EXPECT_FALSE(event().isGoingOn()) << "the news no longer list it";
    EXPECT_TRUE(event().isShown());
    // This date lies in the same window as the finished run, so the event must not begin again.
    // The next month's window brings an empty record.
    arrive("2027-01-11T15:00");
    EXPECT_FALSE(event().isOn()) << "there is one run in each window";
    arrive("2027-02-08T15:00");
    EXPECT_TRUE(event().isOn());
    EXPECT_EQ(VaruFortuneEvent::record().front(), 0);
}

TEST_F(ChefFortune, APeriodEndsWithItsWindow) {
    EXPECT_EQ(SPrefs::GetString(PeriodEnd), "01/15/2027 00:00:00");
    store({.CapCounter = 4, .ChestMainCounter = 2});
    // One minute before the end the record must still be whole; two minutes later nothing can be
    // collected, even with chests left.
    arrive("2027-01-14T23:59");
    EXPECT_EQ(VaruFortuneEvent::record().CapCounter, 4);
    EXPECT_TRUE(event().CanCollect(Booster)) << "the planner's test ignores locks";
    arrive("2027-01-15T00:01");
    EXPECT_FALSE(event().hasPrize() || event().openChests(MainPanel));
    arrive("2027-02-08T00:01");
    EXPECT_EQ(VaruFortuneEvent::record().CapCounter, 0);
    EXPECT_EQ(SPrefs::GetString(PeriodEnd), "02/15/2027 00:00:00");
}

TEST_F(ChefFortune, ADamagedRecordIsReplaced) {
    // The 1000 is cut to the seven chests of a board. That puts the front at 7, so the main board
    // catches up to its last chest, number 6.
    store({.CapCounter = 99, .ChestMainCounter = -2, .ChestBoosterCounter = 1000, .BoosterBuy = true});
    EXPECT_EQ(event().openChests(MainPanel)->last, 6) << "numbers that can't be are corrected";
    SPrefs::SetString(StoredRecord, "{broken");
    // A record that can't be read is replaced on arrival by a new one that starts at this moment.
    // That reports one error, which the test has to announce.
    arrive("2027-01-10T15:00");
    EXPECT_EQ(VaruFortuneEvent::record().StartDate, "01/10/2027 15:00:00");
    expectedErrors = 1;

    store({.CapCounter = 4});
    // Without a readable end the period can't be matched to the window. It counts as over: the
    // four caps go and the window's real end is written.
    SPrefs::SetString(PeriodEnd, "soon");
    arrive("2027-01-10T15:00");
    EXPECT_EQ(VaruFortuneEvent::record().CapCounter, 0);
    EXPECT_EQ(SPrefs::GetString(PeriodEnd), "01/15/2027 00:00:00");
}

TEST_F(ChefFortune, ARunFromAnotherDeviceGoesOn) {
    // Despite its key, this is the window's end in ticks. It is read before the save is emptied,
    // to be put back as the other device would have sent it.
    const std::string end = SPrefs::GetString("StartDateForVaruFortuneEvent");
    SPrefs::DeleteAll();
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 5);
    SPrefs::SetString("StartDateForVaruFortuneEvent", end);
    SPrefs::SetString("IsCurretlyRunningVaruFortuneEvent", "Yes");
    // The end as text is missing now, since it was deleted with the rest. The event must take over
    // this record and not start a new one for want of that date.
    store({.ChestMainCounter = 2, .BoosterBuy = true});
    arrive("2027-01-10T15:00");
    EXPECT_TRUE(event().openChests(Booster)) << "the player has paid for this board";
}

/// Another device has published a run while its clock was a year ahead.
TEST_F(ChefFortune, APeriodThatIsStillToComeEndsWithThisWindow) {
    // Writes the later end in both forms that the save knows, the event's text and the calendar's
    // ticks.
    const auto takeLaterRun = [] {
        SPrefs::SetString(PeriodEnd, "03/15/2028 00:00:00");
        SPrefs::SetString("StartDateForVaruFortuneEvent", std::to_string(Date::parse("2028-03-15")->ticks));
    };
    takeLaterRun();
    store({.CapCounter = 4, .ChestMainCounter = 2, .BoosterBuy = true});
    arrive("2027-01-10T15:00");
    EXPECT_EQ(SPrefs::GetString(PeriodEnd), "03/15/2028 00:00:00") << "today's date may be the wrong one";
    // Only a confirmed time may shorten a period. Until then the device's own clock could be the
    // wrong one, and the later end stays.
    platform().synchronisedTime = true;
    arrive("2027-01-10T15:00");
    EXPECT_EQ(SPrefs::GetString(PeriodEnd), "01/15/2027 00:00:00");
    // From the 10th at 15:00 to the 15th at 00:00 there are 4 days and 9 hours. The record itself
    // is kept, with its chests and its purchase.
    EXPECT_EQ(event().timeLeft(), "04d 09h");
    EXPECT_TRUE(event().openChests(Booster)) << "the player has paid for this board";
    takeLaterRun();
    // Here no window is open, so the late period can't be fitted to one. The next window starts
    // afresh and doesn't wait until 2028.
    arrive("2027-01-20T15:00");
    EXPECT_FALSE(event().isOn());
    arrive("2027-02-08T15:00");
    EXPECT_TRUE(event().isOn());
    EXPECT_EQ(VaruFortuneEvent::record().front(), 0);
    EXPECT_EQ(SPrefs::GetString(PeriodEnd), "02/15/2027 00:00:00");
}

TEST_F(ChefFortune, APurchaseCountsForTheRunningPeriodOrTheNext) {
    const auto isUnlocked = [](SidePanels board) { return VaruFortuneEvent::record().isUnlocked(board); };
    deliver("fortune_boosters");
    EXPECT_TRUE(isUnlocked(Booster));
    EXPECT_FALSE(isUnlocked(Gem));
    // The board is already unlocked, so the second delivery is kept for the next period and isn't
    // lost.
    deliver("fortune_boosters");  // it was ordered twice
    arrive("2027-01-20T15:00");
    // Bought between two windows, this waits for the next one, and the product already counts as
    // owned.
    deliver("fortune_diamonds");
    EXPECT_TRUE(state<Purchases>().all().at("fortune_diamonds").isOwned());
    arrive("2027-02-08T15:00");
    EXPECT_TRUE(isUnlocked(Booster) && isUnlocked(Gem));
    // Each delivery lasts for one period. Both were used up in February, so March starts with the
    // boards locked.
    arrive("2027-03-08T15:00");
    EXPECT_FALSE(isUnlocked(Booster) || isUnlocked(Gem));
}

TEST_F(ChefFortune, ASheetReplacesTheChestsThatItNames) {
    // ChestNo counts from 0, so the row with number 1 is the second chest. A target of 0 means
    // none: that row changes the reward but not the caps needed.
    state<ABTestingEventsManager>().supply("VaruFortune_Gem", Data::fromJson(R"([
        {"ChestNo":1,"TargetCapCount":4,"RewardType":"Coin","RewardAmount":7},
        {"ChestNo":2,"TargetCapCount":0,"RewardType":"Coin","RewardAmount":8}])"));
    const VaruFortuneBoard board = VaruFortuneEvent::board(Gem);
    EXPECT_EQ(board.chests.at(1).rewards.at(0).Amount, 7);
    const int expected[] = {2, 4, 45, 7, 9, 12, 15, 500};  // without a target, the built-in table applies
    // Goes one past the last chest, number 6, because the need is also asked for when a board is
    // full.
    for (int chest = 0; chest < 8; chest++)
        EXPECT_EQ(VaruFortuneEvent::GetCapNeededAsPerChestCounter(Gem, chest), expected[chest]) << chest;
    // The sheet names the Gem board, so the main board keeps its own number.
    EXPECT_EQ(VaruFortuneEvent::GetCapNeededAsPerChestCounter(MainPanel, 1), 3);
}
