/*
 * Plays short generated recordings in a silent player and asks it what it played and what still
 * sounds. A test moves the player's time by passing step an absolute time in seconds, so lengths,
 * repeats and pauses are checked without waiting. The files are written before the player is
 * created over their folder. The last test uses the game's own player, which follows the game's
 * steps instead.
 */
#include "engine/sound/sounds.h"

#include <gtest/gtest.h>

#include <fstream>
#include <optional>
#include <set>

#include "engine/assets/media.h"
#include "support/game_test.h"

namespace engine {
namespace {

/// A folder with silent recordings of a known length.
class SoundsTest : public testing::Test {
protected:
    SoundsTest() {
        std::filesystem::create_directories(folder);
        // The numbered files are takes of one sound, played as "serve". The player picks fry_fast
        // itself when a loop of "fry" gets 2 as its third argument.
        for (const char* name : {"serve_1", "serve_2", "serve_3", "fry", "fry_fast"}) write(name, 1);
        std::ofstream(folder / "broken.wav") << "RIFF, and then nothing";
        sounds.emplace(folder, true);
        sounds->step(0);
    }
    ~SoundsTest() override { std::filesystem::remove_all(folder); }

    void write(const std::string& name, uint32_t seconds) {
        constexpr uint32_t rate = 8000;
        std::ofstream file(folder / (name + ".wav"), std::ios::binary);
        // Writes the lowest bytes of the value first, as WAV wants it; this relies on a
        // little-endian machine.
        auto put = [&](uint32_t value, int bytes) { file.write(reinterpret_cast<const char*>(&value), bytes); };
        file << "RIFF", put(36 + rate * seconds, 4), file << "WAVEfmt ", put(16, 4);
        // Uncompressed, one channel, 8 bits: a sample is one byte, so a second takes 8000 bytes
        // and the RIFF size is 8036.
        put(1, 2), put(1, 2), put(rate, 4), put(rate, 4), put(1, 2), put(8, 2);
        // Unsigned 8-bit samples have their middle at 128, so this is silence; zeros would be the
        // lowest level.
        file << "data", put(rate * seconds, 4), file << std::string(rate * seconds, char(128));
    }

    std::filesystem::path folder =
        std::filesystem::path(testing::TempDir()) /
        (std::string("sounds_") + testing::UnitTest::GetInstance()->current_test_info()->name());
    std::optional<Sounds> sounds;
};

TEST_F(SoundsTest, TakesNeverRepeat) {
    std::string last;
    std::set<std::string> played;
    for (int i = 1; i <= 60; i++) {
        // A second between plays keeps the rule against the same name twice at once from refusing
        // one.
        sounds->step(i);
        ASSERT_TRUE(sounds->play("serve"));
        std::string take = sounds->played().back().file;
        EXPECT_NE(take, last);
        played.insert(last = take);
    }
    EXPECT_EQ(played.size(), 3u);
}

TEST_F(SoundsTest, TheSameNameTwiceAtOnceSoundsOnce) {
    EXPECT_TRUE(sounds->play("serve"));
    sounds->step(.09);
    EXPECT_FALSE(sounds->play("serve"));
    EXPECT_TRUE(sounds->play("fry"));
    EXPECT_TRUE(sounds->play("serve", 1, Sounds::Repeat::played));
    sounds->step(.2);
    EXPECT_TRUE(sounds->play("serve"));
    // The refused play at .09 is not listed: three plays of serve and one of fry remain.
    EXPECT_EQ(sounds->played().size(), 4u);
}

TEST_F(SoundsTest, EffectsEndAndLoopsGoOnUntilStopped) {
    sounds->play("serve");
    auto slow = sounds->loop("fry");
    sounds->loop("fry", 1, 2);
    EXPECT_EQ(sounds->played().back().file, "fry_fast");
    sounds->step(.9);
    EXPECT_TRUE(sounds->playing("serve"));
    sounds->step(1.1);
    EXPECT_FALSE(sounds->playing("serve"));
    sounds->step(100);
    // The handle ends just one of the two loops; the name then ends what is left of "fry".
    sounds->stop(slow);
    EXPECT_TRUE(sounds->playing("fry"));
    sounds->stop("fry");
    EXPECT_FALSE(sounds->playing("fry"));
}

TEST_F(SoundsTest, APauseHoldsWhatSoundsButNotTheButtonsOfThePausePanel) {
    sounds->play("serve");
    sounds->step(.5);
    sounds->pause();
    sounds->play("fry");
    // Half of serve's second is left when the pause begins, so after resuming at 60 it sounds at
    // 60.4 and is over at 60.6. The fry started during the pause runs on and ends.
    sounds->step(60);
    EXPECT_TRUE(sounds->playing("serve"));
    EXPECT_FALSE(sounds->playing("fry"));
    sounds->resume();
    sounds->step(60.4);
    EXPECT_TRUE(sounds->playing("serve"));
    sounds->step(60.6);
    EXPECT_FALSE(sounds->playing("serve"));
}

TEST_F(SoundsTest, AFullMixerDropsNewSoundsAndTakesThemAgainLater) {
    int played = 0;
    // Repeat::played lets equal names sound together, so only the mixer's 16 places limit the
    // count.
    for (int i = 0; i < 20; i++) played += sounds->play("serve", 1, Sounds::Repeat::played) != 0;
    EXPECT_EQ(played, 16);
    sounds->step(2);
    EXPECT_TRUE(sounds->play("serve"));
}

TEST_F(SoundsTest, BrokenAndMissingFilesDoNoHarm) {
    write("endless", 61);
    // The new player is created after the 61-second file is written.
    sounds.emplace(folder, true);
    EXPECT_FALSE(sounds->play("endless")) << "a minute is the limit";
    EXPECT_FALSE(sounds->play("broken"));
    EXPECT_FALSE(sounds->has("absent"));
    EXPECT_TRUE(sounds->play("absent"));  // a silent player needs no files
    sounds->music("absent");
    EXPECT_EQ(sounds->currentMusic(), "absent");
    sounds->stopMusic();
    EXPECT_EQ(sounds->currentMusic(), "");
}

TEST_F(GameTest, SoundsLiveInTheGamesTime) {
    for (int tap = 0; tap < 100; tap++) {
        // If the player's time stood still, the second tap would be refused as a repeat.
        EXPECT_TRUE(sounds().play("tap")) << tap;
        steps(.2);
    }
}

}  // namespace
}  // namespace engine
