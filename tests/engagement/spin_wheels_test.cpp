/*
 * Checks the odds, jackpots, free spins and sheets of the wheels, and that a wheel on the screen
 * comes to rest where it should. Drawing and showing are separate: SpinWheels picks a slice and
 * pays it, while SpinWheelControllerScript turns to whatever slice it is given. Each test starts
 * with installed data and the clock at 10:00 on the last day of a year, from which the waiting
 * times follow.
 */
#include "engagement/wheel/spin_wheels.h"

#include <cmath>
#include <numeric>

#include "core/game_utilities.h"
#include "core/services/purchases.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engagement/wheel/spinner_event_handler.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

constexpr SpinnerType Wheels[] = {SpinnerType::Lucky, SpinnerType::Premium, SpinnerType::Diamond, SpinnerType::Booster};

struct SpinWheelsTest : GameTest {
    SpinWheelsTest() {
        MyDB::installWhenFresh();
        game.clock.utc = Date::of(2026, 12, 31, 10);
    }
};

}  // namespace

TEST_F(SpinWheelsTest, TheOddsAreThoseOfAMillionDraws) {
    constexpr int Draws = 1'000'000;
    for (const SpinnerType wheel : Wheels) {
        const auto& slices = SpinWheels::slicesOf(wheel);
        // The chances have the same indices as the slices. Entry 0 is part of both lists but must
        // never be drawn, so the comparison starts at 1.
        const std::vector<double> chances = SpinWheels::chancesOf(wheel);
        ASSERT_EQ(slices.size(), 10u);
        std::vector<int> drawn(slices.size());
        for (int i = 0; i < Draws; i++) drawn[size_t(SpinWheels::GetRewardAsProbability(slices))]++;
        EXPECT_EQ(drawn[0], 0);
        for (size_t i = 1; i < slices.size(); i++) {
            // For a million draws the standard deviation of a share is at most 0.05 percentage
            // points. The tolerance of 0.5 is ten times that, so chance alone practically never
            // fails the test, while a wrong weight does.
            EXPECT_NEAR(100. * drawn[i] / Draws, 100 * chances[i], .5) << nameOf(wheel) << " slice " << i;
            EXPECT_GE(chances[i], .02) << nameOf(wheel) << " slice " << i;
        }
        EXPECT_NEAR(std::accumulate(chances.begin(), chances.end(), 0.), 1, 1e-9);
    }
}

TEST_F(SpinWheelsTest, EveryFifthBoughtSpinOfAWheelIsItsJackpot) {
    // The two wheels take turns within each count. If they shared one counter, it would reach five
    // too early and the jackpot would come at the wrong spin.
    for (int round = 0; round < 3; round++)
        for (int spin = 1; spin <= SpinWheels::SpinsForJackpot; spin++)
            for (const SpinnerType wheel : {SpinnerType::Premium, SpinnerType::Booster}) {
                const RewardType type = RewardType::MagicBooster;
                // Taken before the spin, since spinBought pays at once. The balance is compared
                // only when the slice holds this kind of reward; the slice itself is checked for
                // each spin.
                const int before = MyDB::GetRewardData(type);
                const Spin result = SpinWheels::spinBought(wheel);
                EXPECT_EQ(result.slice == SpinWheels::JackpotID, spin == SpinWheels::SpinsForJackpot);
                const RewardDataType& reward = SpinWheels::slicesOf(wheel)[size_t(result.slice)].reward;
                if (reward.rewardType == type) EXPECT_EQ(MyDB::GetRewardData(type), before + reward.Amount);
            }
    // Spins on the other wheels must leave this counter alone.
    EXPECT_EQ(SpinWheels::GetCounterForPurchaseSpin(SpinnerType::Diamond), 0);
}

TEST_F(SpinWheelsTest, OneSpinADayIsFreeUnlessALikeWasGiven) {
    EXPECT_TRUE(SpinWheels::IsFreeSpinAvailable());
    EXPECT_TRUE(SpinWheels::spinForFree().payout);
    EXPECT_FALSE(SpinWheels::spinForFree().payout);
    // From 10:00 until midnight there are 14 hours.
    EXPECT_EQ(SpinWheels::untilFreeSpin(), Span::hours(14));
    // The free spin of this day is used up, so there is nothing left that a like could be
    // exchanged for.
    EXPECT_FALSE(LikeFreeSpinScript::canLike());

    // Midnight brings the next free spin, not the passing of 24 hours since the last one: only 14
    // have gone by.
    game.clock.utc = Date::of(2027, 1, 1);
    EXPECT_TRUE(SpinWheels::IsFreeSpinAvailable());
    for (int like = 1; like <= LikeFreeSpinScript::MostLikes; like++) {
        LikeFreeSpinScript::OnLikeButtonClicked();
        // The second click on the same day must not count, so progress grows by one a day. The
        // like also takes the place of that day's free spin.
        LikeFreeSpinScript::OnLikeButtonClicked();
        EXPECT_EQ(LikeFreeSpinScript::GetProgress(), like);
        EXPECT_FALSE(SpinWheels::IsFreeSpinAvailable());
        game.clock.utc = game.clock.utc + Span::hours(24);
        EXPECT_TRUE(SpinWheels::IsFreeSpinAvailable());
    }
    // Once MostLikes is reached, a further click does nothing and the free spin stays available.
    LikeFreeSpinScript::OnLikeButtonClicked();
    EXPECT_TRUE(SpinWheels::IsFreeSpinAvailable());
}

TEST_F(SpinWheelsTest, AWheelWithOneSliceIsNotOffered) {
    const auto supply = [](const char* sheet, const char* rows) {
        state<ABTestingEventsManager>().supply(sheet, Data::fromJson(rows));
    };
    supply("Spinner_Purchase", R"([{"Probability":50,"RewardType":"Coin","RewardAmount":5}])");
    // The sheet withdraws only the wheel it belongs to. A spin of that wheel must still pay, so
    // spinBought can't depend on isOffered.
    EXPECT_FALSE(SpinWheels::isOffered(SpinnerType::Premium));
    EXPECT_TRUE(SpinWheels::isOffered(SpinnerType::Diamond));
    EXPECT_TRUE(SpinWheels::spinBought(SpinnerType::Premium).payout);  // bought before the sheet came

    supply(
        "Spinner_Free",
        R"([{"Probability":9,"RewardType":"Coin","RewardAmount":5},{"Probability":9,"RewardType":"Diamond","RewardAmount":6}])");
    // Both rows have the same weight, yet the first is never drawn. The whole chance therefore
    // falls to slice 1, which makes this draw certain.
    EXPECT_EQ(SpinWheels::spinForFree().slice, 1);
    EXPECT_NEAR(SpinWheels::chancesOf(SpinnerType::Lucky).at(1), 1, 1e-9);
}

TEST_F(SpinWheelsTest, TheWheelStopsOnTheDrawnSlice) {
    Object& popup = create("engagement/wheel/popup", create("ui/popup_layer", world().scene()));
    popup.need<SpinnerEventHandler>().OpenPanel();
    steps(1);
    auto& wheel = popup.need("Wheel").need<SpinWheelControllerScript>();
    const auto slots = wheel.object().allInChildren<SpinWheelSlot>();
    ASSERT_EQ(slots.size(), size_t(SpinWheelControllerScript::Slots));
    // The repeated 3 asks for a turn that ends where it began, and 0 and 9 are the two ends of the
    // range. Slice 0 is never drawn but can still be shown.
    for (const int slice : {3, 3, 0, 9, 1}) {
        bool hasStopped = false;
        wheel.StartSpinner(slice, [&](bool hasTurned) { hasStopped = hasTurned; });
        // A start during a turn is refused: its callback gets false at some point, and the first
        // turn must still end on its own slice.
        wheel.StartSpinner(5, [](bool hasTurned) { EXPECT_FALSE(hasTurned); });
        // This has to outlast the turn, because the callback writes to hasStopped, which is gone
        // after this round of the loop.
        steps(8);
        EXPECT_TRUE(hasStopped);
        const float tilt = wheel.spinObj->rotation + slots[size_t(slice)]->object().rotation;  // upright at the pointer
        // The remainder lies between -180 and 180, so full turns drop out and 359.99 degrees count
        // as -0.01, not as far off.
        EXPECT_NEAR(std::remainder(tilt, 360), 0, .01) << slice;
    }
}
