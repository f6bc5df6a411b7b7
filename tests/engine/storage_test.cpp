/*
 * Puts a key-value store and its file helpers through killed processes, damaged files, a full disk
 * and several writers at once. Each test gets its own temporary folder. Values are mostly read
 * back through a second Preferences on the same path, so that what counts is the file and not the
 * memory of the first. Where a process has to die or compete, the test forks a child, which ends
 * by a signal or _exit and does not return into the test runner.
 */
#include "engine/platform/storage.h"

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <csignal>
#include <cstdlib>
#include <map>
#include <random>
#include <thread>
#include <vector>

#include "support/full_disk.h"
#include "support/wait_for_output.h"

namespace {

namespace fs = std::filesystem;
using engine::Preferences;
using Values = std::map<std::string, std::string>;

class Storage : public testing::Test {
protected:
    Storage() {
        std::string name = fs::temp_directory_path() / "storage-XXXXXX";
        // mkdtemp replaces the X letters in place, so it needs the string's own writable buffer.
        folder = mkdtemp(name.data());
        // The inner folder does not exist yet, so opening the store has to create it. Its name
        // holds characters with a meaning in URIs: read as one, the path would end at the # sign.
        file = folder / "made #1 100%25?" / "preferences";
    }
    ~Storage() override { fs::remove_all(folder); }

    static Values valuesOf(const Preferences& preferences) {
        Values values;
        preferences.each([&](const std::string& key, const std::string& value) { values[key] = value; });
        return values;
    }
    Values stored() const { return valuesOf(Preferences(file)); }

    template <class Work>
    static pid_t startProcess(Work work) {
        const pid_t process = fork();
        if (process != 0) return process;
        work();
        // Leaving with _exit skips the fixture's destructor, which would delete the folder that
        // the parent still uses.
        _exit(0);
    }

    fs::path folder, file;
};

TEST_F(Storage, KeepsWhatWasSetLast) {
    // The explicit length keeps the zero byte from ending the text after "a". The byte \xff is not
    // valid UTF-8 either, so keys and values must be stored as plain bytes.
    const std::string bytes("a\0'\xff\n", 5);
    {
        Preferences preferences(file);
        preferences.set("gone", "1");
        EXPECT_TRUE(preferences.flush());
        preferences.clear();
        preferences.set("removed", "2");
        preferences.set("coins", "3");
        preferences.set("coins", "4");
        preferences.set("", "");
        preferences.set(bytes, bytes);
        // No flush follows, so the destructor has to write these changes when the block ends.
        preferences.remove("removed");
        EXPECT_EQ(*preferences.find("coins"), "4");
        EXPECT_FALSE(preferences.has("gone"));
    }
    EXPECT_EQ(stored(), (Values{{"", ""}, {"coins", "4"}, {bytes, bytes}}));
}

TEST_F(Storage, AKilledProcessLosesNothingThatWasFlushed) {
    std::mt19937 random(7);
    int flushed = 0;
    for (int round = 0; round < 30; round++) {
        int ends[2];
        ASSERT_EQ(pipe(ends), 0);
        const pid_t process = startProcess([&] {
            Preferences preferences(file);
            for (int number = flushed + 1;; number++) {
                preferences.set("first", std::to_string(number));
                // The size varies from 0 to 49,000 bytes, so kills meet short and long writes. The
                // equal numbers around it show whether a flush was stored whole.
                preferences.set("filling", std::string(static_cast<size_t>(number % 50) * 1000, 'x'));
                preferences.set("last", std::to_string(number));
                // A number is sent only after its flush succeeded, so what the parent reads from
                // the pipe must be in the file.
                if (!preferences.flush() || write(ends[1], &number, sizeof number) < 0) _exit(1);
            }
        });
        // While the parent held this end open, the read loop below would wait forever instead of
        // seeing the end of the pipe.
        close(ends[1]);
        // Odd rounds let the child report first; even rounds may kill it before it has even
        // created the file.
        if (round % 2) waitForOutput(ends[0]);
        std::this_thread::sleep_for(std::chrono::microseconds(random() % 20'000));
        kill(process, SIGKILL);
        int status = 0;
        waitpid(process, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status)) << "a flush failed";
        // Empties the pipe, which leaves the last reported number in flushed.
        while (read(ends[0], &flushed, sizeof flushed) == sizeof flushed) {
        }
        close(ends[0]);

        const Preferences preferences(file);
        ASSERT_EQ(preferences.setAside(), "");
        const Values values = valuesOf(preferences);
        if (flushed == 0 && values.empty()) continue;
        ASSERT_EQ(values.at("first"), values.at("last"));
        // The file may be ahead: a child killed between flush and report can leave 13 stored with
        // 12 reported. The next round counts on from the stored number.
        ASSERT_GE(std::stoi(values.at("last")), flushed);
        flushed = std::stoi(values.at("last"));
    }
    EXPECT_GT(flushed, 0);
}

TEST_F(Storage, SetsABrokenFileAside) {
    {
        Preferences preferences(file);
        for (int key = 0; key < 500; key++) preferences.set(std::to_string(key), std::string(100, 'x'));
    }
    std::string whole;
    ASSERT_TRUE(engine::readFile(file, whole));

    const fs::path foreign = folder / "foreign";
    sqlite3* database = nullptr;
    sqlite3_open(foreign.c_str(), &database);
    sqlite3_exec(database, "CREATE TABLE notes (text)", nullptr, nullptr, nullptr);
    sqlite3_close(database);
    std::string foreignText;
    ASSERT_TRUE(engine::readFile(foreign, foreignText));

    int number = 0;
    // The cases are an empty file, one cut in half, one shorter than SQLite's 100-byte header,
    // plain text, and an intact database with a foreign table. Each is set aside under the next
    // free number, so earlier copies stay.
    for (const std::string& broken :
         {std::string(), whole.substr(0, whole.size() / 2), whole.substr(0, 50), std::string(9000, 'x'), foreignText}) {
        SCOPED_TRACE(++number);
        ASSERT_TRUE(engine::writeFile(file, broken));
        {
            Preferences preferences(file);
            EXPECT_EQ(preferences.setAside(), file.string() + ".broken-" + std::to_string(number));
            std::string kept;
            EXPECT_TRUE(engine::readFile(preferences.setAside(), kept));
            EXPECT_TRUE(kept == broken);
            EXPECT_EQ(valuesOf(preferences), Values());
            preferences.set("coins", "1");
            EXPECT_TRUE(preferences.flush());
        }
        EXPECT_EQ(stored(), (Values{{"coins", "1"}}));
    }
}

TEST_F(Storage, NoChangesOfABrokenFileReachTheNextOne) {
    const pid_t process = startProcess([&] {
        Preferences preferences(file);
        preferences.set("old", "1");
        preferences.flush();
        // The kill skips the destructor, so SQLite's write-ahead log stays beside the file with
        // the change in it.
        raise(SIGKILL);
    });
    waitpid(process, nullptr, 0);
    ASSERT_TRUE(fs::exists(file.string() + "-wal"));
    // Left in place, the log of the emptied file could bring "old" into its successor; it has to
    // move along with the broken file.
    fs::resize_file(file, 0);
    EXPECT_EQ(stored(), Values());
    EXPECT_TRUE(fs::exists(file.string() + ".broken-1-wal"));
}

TEST_F(Storage, ChangesWaitWhileTheDiskIsFull) {
    Preferences(file).set("coins", "1");
    Preferences openedBefore(file);
    {
        const FullDisk full;
        openedBefore.set("level", "2");
        // A failed flush keeps the change in memory, and the same object writes it once the block
        // has ended and space is back.
        EXPECT_FALSE(openedBefore.flush());
        EXPECT_FALSE(engine::writeFile(folder / "text", "new"));
    }
    EXPECT_TRUE(openedBefore.flush());
    EXPECT_EQ(stored(), (Values{{"coins", "1"}, {"level", "2"}}));
}

TEST_F(Storage, AFullDiskStillShowsWhatItHolds) {
    Preferences(file).set("coins", "1");
    std::unique_ptr<Preferences> preferences;
    {
        const FullDisk full;
        preferences = std::make_unique<Preferences>(file);
        EXPECT_EQ(valuesOf(*preferences), (Values{{"coins", "1"}}));
        preferences->set("level", "2");
        EXPECT_FALSE(preferences->flush());
    }
    // Another object writes while "level" still waits. The later flush must add its own change and
    // not put back the state it read at opening, or tickets would be lost.
    Preferences(file).set("tickets", "3");
    EXPECT_TRUE(preferences->flush());
    EXPECT_EQ(stored(), (Values{{"coins", "1"}, {"level", "2"}, {"tickets", "3"}}));
}

TEST_F(Storage, ProcessesShareAFile) {
    std::vector<pid_t> processes;
    for (int number = 0; number < 6; number++) {
        processes.push_back(startProcess([&] {
            Preferences preferences(file);
            for (int value = 1; value <= 50; value++) {
                preferences.set(std::to_string(number), std::to_string(value));
                // Six processes flush 50 times each, so they often meet at the lock; a busy file
                // must lead to waiting, not to failure or to being set aside.
                if (!preferences.flush()) _exit(1);
            }
            if (!preferences.setAside().empty()) _exit(2);
        }));
    }
    for (const pid_t process : processes) {
        int status = 0;
        waitpid(process, &status, 0);
        EXPECT_EQ(status, 0);
    }
    EXPECT_EQ(stored(), (Values{{"0", "50"}, {"1", "50"}, {"2", "50"}, {"3", "50"}, {"4", "50"}, {"5", "50"}}));
}

TEST_F(Storage, WritesAFileWholeOrNotAtAll) {
    const fs::path target = folder / "texts" / "letter";
    std::string text = "kept";
    for (const fs::path& unreadable : {target, folder, fs::path("/proc/self/mem")})  // the last one opens, and fails
        EXPECT_FALSE(engine::readFile(unreadable, text)) << unreadable;
    EXPECT_EQ(text, "kept");
    ASSERT_TRUE(engine::writeFile(target, "long old text"));
    // Overwriting in place without cutting the file would leave "newg old text". The third
    // argument leaves the file to its owner alone, although it existed before without it.
    ASSERT_TRUE(engine::writeFile(target, "new", true));
    EXPECT_TRUE(engine::readFile(target, text));
    EXPECT_EQ(text, "new");
    EXPECT_EQ(fs::status(target).permissions(), fs::perms::owner_read | fs::perms::owner_write);

    EXPECT_FALSE(engine::writeFile(target / "below a file", "text"));
    EXPECT_FALSE(engine::writeFile(folder / "texts", "text"));
    // Only "texts" may be here: a temporary file left by the failed write onto that folder would
    // lie beside it.
    EXPECT_EQ(std::distance(fs::directory_iterator(folder), {}), 1) << "a failed write leaves nothing behind";
}

TEST_F(Storage, FindsTheFoldersOfTheUser) {
    const char* home = std::getenv("HOME");
    // Copied because setenv may invalidate the pointer that getenv returned.
    const std::string before = home ? home : "";
    setenv("HOME", folder.c_str(), 1);
    setenv("XDG_DATA_HOME", (folder / "data").c_str(), 1);
    // A relative path does not count, so the cache falls back to .cache in the home folder.
    setenv("XDG_CACHE_HOME", "not/absolute", 1);
    const engine::Folders folders = engine::Folders::ofUser("game");
    EXPECT_EQ(folders.data, folder / "data" / "game");
    EXPECT_EQ(folders.cache, folder / ".cache" / "game");
    for (const fs::path& each : {folders.data, folders.cache})
        EXPECT_EQ(fs::status(each).permissions(), fs::perms::owner_all) << each;
    unsetenv("XDG_DATA_HOME");
    unsetenv("XDG_CACHE_HOME");
    setenv("HOME", before.c_str(), 1);
}

}  // namespace
