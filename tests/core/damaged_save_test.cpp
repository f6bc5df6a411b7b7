// Whatever happens to the save's files, the player continues with real progress and gets a notice.
#include <gtest/gtest.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <fstream>
#include <random>

#include "core/store/save_files.h"
#include "core/store/sprefs.h"
#include "engine/scene/game.h"
#include "support/full_disk.h"
#include "support/temp_folder.h"

using namespace vantorel;
namespace fs = std::filesystem;

namespace {

std::string contents(const fs::path& file) {
    std::string text;
    readFile(file, text);
    return text;
}
void overwrite(const fs::path& file, const std::string& text) { std::ofstream(file, std::ios::binary) << text; }
// A position past the end makes at() throw, so a wrong offset fails the test instead of flipping
// nothing. Bit 0 is the lowest: bit 2 gives the mask 4.
void flipBit(const fs::path& file, size_t byte, int bit = 0) {
    std::string text = contents(file);
    text.at(byte) ^= char(1 << bit);
    overwrite(file, text);
}

// Each test gets a fresh fixture with two finished saves, "good" and "other", and works on
// "player", a copy of the good one that reset() renews. The paths are initialized in the order of
// their declaration, so temp must stay first and folder must stay ahead of the three files in it.
struct DamagedSave : testing::Test {
    static constexpr int Values = 120;  // enough for several database pages
    TempFolder temp;
    const fs::path folder = temp.path / "player", good = temp.path / "good", other = temp.path / "other";
    const fs::path save = folder / "save", key = folder / "save.settings", backup = folder / "save.backup";

    static GameOptions in(const fs::path& data) {
        GameOptions options;
        options.data = data;
        return options;
    }
    // The values are consecutive, so a mixture of two runs shows: progress 7 gives value0 = 7 up
    // to value119 = 126.
    static void writeProgress(int progress) {
        for (int i = 0; i < Values; i++) SPrefs::SetInt("value" + std::to_string(i), progress + i);
    }
    /// Returns 0 for a fresh save, and -1 when the values don't belong together.
    static int readProgress() {
        // value0 decides what the others must be. With value0 = 7, value3 has to be 10; an 8
        // there, left over from progress 5, gives -1. With value0 = 0 all must be 0, not 0 + i.
        const int progress = SPrefs::GetInt("value0");
        for (int i = 0; i < Values; i++)
            if (SPrefs::GetInt("value" + std::to_string(i)) != (progress ? progress + i : 0)) return -1;
        return progress;
    }
    // The game is destroyed on return, so the folder is copied or damaged only when no game is
    // running in it.
    static void playTo(int progress, const fs::path& data) {
        Game game(in(data));
        writeProgress(progress);
    }

    // The second run in "good" makes a stale copy recognizable, as it would read 5 instead of 7.
    // The other player's values start at 1000, beyond the 126 that the good save reaches.
    DamagedSave() {
        playTo(5, good);
        playTo(7, good);
        playTo(1000, other);
        reset();
    }
    // Everything goes first, because fs::copy fails on files that exist already, and files kept
    // from an earlier round would satisfy isKept().
    void reset() {
        fs::remove_all(folder);
        fs::copy(good, folder);
    }
    void takeFromOtherPlayer(const char* name) { overwrite(folder / name, contents(other / name)); }

    /// Starts the game, and checks that what is played next is saved and gives no further notice.
    SaveProblem expectStartWith(int progress) {
        SaveProblem problem;
        {
            Game game(in(folder));
            EXPECT_EQ(readProgress(), progress);
            problem = state<SaveFiles>().problem();
            // A notice outlives a game that never acknowledged it, so without this the second
            // start couldn't expect None.
            state<SaveFiles>().acknowledgeProblem();
            writeProgress(50);
        }
        // The first game has to be gone before this one opens the same folder. Callers can rely on
        // the folder holding progress 50 afterwards.
        Game game(in(folder));
        EXPECT_EQ(readProgress(), 50);
        EXPECT_EQ(state<SaveFiles>().problem(), SaveProblem::None);
        return problem;
    }
    // Compares contents and not names, so it holds whatever name the game gives to a file it sets
    // aside.
    bool isKept(const std::string& text) const {
        return std::ranges::any_of(fs::directory_iterator(folder),
                                   [&](const auto& file) { return contents(file) == text; });
    }

    // The actions look at the files only when applied, so reset() has to come first each time.
    // None of them touches the backup; the tests count on it still holding progress 7.
    struct Damage {
        const char* name;
        std::function<void()> apply;
    };
    const std::vector<Damage> damages = {
        {"save emptied", [this] { overwrite(save, ""); }},
        {"save cut in its header", [this] { fs::resize_file(save, 50); }},
        {"save cut in half", [this] { fs::resize_file(save, fs::file_size(save) / 2); }},
        {"save zeroed", [this] { overwrite(save, std::string(fs::file_size(save), '\0')); }},
        {"save missing", [this] { fs::remove(save); }},
        {"bit flipped in a value", [this] { flipBit(save, contents(save).rfind("==") - 5); }},
        {"bit flipped in a name", [this] { flipBit(save, contents(save).rfind("==") - 23); }},
        {"save marked read-only", [this] { flipBit(save, 18, 2); }},
        {"another player's save", [this] { takeFromOtherPlayer("save"); }},
        {"key file emptied", [this] { overwrite(key, ""); }},
        {"key file cut", [this] { fs::resize_file(key, 40); }},
        {"key file missing", [this] { fs::remove(key); }},
        {"key changed", [this] { flipBit(key, contents(key).find("ENCRYPTION_KEY") + 20); }},
        {"salt changed", [this] { flipBit(key, contents(key).find("INT_SALT") + 14); }},
        {"another player's key file", [this] { takeFromOtherPlayer("save.settings"); }},
        {"both missing", [this] { fs::remove(save), fs::remove(key); }},
        {"both overwritten", [this] { overwrite(save, "junk"), overwrite(key, "junk"); }},
        {"save missing, another key file", [this] { fs::remove(save), takeFromOtherPlayer("save.settings"); }},
    };
};

}  // namespace

TEST_F(DamagedSave, ContinuesFromTheBackupAndKeepsTheDamagedFiles) {
    for (const Damage& damage : damages) {
        SCOPED_TRACE(damage.name);
        reset();
        damage.apply();
        // Collected before the game starts, since the recovery replaces these files. A file that
        // is missing or still equal to the good one has nothing worth keeping; after "save
        // missing" the list is empty.
        std::vector<std::string> damaged;
        for (const fs::path& file : {save, key})
            if (fs::exists(file) && contents(file) != contents(good / file.filename()))
                damaged.push_back(contents(file));
        EXPECT_EQ(expectStartWith(7), SaveProblem::Restored);
        for (const std::string& text : damaged) EXPECT_TRUE(isKept(text));
    }
}

TEST_F(DamagedSave, StartsAfreshWhenTheBackupIsDamagedToo) {
    for (const Damage& damage : damages) {
        SCOPED_TRACE(damage.name);
        reset();
        damage.apply();
        // With neither the save nor the backup usable, progress 0 with Lost tells a fresh start
        // from a backup that was restored.
        flipBit(backup, fs::file_size(backup) - 10);
        const std::string damagedBackup = contents(backup);
        EXPECT_EQ(expectStartWith(0), SaveProblem::Lost);
        EXPECT_TRUE(isKept(damagedBackup));
    }
}

TEST_F(DamagedSave, NoFlippedBitChangesTheProgress) {
    // The fixed seed repeats the same flips in each run. Rounds 0 to 59 go through bytes 10 to 69
    // one by one, and the loop ends at the first failure.
    std::mt19937 random(3);
    for (size_t round = 0; round < 120 && !HasFailure(); round++) {
        reset();
        const size_t byte = round < 60 ? round + 10 : random() % fs::file_size(save);  // the header, then anywhere
        SCOPED_TRACE(byte);
        flipBit(save, byte, int(random() % 8));
        expectStartWith(7);  // a flip in unused space needs no notice
    }
}

TEST_F(DamagedSave, ADamagedBackupIsReplacedSilently) {
    overwrite(backup, "junk");
    EXPECT_EQ(expectStartWith(7), SaveProblem::None);
    // The folder now has progress 50 from the check above. With the save gone, only a backup
    // rewritten since then can supply it.
    fs::remove(save);
    EXPECT_EQ(expectStartWith(50), SaveProblem::Restored);
}

TEST_F(DamagedSave, TheBackupFollowsARunningGameAndOutlivesALostLog) {
    const fs::path killed = temp.path / "killed";
    {
        Game game(in(folder));
        // The backup is up to date once its revision has reached that of the preferences.
        const auto revision = [&] { return SaveBackup::parse(contents(backup))->revision; };
        for (int progress : {8, 9}) {
            writeProgress(progress);
            SPrefs::SetInt("only at " + std::to_string(progress), 1);
            SPrefs::DeleteKey("only at " + std::to_string(progress - 1));
            game.step(SaveFiles::BackupInterval);
            // Gives the backup at least 60 seconds in pauses of a millisecond, while step(0) keeps
            // the game going without advancing its time.
            for (int wait = 0; wait < 60'000 && revision() < SPrefs::plainPreferences().revision(); wait++) {
                usleep(1000);
                game.step(0);
            }
        }
        // Copied while the game still runs, as a killed process would leave the files. What the
        // game writes on closing goes to the old folder, which is then thrown away.
        fs::copy(folder, killed);
    }
    fs::remove_all(folder);
    fs::rename(killed, folder);
    fs::resize_file(folder / "save-wal", 100);  // the database alone is intact, but has the progress of the last run
    // The database alone would give 7, so 9 can only come from the backup.
    EXPECT_EQ(expectStartWith(9), SaveProblem::Restored);
    Game game(in(folder));
    // The backup made at progress 8 held this key. Its absence shows that later backups take over
    // deletions too.
    EXPECT_FALSE(SPrefs::HasKey("only at 8"));
    EXPECT_TRUE(SPrefs::HasKey("only at 9"));
}

TEST_F(DamagedSave, DeletedProgressDoesNotComeBack) {
    {
        Game game(in(folder));
        writeProgress(8);
        game.step(0);
        SPrefs::DeleteAll();
        SPrefs::SetInt("new player", 1);
    }
    fs::remove(save);
    // Restored, not Lost: the 0 has to come from a backup that followed the deletion, and not from
    // the old progress 7 or 8.
    EXPECT_EQ(expectStartWith(0), SaveProblem::Restored);
}

TEST_F(DamagedSave, AFullDiskPostponesTheRecovery) {
    overwrite(save, "junk");
    {
        // Declared before the game and so destroyed after it, which keeps the disk full while the
        // game closes too.
        const FullDisk full;
        Game game(in(folder));
        EXPECT_EQ(state<SaveFiles>().problem(), SaveProblem::Unavailable);
        // This progress is given up. Were it to reach the backup, the start below would find 1
        // instead of 7.
        writeProgress(1);
        game.step(SaveFiles::BackupInterval);
    }
    EXPECT_EQ(expectStartWith(7), SaveProblem::Restored);
}

TEST_F(DamagedSave, AKillDuringTheRecoveryLosesNeitherProgressNorNotice) {
    std::mt19937 random(9);
    for (const Damage& damage : damages) {
        SCOPED_TRACE(damage.name);
        reset();
        damage.apply();
        // The child starts the recovery and then waits in pause() until it is killed, so it never
        // returns into the test runner. It doesn't acknowledge the notice, which therefore must
        // still be there at the next start.
        const pid_t child = fork();
        if (child == 0) {
            Game game(in(folder));
            state<SaveFiles>();
            game.step(0);
            pause();
        }
        // Up to 20 milliseconds, so that the kill can hit before, during or after the recovery.
        usleep(random() % 20'000);
        kill(child, SIGKILL);
        // The child must be gone before the parent opens the same folder.
        waitpid(child, nullptr, 0);
        EXPECT_EQ(expectStartWith(7), SaveProblem::Restored);
    }
}
