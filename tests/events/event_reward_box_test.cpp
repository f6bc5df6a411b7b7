// Tests the delivery box that shows the rewards of a mini event.
#include <stdexcept>

#include "core/platform.h"
#include "core/store/my_db.h"
#include "engine/loading/scenes.h"
#include "events/framework/event_reward_box_manager.h"
#include "rewards/start.h"
#include "support/game_test.h"
#include "ui/popups/open_popup_container.h"

using namespace vantorel;

namespace {

// Drives the box by simulated time and taps. The tests read its state through Box::instance, which
// is null while no box is shown, so it must be checked or known to be set before use.
struct EventRewardBox : GameTest {
    using Box = EventRewardBoxManager;

    EventRewardBox() {
        MyDB::installWhenFresh();
        startRewards();
        create("rewards/side_balances", world().kept());
        create("ui/popup_layer", world().scene());
        steps(.1);
    }
    static void show(const std::vector<RewardDataType>& rewards) {
        Box::SetRewardInformation(RewardBoxType::VaruDelivery_Blue, rewards);
    }
    static void tap() {
        // Calling the action directly would bypass the button's state, so an inactive button
        // swallows the tap here as it would on screen.
        if (Box::instance->screenButton->active()) Box::instance->ScreenButtonAction();
    }
    static Vec2 placeOf(size_t reward) { return Box::instance->eventRewards[reward]->object().position; }
};

}  // namespace

TEST_F(EventRewardBox, TwoTapsOpenItAndTakeTheRewards) {
    const std::vector<RewardDataType> rewards = {
        {RewardType::Coin, 5}, {RewardType::Diamond, 2}, {RewardType::NoBurn, 1}};
    // Indexed by the number of rewards minus one: two rewards stand at x -115 and 115, three at
    // -150, 0 and 150 with the middle one raised by 100.
    const std::vector<Vec2> places[] = {{{-150, 0}}, {{-115, 0}, {115, 0}}, {{-150, 0}, {0, 100}, {150, 0}}};
    for (size_t count = 1; count <= 3; count++) {
        SCOPED_TRACE(count);
        // The braces build a vector from an iterator pair, so count 2 shows the coin and the
        // diamond.
        show({rewards.begin(), rewards.begin() + std::ptrdiff_t(count)});
        // The first tap comes at 2.9 seconds and must do nothing; the next, at 3.1 seconds, starts
        // the opening.
        steps(2.9);
        tap();
        EXPECT_EQ(Box::instance->screenButtonStatus, Box::ScreenButton::None) << "it hasn't settled yet";
        steps(.2);
        tap();
        steps(2.9);
        for (size_t i = 0; i < count; i++) {
            EXPECT_NEAR(placeOf(i).x, places[count - 1][i].x, .01);
            EXPECT_NEAR(placeOf(i).y, places[count - 1][i].y, .01);
        }
        // The box has slots for three rewards, and the last one stays hidden unless it is filled.
        EXPECT_EQ(Box::instance->eventRewards.back()->object().active(), count == 3);
        steps(.2);
        tap();
        steps(2.2);
        // The box must be gone and its popup closed before the next round shows another reveal.
        EXPECT_FALSE(Box::instance);
        EXPECT_FALSE(OpenPopupContainer::IsActiveAnyPopup());
    }
    EXPECT_EQ(MyDB::GetRewardData(RewardType::NoBurn), 0) << "it only shows";
}

TEST_F(EventRewardBox, RefusesWhatItHasNoPlaceFor) {
    const RewardDataType coin{RewardType::Coin, 1};
    EXPECT_THROW(show({coin, coin, coin, coin}), std::invalid_argument);
    EXPECT_THROW(show({}), std::invalid_argument);
    // Both refusals must come without leaving a half-built box behind.
    EXPECT_FALSE(Box::instance);
}

TEST_F(EventRewardBox, ASecondRevealReplacesTheFirst) {
    show({{RewardType::Coin, 1}});
    // One second in, the first reveal is still settling when the second arrives.
    steps(1);
    show({{RewardType::Diamond, 7}});
    steps(3.1);
    EXPECT_EQ(findAll<Box>().size(), 1u);
    EXPECT_EQ(Box::instance->eventRewards[0]->amount->text, "7");
    // Replacing the scene takes the box with it, and the instance pointer must be cleared rather
    // than left dangling.
    world().replaceScene("Other");
    steps(.1);
    EXPECT_FALSE(Box::instance);
}

TEST_F(EventRewardBox, OnlyTestersSeeTheSample) {
    // The fixture doesn't set up a tester's device, so the sample call has to be ignored.
    Box::TestCall();
    EXPECT_FALSE(Box::instance);
}
