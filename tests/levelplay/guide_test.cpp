/*
 * Puts the guide into a running level, under parents with different names and tags, and checks how
 * she acts on the level and what she plays. The parent decides her behaviour: under the camera she
 * switches instant cooking on while she exists, and under "Character" she only stands idle. Her
 * clips run although the game clock is held, but her hand waits for her intro to end. Each test
 * starts from the booted game with a level already playing.
 */
#include <set>

#include "core/session/always_alive_script.h"
#include "engine/motion/animator.h"
#include "engine/scene/world.h"
#include "engine/ui/image.h"
#include "levelplay/driver/game_controller.h"
#include "levelplay/start.h"
#include "support/whole_game_test.h"
#include "ui/guide/mask_animation_handle.h"

using namespace vantorel;

struct GuideTest : WholeGameTest {
    void SetUp() override {
        skipFirstStart();
        ASSERT_TRUE(boot());
        SPrefs::SetString("NewTruckPunjab", "Done");
        playLevel(4, 1);
    }
    // The name and the tag are set before the guide is created, so they are there when she first
    // looks at her parent.
    static MaskAnimationHandle& addGuide(const char* parentName, const char* tag = "") {
        Object& parent = world().scene().add(parentName);
        parent.name = parentName;
        parent.tag = tag;
        return engine::create("ui/guide", parent).need<MaskAnimationHandle>();
    }
    static std::string clipOf(const MaskAnimationHandle& guide) {
        return guide.object().getInChildren<Animator>()->playing();
    }
};

TEST_F(GuideTest, KeepsInstantCookingOnOnlyUnderTheCamera) {
    struct Case {
        const char *what, *tag;
        // The booster can be on for two reasons, chosen by the player or lent by an event. When
        // the guide goes, it must fall back to either of them and not simply to off, as the last
        // two cases show.
        bool chosen, lent, onWithGuide, onAfterwards;
    } cases[] = {{"elsewhere", "", false, false, false, false},
                 {"under the camera", "MainCamera", false, false, true, false},
                 {"the player's own booster", "MainCamera", true, false, true, true},
                 {"a booster that an event lent", "MainCamera", false, true, true, true}};
    steps(3);
    for (const Case& each : cases) {
        AlwaysAliveScript::instance->ThisInstaCook = each.chosen;
        AlwaysAliveScript::instance->ThisInstaCook_ForceFully = each.lent;
        GameController::instance->InstaCookBooster = each.chosen || each.lent;
        auto& guide = addGuide("Camera", each.tag);
        steps(.3);
        EXPECT_EQ(GameController::instance->InstaCookBooster, each.onWithGuide) << each.what;
        destroy(guide.object());
        steps(.1);
        EXPECT_EQ(GameController::instance->InstaCookBooster, each.onAfterwards) << each.what;
    }
    // This guide is left in place on purpose. Loading the level again destroys her together with
    // the controller whose booster she has changed, and that must not fail.
    addGuide("Camera", "MainCamera");
    playLevel(4, 1);  // she is destroyed with her level
}

TEST_F(GuideTest, PlaysARandomClipAtOnceInAPauseButNeverAsTheCharacter) {
    game.clock.holds.take(world().scene());
    std::set<std::string> clips;
    // Forty guides are enough for all six clips to turn up. A single frame is stepped for each, so
    // a clip that started late would be noticed.
    for (int i = 0; i < 40; i++) {
        const auto &guide = addGuide("Anywhere"), &character = addGuide("Character");
        steps(1. / 60);
        clips.insert(clipOf(guide));
        EXPECT_EQ(clipOf(character), "Idle");
        EXPECT_EQ(character.object().need("Figures/Ch-back").need<Image>().colour.a, 0);
    }
    EXPECT_EQ(clips, (std::set<std::string>{"Idle", "Idle_EB", "Random1", "Random2", "Random3", "Random4"}));
}

TEST_F(GuideTest, PointsOnlyAfterTheIntroAndNotBesideTapToContinue) {
    auto& guide = addGuide("Anywhere");
    // Whether the hand appears is decided at the call, so it is asked for anew each time.
    const auto showsHand = [&] {
        guide.SetOnHandAnimation();
        return guide.object().need("Hand").active();
    };
    EXPECT_FALSE(showsHand());
    steps(3);
    EXPECT_TRUE(showsHand());
    guide.isTapToContinue = true;
    EXPECT_FALSE(showsHand());
}
