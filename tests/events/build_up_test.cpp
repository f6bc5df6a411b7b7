// Tests the build-up event's record, its unlock table, its levels and its pack.
#include <set>

#include "core/store/db_keys.h"
#include "core/store/my_db.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "events/solo/build_up/buildup_event_downloader_script.h"
#include "events/solo/build_up/buildup_event_pack.h"
#include "events/solo/build_up/buildup_event_truck_data_scriptable.h"
#include "leveldata/level_config.h"
#include "leveldata/packs_fixture.h"

namespace vantorel {
namespace {

using Event = BuildupEventStaticVariables;

struct BuildUp : PacksTest {
    static void reachTruck(int truck) { SPrefs::SetInt(DBKeys::LastTruckUnlocked, truck); }
};

TEST_F(BuildUp, StartsWithTheSixthTruckAndAfterItsEndOnlyWithAFurtherOne) {
    reachTruck(5);
    EXPECT_FALSE(Event::canStart());
    reachTruck(6);
    EXPECT_TRUE(Event::canStart());
    Event::SetEventStatus(ActiveStatus::Yes);
    // The truck is already far enough here, so it's the running status that forbids a start. The
    // event then ends at truck 8, which makes 9 the next one that can start it.
    reachTruck(8);
    EXPECT_FALSE(Event::canStart()) << "it is running";

    // Level 41 is one past the last. These values give ResetData something to clear; the level
    // must return to 1, the moons and the gift to 0.
    Event::SetCurrentLevel(41);
    Event::SetTotalMoons(3);
    Event::SetLastGiftCollectedScore(4);
    Event::SetEventStatus(ActiveStatus::No);
    Event::ResetData();
    EXPECT_FALSE(Event::canStart());
    reachTruck(9);
    EXPECT_TRUE(Event::canStart());
    EXPECT_EQ(Event::GetCurrentLevel(), 1);
    EXPECT_EQ(Event::GetTotalMoons() + Event::UserLastCollectdGift(), 0);
}

TEST_F(BuildUp, AnItemIsUpgradedAtTheLevelsOfTheUnlockTable) {
    // The numbers are the level that unlocks the item, then those of its first and second upgrade.
    // Rice comes at 3 and rises at 5 and 10. Fish has its second upgrade at 10, before the first
    // at 20, so at level 10 it goes straight from 0 to 2 and stays there.
    const BuildupEventTruckDataScriptable table{.Upgrades = {{"Rice", 3, 5, 10}, {"Fish", 1, 20, 10}}};
    const struct {
        int level;
        bool hasRice;
        int rice, fish;
    } cases[] = {{1, false, 0, 0}, {2, false, 0, 0}, {3, true, 0, 0},  {4, true, 0, 0},  {5, true, 1, 0},
                 {9, true, 1, 0},  {10, true, 2, 2}, {19, true, 2, 2}, {20, true, 2, 2}, {41, true, 2, 2}};
    for (const auto& [level, hasRice, rice, fish] : cases) {
        SCOPED_TRACE(level);
        // The table takes no level in the calls below. It reads the current one from the event's
        // record, so this must be set first.
        Event::SetCurrentLevel(level);
        const UpgradeData upgrades = table.GetBuildEventTruckUpgradeData();
        EXPECT_EQ(upgrades.GetUpgradeStatus("Rice"), rice);
        EXPECT_EQ(upgrades.GetUpgradeStatus("Fish"), fish);
        EXPECT_EQ(table.isUnlocked("Rice"), hasRice);
        EXPECT_FALSE(table.isUnlocked("Samosa")) << "the table lacks it";
    }
}

TEST_F(BuildUp, EachOfTheFortyLevelsOrdersWhatItsKitchenHas) {
    usePackSources();
    const auto* table = BuildupEventTruckDataScriptable::Load();
    ASSERT_TRUE(table);
    const TruckMenu* menu = TruckMenu::Load("ramadan");
    ASSERT_TRUE(menu);
    // By the last level the whole kitchen must be unlocked, or a part of the menu could not be
    // cooked in this event.
    for (const ItemMaster& item : menu->items)
        EXPECT_TRUE(table->isUnlocked(item.ItemID, Event::Levels)) << item.ItemID;

    std::set<std::string> ordered;
    for (int number = 1; number <= Event::Levels; number++) {
        SCOPED_TRACE(number);
        // The event's levels are stored behind the ordinary ones: number 1 is the game level after
        // startingGameLevel, and each has the single sub-level 1.
        const LevelConfig* level = LevelConfig::Load(table->startingGameLevel + number, 1);
        ASSERT_TRUE(level);
        EXPECT_EQ(level->kitchenToOpen(), "ramadan");
        EXPECT_FALSE(level->Key);
        EXPECT_FALSE(LevelConfig::Load(table->startingGameLevel + number, 2)) << "it has one sub-level";
        for (const Order& order : level->orders)
            for (const OrderItem& dish : order.orderItems) {
                ordered.insert(dish.code());
                // An order may name a dish only when its items are unlocked at that same level;
                // otherwise the player could not serve it.
                for (const std::string& item : menu->dish(dish.code())->items)
                    EXPECT_TRUE(table->isUnlocked(item, number)) << dish.code() << " needs " << item;
            }
    }
    // The set holds each dish code once, so equal sizes mean that the forty levels together order
    // the whole menu.
    EXPECT_EQ(ordered.size(), menu->dishes.size());
    EXPECT_FALSE(LevelConfig::Load(table->startingGameLevel + Event::Levels + 1, 1));
}

// ---- its pack

constexpr const char* AreaFile = "templates/buildevent/area.xml";

TEST_F(BuildUp, AnOutdatedPackIsDownloadedAgain) {
    BuildupEventPack::start();
    // Publishes a pack with a minimal area and fetches it. The step gives the download time to
    // arrive before the caller asks for it.
    const auto download = [this] {
        publish(Event::Pack, zip({{AreaFile, "<object/>"}}));
        state<PackCache>().download(Event::Pack);
        steps(1);
    };
    EXPECT_FALSE(BuildupEventDownloaderScript::IsEventDownloaded());
    download();
    // A pack that has just been fetched must pass the version check, or it would be downloaded
    // over and over.
    BuildupEventPack::checkVersion();
    EXPECT_FALSE(BuildupEventDownloaderScript::IsUpdateAvailable());
    EXPECT_TRUE(BuildupEventDownloaderScript::IsEventDownloaded());

    SPrefs::SetInt("BuildUpEventPackVersion", 0);  // as an older version of the game left it
    BuildupEventPack::checkVersion();
    // The order of these questions matters, because asking has effects: after this round the
    // update is no longer announced and the pack has left the cache, which makes room for a fresh
    // download.
    EXPECT_TRUE(BuildupEventDownloaderScript::IsUpdateAvailable());
    EXPECT_FALSE(BuildupEventDownloaderScript::IsEventDownloaded());
    EXPECT_FALSE(BuildupEventDownloaderScript::IsUpdateAvailable());
    EXPECT_FALSE(state<PackCache>().has(Event::Pack));
    download();
    BuildupEventPack::checkVersion();
    EXPECT_TRUE(BuildupEventDownloaderScript::IsEventDownloaded());
}

TEST_F(BuildUp, AStreetThatDoesNotLoadInTimeIsDownloadedAgain) {
    const auto create = [this](const char* area) {
        publish(Event::Pack, zip({{AreaFile, area}}));
        state<PackCache>().download(Event::Pack);
        steps(1);
        // The step above belongs to the download. The time limit for loading begins with this
        // call.
        return BuildupEventPack::createBuildArea(world().kept());
    };
    auto street = create("<object/>");
    steps(1);
    ASSERT_TRUE(street.given());
    EXPECT_TRUE(state<PackCache>().has(Event::Pack));

    // Loading waits while pictures are being prepared, here for ever.
    state<Scenes>().prepare.listen([](Object&) {});
    // With this answer the scene can't finish loading, so only the time limit can end the wait.
    state<Scenes>().preparing = [] { return true; };
    street = create("<object/>");
    // The limit lies between these 9 steps and the 2 that follow. The result is then given
    // although nothing was loaded, so a given result alone doesn't mean success. The pack is
    // dropped from the cache, so that it will be fetched again.
    steps(9);
    EXPECT_FALSE(street.given());
    steps(2);
    EXPECT_TRUE(street.given());
    EXPECT_FALSE(state<PackCache>().has(Event::Pack));
}

}  // namespace
}  // namespace vantorel
