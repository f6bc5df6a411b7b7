// Tests what the build-up event's street costs and pays, also while the process is killed.
// For a long run: KILLS=200 ./test KilledBuildUp
#include <unistd.h>

#include <filesystem>
#include <random>

#include "core/start.h"
#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "leveldata/content/pack_cache.h"
#include "rewards/payout.h"
#include "support/game_test.h"
#include "support/kill_count.h"
#include "support/killed_process.h"

namespace vantorel {
namespace {

using Event = BuildupEventStaticVariables;
using Street = BuildupEventStreet;

// Sets the truck, the status and the held moons, but clears neither built areas nor collected
// gifts. A caller that starts a second event relies on the end of the first one having cleared
// them.
void begin(int moons) {
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 6);
    Event::SetEventStatus(ActiveStatus::Yes);
    Event::SetTotalMoons(moons);
}

struct BuildUpStreet : GameTest {
    BuildUpStreet() {
        startCore();
        usePackSources();
    }
    static int livesMinutes(int gift) { return Street::gifts().at(size_t(gift - 1)).rewards.front().Amount; }
};

// The areas together use up exactly one moon per level, and the last gift's threshold equals that
// sum, so a finished street leaves no moon over and no gift out of reach.
TEST_F(BuildUpStreet, ItsAreasCostTheMoonsOfAllLevels) {
    int cost = 0;
    for (int id = 1; id <= Street::TotalAreas(); id++) {
        // payGift pays just the highest gift reached. An area dearer than the first threshold
        // could carry the player past a gift in one step.
        EXPECT_LE(Street::GetAreaCost(id), Street::gifts().front().threshold) << "it could skip a gift";
        cost += Street::GetAreaCost(id);
    }
    EXPECT_EQ(cost, Event::Levels);
    EXPECT_EQ(cost, Street::gifts().back().threshold);
    // Ids count from 1, so 0 and the one after the last are out of range and cost nothing.
    EXPECT_EQ(Street::GetAreaCost(0) + Street::GetAreaCost(Street::TotalAreas() + 1), 0);
}

TEST_F(BuildUpStreet, AnAreaIsPaidForOnce) {
    begin(2);
    EXPECT_FALSE(Street::build(2)) << "it costs three moons";
    EXPECT_EQ(Street::GetStatus(2), 0);
    Event::SetTotalMoons(3);
    // Area 1 is suggested, yet the next line builds area 2: build takes an area that the moons
    // cover, not just the suggested one.
    EXPECT_EQ(Street::affordableArea(), 1);
    EXPECT_TRUE(Street::build(2));
    EXPECT_EQ(Event::GetTotalMoons(), 0);
    EXPECT_EQ(Street::GetStatus(2), 1);

    // Nine moons would cover the price again, so the refusal comes from the area's status. Neither
    // the held nor the used moons may change.
    Event::SetTotalMoons(9);
    EXPECT_FALSE(Street::build(2)) << "a second tap";
    EXPECT_EQ(Event::GetTotalMoons(), 9);
    EXPECT_EQ(Street::GetTotalMoonUsed(), 3);
}

TEST_F(BuildUpStreet, OnlyTheHighestGiftReachedIsPaid) {
    const struct {
        int spent, gift;
    } cases[] = {{0, 0}, {9, 0}, {10, 1}, {25, 2}, {40, 4}, {55, 4}};
    for (const auto& [spent, gift] : cases) EXPECT_EQ(Street::UserGiftAsPerScore(spent), gift) << spent;

    begin(40);
    // Forty moons are held but none is spent, and gifts follow the moons spent.
    EXPECT_FALSE(Street::payGift());
    // The 21 moons spent pass the first threshold of 10 and reach the second gift, so one call
    // pays gift 2 and leaves gift 1 out. The unchanged booster count shows that.
    for (int id : {8, 7, 5}) Street::build(id);  // 21 moons
    const int boosters = MyDB::GetRewardData(RewardType::NoBurnInfinite);
    EXPECT_TRUE(Street::payGift());
    EXPECT_EQ(Event::UserLastCollectdGift(), 2);
    EXPECT_EQ(MyDB::GetRewardData(RewardType::NoBurnInfinite), boosters) << "it belongs to the first gift";
    EXPECT_FALSE(Street::payGift());
}

TEST_F(BuildUpStreet, TheLastGiftEndsTheEvent) {
    begin(40);
    for (int id = 1; id <= Street::TotalAreas(); id++) EXPECT_TRUE(Street::build(id));
    // Gives one area a status other than the 1 that build leaves. The last gift must be paid and
    // the street cleared all the same.
    Street::SaveStatus(3, 2);
    EXPECT_TRUE(Street::payGift());
    EXPECT_FALSE(Event::isRunning());
    // The next event starts from these zeros, because begin doesn't reset them.
    EXPECT_EQ(Street::GetTotalMoonUsed(), 0);
    EXPECT_EQ(Event::UserLastCollectdGift(), 0);
    EXPECT_FALSE(Street::build(1)) << "the event is over";
    EXPECT_FALSE(Street::payGift());
}

TEST_F(BuildUpStreet, TheAreasOfAStreetFinishedOnAnotherDeviceAreDusty) {
    begin(3);
    Event::SetCurrentLevel(4);
    EXPECT_TRUE(Street::build(1));
    Street::update();
    EXPECT_EQ(Street::GetStatus(1), 1);

    // The document has the next street, with its first areas.
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, 7);
    SPrefs::SetInt(Event::BuildUpEventLastTruck, 6);
    // Index 1 is the area with id 2. After this, the saved text names an area that this device
    // hasn't built and lacks the one that it has.
    SPrefs::SetString(Event::BuildUpEventAreas, Street::areas()[1].currentStatusKey);
    // update follows the saved text: area 1 goes back to 0 and area 2 becomes 1. The text itself
    // must stay as it came, without the local area 1 added to it.
    Street::update();
    EXPECT_EQ(Street::GetStatus(1), 0);
    EXPECT_EQ(Street::GetStatus(2), 1);
    EXPECT_EQ(SPrefs::GetString(Event::BuildUpEventAreas), Street::areas()[1].currentStatusKey);
}

TEST_F(BuildUpStreet, TheAreasOfTheDevicesLastPlayerAreDusty) {
    begin(2);
    EXPECT_TRUE(Street::build(1));
    Street::update();
    // The new player's save has no list of areas. changePlayer runs before update, which must then
    // neither keep the old area nor write it into the new save.
    SPrefs::DeleteKey(Event::BuildUpEventAreas);
    Street::changePlayer();
    Street::update();
    EXPECT_EQ(Street::GetStatus(1), 0);
    EXPECT_FALSE(SPrefs::HasKey(Event::BuildUpEventAreas));
}

// ---- kills

void add(const char* key, int amount) { SPrefs::SetInt(key, SPrefs::GetInt(key) + amount); }

// A game whose data stays in the folder, so a new Player there continues where the last one was
// stopped. The test's counters lie in the same store as the moons and gifts and can be compared
// with them after a kill.
struct Player {
    Game game;

    explicit Player(const std::filesystem::path& folder) : game(keptIn(folder)) {
        startCore();
        usePackSources();
        state<RewardsPaid>().listen(
            [](const RewardSource&, const std::vector<RewardDataType>&) { add("test_gifts", 1); });
    }
    /// Wins a moon, builds what it can, and collects the gifts. The next event begins when one is finished.
    static void play() {
        if (!Event::isRunning()) begin(0);
        // Held and spent moons together stop at the number of levels, so a street gets no more
        // moons than it costs.
        if (Event::GetTotalMoons() + Street::GetTotalMoonUsed() < Event::Levels) {
            Event::SetTotalMoons(Event::GetTotalMoons() + 1);
            add("test_won", 1);
        }
        if (const int area = Street::affordableArea()) Street::build(area);
        // A gift that leaves the event stopped was the last one, so this counts a finished street.
        if (Street::payGift() && !Event::isRunning()) add("test_finished", 1);
    }
    // Takes finished streets off the running totals. With 95 moons won and 2 streets of 40
    // finished, 15 must be held or spent. The gift count works the same way and needs play to
    // collect after each build, so that none is skipped.
    static void check() {
        const int finished = SPrefs::GetInt("test_finished");
        EXPECT_EQ(Event::GetTotalMoons() + Street::GetTotalMoonUsed(),
                  SPrefs::GetInt("test_won") - finished * Event::Levels);
        EXPECT_EQ(Event::UserLastCollectdGift(), SPrefs::GetInt("test_gifts") - finished * int(Street::gifts().size()));
    }
};

TEST(KilledBuildUp, NoMoonAndNoGiftIsLostOrPaidTwice) {
    const auto folder = std::filesystem::temp_directory_path() / ("build-up-" + std::to_string(getpid()));
    std::mt19937 random(7);
    const int kills = killCount(20);
    // Each round continues the same save, and the first failure ends the loop, so the folder isn't
    // played on after an error.
    for (int run = 0; run < kills && !testing::Test::HasFailure(); run++) {
        killWhilePlaying(random, [&](const auto& beginFrame) {
            Player player(folder);
            while (player.game.errors() == 0) {
                player.game.step(1. / 60);
                beginFrame();
                Player::play();
            }
        });
        // Opens the folder again after the kill and compares what was really kept.
        const Player player(folder);
        Player::check();
    }
    {
        const Player player(folder);
        // Equal totals would also hold if nothing had been played. More moons than kills shows
        // that the runs made progress.
        EXPECT_GT(SPrefs::GetInt("test_won"), kills);
    }
    std::filesystem::remove_all(folder);
}

}  // namespace
}  // namespace vantorel
