// Tests serving dishes. It uses the level's scene, but the test spawns the customers.
#include "core/service.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "engine/loading/scenes.h"
#include "engine/scene/world.h"
#include "leveldata/kitchen.h"
#include "levelplay/boosters/booster_backpack.h"
#include "levelplay/boosters/booster_handler.h"
#include "levelplay/boosters/booster_play_area_move_animation.h"
#include "levelplay/boosters/reward_catalogue.h"
#include "levelplay/boosters/select_booster_key.h"
#include "levelplay/customers/character_spawner.h"
#include "levelplay/customers/fade_over_faces.h"
#include "levelplay/customers/person.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/driver/level_events.h"
#include "levelplay/hud/level_board.h"
#include "levelplay/serving/booster_flights.h"
#include "levelplay/serving/combo_handler.h"
#include "levelplay/serving/combo_look.h"
#include "levelplay/serving/customer_food_serve_handle.h"
#include "levelplay/serving/move_to_destination_item.h"
#include "levelplay/serving/serve_boosters.h"
#include "levelplay/stations/click_wrong_particle.h"
#include "levelplay/stations/dustbin.h"
#include "levelplay/stations/kitchen_station.h"
#include "levelplay/stations/non_auto_item_script.h"
#include "levelplay/stations/plates.h"
#include "levelplay/stations/states.h"
#include "support/game_test.h"

using namespace vantorel;

// Checks how dishes, boosters and combos reach customers, by running the real gameplay scene on a
// stepped clock. The fixture loads a menu, opens the scene with the level controller switched off,
// and lays three empty plates on a table. A test then usually seats customers, puts dishes on
// plates, taps or fires a booster, and steps time forward until the flights have landed. Scene
// objects are reached through their instance pointers, so they can be used only after SetUp has
// opened the scene.
struct Serving : GameTest {
    int sent = 0;

    void SetUp() override {
        Kitchen& kitchen = state<Kitchen>();
        kitchen.menu = TruckMenu::Load(1);
        for (const ItemMaster& item : kitchen.menu->items) kitchen.upgradeLevels[item.ItemID] = 0;
        // The component has to be added before the next line uses its instance, and the level is
        // chosen before the scene opens.
        world().kept().add("PlayState").add<AlwaysAliveScript>();
        AlwaysAliveScript::instance->SetCurrentLevelInfo({.ThiscurrentLevel = 10, .SubLevel = 1});
        state<Scenes>().open("gameplay");
        level().setEnabled(false);  // or it would send customers too
        level().targetKind = LevelTarget::COINS;
        Object& table = world().scene().add("Table");
        table.add<KitchenStation>();
        // The ids matter, because dish() finds a plate under the table by its name.
        for (const char* id : {"Plate-1", "Plate-2", "Plate-3"})
            create("kitchens/plate", table, id).need<MoveToDestinationItem>().isInteractable = true;
    }

    // Orders for a new customer and steps until they are active, for at most 60 x .25 = 15
    // seconds. Time passes in here, so anything already flying or counting down moves on while a
    // customer is being seated.
    CustomerMaster& seat(const std::vector<std::string>& codes, float patience = 1) {
        CustomerMaster& customer = *CharacterSpawner::instance->SpawnCharacter(sent++, 100);
        Order order;
        for (const std::string& code : codes) order.orderItems.emplace_back(code);
        hub().spawnItemsInCustomerBox(customer, order);
        for (int i = 0; i < 60 && !customer.isActive(); i++) steps(.25);
        EXPECT_TRUE(customer.isActive());
        // Covers the customers seated earlier too. With so long a wait, patience hardly drains,
        // and the values that a test compares stay as it set them.
        for (const auto& each : hub().ActiveCustomers) each->CustomerWaitTime = 1e6f;
        // Set after the walk, so that it replaces whatever fill is left by then. The lower the
        // value, the less patient the customer.
        customer.MyFillAmount = patience;
        return customer;
    }
    // Needs an empty plate: one that holds a dish goes by the dish's code instead of its own name,
    // so the lookup by "Plate-1" would not find it.
    MoveToDestinationItem& dish(const char* plate, const std::string& code) {
        Object& object = world().scene().need("Table").need(plate);
        put(object.need<Animator>(), States::ToppingOne, code);
        return object.need<MoveToDestinationItem>();
    }
    // No time passes between press and release, nor between two taps in a row, which is how the
    // tests make a double tap.
    static void tap(MoveToDestinationItem& dish) {
        dish.onPress({});
        dish.onRelease({});
    }
    // Returns a position in counted and not a reference, since a later call may make the vector
    // move its elements. The listener keeps its own copy of that position for the same reason.
    int countEvents(LevelEvent::Kind kind) {  // counts from now on
        counted.push_back(0);
        levelEvents().listen([this, kind, place = counted.size() - 1](const LevelEvent& event) {
            counted[place] += event.kind == kind;
        });
        return int(counted.size()) - 1;
    }
    std::vector<int> counted;

    static GameController& level() { return *GameController::instance; }
    static CustomerFoodServeHandle& hub() { return *CustomerFoodServeHandle::instance; }
    static ComboHandler& combo() { return *ComboHandler::instance; }
};

TEST_F(Serving, DishesGoToTheLeastPatientCustomerWhoOrderedThem) {
    // Three dishes of the same code are wanted, two by the calm customer and one by the hurried
    // one, so three taps satisfy both.
    auto &calm = seat({"12", "12"}, .7f), &hurried = seat({"12"}, .4f);
    EXPECT_EQ(calm.items().front()->TotalCoins, 14);  // donut and cream
    auto &first = dish("Plate-1", "12"), &second = dish("Plate-2", "12"), &third = dish("Plate-3", "12");
    tap(first);
    EXPECT_TRUE(first.object().need<Animator>().is(States::Idle));  // free at once
    EXPECT_EQ(first.object().name, "Plate-1");
    tap(second);
    tap(third);
    // A dish counts when it lands and not when it is tapped: still 0 after three taps, then 3 half
    // a second later.
    EXPECT_EQ(level().GetDishServerd(), 0);
    steps(.5);
    EXPECT_TRUE(hurried.IsCustomerSatisfied);
    EXPECT_TRUE(calm.IsCustomerSatisfied);
    EXPECT_EQ(level().GetDishServerd(), 3);

    // All orders for this code are filled by now, so the tap leaves the dish where it is and the
    // plate keeps the name "12".
    auto& unwanted = dish("Plate-1", "12");
    tap(unwanted);
    EXPECT_EQ(unwanted.object().name, "12");
    steps(1);
}

TEST_F(Serving, CustomersWhoWalkInGetNothingYet) {
    // Spawned directly, because seat() would wait until the customer is active, and this test
    // needs one who is still walking in.
    CustomerMaster& customer = *CharacterSpawner::instance->SpawnCharacter(0, 100);
    hub().spawnItemsInCustomerBox(customer, {{OrderItem("1")}});
    steps(.1);
    EXPECT_FALSE(dish("Plate-1", "1").FindAndServePlateItem());
}

TEST_F(Serving, CustomersOrderOnlyWhatTheKitchenHas) {
    // Replaces the level 10 of SetUp. It has to come before seat(), which hands over the order.
    AlwaysAliveScript::instance->SetCurrentLevelInfo({.ThiscurrentLevel = 6, .SubLevel = 1});
    MyDB::SETDATA(DBKeys::LastHighestLevelUnlocked, 6);
    const CustomerMaster& customer = seat({"14", "11", "13"});  // the cookies are still locked
    std::vector<std::string> codes;
    for (const TotalCoinsForFood* dish : customer.items()) codes.push_back(dish->code);
    // Locked items are swapped and not dropped, so the order keeps its length: 14 becomes 12, 11
    // stays, and 13 becomes 11.
    EXPECT_EQ(codes, (std::vector<std::string>{"12", "11", "11"}));
}

TEST_F(Serving, QuickTapsThrowOnlyWhatTheyHit) {
    auto& plate = dish("Plate-1", "1");
    seat({"1"});
    tap(plate);
    tap(plate);  // has served the dish before
    // A fresh dish lands on the plate right after the double tap. The second tap hit an empty
    // plate, so it must not count towards throwing this one.
    dish("Plate-1", "12");
    steps(1);
    EXPECT_EQ(plate.object().name, "12");
    EXPECT_FALSE(plate.object().need<Dustbin_Mover>().isWaiting);

    // From here on there is a bin to throw into. Nobody has ordered "12", so the taps cannot serve
    // it.
    create("kitchens/dustbin", world().scene());
    tap(plate);
    tap(plate);
    // The throw is delayed: at .52 seconds the dish is still on the plate but can't be served any
    // more, and by 1.02 the plate is empty and has its own name back.
    steps(.52);
    EXPECT_EQ(plate.object().name, "12");
    EXPECT_FALSE(plate.CanServe());  // it is about to fly
    steps(.5);
    EXPECT_EQ(plate.object().name, "Plate-1");
}

TEST_F(Serving, ThePlateOfAFlyingDishWaitsWithToppings) {
    auto& stove = world().scene().need("Table").add<NonAutoItemScript>();
    auto& plate = dish("Plate-1", "1");
    stove.Plates = {&plate.object().need<Animator>()};
    // Two of the same dish, so that an order is still open for the second one while the first is
    // in the air.
    seat({"1", "1"});
    tap(plate);
    put(*stove.Plates[0], States::RawItemOnPlate, "1");  // the next one is there already
    // The plate already holds the next item, but it stays blocked until the dish that left it has
    // landed. Starting toppings are refused for the same reason.
    EXPECT_FALSE(plate.CanServe());
    EXPECT_FALSE(stove.AddStartTopings(States::ToppingOne, "12", "14"));
    EXPECT_TRUE(stove.AddOptionalToppings(States::ToppingTwo, "11", "14"));  // doesn't wait
    EXPECT_EQ(plate.object().name, "11");
    // The optional topping has changed the plate to "11", so the plain item is put back before the
    // starting topping is tried again.
    put(*stove.Plates[0], States::RawItemOnPlate, "1");
    steps(.5);
    EXPECT_TRUE(plate.CanServe());
    EXPECT_TRUE(stove.AddStartTopings(States::ToppingOne, "12", "14"));
    EXPECT_EQ(plate.object().name, "12");
}

TEST_F(Serving, AutoServeNeedsNoTaps) {
    seat({"1"});
    auto& plate = dish("Plate-1", "1");
    // Shows first that nothing serves the dish by itself, so that its leaving afterwards can only
    // be due to the booster.
    steps(2);
    EXPECT_TRUE(plate.CanServe());
    level().SetBooster(SelectBoosterKey::AutoServeBoosterStorage, true);
    steps(1);
    EXPECT_FALSE(plate.CanServe());
}

TEST_F(Serving, QuickDishesMakeCombos) {
    int combos = countEvents(LevelEvent::Combo);
    // Coins are running totals. The third dish of a chain adds 10, the fourth 25 and the fifth 40,
    // which makes 75; the sixth starts a new chain at 1 and adds nothing.
    struct {
        int count, coins;
    } steps_[] = {{1, 0}, {2, 0}, {3, 10}, {4, 35}, {5, 75}, {1, 75}};
    for (auto [count, coins] : steps_) {
        combo().StartBooster();
        // Short enough to keep the chain alive. The extra second after the loop makes 3.5 without
        // a dish, and that ends it.
        steps(2.5);
        EXPECT_EQ(combo().boostCount, count);
        EXPECT_EQ(combo().TotalComboCoins, coins);
    }
    // A chain of five counts at each size it passes: the third, fourth and fifth dish raise the
    // first counter, the last two the second, and only the fifth the third.
    EXPECT_EQ(combo().total3XComboCreated, 3);
    EXPECT_EQ(combo().total4XComboCreated, 2);
    EXPECT_EQ(combo().total5XComboCreated, 1);
    // One event for each of the six dishes, including those that earned no coins.
    EXPECT_EQ(counted[size_t(combos)], 6);
    EXPECT_EQ(level().GetCurrentAchievedValue(), 75);
    steps(1);
    EXPECT_EQ(combo().boostCount, 0);

    for (int i = 0; i < 6; i++) combo().StartBooster();  // in one frame, as boosters do
    steps(.1);
    EXPECT_EQ(combo().boostCount, 1);
    // Within one frame a chain pays only its highest prize, so five dishes add 40 here and not 10
    // + 25 + 40 = 75. The sixth opens the next chain.
    EXPECT_EQ(combo().TotalComboCoins, 75 + 40);

    combo().isForTutorial = true;
    // Far longer than a chain normally lasts, so only the tutorial flag can have kept the count.
    steps(10);
    EXPECT_EQ(combo().boostCount, 1);
}

TEST_F(Serving, APrizeForFiveDishesCompletesTheChain) {
    combo().giveComboPrize(5);
    // With no chain running, a prize pays its coins but doesn't start one.
    EXPECT_EQ(combo().boostCount, 0);
    for (int i = 0; i < 3; i++) combo().StartBooster();
    combo().giveComboPrize(5);  // includes the prize that the chain has just earned
    steps(.1);
    // The first prize pays 40. The chain of three is worth 10, but the second prize of 40 takes
    // that in, so the total is 80 and not 90.
    EXPECT_EQ(combo().TotalComboCoins, 40 + 40);
    EXPECT_EQ(combo().boostCount, 5);
    combo().StartBooster();
    // Five is the full length, so the next dish begins again at 1.
    EXPECT_EQ(combo().boostCount, 1);
}

TEST_F(Serving, TheBoardCountsAnEarningWhenItLands) {
    // A reference to the live text, so each check below reads what the board shows at that moment.
    const std::string& shown = TargetBoard::instance->ProgressText->text;
    for (LevelTarget target : {LevelTarget::COINS, LevelTarget::DISHES, LevelTarget::LIKES}) {
        SCOPED_TRACE(nameOf(target));
        level().targetKind = target;
        auto& customer = seat({"1"});
        customer.serve(*customer.items().front());
        // Read before any time passes: the level has the earning at once, and only the board lags
        // behind until the flight lands.
        const int earned = level().GetCurrentAchievedValue();
        EXPECT_GT(earned, 0);
        steps(.9);
        EXPECT_EQ(std::stoi(shown), 0);
        game.clock.holds.take(level());  // what is under way lands even if the level stops
        steps(1.1);
        EXPECT_EQ(std::stoi(shown), earned);
        // Has to be released before the next round, which needs the level running to seat its
        // customer.
        game.clock.holds.drop(level());
    }
}

TEST_F(Serving, PrizesOfOneMomentShareALabel) {
    const auto& prize = *world().scene().getInChildren<ComboPrize>();
    steps(.1);
    combo().giveComboPrize(5);
    combo().giveComboPrize(3);
    // The label keeps the x5 and adds up the coins of both prizes, 40 + 10 = 50. Once it has gone,
    // a later prize shows its own 10 alone.
    EXPECT_EQ(prize.dishes->text + " " + prize.coins->text, "Combo x5 +50");
    steps(2.5);
    EXPECT_FALSE(prize.label->active());
    EXPECT_EQ(std::stoi(TargetBoard::instance->ProgressText->text), 50);
    combo().giveComboPrize(3);
    EXPECT_EQ(prize.dishes->text + " " + prize.coins->text, "Combo x3 +10");
}

TEST_F(Serving, AWrongTapsPuffStartsAgainWhereItIsAskedFor) {
    const auto& puffs = *ClickWrongParticle::instance;
    for (bool both : {false, true}) {
        const Vec2 place{both ? 3.f : -2.f, 1};
        puffs.PlayWrongParticleOnBlock(place, both);
        steps(.1);
        // In the second round the first puff may still be flying. The count must equal one burst,
        // so the old particles are replaced and not added to.
        EXPECT_EQ(puffs.WrongParticle1->flying(), puffs.WrongParticle1->burst);
        EXPECT_EQ(puffs.WrongParticle1->object().worldPosition(), place);
        EXPECT_EQ(puffs.WrongParticle2->flying() > 0, both);
    }
}

struct ServeBoosterTest : Serving {
    // SaveRewardData adds to the stock, so the difference is passed: with 3 in stock, own(booster,
    // 1) saves -2.
    void own(RewardType booster, int count) { MyDB::SaveRewardData(booster, count - MyDB::GetRewardData(booster)); }
    static ServeBoosters& boosters() { return *ServeBoosters::instance; }
};

TEST_F(ServeBoosterTest, InstaServeServesTheLeastPatientCustomerOnce) {
    own(RewardType::InstaServe, 2);
    auto &calm = seat({"1"}), &hurried = seat({"1", "12", "14"}, .3f);
    int customers = countEvents(LevelEvent::CustomerServed);
    tap(dish("Plate-1", "12"));  // is on its way to the same customer
    boosters().InstaServeBooster();
    boosters().InstaServeBooster();  // too quick
    EXPECT_FALSE(calm.IsCustomerSatisfied);
    // The booster has already claimed the hurried customer's "14", and the calm one never ordered
    // it, so this dish has nowhere to go.
    EXPECT_FALSE(dish("Plate-2", "14").FindAndServePlateItem());
    steps(3);
    EXPECT_TRUE(!hurried.isActive());
    // One dish came from the tap and two from the booster, which must not serve the "12" again.
    // Three quick dishes also earn the 10 combo coins checked below.
    EXPECT_EQ(level().GetDishServerd(), 3);
    EXPECT_EQ(counted[size_t(customers)], 1);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::InstaServe), 1);
    EXPECT_EQ(boosters().useOfInstaServeBooster, 1);
    EXPECT_EQ(combo().TotalComboCoins, 10);
}

TEST_F(ServeBoosterTest, InstaServeNeverTipsAndAddsACoinOnlyToACoinTarget) {
    own(RewardType::InstaServe, 3);
    const int tips = countEvents(LevelEvent::Tip);
    int coins = 0;
    levelEvents().listen([&](const LevelEvent& event) { coins += event.kind == LevelEvent::Coins ? event.amount : 0; });
    for (LevelTarget target : {LevelTarget::COINS, LevelTarget::DISHES, LevelTarget::LIKES}) {
        level().targetKind = target;
        auto& customer = seat({"1", "12"});
        // Worked out before the booster runs, from the coins so far, the price of each ordered
        // dish, and one extra coin if coins are the target.
        int expected = coins + (target == LevelTarget::COINS);
        for (const TotalCoinsForFood* ordered : customer.items()) expected += ordered->TotalCoins;
        boosters().InstaServeBooster();
        steps(8);
        EXPECT_EQ(coins, expected) << nameOf(target);
    }
    EXPECT_EQ(counted[size_t(tips)], 0);
    EXPECT_EQ(level().AchievedTargetValueF(), 10);  // the last level pays for its one like and nothing else
}

TEST_F(ServeBoosterTest, MagicServesEveryoneAndCountsCombosOfFive) {
    // Each case lists the dishes per customer. 2 + 2 + 1 makes five and earns 40, 2 + 1 makes
    // three and earns 10, two earn nothing, and the last case has nobody to serve.
    struct {
        std::vector<size_t> orders;
        int coins;
    } cases[] = {{{2, 2, 1}, 40}, {{2, 1}, 10}, {{2}, 0}, {{}, 0}};
    size_t tips = 0;
    levelEvents().listen([&](const LevelEvent& event) { tips += event.kind == LevelEvent::Tip; });
    for (const auto& [orders, coins] : cases) {
        own(RewardType::MagicBooster, 1);
        const int before = combo().TotalComboCoins, dishes = level().GetDishServerd();
        for (size_t count : orders) seat(std::vector<std::string>(count, "1"), .3f);
        tips = 0;
        boosters().MagicBooster();
        // Checked before any step, as the combo is paid when the booster is used, while the
        // customers are served only when the magic arrives.
        EXPECT_EQ(combo().TotalComboCoins - before, coins);
        steps(.3);
        EXPECT_EQ(hub().ActiveCustomers.size(), orders.size());  // they leave when the magic arrives
        steps(.2);
        EXPECT_TRUE(hub().ActiveCustomers.empty());
        // The stock is compared with a bool: it must be 0 after a real use and 1 if there was
        // nobody to serve, since then the booster isn't spent.
        EXPECT_EQ(MyDB::GetRewardData(RewardType::MagicBooster), orders.empty());
        EXPECT_EQ(tips, orders.size());  // however long they had waited
        size_t ordered = 0;
        for (size_t count : orders) ordered += count;
        EXPECT_EQ(size_t(level().GetDishServerd() - dishes), ordered);
        steps(8);
    }
}

TEST_F(ServeBoosterTest, CandyCalmsOneCustomerAtATime) {
    own(RewardType::CandyBooster, 3);
    seat({"1"});
    boosters().CandyBooster();  // nobody needs it
    seat({"11"}, .2f);
    tap(dish("Plate-1", "11"));
    boosters().CandyBooster();  // it would come after the dish
    EXPECT_EQ(boosters().useOfCandyBooster, 0);
    auto& customer = seat({"1"}, .3f);
    // Undoes the long wait that seat() has set, so that patience really drains and the candy has
    // to make up for it.
    customer.CustomerWaitTime = 1;
    boosters().CandyBooster();
    boosters().CandyBooster();  // one is on its way already
    steps(.3);
    EXPECT_GT(customer.MyFillAmount, .5f);
    Object& candy = customer.FoodItemContainer->need("Track/Candy");
    EXPECT_TRUE(candy.active());
    steps(.45);
    EXPECT_FALSE(candy.active());
    EXPECT_GT(customer.MyFillAmount, .7f);
    EXPECT_FALSE(customer.ApplyCandyBooster);
    EXPECT_TRUE(customer.figure().need<Animator>().is("Idle"));  // and looks it
    // Four calls, but only one of them found a customer to calm, so one of the three candies is
    // gone.
    EXPECT_EQ(MyDB::GetRewardData(RewardType::CandyBooster), 2);
}

TEST_F(ServeBoosterTest, AFlightIsFaintOnlyWhileItPassesAFace) {
    const Vec2 face = seat({"1"}).figure().need<Person>().faceCentre();
    CandyMoveToDestination(face + Vec2{4, .75f}, face + Vec2{-4, .75f});  // its curve dips through the face
    const Sprite& candy = *world().scene().getInChildren<FadeOverFaces>()->picture;
    // The flight runs from 4 right of the face to 4 left of it, so halfway through its time it is
    // over the face.
    steps(CandyFlightSeconds / 2);
    EXPECT_LT(candy.colour.a, .3f);
    steps(CandyFlightSeconds / 2);
    EXPECT_EQ(candy.colour.a, 1);
}

TEST_F(ServeBoosterTest, AnEmptyStockOffersMore) {
    // provide takes ownership of the Offer, so it writes to a vector that the test keeps and can
    // read afterwards.
    struct Offer : OutOfBooster {
        std::vector<RewardType>& opened;
        explicit Offer(std::vector<RewardType>& o) : opened(o) {}
        void OpenPanel(RewardType type) override { opened.push_back(type); }
    };
    std::vector<RewardType> opened;
    provide<OutOfBooster>(std::make_unique<Offer>(opened));
    auto& customer = seat({"1"}, .5f);
    for (RewardType booster : {RewardType::InstaServe, RewardType::MagicBooster, RewardType::CandyBooster})
        own(booster, 0);
    boosters().InstaServeBooster();
    steps(.6);
    boosters().MagicBooster();
    boosters().CandyBooster();
    EXPECT_EQ(opened, (std::vector{RewardType::InstaServe, RewardType::MagicBooster}));
    EXPECT_FALSE(customer.IsCustomerSatisfied || customer.ApplyCandyBooster);
}

TEST_F(Serving, FreeBoostersEndAfterSecondsOfPlay) {
    auto& bar = *BoosterHandler::instance;
    auto& chosen = *AlwaysAliveScript::instance;
    bar.ShowChildObject(true);
    for (auto booster : {SelectBoosterKey::NoBurnBoosterStorage, SelectBoosterKey::TwoXBoosterStorage,
                         SelectBoosterKey::InstaCookBoosterStorage}) {
        level().SetBooster(booster, true);
        bar.InitializeForBoosterRush(booster, 3);
    }
    // Set while the 3 seconds are already running, and still enough to keep this booster on when
    // they end.
    chosen.ThisInstaCook_ForceFully = true;
    steps(1);
    auto& icon = *bar.icons[0];
    for (int shown : {0, 1, 2}) EXPECT_TRUE(bar.icons[size_t(shown)]->picture->active()) << shown;
    EXPECT_EQ(icon.timerText->text, "2");
    // Five seconds pass while the bar is held, more than the booster has left, yet it must stay
    // on. Only 1 + 2.1 seconds of play use up its 3.
    game.clock.holds.take(bar);
    steps(5);
    game.clock.holds.drop(bar);
    EXPECT_TRUE(level().NoBurnBooster);
    steps(2.1);
    EXPECT_FALSE(level().NoBurnBooster);
    EXPECT_FALSE(icon.object().active());
    EXPECT_TRUE(level().InstaCookBooster);  // an event's gift for the whole level
    EXPECT_TRUE(level().TwoXBooster);       // never ends
}

TEST_F(Serving, FlightsToTheBarCallBackOnceWhenAllHaveLanded) {
    int ends = 0;
    auto& flights = *BoosterPlayAreaMoveAnimation::instance;
    // With nothing to fly the callback comes at once, so a caller that waits for it isn't left
    // hanging.
    flights.GoToPosition([&] { ends++; }, {});
    EXPECT_EQ(ends, 1);
    Object& target = BoosterHandler::instance->object();
    // Two flights share one callback. It must not have come by 1.7 seconds, and by 2.1 it has come
    // exactly once.
    flights.GoToPosition([&] { ends++; }, {{&target, "icon_coin", "2"}, {&target, "icon_coin"}});
    steps(1.7);
    EXPECT_EQ(ends, 1);
    steps(.4);
    EXPECT_EQ(ends, 2);
}

TEST_F(Serving, TheBackpackShowsWhatIsOwnedNow) {
    struct Catalogue : RewardCatalogue {
        bool IsBoosterUnlocked(RewardType type) const override { return type != RewardType::NoBurn; }
        std::string GetRewardName(RewardType type) const override { return nameOf(type); }
    };
    provide<RewardCatalogue>(std::make_unique<Catalogue>());
    Object& popups = create("ui/popup_layer", world().scene());
    create("levelplay/backpack", popups);
    create("levelplay/booster_info", popups);
    auto& backpack = *BoosterBackPackPopupController::instance;
    const int owned = MyDB::GetRewardData(RewardType::InstaCook);
    // The first round adds nothing and the second adds 2. Reopening the popup must therefore read
    // the stock again and not repeat the old number.
    for (int bought : {0, 2}) {
        MyDB::SaveRewardData(RewardType::InstaCook, bought);
        backpack.OpenPopup();
        steps(2);
        auto cells = backpack.object().allInChildren<BoosterBackPackCell>();
        ASSERT_EQ(cells.size(), 6u);
        EXPECT_EQ(cells[4]->QuanntityText->text, "You have: " + std::to_string(owned + bought));
        if (bought) cells[4]->OnClick();
        steps(2);
        // Only the second round clicks the cell, so the info popup must stay closed in the first.
        EXPECT_EQ(BoosterInfoPopupController::instance->isPopupOn, bought > 0);
        backpack.ClosePopup();
        steps(2);
    }
    EXPECT_EQ(BoosterInfoPopupController::instance->HeaderText->text, "InstaCook");
}
