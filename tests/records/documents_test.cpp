// The requests of `Documents`, and the store on the device. tests/server/conformance_test.cpp has what every store
// does.
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "engine/platform/storage.h"
#include "support/documents_fixture.h"
#include "support/full_disk.h"

using namespace test_documents;

namespace {

// A base of its own and listed first, because bases are constructed in that order and
// `DocumentsFixture` needs the finished store.
struct OnThisDevice {
    StoreUnderTest embedded{StoreKind::Embedded};
};
struct DocumentsTest : OnThisDevice, DocumentsFixture {
    DocumentsTest() : DocumentsFixture(embedded) {}
};

}  // namespace

TEST_F(DocumentsTest, ATransactionThatMeetsAChangeEachTimeGivesUp) {
    const DocumentPath counter = Teams / "counter";
    const auto rival = store.client();
    int decisions = 0;
    const auto decide = [&](const std::vector<Document>&) {
        decisions++;
        // Changes the document between the transaction's read and its commit, so each attempt is
        // out of date when it arrives.
        rival->merge(counter, {{"Likes", increment(1)}});
        return Batch().merge(counter, {{"Ticket", 0}});
    };
    EXPECT_EQ(replyTo([&](auto done) { ann.transact(owner, {counter}, decide, done); }).error, Error::Conflict);
    // After seven attempts the conflict is reported. No `Ticket` was written, so none of the
    // batches got through.
    EXPECT_EQ(decisions, 7);
    EXPECT_FALSE(read(bob, counter).fields.has("Ticket"));
}

TEST_F(DocumentsTest, ABadLineLosesNoWrites) {
    // While offline, a read fails with an error, but writes are held back and their callbacks
    // wait.
    ann.offline = true;
    std::string order;
    ann.commit(owner, Batch().set(Teams / "t", {{"Score", 1}}),
               [&](const Reply& reply) { order += reply ? "set " : "failed "; });
    ann.commit(owner, Batch().update(Teams / "t", {{"Score", increment(1)}}),
               [&](const Reply& reply) { order += reply ? "update " : "failed "; });
    ann.get(owner, Teams / "t", [&](const Reply& reply, const Document&) { order += reply ? "get " : "offline "; });
    steps(1);
    EXPECT_EQ(order, "offline ");
    EXPECT_FALSE(read(bob, Teams / "t").exists());
    ann.offline = false;
    steps(.1);
    EXPECT_EQ(order, "offline set update ");
    // The order of the held writes matters: the set gives 1, and the increment makes it 2.
    EXPECT_EQ(read(bob, Teams / "t")["Score"], 2);

    // A refused write differs from a missing line: it is reported as `Failed` and not tried again,
    // so the document stays.
    ann.failures = 1;
    EXPECT_EQ(write(ann, Batch().remove(Teams / "t")), Error::Failed);
    EXPECT_TRUE(read(bob, Teams / "t").exists());
}

TEST_F(DocumentsTest, ADestroyedOwnerIsNotCalledBackButItsWritesHappen) {
    auto panel = std::make_unique<Mortal>();
    std::string calls;
    // Accepts whatever arguments a callback gets, so one helper serves the five kinds of request.
    // `name` is copied because the callback outlives the call.
    const auto note = [&](const char* name) { return [&calls, name](const auto&...) { calls += name; }; };
    ann.get(*panel, Teams / "a", note("get "));
    ann.get(*panel, std::vector{Teams / "a"}, note("getAll "));
    ann.find(*panel, Query(Teams), note("find "));
    ann.commit(*panel, Batch().set(Teams / "a", {{"N", 1}}), note("commit "));
    // The owner dies before the decision is due, so even `decide` must not be called.
    ann.transact(*panel, {Teams / "b"}, [&](const auto&) { return calls += "decide ", Batch(); }, note("undecided "));
    auto deciding = std::make_unique<Mortal>();
    // Here the owner dies inside the decision. The batch it returns is still written, but the
    // final callback is dropped.
    const auto decideAndDie = [&](const auto&) { return deciding.reset(), Batch().set(Teams / "c", {{"N", 1}}); };
    ann.transact(*deciding, {Teams / "c"}, decideAndDie, note("decided "));
    panel.reset();
    steps(.5);
    EXPECT_EQ(calls, "");
    // `a` comes from the commit and `c` from the decision made in time.
    EXPECT_EQ(ids(bob, Query(Teams)), "a c ");
}

TEST_F(DocumentsTest, RoutinesAwaitRequests) {
    const DocumentPath team = Teams / "t";
    const auto addOne = [&](const std::vector<Document>& found) {
        return Batch().set(team, {{"N", found[0]["N"].asInt() + 1}});
    };
    bool finished = false;
    run(owner, [&]() -> Routine {
        // An update needs an existing document, whereas the set after it creates one.
        Reply reply = co_await ann.update(team, {{"N", 1}});
        EXPECT_EQ(reply.error, Error::Missing);
        co_await ann.set(team, {{"N", 1}});
        // Reads 1 and writes 2, which the next request confirms.
        reply = co_await ann.transact({team}, addOne);
        EXPECT_TRUE(reply);
        const auto [read, document] = co_await ann.get(team);
        EXPECT_EQ(document["N"], 2);
        const auto all = co_await ann.find(Query(Teams));
        EXPECT_EQ(all.value.size(), 1u);
        ann.offline = true;
        const auto failed = co_await ann.get(std::vector{team});
        EXPECT_EQ(failed.reply.error, Error::Offline);
        finished = true;
    });
    steps(1);
    // A routine that hung at one of its requests would fail no check inside it, so its end is
    // checked here.
    EXPECT_TRUE(finished);

    // The decision may refer to the routine's locals, so a stopped routine must not be asked for it.
    run(owner, [&]() -> Routine { co_await bob.transact({team}, addOne); }).stop();
    steps(.5);
    // Still 2: the stopped transaction wrote nothing.
    EXPECT_EQ(read(bob, team)["N"], 2);
}

struct StoredDocumentsTest : DocumentsTest {
    // The process id keeps test runs at the same time out of each other's folder.
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("documents-" + std::to_string(getpid()));
    const std::filesystem::path file = folder / "documents.db";
    ~StoredDocumentsTest() override { std::filesystem::remove_all(folder); }
};

TEST_F(StoredDocumentsTest, AFullDiskIsReportedAndKeepsTheOldDocuments) {
    {
        const auto own = clientOf(openDocumentStore(file));
        ASSERT_EQ(write(*own, Batch().set(Teams / "a", {{"N", 1}})), Error::None);
        {
            // The disk is full only within this block, so the write after it shows that the store
            // recovers from the failure.
            const FullDisk full;
            // Both documents belong to one batch, so `a` must keep its old value and `b` must not
            // appear.
            EXPECT_EQ(write(*own, Batch().set(Teams / "a", {{"N", 2}}).set(Teams / "b", {{"N", 2}})), Error::Failed);
            EXPECT_EQ(read(*own, Teams / "a")["N"], 1);
        }
        EXPECT_EQ(write(*own, Batch().set(Teams / "c", {{"N", 3}})), Error::None);
    }
    // Reads the file through a new store, so the result comes from the disk and not from memory.
    EXPECT_EQ(ids(*clientOf(openDocumentStore(file)), Query(Teams).orderBy("N")), "a c ");
}

/// After a kill, the documents may lack what the save has, but never the other way round.
TEST_F(StoredDocumentsTest, ACommitWaitsUntilItsFrameIsSaved) {
    // Opens the file afresh at each call and so sees just what has been saved.
    const auto isOnDisk = [this](const char* document) { return Preferences(file).has((Teams / document).text()); };
    auto own = clientOf(openDocumentStore(file));
    own->set(Teams / "a", {{"N", 1}});
    EXPECT_FALSE(isOnDisk("a"));
    steps(.1);
    EXPECT_TRUE(isOnDisk("a"));
    own->set(Teams / "b", {{"N", 1}});
    // No frame passes after this write, so closing the client has to save it.
    own.reset();  // the game ends
    EXPECT_TRUE(isOnDisk("b"));
}

TEST_F(StoredDocumentsTest, AKilledProcessLeavesAWholeStore) {
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    const pid_t child = fork();
    if (child == 0) {
        const auto own = clientOf(openDocumentStore(file));
        for (int i = 1;; i++) {
            // The text changes between 0 and 6000 characters, so the records keep changing their
            // size.
            const std::string filling(size_t(i % 7) * 1000, 'x');
            own->commit(Batch().set(Teams / "a", {{"N", i}, {"Text", filling}}).set(Teams / "b", {{"N", i}}));
            game.step(1. / 60);
            // Reported after the frame that saves the commit, so a number in the pipe stands for a
            // commit on the disk. `_exit` ends the child without running the parent's cleanup a
            // second time.
            if (::write(pipe[1], &i, sizeof i) != sizeof i) _exit(1);
        }
    }
    int written = 0;
    while (written < 500) ASSERT_EQ(::read(pipe[0], &written, sizeof written), ssize_t(sizeof written));
    // The child never stops by itself, so the kill can hit it at any point of a commit.
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    // As long as this process holds a writing end, the loop below would wait forever instead of
    // reaching the end of the pipe.
    close(pipe[1]);
    // The child may have got further than 500 before it died, so the last number it reported is
    // the one to compare with.
    while (::read(pipe[0], &written, sizeof written) > 0) {
    }
    close(pipe[0]);

    const auto again = clientOf(openDocumentStore(file));
    const int64_t found = read(*again, Teams / "a")["N"].asInt();
    // It may be higher than `written`, if the kill came between saving a commit and reporting it.
    EXPECT_GE(found, written);
    // Both documents were written in one batch, so different numbers would mean that half of a
    // commit was kept.
    EXPECT_EQ(read(*again, Teams / "b")["N"], found);
}
