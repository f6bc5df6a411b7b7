// Tests the rules of the dish harvest: its weeks, its crates and the tracks that are sold.
#include "core/diagnostics/log_lines.h"
#include "core/services/analytics_service.h"
#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/assets/resource.h"
#include "engine/scene/setting.h"
#include "engine/scene/world.h"
#include "events/news/news_feed.h"
#include "events/solo/harvest/harvesh_collect_gamplay.h"
#include "events/solo/harvest/harvest_event.h"
#include "leveldata/sheets/ab_testing_events_manager.h"
#include "support/game_test.h"
#include "support/tester_device.h"

using namespace vantorel;
using enum HarvestTrack;
using enum RewardType;

namespace {

// Starts in the middle of a harvest week with a player at level 30. The list of start checks owns
// the event, and the fixture keeps a plain pointer to it, which has to be set before the first
// arrive.
struct Harvest : GameTest {
    Harvest() {
        startCore();
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, 30);
        state<GameCalendar>().load("calendar");
        harvest = &state<StartChecks>().add<HarvestEvent>();
        arrive("2026-12-23 10:00");  // a Wednesday
    }
    // Plays a return to the game at the given time. StartThisEvent is what notices that a week has
    // ended, so moving the clock alone changes nothing.
    void arrive(const char* date) {
        game.clock.utc = *Date::parse(date);
        state<GameCalendar>().update();
        harvest->StartThisEvent();
    }
    // Writes the saved progress directly, without going through a level, so the dishes count at
    // once.
    static void serve(int dishes) { SPrefs::SetInt("HarvestCurrentProgress", HarvestEvent::progress() + dishes); }
    // A null result means that there was nothing to claim.
    std::shared_ptr<Payout> claim(HarvestTrack track) const { return harvest->claimCell(track, world().scene()); }
    static int owned(RewardType type) { return MyDB::GetRewardData(type); }

    HarvestEvent* harvest;
};

struct HarvestDesign : GameTest {
    HarvestDesign() { useTesterDevice(); }
    /// Returns what was logged since the last call.
    static std::vector<std::string> logged() {
        std::vector<std::string> lines;
        for (const LogLines::Line& line : state<LogLines>().all()) lines.push_back(line.text);
        state<LogLines>().clear();
        return lines;
    }
};

}  // namespace

// ---- the crates

TEST_F(Harvest, DishesOpenTheCratesInTurnAndOnce) {
    const int coins = owned(Coin), diamonds = owned(Diamond);
    EXPECT_FALSE(harvest->hasPrize());
    // One dish short of the first crate, which needs 80.
    serve(79);
    EXPECT_FALSE(claim(DishHarvest));
    // Makes 185 dishes in all. The first crate takes 80 and leaves 105, the second takes 90 and
    // leaves 15, too few for the third.
    serve(16 + 90);
    EXPECT_TRUE(harvest->hasPrize());
    EXPECT_TRUE(claim(DishHarvest));
    EXPECT_EQ(HarvestEvent::progress(), 105) << "dishes beyond the target count for the next crate";
    EXPECT_TRUE(claim(DishHarvest));
    EXPECT_FALSE(claim(DishHarvest)) << "a second tap";
    EXPECT_EQ(HarvestEvent::progress(), 15);
    EXPECT_EQ(owned(Coin), coins + 100);
    EXPECT_EQ(owned(Diamond), diamonds + 1);
}

TEST_F(Harvest, TheLastTwoCratesNeedNoDishesAndThenAllIsOver) {
    int wins = 0, crates = 0;
    // The limit of 100 wins ends the loop if the ladder never finishes.
    for (; HarvestEvent::GetActiveCirlceIndex() <= 12 && wins < 100; wins++) {
        serve(20);
        while (claim(DishHarvest)) crates++;
    }
    EXPECT_EQ(crates, 12);
    // Sixty wins of 20 dishes, 1200 in all, finish the ladder. The inner loop is needed because
    // the last two crates open without further dishes.
    EXPECT_EQ(wins, 60) << "a week's work";
    serve(1000);
    EXPECT_FALSE(harvest->hasPrize()) << "nothing is announced on a finished ladder";
    for (const NewsFeedEventBtnState& entry : state<NewsFeed>().rewards()) EXPECT_NE(entry.EventName, "DishHarvest");
}

TEST_F(Harvest, ABoughtTrackFollowsTheFreeOne) {
    serve(80 + 90);
    claim(DishHarvest);
    claim(DishHarvest);
    EXPECT_FALSE(claim(BoosterHarvest)) << "it is locked";
    EXPECT_FALSE(harvest->catchUp(BoosterHarvest));

    // Read after the two free crates were opened, so their rewards don't count towards the
    // differences below.
    const int noBurn = owned(NoBurn), instaCook = owned(InstaCook), diamonds = owned(Diamond);
    EXPECT_TRUE(harvest->unlock(BoosterHarvest));
    EXPECT_FALSE(harvest->unlock(BoosterHarvest));
    // Catching up pays the cells that the free track has already passed, here one NoBurn and one
    // InstaCook. A second call finds nothing left to pay.
    EXPECT_TRUE(harvest->catchUp(BoosterHarvest));
    EXPECT_FALSE(harvest->catchUp(BoosterHarvest));
    EXPECT_EQ(owned(NoBurn), noBurn + 1);
    EXPECT_EQ(owned(InstaCook), instaCook + 1);
    EXPECT_FALSE(harvest->hasPrize());

    harvest->unlock(DiamondHarvest);
    harvest->catchUp(DiamondHarvest);
    EXPECT_EQ(owned(Diamond), diamonds + 11);
    // Enough for the third and fourth crates, which need 100 and 110.
    serve(100 + 110);
    EXPECT_TRUE(claim(DishHarvest));
    EXPECT_EQ(harvest->nextClaim(DishHarvest), DishHarvest) << "the track on show goes on";
    // The third crate is open, so the booster cell beside it can be claimed too and is preferred
    // while that track is on show.
    EXPECT_EQ(harvest->nextClaim(BoosterHarvest), BoosterHarvest);
    EXPECT_TRUE(claim(DishHarvest));
    // The free track has run out of ready crates, so the next claim moves to the boosters and,
    // after their two cells, to the diamonds.
    for (const HarvestTrack track : {BoosterHarvest, BoosterHarvest, DiamondHarvest, DiamondHarvest}) {
        EXPECT_EQ(harvest->nextClaim(DishHarvest), track);
        EXPECT_TRUE(claim(track));
    }
    EXPECT_FALSE(harvest->hasPrize());
}

// ---- the weeks

TEST_F(Harvest, AWeekBeginsAfreshOnMonday) {
    arrive("2026-12-27 23:00");  // a Sunday
    // The week ends at midnight at the start of Monday.
    EXPECT_EQ(SPrefs::GetString("lastHarvestEndDate"), "12/28/2026 00:00:00");
    // 85 dishes fill the first crate, which needs 80, but nobody opens it before the week ends.
    serve(85);
    harvest->unlock(BoosterHarvest);
    // Half an hour later it is still the same week, so progress and purchase must survive the
    // second start.
    arrive("2026-12-27 23:30");
    EXPECT_EQ(HarvestEvent::progress(), 85);
    EXPECT_TRUE(harvest->isPurchased(BoosterHarvest));
    EXPECT_NE(SPrefs::GetString("SaveDishHarvestProgressDataKey").find(R"("HarvestCurrentProgress":85)"),
              std::string::npos);

    const int coins = owned(Coin);
    // Tuesday of the next week: the start both closes the old week and begins the new one.
    arrive("2026-12-29");
    EXPECT_EQ(SPrefs::GetString("DishHarvestActiveStatus"), "Yes") << "the new week counts";
    EXPECT_EQ(HarvestEvent::progress(), 0);
    EXPECT_EQ(HarvestEvent::activeCell(DishHarvest), 1);
    EXPECT_FALSE(harvest->isPurchased(BoosterHarvest));
    EXPECT_TRUE(harvest->IsPreviousRewardAvailable);
    ASSERT_EQ(harvest->PreviousRewardData.size(), 2u) << "the first crate, with the boosters that were bought";
    // The missed rewards are held ready in PreviousRewardData and not paid out by themselves.
    EXPECT_EQ(owned(Coin), coins) << "it was not opened in time";

    serve(7);
    SPrefs::SetString("lastHarvestEndDate", "nonsense");
    // The unreadable end date doesn't wipe the seven dishes, but it is replaced, so Monday 4
    // January ends the week as usual.
    arrive("2026-12-30");
    EXPECT_EQ(HarvestEvent::progress(), 7);
    arrive("2027-01-04");
    EXPECT_EQ(HarvestEvent::progress(), 0) << "an unreadable date doesn't make the week endless";
}

TEST_F(Harvest, OnlyTheDishesOfAWonLevelCount) {
    auto& level = state<HarveshCollectGamplay>();
    // Another kind of harvest goes into the same collector and must not add to the dishes.
    level.CollectForHarvestEvent(MyHarvestType::CookingHarvestCoin, 500);
    level.CollectForHarvestEvent(MyHarvestType::DishHarvest, 12);
    EXPECT_EQ(HarvestEvent::progress(), 0);
    // Collected dishes wait in the level until this call, so a lost level that doesn't make it
    // adds nothing.
    level.StoreCollectedDataInDB();
    EXPECT_EQ(HarvestEvent::progress(), 12);

    level.DishResetDataVariables();
    SPrefs::SetString("DishHarvestActiveStatus", "No");
    level.CollectForHarvestEvent(MyHarvestType::DishHarvest, 12);
    level.StoreCollectedDataInDB();
    EXPECT_EQ(HarvestEvent::progress(), 12) << "no harvest ran";
}

TEST_F(Harvest, ATrackBoughtTwiceIsOpenInTheNextWeekToo) {
    // One week paid in advance. It doesn't open the track in the running week, opens it when the
    // next begins, and is used up by the week after.
    SPrefs::SetInt("PrepaidPeriodsharvest_diamonds", 1);
    EXPECT_FALSE(harvest->isPurchased(DiamondHarvest));
    arrive("2026-12-29");
    EXPECT_TRUE(harvest->isPurchased(DiamondHarvest));
    EXPECT_FALSE(harvest->isPurchased(BoosterHarvest));
    arrive("2027-01-05");
    EXPECT_FALSE(harvest->isPurchased(DiamondHarvest));
}

TEST_F(Harvest, ReportsNameTheMainTrack) {
    struct Targets : AnalyticsService {
        explicit Targets(std::vector<std::string>& all) : all(all) {}
        void GameEventsEvent(const std::string& feature, AnalyticsParameters event) override {
            for (const auto& [name, value] : event)
                if (name == "Target") all.push_back(feature + " " + value);
        }
        std::vector<std::string>& all;
    };
    std::vector<std::string> sent;
    provide<AnalyticsService>(std::make_unique<Targets>(sent));
    HarvestEvent::CompletEvent();
    // The day's completion was already reported, so just one line is expected.
    HarvestEvent::CompletEvent();  // once a day
    HarvestEvent::CollectTargetEvent(3, {{Coin, 150}});
    EXPECT_EQ(sent, (std::vector<std::string>{"Dish Harvest MainPanel_Complete", "Dish Harvest MainPanel_Target_3"}));
}

// ---- the data

TEST_F(Harvest, ASheetChangesTheCratesOnlyWithItsSetting) {
    // The sheet is already there for the first load, so the target of 80 shows that the setting
    // decides and not the data.
    state<ABTestingEventsManager>().supply(
        "DishHarvest_MainPanel",
        Data::fromJson(
            R"([{"Index":1,"RewardCellTarget":5,"HarvestType":"DishHarvest","RewardType":"Diamond","RewardAmount":9}])"));
    EXPECT_EQ(HarvestDataFile::load().front().RewardCellTarget, 80);
    applySettings({"events.harvestSheet=true"});
    const std::vector<HarvestData> cells = HarvestDataFile::load();
    EXPECT_EQ(cells.front().RewardCellTarget, 5);
    EXPECT_EQ(cells.front().rewards(DishHarvest).front().Amount, 9);
    // The row names just the free track of the first cell, so its boosters and the second cell's
    // target of 90 keep their built-in values.
    EXPECT_EQ(cells.front().rewards(BoosterHarvest).front().rewardType, NoBurn);
    EXPECT_EQ(cells.at(1).RewardCellTarget, 90);
}
