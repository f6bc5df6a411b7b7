// The tickets of a level fly to the events' buttons when the player is back on the map.
#include <set>

#include "core/session/static_game_variables.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "rewards/balances/reward_target.h"
#include "rewards/bubble/reward_pop_controller.h"
#include "rewards/tickets/event_tickets.h"
#include "support/game_test.h"

using namespace vantorel;

namespace {

struct TicketsTest : GameTest {
    TicketsTest() {
        flights = &hud.add("Tickets").add<EventTicketFlights>();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 7);
        game.step(0);
    }
    /// Adds an event's button that counts the tickets that land on it.
    void addButton(std::vector<RewardType> collects, int& landed) {
        Object& button = hud.add("Event");
        button.position = {5, 3};
        auto& target = button.add<RewardTarget>();
        target.rewardTypes = std::move(collects);
        target.picture = &button;
        target.received.add([&landed] { landed++; });
    }
    /// Returns when the arrival queue goes on, in seconds.
    double arrive() {
        bool isOver = false;
        flights->TickMoveTickMoveAnimActivate([&] { isOver = true; });
        double seconds = 0;
        for (; !isOver && seconds < 10; seconds += 1. / 60) game.step(1. / 60);
        return seconds;
    }

    Object& hud = world().scene().add("Hud");
    Ref<EventTicketFlights> flights;
    EventTickets& waiting = state<EventTickets>();
};

}  // namespace

TEST_F(TicketsTest, ThreeLandOnTheirButtonsBeforeTheQueueGoesOn) {
    int groceries = 0, springs = 0;
    addButton({RewardType::GrossaryFood1, RewardType::GrossaryFood2}, groceries);
    addButton({RewardType::Spring}, springs);
    state<SignInState>().IsLoggedIn = true;
    waiting.AddTicket(RewardType::GrossaryFood1);
    waiting.AddTicket(RewardType::GrossaryFood2);
    waiting.AddTicket(RewardType::GrossaryFood1);
    waiting.hasContainsSpringSerasonRewards = waiting.hasContainsLikeTizzoRewards = true;  // only the first one flies
    EXPECT_NEAR(arrive(), 1.74, .05);
    EXPECT_EQ(groceries, 2);
    EXPECT_EQ(springs, 1);
    EXPECT_LT(arrive(), .1);
}

TEST_F(TicketsTest, AreForgottenWhenTheyCantFly) {
    int landed = 0;
    waiting.AddTicket(RewardType::Spoon);
    arrive();  // no button collects anything
    addButton({RewardType::Spoon, RewardType::Like, RewardType::CookPassStar}, landed);
    waiting.hasContainsLikeTizzoRewards = waiting.hasContainsCookPassRewards = true;  // signed out, and no pass runs
    EXPECT_LT(arrive(), .1);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 6);
    waiting.AddTicket(RewardType::Spoon);
    EXPECT_LT(arrive(), .1);
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 7);
    EXPECT_LT(arrive(), .1);
    EXPECT_EQ(landed, 0);
}

TEST_F(TicketsTest, FlyOneByOneOnRequest) {
    int landed = 0;
    addButton({RewardType::Spoon, RewardType::Flower}, landed);
    flights->TickMove({RewardType::Spoon, RewardType::Flower}, TicketPace::OneByOne);
    steps(.65);
    EXPECT_EQ(landed, 1);
    steps(1);
    EXPECT_EQ(landed, 2);
}

TEST_F(TicketsTest, ABubbleFitsItsRewardsAndStaysAlone) {
    Object& panels = world().scene().add("Panels");
    panels.size = {2424, 1080};
    panels.add<RewardPopController>();
    Object& chest = hud.add("Chest");
    const auto widthFor = [&](size_t count) {
        RewardPopController::ViewRewardsInfo(std::vector<RewardDataType>(count, {RewardType::Coin, 5}), chest,
                                             BubbleSide::Bottom);
        EXPECT_EQ(panels.childCount(), 1);
        const float width = panels.child(0).size.x;
        steps(1.6);
        RewardPopController::ViewRewardsInfo({{RewardType::Coin, 5}}, chest, BubbleSide::Top);
        EXPECT_EQ(panels.childCount(), 1);
        steps(.25);
        EXPECT_EQ(panels.childCount(), 0);
        return width;
    };
    EXPECT_EQ(widthFor(1), 170);
    EXPECT_EQ(widthFor(3), 410);
    EXPECT_EQ(widthFor(8), 650);

    RewardPopController::ViewRewardsInfo({{RewardType::Coin, 5}}, chest, BubbleSide::Top);
    destroy(chest);
    steps(.1);
    EXPECT_EQ(panels.childCount(), 0);
}
