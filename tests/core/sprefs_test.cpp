/*
 * Checks that SPrefs stores encrypted values by key and kind, and that a save withstands restarts,
 * lost settings, a refusing disk and a killed process. Each run opens a Game on the same folder
 * and closes it again, so what the next run reads has come from the files. The entries are in
 * save, which can't be read without its settings. The last test lets a child process play and
 * kills it at a random moment.
 */
#include "core/store/sprefs.h"

#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <functional>
#include <random>
#include <thread>

#include "core/store/cryptor.h"
#include "engine/data/data.h"
#include "engine/platform/storage.h"
#include "engine/scene/game.h"
#include "support/temp_folder.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;

/// A player's folder, and runs of the game that use it one after another.
class Save : public testing::Test {
protected:
    // Errors are counted before the Game is destroyed, so one reported while it closes isn't
    // included.
    int run(const std::function<void(Game&)>& play) const {  // returns the number of reported errors
        GameOptions options;
        options.data = folder;
        Game game(options);
        play(game);
        return game.errors();
    }

    TempFolder temp;
    // Copies the path out of temp, so it must stay declared after it.
    const fs::path folder = temp.path;
};

TEST_F(Save, KindsOfOneKeyDontSeeEachOther) {
    run([](Game&) {
        // A key has one value for each kind: the string A is absent although the int A exists.
        // Upper and lower case differ too.
        SPrefs::SetInt("A", -5);
        EXPECT_EQ(SPrefs::GetString("A", "x"), "x");
        EXPECT_EQ(SPrefs::GetFloat("A", 2), 2);
        EXPECT_FALSE(SPrefs::HasKey("a"));
        // An empty string is a value of its own; the next run must get it instead of the default
        // x.
        SPrefs::SetString("A", "");
        SPrefs::SetFloat("A", 0.1f);
        SPrefs::SetBool("A", true);
        SPrefs::SetString("long", std::string(5000, 'x') + "\n\"ü");
        SPrefs::SetBool("gone", true);
        SPrefs::DeleteKey("gone");
    });
    run([](Game&) {
        EXPECT_EQ(SPrefs::GetInt("A"), -5);
        EXPECT_EQ(SPrefs::GetString("A", "x"), "");
        EXPECT_EQ(SPrefs::GetFloat("A"), 0.1f);
        EXPECT_TRUE(SPrefs::GetBool("A"));
        EXPECT_EQ(SPrefs::GetString("long"), std::string(5000, 'x') + "\n\"ü");
        EXPECT_FALSE(SPrefs::HasKey("gone"));
        // Removes the int, string, float and bool of this key together.
        SPrefs::DeleteKey("A");
        EXPECT_FALSE(SPrefs::HasKey("A"));
        // Written past the typed setters, and still DeleteAll has to remove it.
        SPrefs::plainPreferences().set("AdToggleNew", "1");
        SPrefs::DeleteAll();
        EXPECT_FALSE(SPrefs::plainPreferences().has("AdToggleNew"));
        EXPECT_EQ(SPrefs::GetString("long"), "");
    });
}

TEST_F(Save, EntriesHaveTheFormOfTheSavesThatPlayersHave) {
    const std::string settings = R"({"ENCRYPTION_KEY": "abcdefghijklmnopqrstuvwxyz012345", "STRING_SALT": "11111111",
        "INT_SALT": "saltsalt", "FLOAT_SALT": "22222222", "BOOL_SALT": "33333333"})";
    // With fixed settings the name and content of an entry come out the same in every run and can
    // be compared with literal text. The file must be there before the first run.
    ASSERT_TRUE(writeFile(folder / "save.settings", settings));
    const std::string coins = "0aa1f6380b48bcc382786e7ced30fed401a181c0";
    run([&](Game&) {
        SPrefs::SetInt("GameTotalCoins", 800);
        EXPECT_EQ(*SPrefs::plainPreferences().find(coins), "uJD2pvIbBbw752dT0oucsQ==");
    });
    // What can't be read counts as absent, whatever is wrong with it.
    const Cryptor cryptor("abcdefghijklmnopqrstuvwxyz012345");
    // Encrypted with the key of the settings, abc can be decrypted but is no number, and
    // 99999999999 doesn't fit an int.
    for (const std::string& broken : {std::string("not Base64"), std::string("QUJD"), std::string("===="),
                                      cryptor.Encrypt("abc"), cryptor.Encrypt("99999999999"), std::string()})
        run([&](Game&) {
            SPrefs::plainPreferences().set(coins, broken);
            // Reading falls back to the default, while HasKey still sees the entry.
            EXPECT_EQ(SPrefs::GetInt("GameTotalCoins", 7), 7) << broken;
            EXPECT_TRUE(SPrefs::HasKey("GameTotalCoins"));
        });
}

TEST_F(Save, IsSetAsideWhenItsSettingsAndItsBackupAreLost) {
    EXPECT_EQ(run([](Game&) { SPrefs::SetInt("coins", 1); }), 0);
    const fs::path settings = folder / "save.settings", backup = folder / "save.backup";
    for (const fs::path& secret : {settings, backup})
        EXPECT_EQ(fs::status(secret).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    std::string first;
    ASSERT_TRUE(readFile(settings, first));
    fs::remove(settings);
    fs::remove(backup);
    // With both files gone the game reports one error, keeps the old save as save.broken-1 and
    // begins a new one, which the next runs use without errors.
    EXPECT_EQ(run([](Game&) { EXPECT_FALSE(SPrefs::HasKey("coins")); }), 1);
    EXPECT_EQ(run([](Game&) { SPrefs::SetInt("coins", 3); }), 0);
    EXPECT_EQ(run([](Game&) { EXPECT_EQ(SPrefs::GetInt("coins"), 3); }), 0);

    // A player who finds the settings again can use the first save again, and the second one's backup is kept.
    ASSERT_TRUE(writeFile(settings, first));
    fs::remove(folder / "save");
    fs::rename(folder / "save.broken-1", folder / "save");
    EXPECT_EQ(run([](Game&) { EXPECT_EQ(SPrefs::GetInt("coins"), 1); }), 0);
    EXPECT_TRUE(fs::exists(folder / "save.backup.broken-1"));
}

TEST_F(Save, IsNotReplacedWhileTheDiskRefusesIt) {
    run([](Game&) { SPrefs::SetInt("coins", 1); });
    for (const fs::path& refused : {folder / "save", folder / "save.settings"}) {
        fs::rename(refused, folder / "elsewhere");
        // A directory of the same name can't be read or written as a file, whatever rights the
        // test runs with.
        fs::create_directory(refused);
        const auto startAnew = [&](Game& game) {
            // Neither the deletion nor the new value may reach the disk in this run. The old file
            // is back before the game gets two seconds to save, and must still hold 1.
            SPrefs::DeleteAll();
            SPrefs::SetInt("coins", 2);
            fs::remove(refused);
            fs::rename(folder / "elsewhere", refused);
            game.step(2);
        };
        EXPECT_EQ(run(startAnew), 1);
        EXPECT_EQ(run([](Game&) { EXPECT_EQ(SPrefs::GetInt("coins"), 1); }), 0) << refused;
    }
}

TEST_F(Save, AKilledGameKeepsWholeFrames) {
    std::mt19937 random(7);
    for (int round = 0; round < 32; round++) {
        // Even rounds start with an empty folder, so the kill can hit the creation of the save;
        // odd ones go on with what the last kill left.
        const bool firstStart = round % 2 == 0;
        if (firstStart) {
            fs::remove_all(folder);
            fs::create_directory(folder);
        }
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t process = fork();
        if (process == 0) {
            const int errors = run([&](Game& game) {
                for (int number = SPrefs::GetInt("first") + 1; game.errors() == 0; number++) {
                    // first and last are set in one frame, with a filling of 0 to 4900 characters
                    // between them, so a half-saved frame shows as two different numbers.
                    SPrefs::SetInt("first", number);
                    SPrefs::SetString("filling", std::string(size_t(number % 50) * 100, 'x'));
                    SPrefs::SetString("last", std::to_string(number));
                    game.step(1. / 60);
                    // Sent after the step, the number tells the parent that this frame must be on
                    // the disk.
                    if (write(ends[1], &number, sizeof number) < 0) break;
                }
            });
            // Keeps the child from returning into the test framework and from running exit
            // handlers copied from the parent.
            _exit(errors);
        }
        // As long as the parent held a write end too, the reading loop below would never see the
        // end of the pipe.
        close(ends[1]);
        int status = 0, finished = 0;
        // Two rounds of every four wait for a finished frame, so that not every kill can fall into
        // the start.
        if (round % 4 > 1) ASSERT_EQ(read(ends[0], &finished, sizeof finished), sizeof finished);
        std::this_thread::sleep_for(std::chrono::microseconds(random() % (firstStart ? 50'000 : 10'000)));
        kill(process, SIGKILL);
        waitpid(process, &status, 0);
        // A child that stopped by itself has an exit code and wasn't ended by the signal.
        EXPECT_TRUE(WIFSIGNALED(status)) << "the game reported errors";
        // What was sent stays in the pipe after the child's death, so this ends with the last
        // frame it reported.
        while (read(ends[0], &finished, sizeof finished) == sizeof finished) {
        }
        close(ends[0]);

        const int errors = run([&](Game&) {
            EXPECT_EQ(SPrefs::GetString("last", "0"), std::to_string(SPrefs::GetInt("first")));
            // The save may be a frame ahead, if the kill fell between step and write, but not
            // behind.
            EXPECT_GE(SPrefs::GetInt("first"), finished);
        });
        ASSERT_EQ(errors, 0);
    }
}

}  // namespace
}  // namespace vantorel
