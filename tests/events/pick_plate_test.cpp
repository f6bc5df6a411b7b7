// Tests the rules of the pick plate event.
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/solo/pick_plate/pick_plate_event.h"
#include "events/solo/pick_plate/pick_plate_table.h"
#include "support/game_test.h"
#include "support/tutorial_test.h"
#include "ui/popups/get_popup.h"

using namespace vantorel;
using enum RewardType;

namespace {

// Both dates are Fridays, the day of this event. The second is the first moment of the next one
// and comes less than seven full days after the first, so the free game has to return with the day
// and not after 168 hours.
constexpr const char *Friday = "2027-01-01T10:00", *NextFriday = "2027-01-08T00:00";

// Gives the player diamonds and looks under the lids, so that a test can choose good or burnt food
// on purpose. A run is opened with startFree or startPaid and played with OpenPlateClick. It ends
// with exitAndClaim, which pays what was gathered, or with giveUp, which pays nothing.
struct PickPlate : GameTest {
    PickPlateEvent* event;

    PickPlate() {
        startCore();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        state<GameCalendar>().load("calendar");
        event = &state<StartChecks>().add<PickPlateEvent>();
        MyDB::SaveRewardData(Diamond, 1000);
        arrive(Friday);
    }
    // Stands for a start of the game on this date. StartThisEvent drops the run that was open and
    // gives back a price that was paid but not yet used by a tap.
    void arrive(const char* date) {
        game.clock.utc = *Date::parse(date);
        state<GameCalendar>().update();
        event->StartThisEvent();
    }
    static int owned(RewardType type) { return MyDB::GetRewardData(type); }
    static int burnt(const std::vector<RewardDataType>& plates) {
        return int(std::ranges::count(plates, BadFood, &RewardDataType::rewardType));
    }
    /// Lifts a lid with a reward until the player stands on this step.
    void climbTo(int step) {
        while (event->run()->LevelIncCounter() < step) event->OpenPlateClick(plate(false));
    }
    // Finds the first lid of the wanted kind. Step 1 and every fifth step have no burnt plate, so
    // plate(true) throws there rather than return an index that would mislead the test.
    int plate(bool isBurnt) const {
        const auto& plates = event->run()->plates();
        for (int i = 0; i < PickPlateRun::Plates; i++)
            if ((plates.at(size_t(i)).rewardType == BadFood) == isBurnt) return i;
        throw std::logic_error("there is no such plate");
    }
};

}  // namespace

TEST_F(PickPlate, ARunLeadsThroughFortySteps) {
    ASSERT_TRUE(event->startFree());
    for (int step = 1; step <= PickPlateRun::Steps; step++) {
        ASSERT_EQ(event->run()->LevelIncCounter(), step);
        EXPECT_EQ(burnt(event->run()->plates()), step == 1 || step % 5 == 0 ? 0 : 1) << step;
        event->OpenPlateClick(plate(false));
    }
    EXPECT_EQ(event->run()->state(), PickPlateRun::State::Cleared);
    EXPECT_FALSE(event->OpenPlateClick(0)) << "there is no step 41";

    const std::vector<RewardDataType> gathered = event->run()->CollectedRewardsList();
    // Each type occurs once in the list, so what the player owns after the claim must be exactly
    // the old number plus one amount.
    std::map<RewardType, int> before;
    int count = 0;
    for (const RewardDataType& reward : gathered) {
        EXPECT_EQ(before.count(reward.rewardType), 0u) << "equal types add up";
        before[reward.rewardType] = owned(reward.rewardType);
        if (reward.rewardType != Coin && reward.rewardType != Diamond) count += reward.Amount;
    }
    EXPECT_LT(count, PickPlateRun::Steps);
    const auto payout = event->exitAndClaim();
    ASSERT_TRUE(payout);
    for (const RewardDataType& reward : gathered)
        EXPECT_EQ(owned(reward.rewardType), before[reward.rewardType] + reward.Amount);
    EXPECT_FALSE(event->exitAndClaim()) << "a run pays once";
    EXPECT_FALSE(event->run());
}

TEST_F(PickPlate, EachContinueCostsMoreAndOneIsPaidWithAnAd) {
    ASSERT_TRUE(event->startFree());
    climbTo(2);
    int diamonds = owned(Diamond);
    for (int price : {20, 35}) {
        event->OpenPlateClick(plate(true));
        EXPECT_FALSE(event->OpenPlateClick(0)) << "the player must decide first";
        EXPECT_FALSE(event->exitAndClaim()) << "burnt food can't be left with the rewards";
        EXPECT_EQ(event->DiamondCount(), price);
        EXPECT_TRUE(event->playonDiamond());
        EXPECT_FALSE(event->playonDiamond()) << "a second tap pays nothing";
        // The expected balance itself goes down in each round, by 20 and then by 35, so it is
        // right for the next round too.
        EXPECT_EQ(owned(Diamond), diamonds -= price);
        EXPECT_EQ(burnt(event->run()->plates()), 0) << "the same step comes again without burnt food";
        climbTo(event->run()->LevelIncCounter() + 1);
    }
    event->OpenPlateClick(plate(true));
    EXPECT_TRUE(event->WatchAdCompleted());
    // Step 5 has no burnt plate, so the next one that can stop the run lies on step 6.
    climbTo(6);
    event->OpenPlateClick(plate(true));
    EXPECT_FALSE(event->WatchAdCompleted()) << "only one ad in each run";
    EXPECT_EQ(event->DiamondCount(), 65);
    // SaveRewardData adds its amount, so this difference leaves exactly 64 diamonds, one fewer
    // than the price.
    MyDB::SaveRewardData(Diamond, 64 - owned(Diamond));
    EXPECT_FALSE(event->playonDiamond());
    EXPECT_EQ(owned(Diamond), 64);

    const int coins = owned(Coin);
    event->giveUp();
    EXPECT_FALSE(event->exitAndClaim());
    EXPECT_EQ(owned(Coin), coins) << "whoever gives up gets nothing";
}

TEST_F(PickPlate, OneGameADayIsFree) {
    arrive("2027-01-01T23:59");
    EXPECT_TRUE(event->hasPrize());
    ASSERT_TRUE(event->startFree());
    EXPECT_FALSE(event->startPaid()) << "a run is going on";
    event->OpenPlateClick(0);
    event->giveUp();
    EXPECT_FALSE(event->hasPrize());
    EXPECT_FALSE(event->startFree());
    const int diamonds = owned(Diamond);
    // Unlike the continues, a paid game costs 20 each time. The tap before giving up makes the
    // price count as used.
    for (int counter : {1, 2}) {
        ASSERT_TRUE(event->startPaid());
        event->OpenPlateClick(0);
        event->giveUp();
        EXPECT_EQ(owned(Diamond), diamonds - 20 * counter);
        EXPECT_EQ(SPrefs::GetInt("PickPlateRestartCounter"), counter);
    }
    arrive("2027-01-02T00:00");
    EXPECT_FALSE(event->startFree() || event->startPaid()) << "its day is over";
    arrive(NextFriday);
    EXPECT_TRUE(event->hasPrize());
    SPrefs::SetString("PickPlateTime", "not a date");
    EXPECT_TRUE(event->startFree());
}

// Four games are paid here, at 20 each. The first price comes back because no lid was lifted. The
// second is used by a tap, the third by leaving with exitAndClaim, and the fourth by a tap again,
// where only the price of the untouched continue returns. That makes 60 in the end.
TEST_F(PickPlate, APriceComesBackWhenTheGameEndsBeforeTheFirstTap) {
    const int diamonds = owned(Diamond);
    ASSERT_TRUE(event->startFree());
    event->giveUp();
    ASSERT_TRUE(event->startPaid());
    arrive(Friday);
    EXPECT_EQ(owned(Diamond), diamonds);
    ASSERT_TRUE(event->startPaid());
    event->OpenPlateClick(0);
    arrive(Friday);
    EXPECT_EQ(owned(Diamond), diamonds - 20) << "a run that has begun ends with the game";
    ASSERT_TRUE(event->startPaid());
    EXPECT_FALSE(event->exitAndClaim()) << "nothing was gathered";
    arrive(Friday);
    EXPECT_EQ(owned(Diamond), diamonds - 40) << "the player has left the table";

    ASSERT_TRUE(event->startPaid());
    climbTo(2);
    event->OpenPlateClick(plate(true));
    ASSERT_TRUE(event->playonDiamond());
    arrive(Friday);
    EXPECT_EQ(owned(Diamond), diamonds - 60) << "only the continue comes back";
    SPrefs::SetInt("PickPlateUnusedPrice", 2'000'000'000);
    arrive(Friday);
    EXPECT_EQ(owned(Diamond), diamonds - 60) << "a damaged save pays nothing";
}

TEST_F(PickPlate, ListedStepsHideBurntFoodUnderTheFirstLid) {
    BadFoodCounter.set("3 5");
    ASSERT_TRUE(event->startFree());
    climbTo(3);
    // The lid was good when the test chose it, but on a listed step lifting it reveals burnt food.
    // The count stays at one, so the burnt plate has changed places and none was added.
    const auto pick = event->OpenPlateClick(plate(false));
    EXPECT_TRUE(pick->isBadFood());
    EXPECT_EQ(burnt(pick->plates), 1);
    event->playonDiamond();
    EXPECT_FALSE(event->OpenPlateClick(2)->isBadFood()) << "not after a continue";
    climbTo(5);
    // Step 5 is on the list too, but the rule of the safe steps is stronger.
    EXPECT_FALSE(event->OpenPlateClick(0)->isBadFood()) << "never on a safe step";
}

struct PickPlateTable : TutorialTest {};

TEST_F(PickPlateTable, ReturnsForAPaidContinueAfterItWasClosed) {
    for (const char* line : {"tutorials off", "setting ui.arrivalPopups false", "setting shop.arrivalOffers false",
                             "reach 70", "set GameTotalDiamonds 100", "date 2027-01-01T10:00", "scene LevelScene",
                             "wait 2", "release_events", "tap PickPlateButton", "tap PickPlate/Free",
                             "until open PickPlateTable", "lift good", "lift burnt", "until open PickPlateGameOver"})
        play(line);
    // The table is closed while the question is still open, and paying must bring it back with the
    // same run: the one reward lifted so far lies in the tray once, and the next lid can be
    // lifted.
    getPopup<PickPlateEvent_PlayAreaController>().ClosePanel();
    for (const char* line :
         {"until closed PickPlateTable", "tap PickPlateGameOver/Buttons/Diamonds", "until open PickPlateTable"})
        play(line);
    const auto& tray = getPopup<PickPlateEvent_PlayAreaController>().RewardItemsInBox;
    EXPECT_EQ(std::ranges::count_if(tray, [](const auto& place) { return place->object().active(); }), 1);
    play("lift good");
}
