// Kills a process while it downloads a pack. For a long run: KILLS=100 ./test KilledDownload
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <csignal>
#include <map>
#include <random>
#include <set>
#include <thread>

#include "engine/assets/asset_search.h"
#include "engine/platform/storage.h"
#include "leveldata/packs_fixture.h"
#include "support/kill_count.h"
#include "support/wait_for_output.h"

namespace vantorel {
namespace {

namespace fs = std::filesystem;
using Duration = std::chrono::steady_clock::duration;
// Enough files that a kill can fall between two of them, which installedVersion would then report
// as '?'.
constexpr int FilesInPack = 12;

struct KilledDownload : PacksTest {
    TempFolder content;

    /// Every file of the pack is filled with its version's letter.
    void publishVersion(char version) const {
        std::vector<ZipEntry> files(FilesInPack);
        for (size_t i = 0; i < files.size(); i++) files[i] = {"data/" + std::to_string(i), contentOf(version)};
        const std::string bytes = zip(files);
        writeFile(content.path / "pack", bytes);
        writeFile(content.path / "packs.json", listOf("pack", packInfoOf(bytes)));
    }
    static std::string contentOf(char version) { return std::string(200'000, version); }

    /// Returns the version's letter, '-' without a pack, and '?' for one that is incomplete or mixed.
    static char installedVersion() {
        const AssetSearch::Root pack = state<AssetSearch>().pack("pack");
        if (!pack) return '-';
        // Equal texts collapse into one element, so twelve whole files of one version leave
        // exactly one.
        std::set<std::string> contents;
        for (int i = 0; i < FilesInPack; i++) {
            std::string text;
            if (!readFile(pack->folder / "data" / std::to_string(i), text)) return '?';
            contents.insert(text);
        }
        // The set can't be empty here, since each read either inserted a text or returned. An
        // empty file has '\0' as its first letter and then fails the comparison by its length.
        const std::string& text = *contents.begin();
        return contents.size() == 1 && text == contentOf(text[0]) ? text[0] : '?';
    }

    /// Returns how long it took, with the cleaning up.
    Duration download() {
        const auto start = std::chrono::steady_clock::now();
        const Transfer transfer = state<PackCache>().download("pack");
        for (int frame = 0; frame < 1000 && !transfer.done(); frame++) step();
        step();
        return std::chrono::steady_clock::now() - start;
    }

    void killDownloadAfter(Duration delay) {
        TearDown();
        game.reset();  // a fork must not copy its threads
        std::array<int, 2> ends{};
        ASSERT_EQ(pipe(ends.data()), 0);
        const pid_t child = fork();
        ASSERT_GE(child, 0);
        if (child == 0) {
            restart(content.path);
            // Nothing is written to the pipe. Closing the last writing end gives the parent an end
            // of file, which tells it that the child's game has started and the download is next.
            close(ends[1]);
            download();
            // Keeps the child alive if the download ends before the kill, so that it still dies by
            // the signal.
            std::this_thread::sleep_for(std::chrono::minutes(1));
            _exit(1);
        }
        // While the parent held its own writing end open, the pipe could never reach its end of
        // file.
        close(ends[1]);
        waitForOutput(ends[0]);
        close(ends[0]);
        std::this_thread::sleep_for(delay);
        kill(child, SIGKILL);
        int status = 0;
        // Waits until the child is really gone, so that two games never use the save at once.
        waitpid(child, &status, 0);
        EXPECT_TRUE(WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL);
        restart(content.path);
    }
};

TEST_F(KilledDownload, LeavesAWholePackOrNoneAndTheNextTrySucceeds) {
    restart(content.path);
    char old = 'a';
    publishVersion(old);
    Duration usual = download();
    std::mt19937 random(3);
    std::map<std::string, int> outcomes;
    for (int round = 0; round < killCount(6); round++) {
        SCOPED_TRACE(round);
        // Even rounds start without a pack and odd ones with the last version, so the kills hit
        // both first downloads and updates.
        if (round % 2 == 0) {
            state<PackCache>().remove("pack");
            old = '-';
        }
        // The letters run from 'b' to 'u' and then start again, so two rounds in a row never share
        // one.
        const char next = char('b' + round % 20);
        publishVersion(next);
        // The delay is 0 to 129 percent of the last full download, so some kills come after its
        // usual end. Multiplying before dividing keeps the fraction.
        killDownloadAfter(usual * (random() % 130) / 100);

        const char found = installedVersion();
        ASSERT_TRUE(found == old || found == next) << found;
        outcomes[found == next ? "new" : found == '-' ? "none" : "old"]++;
        usual = download();
        ASSERT_EQ(installedVersion(), next);
        old = next;
    }
    std::printf("Packs after the kills: %d none, %d old, %d new\n", outcomes["none"], outcomes["old"], outcomes["new"]);
}

}  // namespace
}  // namespace vantorel
