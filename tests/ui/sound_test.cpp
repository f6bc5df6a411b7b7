// Which sounds and tunes are played, and when.
#include "core/session/always_alive_script.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "engine/assets/media.h"
#include "engine/loading/scenes.h"
#include "support/game_test.h"
#include "support/written_files.h"
#include "ui/sound/sound_manager.h"

namespace vantorel {
namespace {

// Works on scenes without content, so that they bring no sounds of their own. The destructor
// deletes the folder while the game, whose options hold its path, still exists.
struct SoundManagerTest : GameTest {
    SoundManagerTest()
        : GameTest(withFiles({{"scenes/MainScene.xml", "<scene/>"},
                              {"scenes/LevelScene.xml", "<scene/>"},
                              {"scenes/gameplay.xml", "<scene/>"},
                              {"scenes/other.xml", "<scene/>"}})) {}
    ~SoundManagerTest() override { std::filesystem::remove_all(game.options.assets); }

    /// What has sounded since the last question.
    static std::string played() {
        std::string all;
        for (const auto& played : sounds().played()) all += (all.empty() ? "" : " ") + played.name;
        sounds().forget();
        return all;
    }
};

TEST_F(SoundManagerTest, TheSameClipTwiceInARowSoundsOnce) {
    const std::string tap = SoundManager::UITap, booster = SoundManager::BoosterTap;
    auto play = [](const std::string& clip, auto filter) { SoundManager::PlayGameplayAudios(clip, 1, filter); };
    play(tap, SoundManager::ApplyDuplicateFilter);
    play(tap, SoundManager::ApplyDuplicateFilter);
    EXPECT_EQ(played(), "ui_tap");
    play(tap, SoundManager::DontApplyAnyFilter);
    // A different clip in between makes the tap new again, and so does a pause of .2 s.
    play(booster, SoundManager::ApplyDuplicateFilter);
    play(tap, SoundManager::ApplyDuplicateFilter);
    EXPECT_EQ(played(), "ui_tap booster_tap ui_tap");
    steps(.2);
    play(tap, SoundManager::ApplyDuplicateFilter);
    EXPECT_EQ(played(), "ui_tap");
}

TEST_F(SoundManagerTest, StoppingAClipLeavesItsOthers) {
    // The filter is off because it would drop the second clip and leave just one to stop. Each
    // stop then ends one of the two.
    for (int i = 0; i < 2; i++)
        SoundManager::PlayGameplayAudios(SoundManager::MumbaiEggFry1, 1, SoundManager::DontApplyAnyFilter);
    SoundManager::StopGameplayAudio(SoundManager::MumbaiEggFry1);
    EXPECT_TRUE(sounds().playing(SoundManager::MumbaiEggFry1));
    SoundManager::StopGameplayAudio(SoundManager::MumbaiEggFry1);
    EXPECT_FALSE(sounds().playing(SoundManager::MumbaiEggFry1));
}

TEST_F(SoundManagerTest, InstaCookHurriesWhatCooks) {
    auto& player = world().kept().add("Player").add<AlwaysAliveScript>();
    player.ThisInstaCook = true;
    SoundManager::PlayGameplayAudios(SoundManager::GujaratJalebi);
    SoundManager::PlayGameplayAudios(SoundManager::UITap);
    EXPECT_EQ(played(), "gujarat_jalebi_fast ui_tap");
    // The caller keeps using the plain name; stopping has to find the fast version that was
    // started for it.
    SoundManager::StopGameplayAudio(SoundManager::GujaratJalebi);
    EXPECT_FALSE(sounds().playing("gujarat_jalebi_fast"));
}

TEST_F(SoundManagerTest, TheSwitchesAreStoredAndActAtOnce) {
    SoundManager::ChangeSound(0);
    SoundManager::PlayGameplayAudios(SoundManager::UITap, 1, SoundManager::DontApplyAnyFilter);
    EXPECT_EQ(played(), "");
    // Reading with a default of 1 proves that the 0 is stored: a missing entry would give 1.
    EXPECT_EQ(SPrefs::GetFloat(DBKeys::SoundVolume, 1), 0);
    SoundManager::ChangeSound(1);
    SoundManager::PlayGameplayAudios(SoundManager::CommonTap);
    EXPECT_EQ(played(), "common_tap");
    SPrefs::SetFloat(DBKeys::SoundVolume, .4f);  // from the time when there were sliders
    EXPECT_EQ(SoundManager::SoundVolume(), 1);
    world().scene().add("Sound").add<SoundManager>();  // as at the next start
    // The new SoundManager has replaced the stored .4 by the 1 that SoundVolume already gave for
    // it.
    EXPECT_EQ(SPrefs::GetFloat(DBKeys::SoundVolume), 1);
}

TEST_F(SoundManagerTest, EachSceneBeginsItsMusic) {
    world().scene().add("Sound").add<SoundManager>();
    auto musicIn = [](const char* scene) {
        state<Scenes>().open(scene);
        return sounds().currentMusic();
    };
    EXPECT_EQ(musicIn("MainScene"), "tune_map");
    EXPECT_EQ(musicIn("LevelScene"), "tune_map");
    EXPECT_EQ(musicIn("gameplay"), "tune_level");
    // A scene without a tune of its own ends the music of the scene before.
    EXPECT_EQ(musicIn("other"), "");
    SoundManager::ChangeMusic(0);
    EXPECT_EQ(musicIn("MainScene"), "");
    // No scene is opened here: switching the music on has to start the tune of the scene the
    // player is in.
    SoundManager::ChangeMusic(1);
    EXPECT_EQ(sounds().currentMusic(), "tune_map");
}

TEST(Clips, AreNamedLikeTheirFiles) {
    // A capital begins a word, and so does a digit after a letter. A run of capitals stays
    // together up to the one before a small letter, so UITap splits into UI and Tap. Underscores
    // already there are kept, and a double one becomes single.
    const std::pair<std::string, const char*> clips[]{
        {SoundClip("CoinEffectMoveSound"), "coin_effect_move_sound"},
        {SoundClip("Combo3"), "combo_3"},
        {SoundClip("GujaratDabeliFry1"), "gujarat_dabeli_fry_1"},
        {SoundClip("PICKPLATE_LID_TAP_1"), "pickplate_lid_tap_1"},
        {SoundClip("lavaQuestFallInPit"), "lava_quest_fall_in_pit"},
        {SoundClip("UITap"), "ui_tap"},
        {SoundClip("REDCHEST__SPARKLE_GO_TO_PANEL"), "redchest_sparkle_go_to_panel"},
    };
    for (const auto& [name, file] : clips) EXPECT_EQ(name, file);
}

}  // namespace
}  // namespace vantorel
