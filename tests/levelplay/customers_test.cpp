// Guests from the queue to their thanks, in the level's own scene but sent by the test.
#include <set>

#include "core/game_delegates.h"
#include "core/session/always_alive_script.h"
#include "engine/animator.h"
#include "engine/scene.h"
#include "engine/world.h"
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
    int sent = 0;

    void SetUp() override { world().kept().add("PlayState").add<AlwaysAliveScript>(); }
    void open(int level) {
        AlwaysAliveScript::instance->SetCurrentLevelInfo({.ThiscurrentLevel = level, .SubLevel = 1});
        state<Scenes>().open("gameplay");
        GameController::instance->setEnabled(false);  // or it would send guests too
        GameController::instance->targetKind = LevelTarget::COINS;
    }
    CustomerMaster* send(std::vector<int> prices = {10}) {
        CustomerMaster* guest = CharacterSpawner::instance->SpawnCharacter(sent++, 100);
        for (int price : prices) {
            if (!guest) break;
            guest->AddToMyOrder(std::to_string(price), "food_donut", price);
        }
        return guest;
    }
    CustomerMaster& sendAndWait(std::vector<int> prices = {10}) {
        CustomerMaster& guest = *send(std::move(prices));
        for (int i = 0; i < 60 && !guest.isActive(); i++) steps(.25);
        EXPECT_TRUE(guest.isActive());
        return guest;
    }
    static auto& atCounter() { return CustomerFoodServeHandle::instance->ActiveCustomers; }
    static GameController& level() { return *GameController::instance; }
};

TEST_F(Customers, FillThePlacesAndReturnToThePool) {
    open(1);
    std::vector<CustomerMaster*> guests;
    for (int i = 0; i < 5; i++) guests.push_back(send());
    EXPECT_EQ(send(), nullptr);  // one of the six stays in reserve
    steps(25);
    ASSERT_EQ(atCounter().size(), 4u);
    EXPECT_EQ(guests[4]->object().need<CharacterMovement>().way, CharacterMovement::Way::Waiting);

    Object& place = *guests[1]->object().need<CharacterMovement>().Emptyspot;
    guests[1]->serve(*guests[1]->items().front());
    EXPECT_FALSE(guests[1]->isActive());
    EXPECT_EQ(atCounter().size(), 3u);
    steps(20);
    EXPECT_EQ(guests[4]->object().need<CharacterMovement>().Emptyspot.get(), &place);
    EXPECT_FALSE(guests[1]->object().active());
    EXPECT_FALSE(guests[1]->IsCustomerSatisfied);
    EXPECT_TRUE(guests[1]->items().empty());
    CustomerMaster* next = send();
    ASSERT_NE(next, nullptr);
    next->object().need<CharacterMovement>().MoveToDestinationSpot();  // nobody has seen this one yet
    EXPECT_FALSE(next->object().active());
    EXPECT_NE(send(), nullptr);
}

TEST_F(Customers, AreMoreAndMoreAndNeverLookAlike) {
    struct {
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
        for (const auto& guest : atCounter()) drawings.insert(guest->figure().need<Person>().drawing);
        EXPECT_EQ(drawings.size(), atCounter().size());
        if (atCounter().size() == 4) atCounter().front()->object().need<CharacterMovement>().MoveToDestinationSpot();
    }
}

TEST_F(Customers, PayTipAndLikeByTheirPatience) {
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
        auto& guest = sendAndWait();
        guest.MyFillAmount = patience;
        EXPECT_TRUE(guest.serve(*guest.items().front()));
        level().targetKind = LevelTarget::COINS;
        EXPECT_EQ(level().GetCurrentAchievedValue(), coins) << patience;
        EXPECT_EQ(level().GetTotalLikeAchieved(), likes) << patience;
        EXPECT_EQ(level().GetTotalDishAchieved(), target == LevelTarget::DISHES);
    }
}

TEST_F(Customers, ShowOnTheCounterWhatThePlayerGets) {
    open(8);
    level().TwoXBooster = true;
    auto& guest = sendAndWait({10, 20});
    for (auto* dish : guest.items()) guest.serve(*dish);
    EXPECT_EQ(CharacterSpawner::instance->object().getInChildren<Payment>()->sum->text, "+62");
    EXPECT_EQ(level().GetCurrentAchievedValue(), 62);
}

TEST_F(Customers, CountEachDishAndThemselvesOnce) {
    open(8);
    auto& guest = sendAndWait({10, 20, 30});
    auto dishes = guest.items();
    guest.MyFillAmount = .2f;
    EXPECT_TRUE(guest.serve(*dishes[1]));
    EXPECT_FALSE(guest.serve(*dishes[1]));
    EXPECT_EQ(guest.MyFillAmount, 1);
    EXPECT_TRUE(guest.isActive());
    steps(1.5);  // the other two close the gap
    EXPECT_NEAR(dishes[2]->object().position.y, dishes[0]->object().position.y - 1.16f, .01);
    EXPECT_TRUE(guest.serve(*dishes[0]));
    EXPECT_TRUE(guest.serve(*dishes[2]));
    EXPECT_FALSE(guest.serve(*dishes[2]));
    steps(6);
    EXPECT_EQ(level().GetDishServerd(), 3);
    EXPECT_EQ(level().GetCustomerServerd(), 1);
    EXPECT_EQ(level().GetCurrentAchievedValue(), 61);
}

TEST_F(Customers, LeaveFromTheSixthLevelOn) {
    int lost = 0;
    GameDelegates::onCustomerLeave().listen([&](Ref<CustomerMaster>) { lost++; });
    auto waitInVain = [&](int number, bool theyStay) {
        open(number);
        level().CanCustomerLeave = theyStay;
        auto& guest = sendAndWait();
        guest.CustomerWaitTime = 2;
        steps(1.8);
        EXPECT_EQ(guest.figure().need<Animator>().is("Angry"), number > 5);
        steps(3);
        return guest.isActive();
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
    auto& guest = sendAndWait();
    guest.items().front()->claim();
    guest.CustomerWaitTime = .1f;
    steps(1);
    EXPECT_TRUE(guest.isActive());
    EXPECT_TRUE(guest.serve(*guest.items().front()));
}

TEST_F(Customers, StandStillWhileATutorialSpeaks) {
    open(1);
    auto& guest = sendAndWait();
    auto& spawner = *CharacterSpawner::instance;
    spawner.OnBurnHintTurotialStart();
    EXPECT_EQ(send(), nullptr);
    guest.MyFillAmount = .6f;
    steps(1);
    EXPECT_EQ(guest.MyFillAmount, .6f);

    guest.CustomerWaitTime = 0;
    spawner.OnTutorialComplete();
    EXPECT_EQ(guest.CustomerWaitTime, 24);
    EXPECT_EQ(guest.MyFillAmount, 1);
    spawner.OnBurnHintTurotialStart();
    guest.MyFillAmount = .2f;  // what a tutorial set
    spawner.OnTutorialComplete();
    EXPECT_EQ(guest.MyFillAmount, .2f);
    spawner.OnBurnHintTurotialOver();
    EXPECT_NE(send(), nullptr);
}

TEST_F(Customers, BreakARuleInTheLight) {
    open(8);
    Object& badge = world().scene().need("Hud").add("Badge");
    auto& mover = badge.add<ConstraintMover>();
    auto& guest = sendAndWait();

    game.clock.holds.take(badge);  // the player pauses
    auto shown = mover.StartMoving(guest.object());
    EXPECT_TRUE(mover.StartMoving(guest.object()).given());
    steps(1);
    EXPECT_FALSE(shown.given());
    steps(2);
    EXPECT_TRUE(shown.given());
    EXPECT_EQ(badge.position, Vec2());
    EXPECT_TRUE(game.clock.stopped());
    game.clock.holds.drop(badge);
    EXPECT_FALSE(game.clock.stopped());
}
