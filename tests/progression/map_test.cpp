// Tests the status of levels on the map, and the map's scrolling.
#include "core/progress/game_data_save.h"
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/scene/world.h"
#include "engine/view/camera.h"
#include "leveldata/start.h"
#include "leveldata/trucks_level_maintain.h"
#include "progression/keys/game_keys.h"
#include "progression/map/level_status.h"
#include "progression/map/map_camera.h"
#include "support/interface_test.h"

using namespace vantorel;

namespace {

// `player` comes from an object that is kept across scenes, and tests pick the truck through its
// `CurrentTruckIndex`. Members are initialized before the constructor body, so the script is there
// when the level data starts.
struct Map : GameTest {
    AlwaysAliveScript& player = world().kept().add("Player").add<AlwaysAliveScript>();

    Map() { startLevelData(); }
    /// The highest level is open, and all before it are won but for the given one.
    static void progress(int highest, int level, int partsOfIt) {
        // A level counts as won as often as it was saved. `progress(8, 4, 1)` saves levels 1 to 3
        // and 5 to 7 three times, level 4 once and level 8 not at all. Nothing is cleared first,
        // so a second call in the same test adds to the first.
        for (int each = 1; each <= highest; each++)
            for (int won = each == level ? partsOfIt : each < highest ? 3 : 0; won > 0; won--)
                state<GameDataSave>().SaveLevel(each);
        SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, highest);
        // The newest truck is derived from the level, so the two stored values cannot contradict
        // each other.
        SPrefs::SetInt(DBKeys::LastTruckUnlocked, state<TrucksLevelMaintain>().GetCurrentTruckByTruckLevel(highest));
    }
};

}  // namespace

TEST_F(Map, ALevelShowsItsStarsAndItsKey) {
    constexpr int KeyOnSecondPart = 4, HardOne = 16;
    // The expectations below hold only while level 4 has its key in part 2, so the test stops here
    // if the level data changes.
    ASSERT_EQ(GameKeys::keySubLevel(KeyOnSecondPart), 2);
    progress(8, KeyOnSecondPart, 1);
    const LevelStatus begun = statusOfLevel(KeyOnSecondPart);
    EXPECT_EQ(begun.won, 1);
    EXPECT_TRUE(begun.hasKey);
    EXPECT_EQ(statusOfLevel(9).state, LevelState::Locked);
    EXPECT_EQ(statusOfLevel(7).state, LevelState::FullyCompleted);

    // The second win takes the key and still leaves one star open, hence `Unlocked` and not
    // `FullyCompleted`.
    state<GameDataSave>().SaveLevel(KeyOnSecondPart);
    EXPECT_FALSE(statusOfLevel(KeyOnSecondPart).hasKey);
    EXPECT_EQ(statusOfLevel(KeyOnSecondPart).state, LevelState::Unlocked);

    progress(17, HardOne, 2);
    EXPECT_EQ(statusOfLevel(HardOne).state, LevelState::Hard);
    EXPECT_FALSE(statusOfLevel(KeyOnSecondPart).hasKey) << "keys are for the newest truck";
}

TEST_F(Map, ThePlayerGoesOnWhereSomethingIsLeft) {
    progress(8, 4, 1);
    player.CurrentTruckIndex = 1;
    EXPECT_EQ(nextLevelToPlay().level, 4) << "its key is still to be won";
    // Level 4 now lacks just a star, while level 8 has no part won and so still has its key.
    state<GameDataSave>().SaveLevel(4);
    EXPECT_EQ(nextLevelToPlay().level, 8) << "keys come before stars";

    EXPECT_EQ(currentLevelOf(2).state, LevelState::Locked);
}

TEST_F(Map, AnOlderTruckOffersWhatItHasLeft) {
    progress(13, 4, 2);
    player.CurrentTruckIndex = 1;
    EXPECT_EQ(currentLevelOf(1).level, 4);
    EXPECT_EQ(nextLevelToPlay().level, 13) << "the newest truck comes first";
    // The third win leaves truck 1 without open stars, and the answer changes from a level to an
    // extra shift.
    state<GameDataSave>().SaveLevel(4);
    EXPECT_EQ(currentLevelOf(1).state, LevelState::ExtraShift);
    EXPECT_EQ(nextLevelToPlay().state, LevelState::ExtraShift);
}

TEST_F(InterfaceTest, ADragMovesTheMapAndAFlickTurnsItsPage) {
    Object& eye = world().scene().add("Camera");
    eye.add<Camera>();
    auto& map = canvas.add<MapCamera>();
    map.cam = &eye;
    map.SetCameraBounds(0, 20);
    int clicks = 0;
    addButton(canvas, "Level", {}, clicks);
    const auto drag = [&](float way, int frames) {
        // The camera moves during the drag, so its position is read anew for each point. One unit
        // of the map is 100 units of a touch.
        const auto onScreen = [&](float x) { return Vec2{x + eye.position.x * 100, 0}; };
        press(onScreen(0));
        for (int i = 1; i <= frames; i++) move(onScreen(way * float(i) / float(frames)));
        release();
    };

    drag(-400, 20);
    // 400 / 100 gives 4 units. The tolerance leaves room for the start of the drag.
    EXPECT_NEAR(eye.position.x, 4, .5);
    const float released = eye.position.x;
    steps(1);
    EXPECT_GT(eye.position.x, released) << "it glides on";
    EXPECT_FALSE(map.isMoving());
    EXPECT_EQ(clicks, 0);

    map.PanCamera(0);
    // Pages now lie 10 units apart. Both drags below cover 2 units, so by distance alone both
    // would return to 0; taking 4 frames instead of 30 is what turns the page.
    map.page = 10;
    drag(-200, 30);
    steps(1);
    EXPECT_FLOAT_EQ(eye.position.x, 0) << "a slow one goes back to the nearest page";
    drag(-200, 4);
    steps(1);
    EXPECT_FLOAT_EQ(eye.position.x, 10);

    // The finger covers 2 units in a tenth of a second at each rate: 2 moves of 1 unit at 20
    // frames, 24 moves of 1/12 at 240. A flick measured per frame instead of per second would fail
    // at one of them.
    for (const int rate : {20, 60, 240}) {  // frames a second
        SCOPED_TRACE(rate);
        map.PanCamera(0);
        state<Input>().press(0, {});
        game.step(1. / rate);
        for (int i = 1; i <= rate / 10; i++) {
            state<Input>().move(0, {eye.position.x - 20.f * float(i) / float(rate), 0});
            game.step(1. / rate);
        }
        release();
        steps(1);
        EXPECT_FLOAT_EQ(eye.position.x, 10);
    }

    // The camera still rests on page 10 from the loop. While the map is blocked, even a drag of 6
    // units leaves it there.
    map.blocked.take(map);
    drag(-600, 10);
    steps(1);
    EXPECT_FLOAT_EQ(eye.position.x, 10);
}
