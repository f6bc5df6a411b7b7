// A real level whose customers order what the test says.
#pragma once
#include <functional>
#include <set>

#include "core/session/always_alive_script.h"
#include "core/store/my_db.h"
#include "engine/loading/scenes.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/start.h"
#include "leveldata/truck_tuning.h"
#include "leveldata/trucks_level_maintain.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "support/game_test.h"

namespace vantorel {

// SetUp() installs a tuning that gives the same rules for every level, and open() fills in those
// rules before it starts the gameplay scene. From then on the level moves only when waitFor()
// steps the game, and the listener collects the served dishes meanwhile. A test therefore calls
// open() first, then acts and waits in turn.
struct OrdersTest : GameTest {
    struct Tuning : TruckTuning {
        LevelTuning rules;
        const LevelTuning* level(int, int, int) const override { return &rules; }
    };
    LevelTuning* rules = nullptr;
    // A multiset, because the same dish can be served more than once; the order of serving is not
    // kept.
    std::multiset<std::string> served;

    void SetUp() override {
        MyDB::installWhenFresh();  // or the first level would erase what the test has stored
        startLevelData();
        usePackSources();
        auto tuning = std::make_unique<Tuning>();
        // The pointer stays valid after the move below, which hands over the object without
        // relocating it.
        rules = &tuning->rules;
        provide<TruckTuning>(std::move(tuning));
        world().kept().add("PlayState").add<AlwaysAliveScript>();
        levelEvents().listen([this](const LevelEvent& event) {
            if (event.kind == LevelEvent::DishServed) served.insert(event.dish);
        });
    }

    /// Opens a level, by default the truck's last, with customers who never leave and food that never burns.
    void open(int truck, const std::vector<std::string>& orders, int level = 0) {
        // 0 stands for the truck's last level, so it can't be asked for as a level itself.
        if (level == 0) level = state<TrucksLevelMaintain>().CurrentTruckLevelsEnd(truck);
        *rules = {.levelTarget = LevelTarget::DISHES,
                  .targetValue = 1000,
                  .mainConstraint = MainConstraint::CUSTOMERS,
                  .constraintValue = int(orders.size()),
                  .specialConstraint = SpecialConstraint::NO_CONSTRAINT,
                  .BurnTime = 100000,
                  .firstCustomerSpawnTime = 0,
                  .customerWaitTime = 100000,
                  .nextCustomerTime = 0,
                  .gemsReward = {},
                  .orders = std::vector<Order>(),
                  .AutoUpgradeOpen = {},
                  .Booster_Recommandation = {}};
        // This needs the empty vector that was assigned to `orders` above.
        for (const std::string& order : orders) rules->orders->push_back(fromData<Order>(order));
        AlwaysAliveScript::instance->ChanceCurrentTruckIndex(truck);
        AlwaysAliveScript::instance->SetCurrentLevelInfo({.ThiscurrentLevel = level, .SubLevel = 1});
        state<Scenes>().open("gameplay");
        // A failed ASSERT only leaves open(), and the test that called it goes on.
        ASSERT_TRUE(waitFor([] { return GameController::instance->isGameStarted; }));
    }
    bool waitFor(const std::function<bool()>& condition, double seconds = 20) {
        // The limit counts game time, not real time: 20 seconds are about 600 frames. A condition
        // that already holds costs no frame.
        for (double time = 0; time < seconds && !condition(); time += Frame) game.step(Frame);
        return condition();
    }
    void waitForCustomers(size_t count) {
        // The count must match exactly after some frame. With three customers present, waiting for
        // two fails unless one goes.
        ASSERT_TRUE(waitFor([&] { return CustomerFoodServeHandle::instance->ActiveCustomers.size() == count; }));
    }

    static constexpr double Frame = 1. / 30;
};

}  // namespace vantorel
