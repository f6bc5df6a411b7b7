// Tests customers from the queue to their payment. They use the level's scene, but the test spawns them.
#include <set>

#include "core/game_delegates.h"
#include "core/session/always_alive_script.h"
#include "engine/loading/scenes.h"
#include "engine/motion/animator.h"
#include "engine/scene/frame_rate.h"
#include "engine/scene/world.h"
#include "levelplay/customers/character_movement.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/customers/payment.h"
#include "levelplay/customers/person.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/hud/constraint_mover.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "support/game_test.h"

using namespace vantorel;

struct Customers : GameTest {
    // This number goes to the spawner with each request. It also rises when nobody could be sent.
    int sent = 0;

    void SetUp() override { world().kept().add("PlayState").add<AlwaysAliveScript>(); }
    // The level has to be set before the scene opens. The controller exists only afterwards, and
    // each opening makes a new one, so its settings are repeated here and not kept from an earlier
    // call.
    void open(int level) {
        AlwaysAliveScript::instance->SetCurrentLevelInfo({.ThiscurrentLevel = level, .SubLevel = 1});
        state<Scenes>().open("gameplay");
        GameController::instance->setEnabled(false);  // or it would send customers too
        GameController::instance->targetKind = LevelTarget::COINS;
    }
    // The result is null when the spawner has nobody to give, as with a full street or during a
    // tutorial. Each price also serves as the code of its dish, so {10, 20} orders the dishes "10"
    // and "20".
    CustomerMaster* send(std::vector<int> prices = {10}) {
        CustomerMaster* customer = CharacterSpawner::instance->SpawnCharacter(sent++, 100);
        for (int price : prices) {
            if (!customer) break;
            customer->AddToMyOrder(std::to_string(price), "food_donut", price);
        }
        return customer;
    }
    // This may be called only when a customer is free, because the result of send() is used
    // without a check. It waits up to 15 seconds for the customer to reach the counter, in steps
    // of a quarter second.
    CustomerMaster& sendAndWait(std::vector<int> prices = {10}) {
        CustomerMaster& customer = *send(std::move(prices));
        for (int i = 0; i < 60 && !customer.isActive(); i++) steps(.25);
        EXPECT_TRUE(customer.isActive());
        return customer;
    }
    static auto& atCounter() { return CustomerFoodServeHandle::instance->ActiveCustomers; }
    static GameController& level() { return *GameController::instance; }
};

TEST_F(Customers, FillThePlacesAndReturnToThePool) {
    open(1);
    std::vector<CustomerMaster*> customers;
    for (int i = 0; i < 5; i++) customers.push_back(send());
    EXPECT_EQ(send(), nullptr);  // one of the six stays in reserve
    steps(25);
    // Four places are at the counter, so the fifth customer has to stand in the queue.
    ASSERT_EQ(atCounter().size(), 4u);
    EXPECT_EQ(customers[4]->object().need<CharacterMovement>().way, CharacterMovement::Way::Waiting);

    // The place is remembered before the customer is served, since serving frees it. The waiting
    // customer must then take this very place.
    Object& place = *customers[1]->object().need<CharacterMovement>().Emptyspot;
    customers[1]->serve(*customers[1]->items().front());
    EXPECT_FALSE(customers[1]->isActive());
    EXPECT_EQ(atCounter().size(), 3u);
    steps(20);
    EXPECT_EQ(customers[4]->object().need<CharacterMovement>().Emptyspot.get(), &place);
    // Back in the pool, a customer must carry nothing over to the next use: neither the satisfied
    // mark nor the old order.
    EXPECT_FALSE(customers[1]->object().active());
    EXPECT_FALSE(customers[1]->IsCustomerSatisfied);
    EXPECT_TRUE(customers[1]->items().empty());
    // Four customers are still out and two are free, of which one is the reserve. This call takes
    // the last one that may be sent, so the send() at the end succeeds only if this customer has
    // come back at once.
    CustomerMaster* next = send();
    ASSERT_NE(next, nullptr);
    next->object().need<CharacterMovement>().MoveToDestinationSpot();  // nobody has seen this one yet
    EXPECT_FALSE(next->object().active());
    EXPECT_NE(send(), nullptr);
}

TEST_F(Customers, ComeFromEitherSideAndWalkOnSmiling) {
    open(6);
    std::set<bool> cameFromLeft;  // all of them walk to the same spot
    for (int i = 0; i < 10; i++) {
        CustomerMaster& customer = *send();
        steps(.3);
        // After 0.3 seconds nobody has crossed the middle, so the sign of x still tells the side
        // they came from.
        const bool fromLeft = customer.object().worldPosition().x < 0;
        cameFromLeft.insert(fromLeft);
        // The drawings face right. Somebody who comes from the right is mirrored until they stand
        // at the counter, where all face the same way again.
        EXPECT_EQ(customer.figure().scale.x, fromLeft ? 1 : -1);
        steps(8);
        ASSERT_TRUE(customer.isActive());
        EXPECT_EQ(customer.figure().scale.x, 1);

        const float spot = customer.object().worldPosition().x;
        const Transform atSpot = customer.object().world();
        customer.serve(*customer.items().front());
        steps(1.5);
        // They go on in the direction they came: from the left they leave to the right, and the
        // other way round.
        EXPECT_EQ(customer.object().worldPosition().x > spot, fromLeft);
        EXPECT_EQ(customer.figure().need<Animator>().playing(), "WalkHappy");
        EXPECT_LT(customer.object().world().scale().y, atSpot.scale().y) << "they leave on the far pavement";
        EXPECT_GT(customer.object().worldPosition().y, atSpot.origin.y);
        // The customer needs this time to get away, so that the next one finds the same spot free.
        steps(6);
    }
    EXPECT_EQ(cameFromLeft.size(), 2u);
}

TEST_F(Customers, KeepApartWhenTheySetOutTogether) {
    open(10);
    std::vector<CustomerMaster*> customers;
    for (int i = 0; i < 4; i++) {
        customers.push_back(send());
        steps(.1);
    }
    for (int i = 0; i < 30; i++) {
        steps(.1);
        // The set keeps the positions sorted, so comparing neighbours is enough. It must allow
        // duplicates, or two customers at exactly the same x would count as one and their overlap
        // would go unseen. People on opposite sides are more than 22 apart and cannot disturb the
        // check.
        std::multiset<float> entering;
        for (const CustomerMaster* customer : customers)
            if (const float x = customer->object().worldPosition().x; std::abs(x) > 11) entering.insert(x);
        const auto tooClose = std::ranges::adjacent_find(entering, [](float a, float b) { return b - a < 2; });
        EXPECT_EQ(tooClose, entering.end());
    }
}

TEST_F(Customers, NeedTheFullFrameRateOnlyWhileTheyWalk) {
    open(1);
    const Object& customer = send()->object();
    int walking = 0, standing = 0;
    for (int frame = 0; frame < 1200; frame++) {
        const Vec2 before = customer.worldPosition();
        game.step(1. / 60);
        // Walking is measured by the movement itself and not by the customer's state, so a wrong
        // state cannot hide a frame that is drawn too rarely.
        const bool isWalking = customer.worldPosition().x != before.x;
        (isWalking ? walking : standing)++;
        if (isWalking) EXPECT_TRUE(isFullFrameRate()) << frame;
    }
    // Both phases must last more than a second of the 20. Otherwise the check in the loop could
    // pass without having tested anything.
    EXPECT_GT(walking, 60);
    EXPECT_GT(standing, 60);
    EXPECT_FALSE(isFullFrameRate());
}

TEST_F(Customers, AreMoreAndMoreAndNeverLookAlike) {
    struct {
        // The pool does not grow evenly: level 10 has 18 figures, level 11 only 7. The loop ends
        // with level 91, so the second half of the test has 18 figures to choose from.
        int level, figures;
    } cases[] = {{9, 6}, {10, 18}, {11, 7}, {31, 9}, {90, 12}, {91, 18}};
    for (auto [number, figures] : cases) {
        open(number);
        EXPECT_EQ(CustomerPoolController::instance->object().childCount(), figures) << "level " << number;
    }
    for (int i = 0; i < 60; i++) {
        send();
        steps(2);
        std::set<std::string> drawings;
        for (const auto& customer : atCounter()) drawings.insert(customer->figure().need<Person>().drawing);
        EXPECT_EQ(drawings.size(), atCounter().size());
        // When all four places are taken, the first customer is sent away. That keeps new ones
        // coming, so many combinations stand side by side.
        if (atCounter().size() == 4) atCounter().front()->object().need<CharacterMovement>().MoveToDestinationSpot();
    }
}

TEST_F(Customers, PayTipAndLikeByTheirPatience) {
    // The tip of 1 needs a patience above .54, and .6 is enough. A like needs at least .5, the
    // limit included, and is given only when the level counts likes. A level that counts dishes
    // pays the same 10 coins.
    struct {
        LevelTarget target;
        float patience;
        int coins, likes;
    } cases[] = {
        {LevelTarget::COINS, .6f, 11, 0}, {LevelTarget::COINS, .54f, 10, 0}, {LevelTarget::LIKES, .6f, 11, 1},
        {LevelTarget::LIKES, .5f, 10, 1}, {LevelTarget::LIKES, .49f, 10, 0}, {LevelTarget::DISHES, .5f, 10, 0},
    };
    for (const auto& [target, patience, coins, likes] : cases) {
        open(8);
        level().targetKind = target;
        auto& customer = sendAndWait();
        customer.MyFillAmount = patience;
        EXPECT_TRUE(customer.serve(*customer.items().front()));
        // The achieved value depends on the kind of target. Switching to coins after serving makes
        // it return the coins in every case.
        level().targetKind = LevelTarget::COINS;
        EXPECT_EQ(level().GetCurrentAchievedValue(), coins) << patience;
        EXPECT_EQ(level().GetTotalLikeAchieved(), likes) << patience;
        EXPECT_EQ(level().GetTotalDishAchieved(), target == LevelTarget::DISHES);
    }
}

TEST_F(Customers, ShowOnTheCounterWhatThePlayerGets) {
    open(8);
    level().TwoXBooster = true;
    auto& customer = sendAndWait({10, 20});
    for (auto* dish : customer.items()) customer.serve(*dish);
    // The dishes bring 10 + 20, the tip adds 1, and the booster doubles the sum: 31 * 2 = 62. The
    // tip is doubled too.
    EXPECT_EQ(CharacterSpawner::instance->object().getInChildren<Payment>()->sum->text, "+62");
    EXPECT_EQ(level().GetCurrentAchievedValue(), 62);
}

TEST_F(Customers, CountEachDishAndThemselvesOnce) {
    open(8);
    auto& customer = sendAndWait({10, 20, 30});
    // A copy keeps the three dishes in their first order, whatever serving does to the customer's
    // own list.
    auto dishes = customer.items();
    customer.MyFillAmount = .2f;
    EXPECT_TRUE(customer.serve(*dishes[1]));
    // A dish that was served already is refused and must not be paid or counted again.
    EXPECT_FALSE(customer.serve(*dishes[1]));
    // A dish refills the patience of a customer who still waits for others, here from .2 to 1.
    // This is also why the tip is paid at the end: 10 + 20 + 30 + 1 = 61.
    EXPECT_EQ(customer.MyFillAmount, 1);
    EXPECT_TRUE(customer.isActive());
    steps(1.5);  // the other two close the gap
    // With the middle dish gone, the last one moves up to one row, 1.16, below the first.
    EXPECT_NEAR(dishes[2]->object().position.y, dishes[0]->object().position.y - 1.16f, .01);
    EXPECT_TRUE(customer.serve(*dishes[0]));
    EXPECT_TRUE(customer.serve(*dishes[2]));
    EXPECT_FALSE(customer.serve(*dishes[2]));
    steps(6);
    EXPECT_EQ(level().GetDishServerd(), 3);
    EXPECT_EQ(level().GetCustomerServerd(), 1);
    EXPECT_EQ(level().GetCurrentAchievedValue(), 61);
}

TEST_F(Customers, LeaveFromTheSixthLevelOn) {
    int lost = 0;
    GameDelegates::onCustomerLeave().listen([&](Ref<CustomerMaster>) { lost++; });
    // The result tells whether the customer is still at the counter after 4.8 seconds with a
    // patience of 2. At 1.8 seconds nine tenths of it are used up, which is when those who can
    // leave look angry.
    auto waitInVain = [&](int number, bool theyStay) {
        open(number);
        // A true value makes the customer stay although the patience is gone. The loss is still
        // reported, so the last call below raises the count to 2.
        level().CanCustomerLeave = theyStay;
        auto& customer = sendAndWait();
        customer.CustomerWaitTime = 2;
        steps(1.8);
        EXPECT_EQ(customer.figure().need<Animator>().is("Angry"), number > 5);
        steps(3);
        return customer.isActive();
    };
    EXPECT_TRUE(waitInVain(5, false));
    EXPECT_EQ(lost, 0);
    EXPECT_FALSE(waitInVain(6, false));
    EXPECT_EQ(lost, 1);
    EXPECT_EQ(AlwaysAliveScript::instance->CurrentLevelProgress->CustomerLeave, 1);
    EXPECT_TRUE(waitInVain(6, true));
    EXPECT_EQ(lost, 2);
}

TEST_F(Customers, WaitForADishThatIsOnItsWay) {
    open(8);
    auto& customer = sendAndWait();
    // A claimed dish is already flying to this customer. The patience runs out within the next
    // second, but the customer must stay to receive it.
    customer.items().front()->claim();
    customer.CustomerWaitTime = .1f;
    steps(1);
    EXPECT_TRUE(customer.isActive());
    EXPECT_TRUE(customer.serve(*customer.items().front()));
}

TEST_F(Customers, StandStillWhileATutorialSpeaks) {
    open(1);
    auto& customer = sendAndWait();
    auto& spawner = *CharacterSpawner::instance;
    spawner.OnBurnHintTurotialStart();
    EXPECT_EQ(send(), nullptr);
    customer.MyFillAmount = .6f;
    steps(1);
    // The value must be exactly the same, since no time at all may run on the patience during a
    // tutorial.
    EXPECT_EQ(customer.MyFillAmount, .6f);

    // A waiting time of 0 marks a customer who has none yet. Only then does the end of the
    // tutorial give 24 seconds and full patience. In the second round the time is already 24, so
    // the patience of .2 is left alone.
    customer.CustomerWaitTime = 0;
    spawner.OnTutorialComplete();
    EXPECT_EQ(customer.CustomerWaitTime, 24);
    EXPECT_EQ(customer.MyFillAmount, 1);
    spawner.OnBurnHintTurotialStart();
    customer.MyFillAmount = .2f;  // what a tutorial set
    spawner.OnTutorialComplete();
    EXPECT_EQ(customer.MyFillAmount, .2f);
    spawner.OnBurnHintTurotialOver();
    EXPECT_NE(send(), nullptr);
}

TEST_F(Customers, BreakARuleInTheLight) {
    open(8);
    Object& badge = world().scene().need("Hud").add("Badge");
    auto& mover = badge.add<ConstraintMover>();
    auto& customer = sendAndWait();

    game.clock.holds.take(badge);  // the player pauses
    auto shown = mover.StartMoving(customer.object());
    // A second call during the movement is answered at once and starts nothing, so its caller does
    // not wait.
    EXPECT_TRUE(mover.StartMoving(customer.object()).given());
    steps(1);
    EXPECT_FALSE(shown.given());
    // The movement must finish although the game clock is stopped, or a pause would hold it up for
    // good.
    steps(2);
    EXPECT_TRUE(shown.given());
    EXPECT_EQ(badge.position, Vec2());
    // The mover may give back only its own hold on the clock. The player's pause still holds it
    // until the badge is dropped below.
    EXPECT_TRUE(game.clock.stopped());
    game.clock.holds.drop(badge);
    EXPECT_FALSE(game.clock.stopped());
}
