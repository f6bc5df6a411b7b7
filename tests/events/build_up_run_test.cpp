// Plays the build-up event from the map: street, level, street, and so on, and then builds what the moons pay for.
// ./test plays two levels. For all of them, the whole street and its four gifts:
// LEVELS=40 ./test BuildUpRun
#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <map>

#include "core/progress/game_data_save.h"
#include "core/store/db_keys.h"
#include "engine/assets/bitmaps.h"
#include "engine/draw/raster.h"
#include "engine/script/script.h"
#include "engine/sprites/sprite.h"
#include "events/solo/build_up/buildup_event_static_variables.h"
#include "events/solo/build_up/buildup_event_street.h"
#include "leveldata/content/pack_cache.h"
#include "leveldata/content/scripted_content_server.h"
#include "playtest/script_commands.h"
#include "progression/progress_keys.h"
#include "rewards/payout.h"
#include "support/whole_game_test.h"
#include "support/zip.h"

namespace vantorel {
namespace {

using Event = BuildupEventStaticVariables;
using Street = BuildupEventStreet;

struct BuildUpRun : WholeGameTest {
    // A failed ASSERT leaves only this function and not its caller, so loops around it must ask
    // HasFatalFailure themselves.
    static void play(const std::string& script) { ASSERT_EQ(Script("run", script).run(1), Script::End::Done); }

    // withPack decides whether the event's pack is loaded locally or has to be downloaded. The two
    // settings must come before start, so that no popup or offer lies over the button that is
    // tapped last.
    void openMap(bool withPack) {
        skipFirstStart();
        IsLoadBundleFromLocal.set(withPack);
        ASSERT_TRUE(boot());
        addPlaytestCommands();
        play("setting ui.arrivalPopups false\nsetting shop.arrivalOffers false\nreach 141\nstart\ntap BuildUpButton");
    }

    // Expects the build-up screen and ends on the board of the level. Each tap waits for its
    // target first, as the screens take time to open.
    static void openLevel() {
        play(
            "until BuildUpScreen/Hud/Play 30\n"
            "tap BuildUpScreen/Hud/Play\n"
            "until open LevelStart\n"
            "tap LevelStart/Panel/Play\n"
            "until Hud/Board 20");
    }

    /// What a won level of a truck would change.
    static std::map<std::string, std::string> progress() {
        // A key that isn't stored reads as -1, so one that first appears during the event counts
        // as a change too.
        std::map<std::string, std::string> stored;
        for (const char* key : {DBKeys::LastHighestLevelUnlocked, DBKeys::LastHighestLevelCompleted,
                                DBKeys::LastPlayedLevel, DBKeys::LastTruckUnlocked, DBKeys::BoxKeyCounter})
            stored[key] = std::to_string(SPrefs::GetInt(key, -1));
        stored[ProgressKeys::KeysOfLevels] = SPrefs::GetString(ProgressKeys::KeysOfLevels);
        for (int truck = 1; truck <= 6; truck++)
            for (const auto type : {GameDataSave::Level, GameDataSave::Upgrade})
                stored[GameDataSave::keyOf(type, truck)] = GameDataSave::GetLocalSavedData(type, truck);
        return stored;
    }
};

/// Builds the areas in their order while there are enough moons. Returns whether the whole street is built.
bool buildStreet(void (*play)(const std::string&)) {
    // Walks over a copy, so that building can't disturb the list in the middle of the loop.
    for (const auto& area : std::vector(Street::areas())) {
        // Stops at the first area that costs too much, even if a later one would be cheaper, and
        // also after a failed script, which play can't report by itself.
        if (area.taskCost > Event::GetTotalMoons() || testing::Test::HasFatalFailure()) return false;
        // The button is named after the status key with its first letter raised: a key "oven"
        // would give Buttons/Oven/Price. The key must not be empty.
        std::string button = area.currentStatusKey;
        button.front() = char(std::toupper(button.front()));
        play("tap Buttons/" + button +
             "/Price\n"
             "until open BuildArea\n"
             "tap BuildArea/Build\n"
             "until Choice/Panel 20\n"
             "wait 1\n"
             "tap Choice/Panel/Ok\n"
             "wait 10");  // the cap flies to the bar, and may bring a gift
    }
    return true;
}

TEST_F(BuildUpRun, TheCookWinsAMoonInEachLevelAndNoProgressOnTheMap) {
    const char* wanted = std::getenv("LEVELS");
    // A value that isn't a number becomes 0, and then no level is played.
    const int levels = wanted ? std::atoi(wanted) : 2;
    openMap(true);
    // Taken after the map has been brought to its starting level and before the first event level,
    // so any later difference comes from the event.
    const auto before = progress();
    int gifts = 0;
    // Other payouts may arrive as well, so only those with the event's own header count as gifts.
    state<RewardsPaid>().listen([&gifts](const RewardSource& source, const std::vector<RewardDataType>&) {
        gifts += source.header == "BuildUp Event Rewards!";
    });
    for (int level = 1; level <= levels && !HasFatalFailure(); level++) {
        SCOPED_TRACE(level);
        openLevel();
        play(
            "cook 0.4\n"
            "until LevelComplete 10\n"
            "tap LevelComplete/Panel/Buttons/Next\n"
            "until BuildUpScreen/Hud/Moons 30");
        // Levels count from 1 and each win brings exactly one moon: after the third win the
        // current level is 4 and there are 3 moons.
        EXPECT_EQ(Event::GetCurrentLevel(), level + 1);
        EXPECT_EQ(Event::GetTotalMoons(), level);
    }
    play("wait 3");  // the last moon arrives
    const bool isBuilt = buildStreet(play);
    EXPECT_EQ(progress(), before);
    // The moons pay for the whole street only when every level was won. With the default of two
    // levels it stays unfinished, no gift is expected and the event goes on.
    EXPECT_EQ(isBuilt, levels == Event::Levels);
    EXPECT_EQ(gifts, isBuilt ? int(Street::gifts().size()) : 0);
    EXPECT_EQ(Event::isRunning(), !isBuilt);
    // Once the street is complete, the finale takes the place of the play button.
    if (isBuilt) play("expect no BuildUpScreen/Hud/Play\nexpect BuildUpScreen/Hud/Finale");
}

/// It is one picture, and the longest of the game.
TEST_F(BuildUpRun, TheStreetIsDrawnBehindTheCustomers) {
    openMap(true);
    // Gives neighbouring areas different states, 2, 3, 1 and so on, so the picture is put together
    // from a mixture.
    for (int id = 1; id < Street::TotalAreas(); id++) Street::SaveStatus(id, 1 + id % 3);
    openLevel();
    play("wait 1");
    const auto sprites = findAll<Sprite>(true);
    const auto street = std::ranges::find(sprites, "Street", [](const Sprite* each) { return each->object().name; });
    // Must end the test here, since the iterator is dereferenced next.
    ASSERT_NE(street, sprites.end());
    const Picture* picture = state<Bitmaps>().find((*street)->picture.name());
    ASSERT_TRUE(picture);
    Atlas atlas;
    // Finding the picture isn't enough: a width above zero shows that it can really be drawn.
    EXPECT_GT(picture->source->version({.5f, .5f}, atlas, 1)->raster(atlas).size.x, 0);
}

TEST_F(BuildUpRun, AStreetThatCannotBeBuiltLeadsBackToTheMapAndIsOfferedAgain) {
    // A valid archive without the event's content: the download succeeds and the failure comes
    // only when the street is built.
    const std::string pack = zip({{"data/empty.json", "{}"}});
    scriptedContentServer().files[contentUrl(Event::Pack)] = pack;
    // The list must describe this very archive, so its entry is made from the same bytes.
    scriptedContentServer().files[contentUrl("packs.json")] =
        toData(PackList{{Event::Pack, packInfoOf(pack)}}).toJson();
    openMap(false);
    // The failed pack has to be given up again, so that the second tap on the button offers the
    // download once more. Opening the settings at the end shows that the map still takes taps.
    play(
        "until open BuildUp\n"
        "tap BuildUp/Offer/Download\n"
        "until pack:buildevent = true\n"
        "until closed BuildUp\n"
        "errors 1\n"  // the template is missing
        "tap BuildUpButton\n"
        "until open BuildUp 20\n"
        "expect pack:buildevent = false\n"
        "tap BuildUp/Close\n"
        "until closed BuildUp\n"
        "tap OpenSettings\n"
        "until open Settings");
    expectedErrors = 1;
}

}  // namespace
}  // namespace vantorel
