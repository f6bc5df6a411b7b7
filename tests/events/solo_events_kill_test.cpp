// Kills the process while the player collects gifts and chests, fills orders, rolls dice, lifts lids, opens crates and
// wins lava quests.
// For a long run: KILLS=200 ./test KilledSoloEvents
#include <unistd.h>

#include <array>
#include <filesystem>
#include <random>

#include "core/game_delegates.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "core/time/game_time_record.h"
#include "engine/scene/world.h"
#include "events/framework/save_common_event_data.h"
#include "events/solo/dice/dice_event.h"
#include "events/solo/flower/flower_event.h"
#include "events/solo/food_rush/food_rush_event.h"
#include "events/solo/fortune/varu_fortune_event.h"
#include "events/solo/grocery/grocery_event.h"
#include "events/solo/harvest/harvest_event.h"
#include "events/solo/lava_quest/frozen_quest_event.h"
#include "events/solo/pick_plate/pick_plate_event.h"
#include "events/solo/weekly_hunt/weekly_hunt_event.h"
#include "progression/progress_keys.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

using namespace vantorel;

namespace {

/// What the test has seen in the frames that reached the disk.
constexpr const char *Sold = "test_sold", *Foods = "test_foods", *Rolls = "test_rolls", *AllRolls = "test_all_rolls",
                     *Runs = "test_runs", *Crates = "test_crates", *OpenChests = "test_chests";
// At 10 spoons a roll, 5000 spoons pay for 500 rolls. FoodsAtOnce is the refill for each kind of
// food, not for the stock as a whole.
constexpr int FoodsAtOnce = 500, SpoonsAtTheStart = 5000;

// check() compares the balances of these types alone, so a reward of another type is counted under
// its own key but compared with nothing.
constexpr std::array Paid{RewardType::Coin,      RewardType::Diamond,    RewardType::NoBurn,
                          RewardType::InstaCook, RewardType::InstaServe, RewardType::MagicBooster};

// The counters live in the same store as the game's own values. check() relies on both reaching
// the disk together: a counter saved without its reward, or the reverse, shows as a difference.
void add(const std::string& key, int amount) { SPrefs::SetInt(key, SPrefs::GetInt(key) + amount); }
// Holds the running sum of rewards and prices for one type, which may fall below zero.
std::string paidKey(RewardType type) { return "test_paid_" + nameOf(type); }

// Opening the same folder again brings back what an earlier process saved there. The game is a
// member and so is built before startCore() and the stored levels need it.
struct SavedGame {
    Game game;

    explicit SavedGame(const std::filesystem::path& folder) : game(keptIn(folder)) {
        startCore();
        state<GameCalendar>().load("calendar");
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 100);
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, 5);
    }
};

// Has two uses. In the process that gets killed it arrives and plays; afterwards a new one is
// built on the same folder just to read the save and check it.
struct Player : SavedGame {
    FlowerEvent* garden;
    GroceryEvent* market;
    DiceEvent* dinner;
    PickPlateEvent* table;
    HarvestEvent* harvest;
    VaruFortuneEvent* fortune;

    // Both listeners are in place before arrive() starts the events, so payments made during an
    // arrival are counted as well.
    explicit Player(const std::filesystem::path& folder) : SavedGame(folder) {
        garden = &state<StartChecks>().add<FlowerEvent>();
        market = &state<StartChecks>().add<GroceryEvent>();
        dinner = &state<StartChecks>().add<DiceEvent>();
        table = &state<StartChecks>().add<PickPlateEvent>();
        fortune = &state<StartChecks>().add<VaruFortuneEvent>();
        // Prices are told apart from rewards by the function that changed the balance. Rewards
        // reach the sum through RewardsPaid below, and counting them here too would double them.
        MyDB::rewardChanged().listen([](RewardType type, int amount, const std::source_location& by) {
            const std::string_view function = by.function_name();
            // The test depends on these function names. With "::" and "(" around it, "pay" matches
            // A::pay(int) but not A::payAll(int). After a rename the prices would be missed and
            // check() would fail.
            const bool isPrice =
                function.find("::pay(") != function.npos || function.find("returnUnusedPrice") != function.npos;
            if (isPrice) add(paidKey(type), amount);
        });
        harvest = &state<StartChecks>().add<HarvestEvent>();
        // One payment can hold several rewards, and each goes to the sum of its own type.
        state<RewardsPaid>().listen([](const RewardSource&, const std::vector<RewardDataType>& rewards) {
            for (const RewardDataType& reward : rewards) add(paidKey(reward.rewardType), reward.Amount);
        });
    }
    /// Each run of the process plays one of the events, in a window of its own.
    void arrive(int run) {
        // Four runs share a month, on the 2nd, 16th, 23rd and 8th. Run 50 gives month 12 and day
        // 23, which the next line turns into 23 January 2028.
        const int month = run / 4, day = std::array{2, 16, 23, 8}.at(size_t(run % 4));
        game.clock.utc = Date::of(2027 + month / 12, month % 12 + 1, day);
        // The fourth run of a month moves on to a Friday, at most six days later, so it stays
        // between the 8th and the 14th. Run 7 starts at Monday 8 February 2027 and plays on the
        // 12th.
        while (run % 4 == 3 && game.clock.utc.weekday() != Weekday::Friday)
            game.clock.utc = game.clock.utc + Span::days(1);
        // The calendar follows the clock before the events start, so that they start by the new
        // date.
        state<GameCalendar>().update();
        for (TimedEvent* event : std::array<TimedEvent*, 6>{garden, market, dinner, table, harvest, fortune})
            event->StartThisEvent();
        // Crates and chests are counted on from what the events hold after their start, since a
        // new window may have begun them anew.
        SPrefs::SetInt(Crates, openCrates());
        if (fortune->isOn()) SPrefs::SetInt(OpenChests, VaruFortuneEvent::record().ChestMainCounter);
        if (!dinner->isOn()) return;
        // Spoons and Rolls are set together, because check() derives one from the other. In a run
        // without the dinner both keep what the last dinner left.
        SPrefs::SetInt("DiceSpoonCount", SpoonsAtTheStart);
        SPrefs::SetInt(Rolls, 0);
    }
    // The active cell is counted from 1, so a track with nothing opened adds 0. Active cells 3, 1
    // and 2 make 2 + 0 + 1 = 3 open crates.
    static int openCrates() {
        int open = 0;
        for (const HarvestTrack track :
             {HarvestTrack::DishHarvest, HarvestTrack::BoosterHarvest, HarvestTrack::DiamondHarvest})
            open += HarvestEvent::activeCell(track) - 1;
        return open;
    }
    // Counts a crate only when claimCell() succeeds. With nothing to claim, or after a refused
    // claim, it raises the stored progress by 100 so that a later frame can open one.
    void openCrate() const {
        harvest->unlock(HarvestTrack::BoosterHarvest);
        const auto track = harvest->nextClaim(HarvestTrack::DishHarvest);
        if (track && harvest->claimCell(*track, world().scene()))
            add(Crates, 1);
        else
            SPrefs::SetInt("HarvestCurrentProgress", HarvestEvent::progress() + 100);
    }
    // Takes one small step in each event per frame, so that a kill can fall between any two of
    // them. The market comes last because its check leaves the method.
    void play() {
        openCrate();
        // A flower is added only when no gift could be collected, so a gift is taken as soon as
        // its target is reached.
        if (garden->isOn() && !garden->CollectGift()) garden->addFlowers(1);
        // Rolls starts from 0 at each dinner and serves check(). AllRolls is never reset and
        // serves the minimum at the end of the test.
        if (dinner->roll()) add(Rolls, 1), add(AllRolls, 1);
        if (table->isRunning()) liftLid();
        if (fortune->isOn()) openChest();
        if (!market->isOn()) return;
        // Refills when the counted stock is smaller than the number of kinds. With five kinds that
        // happens below 5 foods and adds 5 * 500 = 2500.
        if (SPrefs::GetInt(Foods) < int(GroceryEvent::Foods)) {
            market->addFoods(std::vector(GroceryEvent::Foods, FoodsAtOnce));
            add(Foods, FoodsAtOnce * int(GroceryEvent::Foods));
        } else if (const auto sale = market->BuyOrder(0)) {
            add(Sold, 1);
            // An order takes one food for each entry of its list, so the size of the list is what
            // leaves the stock.
            add(Foods, -int(sale->foods.size()));
        }
    }

    /// The board begins anew when all its chests are open.
    void openChest() const {
        constexpr int MostCaps = 15;
        // A successful call must raise the event's own counter by one, which check() compares with
        // this one.
        if (fortune->openChests(SidePanels::MainPanel)) return add(OpenChests, 1);
        VaruFortuneData record = VaruFortuneEvent::record();
        // A finished board is replaced by an empty record; otherwise the chests opened so far stay
        // and only the caps are filled up.
        if (VaruFortuneEvent::IsCurrentPanelRewardsCollected(SidePanels::MainPanel)) record = {};
        record.CapCounter = MostCaps;
        SPrefs::SetString("VaruFortuneData", toJson(record));
        // Taken from the record just written: the old count for a board that goes on, the starting
        // count for a new one.
        SPrefs::SetInt(OpenChests, record.ChestMainCounter);
    }

    /// Plays short runs, and goes on once after burnt food.
    void liftLid() const {
        // Claiming at step 4 keeps the runs short, so that many starts and payouts fall among the
        // kills.
        constexpr int LastStep = 4;
        if (!table->run()) {
            // The paid start is tried only when the free one is refused.
            if (table->startFree() || table->startPaid()) add(Runs, 1);
        } else if (table->run()->LevelIncCounter() == LastStep) {
            table->exitAndClaim();
        } else if (!table->isBurnt()) {
            table->OpenPlateClick(0);
        } else if (table->run()->OverCounter > 0 || !table->playonDiamond()) {
            // playonDiamond() is called only if the run hasn't gone on before, and the call itself
            // goes on with the run. The player gives up after a second burn or when going on is
            // refused.
            table->giveUp();
        }
    }

    // Runs on a newly loaded save without arrive(), which would set several of the counters anew.
    void check() const {
        // From 100000 diamonds, a price of 10 and a reward of 3 leave 99993, and both sides are
        // -7.
        for (RewardType type : Paid)
            EXPECT_EQ(MyDB::GetRewardData(type) - SPrefs::GetInt("test_first_" + nameOf(type)),
                      SPrefs::GetInt(paidKey(type)))
                << nameOf(type);
        EXPECT_EQ(openCrates(), SPrefs::GetInt(Crates));
        int foods = 0;
        for (size_t food = 0; food < GroceryEvent::Foods; food++) foods += GroceryEvent::GetFoodValue(FoodType(food));
        EXPECT_EQ(foods, SPrefs::GetInt(Foods));
        // The key is missing until a run has played the fortune, and then there is nothing to
        // compare.
        if (SPrefs::HasKey(OpenChests))
            EXPECT_EQ(VaruFortuneEvent::record().ChestMainCounter, SPrefs::GetInt(OpenChests));
        // Three rolls must leave 5000 - 30 = 4970 spoons.
        if (SPrefs::HasKey(Rolls)) EXPECT_EQ(DiceEvent::spoons(), SpoonsAtTheStart - 10 * SPrefs::GetInt(Rolls));
    }
};

/// Opens chests and wins lava quests. Their coins must match what the events' records say.
struct Collector : SavedGame {
    static constexpr const char *Run = "test_run", *CoinsBefore = "test_coins_before", *Prizes = "test_prizes",
                                *Matches = "test_matches", *PrizeCoins = "test_prize_coins";
    // Chooses the date and the event, and marks in the save which run the stored coins belong to.
    const int run;
    FoodRushEvent* rush;
    WeeklyHuntEvent* hunt;
    FrozenQuestEvent* quest;

    /// The runs take turns with a Thursday's rush, a Saturday's quest and a Monday's hunt for coins.
    Collector(const std::filesystem::path& folder, int run) : SavedGame(folder), run(run) {
        // Each three runs take one week, starting from Thursday 7 January 2027. Run 5 gives 7 + 4
        // = 11 days, which is Monday the 18th.
        const int days = run / 3 * 7 + run % 3 * 2;
        game.clock.utc = Date::of(2027, 1, 7) + Span::days(days);
        state<GameCalendar>().update();
        state<GameTimeRecord>().TimeSinceStart = 3600;
        rush = &state<StartChecks>().add<FoodRushEvent>();
        hunt = &state<StartChecks>().add<WeeklyHuntEvent>();
        quest = &state<StartChecks>().add<FrozenQuestEvent>();
    }
    static int coins() { return MyDB::GetRewardData(RewardType::Coin); }

    void arrive() const {
        // What an earlier run left unpaid is paid before CoinsBefore is read, so it doesn't count
        // as earned in this run.
        rush->GiveRemainingRewards();
        for (TimedEvent* event : std::array<TimedEvent*, 3>{rush, hunt, quest}) event->StartThisEvent();
        // A lost match pays no prize, so it is taken out of Matches again to keep the sum in
        // check() right.
        if (quest->isLost()) quest->OnCheckForEventFinished(), add(Matches, -1);
        SPrefs::SetInt(Run, run);
        SPrefs::SetInt(CoinsBefore, coins());
        SPrefs::SetInt(PrizeCoins, 0);
    }
    void play(int frame) const {
        constexpr int Customers = 60, Coins = 400, Chests = 3;
        // The same three chests are asked for over and over, frame 7 asking for chest 1, so a
        // chest that paid a second time would show in the coins.
        if (run % 3 == 0) rush->GameCompleted(Customers), rush->GiveRewardForSpecificChest(frame % Chests);
        if (run % 3 == 1) playQuest();
        if (run % 3 != 2) return;
        MyHuntCollectInGameplay::CollectHunt(ChestHuntType::CoinHunt, Coins);
        hunt->GiveGiftOfSelectedBox(frame % Chests);
    }
    // Moves the quest on by one state per frame: start a match, win by raising the streak, take
    // the prize, end the break.
    void playQuest() const {
        using enum FrozenQuestEventState;
        if (quest->isWon()) {
            // The prize is read and counted before the next call closes the match, in the same
            // frame as its payout.
            add(PrizeCoins, quest->GetEventReward().Amount);
            add(Prizes, 1);
            quest->OnCheckForEventFinished();
        } else if (quest->frozenQuestEventState() == READY_TO_START_EVENT) {
            quest->OnCheckForNewMatchMakingData();
            add(Matches, 1);
        } else if (quest->frozenQuestEventState() == EVENT_ONGOING) {
            add(ProgressKeys::StreakCount, 1);
            quest->InitializeBasicEvent();
        } else {
            GameDelegates::RaiseOnTruckFinished();  // ends the break
        }
    }

    void check() const {
        const auto match = SaveCommonEventData::GetData<FrozenQuestPlayerPrefs>(quest->key());
        const bool isOpen = match.frozenQuestEventMatchStartTime != 0 && !match.isEventFinished;
        // A counted match has either paid or is still open: 5 matches with one open need 4 prizes.
        // This holds across runs, so it is checked before the return below.
        EXPECT_EQ(SPrefs::GetInt(Prizes) + isOpen, SPrefs::GetInt(Matches)) << "each match pays once";
        if (SPrefs::GetInt(Run, -1) != run) return;  // the first frame didn't reach the disk
        int earned = SPrefs::GetInt(PrizeCoins);
        // Quest runs have their coins in PrizeCoins. For the rush and the hunt PrizeCoins stays 0,
        // and the coins of the claimed chests are added up.
        if (run % 3 != 1)
            for (const Milestone& chest : run % 3 == 0 ? rush->chests() : hunt->chests())
                for (const RewardDataType& reward : chest.rewards)
                    if (chest.claimed && reward.rewardType == RewardType::Coin) earned += reward.Amount;
        EXPECT_EQ(coins() - SPrefs::GetInt(CoinsBefore), earned) << "run " << run;
    }
};

}  // namespace

TEST(KilledSoloEvents, ChestsAndPrizesArePaidOnce) {
    const auto folder = std::filesystem::temp_directory_path() / ("solo-chests-" + std::to_string(getpid()));
    std::mt19937 random(11);
    const int kills = killCount(30);
    // Stops at the first failure, since later runs would build on the same wrong save.
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Collector player(folder, run);
            player.arrive();
            // Without an error this loop has no end of its own; the kill ends it.
            for (int frame = 0; player.game.errors() == 0; frame++) {
                player.game.step(1. / 60);
                beginFrame();
                player.play(frame);
            }
        });
        Collector(folder, run).check();
    }
    {
        const Collector player(folder, kills);
        // Guards against a test that passes because nothing happened. With 30 kills, 10 runs play
        // the quest and more than 5 prizes are needed.
        EXPECT_GT(SPrefs::GetInt(Collector::Prizes), kills / 6);
        EXPECT_GT(Collector::coins(), 1000 * kills / 6);
    }
    std::filesystem::remove_all(folder);
}

TEST(KilledSoloEvents, NothingIsLostOrPaidTwice) {
    const auto folder = std::filesystem::temp_directory_path() / ("solo-events-" + std::to_string(getpid()));
    {
        const Player player(folder);
        MyDB::SaveRewardData(RewardType::Diamond, 100'000);
        // The first balances are stored after the diamonds were granted, so the grant doesn't
        // count as a reward.
        for (RewardType type : Paid) SPrefs::SetInt("test_first_" + nameOf(type), MyDB::GetRewardData(type));
    }
    std::mt19937 random(7);
    const int kills = killCount(40);
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Player player(folder);
            player.arrive(run);
            while (player.game.errors() == 0) {
                player.game.step(1. / 60);
                beginFrame();
                player.play();
            }
        });
        // A new Player reads the save as the killed process left it.
        const Player player(folder);
        player.check();
    }
    {
        const Player player(folder);
        // With 40 kills, rolls, sales and plate runs must each exceed 10.
        for (const char* key : {AllRolls, Sold, Runs}) EXPECT_GT(SPrefs::GetInt(key), kills / 4) << key;
    }
    std::filesystem::remove_all(folder);
}
