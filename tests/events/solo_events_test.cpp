// Tests the rules of the flower garden, the grocery market and the dice dinner.
#include <functional>
#include <set>

#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/solo/dice/dice_event.h"
#include "events/solo/flower/flower_event.h"
#include "events/solo/food_rush/food_rush_event.h"
#include "events/solo/grocery/grocery_event.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "support/game_test.h"

using namespace vantorel;
using enum RewardType;

namespace {

// Runs each test on a started game with stored levels and a loaded calendar. A test moves through
// time by calling arrive() with later dates, and changes the rules by supplying sheet rows.
struct SoloEvents : GameTest {
    SoloEvents() {
        startCore();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, 5);
        state<GameCalendar>().load("calendar");
    }
    /// Lets the player arrive on the map on this date.
    template <class Event>
    Event& arrive(const char* date) {
        // The date must be a valid one, because the parsed result is used without a check.
        game.clock.utc = *Date::parse(date);
        state<GameCalendar>().update();
        auto& events = state<StartChecks>();
        Event* event = events.find<Event>();
        // An event is added once and found again on later arrivals, so a reference from the first
        // arrival stays good for the whole test.
        if (!event) event = &events.add<Event>();
        event->StartThisEvent();
        return *event;
    }
    static void supply(const char* sheet, const char* rows) {
        // The rows count for the event that reads this sheet name, also when it has already
        // started.
        state<ABTestingEventsManager>().supply(sheet, Data::fromJson(rows));
    }
    static int owned(RewardType type) { return MyDB::GetRewardData(type); }
};

}  // namespace

// ---- the flower garden

TEST_F(SoloEvents, GiftsOfTheGardenAreCollectedInTurnAndOnce) {
    auto& garden = arrive<FlowerEvent>("2027-01-02");
    const int coins = owned(Coin), diamonds = owned(Diamond), boosters = owned(InstaCook);
    EXPECT_EQ(garden.paintedStages(), 0);
    // Eight flowers reach the first two gifts but not the third, so the third call below must be
    // refused.
    garden.addFlowers(8);
    EXPECT_TRUE(garden.hasPrize());
    EXPECT_TRUE(garden.CollectGift());
    EXPECT_EQ(garden.paintedStages(), 1) << "the first stage is told apart from none";
    EXPECT_TRUE(garden.CollectGift());
    EXPECT_FALSE(garden.CollectGift());
    // The first two gifts together bring 300 coins and one diamond.
    EXPECT_EQ(owned(Coin), coins + 300);
    EXPECT_EQ(owned(Diamond), diamonds + 1);

    // Makes 25 flowers in all, which reaches the other three gifts. They bring 1200 more coins,
    // 1500 since the start.
    garden.addFlowers(17);
    for (int gift = 0; gift < 3; gift++) EXPECT_TRUE(garden.CollectGift());
    EXPECT_EQ(owned(Coin), coins + 1500);
    EXPECT_EQ(owned(InstaCook), boosters + 1);
    EXPECT_FALSE(garden.isOn()) << "the last gift ends the run";
    // The key is spelled as it is stored, so the spelling must stay.
    EXPECT_EQ(SPrefs::GetString("IsCurretlyRunningEventFlower"), "No");
    // Both numbers must be 0, as neither goes below it.
    EXPECT_EQ(garden.flowers() + garden.paintedStages(), 0);
    // Another arrival in the same window doesn't start a finished run again.
    EXPECT_FALSE(arrive<FlowerEvent>("2027-01-05").isOn());

    EXPECT_TRUE(arrive<FlowerEvent>("2027-02-01").isOn());
    garden.addFlowers(3);
    // Arrives after the February window with the gift uncollected.
    arrive<FlowerEvent>("2027-02-08");
    EXPECT_FALSE(garden.hasPrize()) << "a gift ends with its window";
    EXPECT_EQ(arrive<FlowerEvent>("2027-03-01").flowers(), 0);
}

TEST_F(SoloEvents, ASheetChangesTargetsAndRewardsUnlessItIsBroken) {
    const auto& garden = arrive<FlowerEvent>("2027-01-02");
    const auto& rush = arrive<FoodRushEvent>("2027-01-07");
    // The steps are fetched through functions, because they have to be read anew after each change
    // of the sheet.
    const std::pair<const char*, std::function<std::vector<Milestone>()>> events[] = {
        {"ColorEvent", [&] { return garden.gifts(); }}, {"FoodRush", [&] { return rush.chests(); }}};
    for (const auto& [sheet, steps] : events) {
        SCOPED_TRACE(sheet);
        // Copied before the first sheet arrives, to have the built-in values for comparison.
        const std::vector<Milestone> builtIn = steps();
        // Only rank 1 has a row, so the second step must keep its built-in target.
        supply(sheet, R"([{"Rank":1,"Target":2,"RewardType":"Diamond","RewardAmount":9}])");
        EXPECT_EQ(steps().at(0).threshold, 2);
        EXPECT_EQ(steps().at(0).rewards.at(0).rewardType, Diamond);
        EXPECT_EQ(steps().at(1).threshold, builtIn.at(1).threshold);
        // A target of 0, a misspelled reward type and a row that is no object. Each replaces the
        // good sheet, and the event must fall back to its built-in steps, not to the sheet before.
        for (const char* broken : {R"([{"Rank":1,"Target":0,"RewardType":"Diamond","RewardAmount":9}])",
                                   R"([{"Rank":1,"Target":2,"RewardType":"Diamnd","RewardAmount":9}])", "[7]"}) {
            supply(sheet, broken);
            EXPECT_EQ(steps().at(0).threshold, builtIn.at(0).threshold) << broken;
            EXPECT_EQ(steps().at(0).rewards.at(0).rewardType, builtIn.at(0).rewards.at(0).rewardType) << broken;
        }
    }
}

// ---- the grocery market

TEST_F(SoloEvents, AnOrderTakesItsFoodsAndLeadsToTheTargets) {
    auto& market = arrive<GroceryEvent>("2027-01-15");
    EXPECT_FALSE(market.IsClaimAvailable());
    EXPECT_FALSE(market.BuyOrder(0));
    // With an empty stock, each food of the order is missing.
    EXPECT_EQ(market.missing(0).size(), market.order(0).foods.size());

    market.addFoods({200, 200, 200, 200, 200});
    const int coins = owned(Coin), diamonds = owned(Diamond), boosters = owned(NoBurn);
    std::set<int> ids;
    int foods = 0;
    // Sells 100 orders from the four places in turn, which is exactly one cycle of targets.
    for (int sold = 1; sold <= 100; sold++) {
        // The id is read before the sale, as a new order may take the place afterwards.
        ids.insert(market.order(size_t(sold % 4)).orderId);
        const auto sale = market.BuyOrder(size_t(sold % 4));
        ASSERT_TRUE(sale);
        foods += int(sale->foods.size());
        // Only the sales that reach a target carry a reward; for the others the pointer is null.
        EXPECT_EQ(sale->reward != nullptr, sold == 20 || sold == 50 || sold == 100) << sold;
        // The total is the target being worked towards. Sale 20 already shows 50, and sale 100
        // shows 20 again.
        EXPECT_EQ(market.totalScore(), sold < 20 ? 20 : sold < 50 ? 50 : sold < 100 ? 100 : 20);
    }
    EXPECT_EQ(ids.size(), 13u);
    EXPECT_EQ(market.currentScore(), 0) << "a new cycle";
    EXPECT_EQ(owned(Coin), coins + 450);
    EXPECT_EQ(owned(Diamond), diamonds + 7);
    EXPECT_EQ(owned(NoBurn), boosters + 1);
    int left = 0;
    for (size_t food = 0; food < GroceryEvent::Foods; food++) left += GroceryEvent::GetFoodValue(FoodType(food));
    // The five kinds began with 200 each, so 1000 less the foods of the sales must be left.
    EXPECT_EQ(left, 1000 - foods);

    arrive<GroceryEvent>("2027-01-25");
    EXPECT_FALSE(market.BuyOrder(0)) << "the market is closed";
    EXPECT_TRUE(arrive<GroceryEvent>("2027-02-15").IsClaimAvailable()) << "the stock outlasts the window";
}

TEST_F(SoloEvents, ANewSheetOfTheMarketLeavesTheTargetThatIsStored) {
    auto& market = arrive<GroceryEvent>("2027-01-15");
    // The sheet comes after the arrival, when the market has already stored its first target of
    // 20.
    supply("Grocery", R"([{"Rank":1,"Target":10,"RewardType":"Diamond","RewardAmount":9},
                          {"Rank":2,"Target":25,"RewardType":"Coin","RewardAmount":70}])");
    const auto expectTargets = [](std::vector<int> thresholds, int paid) {
        EXPECT_EQ(thresholdsOf(GroceryEvent::targets()), thresholds);
        EXPECT_EQ(std::ranges::count(GroceryEvent::targets(), true, &Milestone::claimed), paid);
    };
    // 20 is the stored target, 25 comes from the sheet, and 100 is built in because the sheet has
    // no third row.
    expectTargets({20, 25, 100}, 0);
    market.addFoods({99, 99, 99, 99, 99});
    const int diamonds = owned(Diamond);
    for (int sold = 1; sold <= 20; sold++) EXPECT_EQ(market.BuyOrder(0)->reward != nullptr, sold == 20);
    // The reward is the sheet's 9 diamonds although the target was the stored one, so only the
    // target is held fast.
    EXPECT_EQ(owned(Diamond), diamonds + 9);
    // Once the stored target is paid, the sheet's 10 shows in its place.
    expectTargets({10, 25, 100}, 1);
}

// ---- the dice dinner

TEST_F(SoloEvents, ARollLeadsToTheDrawnKindOfCell) {
    using enum DiceEventProbType;
    const DiceTable table = diceTable();
    DiceBoard board = DiceBoard::make(table);
    // Compares the neighbours 4 and 5, 10 and 11, 16 and 17, 22 and 23.
    for (size_t i = 4; i < DiceBoard::Cells; i += 6)
        EXPECT_NE(board.cells[i].rewardType, board.cells[i + 1].rewardType) << "coins and diamonds take turns";
    int streak = 0;
    board.playerCurrentIndex = 20;
    // The board is a ring of 24 cells, so 4 steps from cell 20 lead to cell 0, and 7 steps to cell
    // 3.
    EXPECT_EQ(board.stepsTo(KeyPlace, table, streak), 4);
    EXPECT_EQ(board.stepsTo(MystryBoxPlace, table, streak), 7);
    for (int draw = 1; draw <= 5; draw++) {
        const int steps = board.stepsTo(BlankSpace, table, streak);
        // When no cell is empty, the roll can't reach the drawn kind and takes 5 to 12 steps
        // instead. The streak still grows with each such draw.
        EXPECT_TRUE(steps >= 5 && steps <= 12) << steps;
        EXPECT_EQ(streak, draw) << "no cell is empty yet";
    }
    // Empties the board except for its keys, with the streak standing at 5. The next draw must
    // then go to a key, 4 steps away, and set the streak back.
    for (RewardObjectStruct& cell : board.cells) cell.isClaimed = cell.rewardType != DiceReward::Key;
    EXPECT_EQ(board.stepsTo(CoinPlace, table, streak), 4) << "after many empty cells follows a full one";
    EXPECT_EQ(streak, 0);
}

TEST_F(SoloEvents, FourKeysOpenTheBasketAndLayANewTable) {
    auto& dinner = arrive<DiceEvent>("2027-01-22");
    EXPECT_EQ(DiceEvent::spoons(), 30);
    // Far more than the 400 rolls below can use up at 10 spoons each.
    dinner.addSpoons("1", 100000);
    int chests = 0;
    for (int roll = 0; roll < 400 && chests < 3; roll++) {
        // Taken before the roll, which changes all three.
        const int spoons = DiceEvent::spoons(), diamonds = owned(Diamond), from = dinner.board().playerCurrentIndex;
        const auto result = dinner.roll();
        ASSERT_TRUE(result);
        EXPECT_EQ(DiceEvent::spoons(), spoons - 10);
        EXPECT_EQ(result->landed.playerCurrentIndex, (from + result->steps) % 24);
        // result->landed is the board at the moment of landing. dinner.board() may already be the
        // new table by then.
        EXPECT_EQ(result->chest != nullptr, result->landed.keyCount() == 4);
        if (!result->chest) continue;
        chests++;
        EXPECT_EQ(owned(Diamond), diamonds + 5);
        // A new table has no empty cell and the player back on cell 0. The sum is 0 only if both
        // are.
        EXPECT_EQ(dinner.board().TotalBlankSpace() + dinner.board().playerCurrentIndex, 0);
    }
    EXPECT_EQ(chests, 3);
    // One spoon short of the price of a roll.
    SPrefs::SetInt("DiceSpoonCount", 9);
    EXPECT_FALSE(dinner.roll());
}

TEST_F(SoloEvents, ATableLastsForItsMonthAndABrokenOneIsReplaced) {
    auto& dinner = arrive<DiceEvent>("2027-01-22");
    dinner.roll();
    const auto stored = [] { return SPrefs::GetString("DiceEventBoardData"); };
    const std::string board = stored();
    // The saved cells hold the reward type as a number, so changing those numbers would change the
    // meaning of older saves.
    EXPECT_NE(board.find(R"("rewardType":22)"), std::string::npos) << "the save has numbers";
    arrive<DiceEvent>("2027-01-31");
    EXPECT_EQ(stored(), board);

    // Text that is cut off, a list without cells, and a list with a single cell.
    for (const char* broken : {"[", "[]", R"([{"amount":1,"rewardType":11,"isClaimed":false}])"}) {
        SPrefs::SetString("DiceEventBoardData", broken);
        // Each broken board may report one error. The count is raised before the arrival that
        // causes it.
        expectedErrors++;
        arrive<DiceEvent>("2027-01-31");
        EXPECT_EQ(dinner.board().TotalBlankSpace(), 0);
    }
    // An unreadable date must not stop the arrival, and no further error is expected for it.
    SPrefs::SetString("DiceEventBoardLastSetDate", "yesterday");
    arrive<DiceEvent>("2027-01-31");
}

TEST_F(SoloEvents, OnlyBoughtSpoonsOutlastTheDinner) {
    auto& dinner = arrive<DiceEvent>("2027-01-22");
    arrive<DiceEvent>("2027-02-03");
    dinner.addSpoons("1", 100);
    EXPECT_FALSE(dinner.roll());
    arrive<DiceEvent>("2027-02-22");
    // 30 new free spoons and the 100 bought ones. The 30 of January are gone.
    EXPECT_EQ(DiceEvent::spoons(), 130);
    dinner.addSpoons("2", 30);
    // Four rolls cost 40 of the 160 spoons. The 30 free ones go first, so 120 of the 130 bought
    // ones stay.
    for (int roll = 0; roll < 4; roll++) dinner.roll();
    arrive<DiceEvent>("2027-03-22");
    EXPECT_EQ(DiceEvent::spoons(), 30 + 120);
    // Ten rolls cost 100: the 30 free spoons and 70 of the 120 bought ones, which leaves 50.
    for (int roll = 0; roll < 10; roll++) dinner.roll();
    arrive<DiceEvent>("2027-04-22");
    EXPECT_EQ(DiceEvent::spoons(), 30 + 50);
}

TEST_F(SoloEvents, ASheetChangesTheDiceUnlessTheyCantBePlayed) {
    // With 100 for the only kind in the sheet, the draw has one possible result.
    supply("DiceEventProbability", R"([{"PosType":"KeyPlace","Probability":100,"MinValue":1,"MaxValue":1}])");
    EXPECT_EQ(DiceBoard::draw(diceTable()), DiceEventProbType::KeyPlace);
    std::string rows;
    // Builds one list with all six kinds at -1, so that no kind could be drawn.
    for (const char* kind : {"BlankSpace", "CoinPlace", "NormalBoosterPlace", "GemPlace", "MystryBoxPlace", "KeyPlace"})
        rows += std::string(rows.empty() ? "[" : ",") + R"({"PosType":")" + kind +
                R"(","Probability":-1,"MinValue":1,"MaxValue":1})";
    supply("DiceEventProbability", (rows + "]").c_str());
    // 25 is the built-in value, which shows that the whole sheet was refused.
    EXPECT_EQ(diceTable().GetProbReward(DiceEventProbType::KeyPlace)->probability, 25);
}
