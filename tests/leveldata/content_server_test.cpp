/*
 * Fetches texts, sizes and files through the content server and checks what arrives, which error a
 * failure gives and what happens to the file on disk. A request returns a Transfer at once;
 * stepping the game moves it on, and only then is its result read. The fixture sets ContentBase to
 * a local folder, from which contentUrl() builds the addresses, while other bases and addresses
 * try the network and the refusals. The last test sets the pace of a scripted server to look into
 * a transfer halfway.
 */
#include "leveldata/content/content_server.h"

#include "core/platform.h"
#include "engine/platform/storage.h"
#include "leveldata/content/scripted_content_server.h"
#include "support/game_test.h"
#include "support/step_until.h"
#include "support/temp_folder.h"

namespace vantorel {
namespace {

struct ContentServerTest : GameTest {
    TempFolder folder;
    const std::filesystem::path copy = folder.path / "cache/copy";

    ContentServerTest() {
        // The space and the "#" test that contentUrl() escapes the folder's name, since a bare "#"
        // would begin a fragment. The secret lies beside this folder, where "../secret.txt" would
        // lead.
        writeFile(folder.path / "my content #1/sheets/a.txt", "hello");
        writeFile(folder.path / "secret.txt", "secret");
        ContentBase.set(folder.path / "my content #1");
    }
    TransferResult finish(const Transfer& transfer) {
        // Even a refused address may not answer within the call, so callers have to get here
        // before they step the game.
        EXPECT_FALSE(transfer.done());
        steps(.1);
        return transfer.result();
    }
    std::string copied() const {
        std::string text;
        readFile(copy, text);
        return text;
    }
};

TEST_F(ContentServerTest, TheLocalFolderServesTextsFilesAndSizesWithoutANetwork) {
    platform().online = false;
    const std::string url = contentUrl("sheets/a.txt");
    EXPECT_TRUE(contentServer().isReachable());
    EXPECT_EQ(finish(contentServer().getText(url)).text, "hello");
    EXPECT_EQ(finish(contentServer().getSize(url)).size, 5);
    EXPECT_TRUE(finish(contentServer().getFile(url, copy)));
    EXPECT_EQ(copied(), "hello");

    ContentBase.set("http://127.0.0.1:1");
    EXPECT_FALSE(contentServer().isReachable());
}

TEST_F(ContentServerTest, OnlyAServerOnThisComputerNeedsNoCertificate) {
    using enum TransferError;
    // Both loopback addresses are accepted and fail only when they connect, whereas plain http to
    // another machine is refused as an address.
    for (const auto& [base, error] :
         std::initializer_list<std::pair<const char*, TransferError>>{{"http://127.0.0.1:1", Connection},
                                                                      {"https://127.0.0.1:1", Connection},
                                                                      {"http://192.168.0.2", BadAddress}}) {
        ContentBase.set(base);
        const Transfer transfer = contentServer().getText(contentUrl("a"));
        stepUntil([&] { return transfer.done(); });
        EXPECT_EQ(transfer.result().error, error) << base;
    }
}

TEST_F(ContentServerTest, ALargeLocalFileIsCopiedOverSeveralFrames) {
    std::string large;
    // Counting up gives text that does not repeat in blocks, so a part copied twice or left out
    // would show.
    for (int i = 0; large.size() < 2'500'000; i++) large += std::to_string(i);
    writeFile(folder.path / "my content #1/large", large);
    const Transfer transfer = contentServer().getFile(contentUrl("large"), copy);
    steps(1. / 60);
    // After one frame, .4 of 2.5 million bytes is about 1 million, so the copy needs three frames.
    EXPECT_NEAR(transfer.progress(), .4, .01);
    EXPECT_EQ(finish(transfer).size, std::ssize(large));
    EXPECT_TRUE(copied() == large);
}

TEST_F(ContentServerTest, AFailedDownloadNamesItsErrorAndKeepsTheOldFile) {
    writeFile(copy, "old");
    const std::pair<std::string, TransferError> cases[] = {
        {contentUrl("missing"), TransferError::NotFound},
        {contentUrl("sheets"), TransferError::NotFound},
        {contentUrl("sheets/a.txt"), TransferError::TooLarge},
        {contentUrl("../secret.txt"), TransferError::BadAddress},
        {contentUrl("%2e%2e/secret.txt"), TransferError::BadAddress},
        {"file://" + (folder.path / "secret.txt").string(), TransferError::BadAddress},
        {"ftp://127.0.0.1/a", TransferError::BadAddress},
        {"http://127.0.0.1:631/a", TransferError::BadAddress},  // another program on this computer
        {"http://content.example/a", TransferError::BadAddress},
    };
    // The limit of 4 bytes is what makes "hello", with its 5, too large.
    for (const auto& [url, error] : cases) EXPECT_EQ(finish(contentServer().getFile(url, copy, 4)).error, error) << url;

    // Writing to /dev/full always fails for lack of space, and the download goes to the ".part"
    // file first. create_symlink() throws if that name exists, so the failures above must have
    // left none behind.
    std::filesystem::create_symlink("/dev/full", copy.string() + ".part");
    EXPECT_EQ(finish(contentServer().getFile(contentUrl("sheets/a.txt"), copy)).error, TransferError::Disk);

    const Transfer aborted = contentServer().getFile(contentUrl("sheets/a.txt"), copy);
    aborted.abort();
    steps(.1);
    EXPECT_EQ(aborted.result().error, TransferError::Aborted);
    EXPECT_EQ(copied(), "old");
}

TEST_F(ContentServerTest, TheScriptedServerIsSlowOrCutAndCallsOnlyLivingOwners) {
    scriptedContentServer().duration = 2;
    int calls = 0;
    const Transfer slow = contentServer().getFile(contentUrl("sheets/a.txt"), copy);
    slow.then(lastingHost(), [&](const TransferResult&) { calls++; });
    // The temporary Mortal is gone when this statement ends, so its callback must not run and
    // calls stays at 1.
    slow.then(Mortal(), [&](const TransferResult&) { calls++; });
    steps(1);
    EXPECT_NEAR(slow.progress(), .5, .05);
    steps(1.1);
    EXPECT_EQ(calls, 1);
    EXPECT_EQ(copied(), "hello");

    scriptedContentServer().cutsFiles = true;
    const Transfer cut = contentServer().getFile(contentUrl("sheets/a.txt"), copy);
    // The cut comes within 1.1, well before the full duration of 2.
    steps(1.1);
    EXPECT_EQ(cut.result().error, TransferError::Connection);
}

}  // namespace
}  // namespace vantorel
