/*
 * Checks the document store on a real PostgreSQL database, with two stores opened on it that stand
 * for two server processes. The rules and the index declared first give the tests collections of
 * their own. Many tests send batches through `write`, often from several threads started by
 * `race`, and then read the result as an operator. Others go past the store with SQL, to fill
 * tables quickly, hold a lock, or look at what was stored. Tests that replace `onDecision` must
 * put the empty function back, since theirs refers to local variables.
 */
#include "server/server_store.h"

#include <gtest/gtest.h>

#include <atomic>
#include <random>
#include <set>
#include <thread>

#include "core/store/cryptor.h"
#include "records/access/save_access.h"
#include "records/documents/document_index.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_rules.h"
#include "server/database.h"
#include "server/database_documents.h"
#include "server/device_storage.h"
#include "server/request_cost.h"
#include "support/postgres.h"

using namespace vantorel;
using Error = Reply::Error;

namespace {

const CollectionPath Seats("TestSeats"), Scores("TestScores"), Views("TestViews");

/// Only one seat can be taken, but each has a document of its own.
const DocumentRule seats("TestSeats/*", [](const Access& access) {
    // Whoever takes a seat must find the other one absent, so the answer depends on a document
    // that doesn't exist and has no row to lock. Removals pass, because nothing exists after them.
    const char* const another = access.names[0] == "left" ? "right" : "left";
    return !access.writes || !access.after.exists() || !access.other(Seats / another).exists();
});
const DocumentRule scores("TestScores/*", [](const Access&) { return true; });
const DocumentIndex best(Query(Scores).orderByDescending("Score"));

const CollectionPath AnnsSave = CollectionPath("TestSaves") / "ann" / "Data";
const DocumentRule ofSaves("TestSaves/{player}/Data/*", [](const Access&) { return true; });

/// Each document can be read by whoever takes the seat of the same name.
const DocumentRule views("TestViews/*", [](const Access& a) { return a.other(Seats / a.names[0])["by"] == a.player; });
const QueryRule searches[] = {QueryRule("TestSeats"), QueryRule("TestScores"), QueryRule("TestViews")};

/// Takes as long to decide as the test wants.
std::function<void()> onDecision = [] {};
// `onDecision` runs in the middle of a commit, and again each time the commit has to decide anew.
// The result depends on the document as it would be after the write, so a merge into one that has
// `isAllowed` keeps the permission.
const DocumentRule slow("TestSlow/*", [](const Access& access) {
    if (access.writes) onDecision();
    return access.after["isAllowed"] == true;
});

struct ServerStoreTest : testing::Test {
    // Must stay the first member: the stores below connect to it when they are made, and are
    // destroyed before it.
    Postgres postgres;
    std::unique_ptr<ServerStore> store = open(), otherProcess = open();
    const Caller anybody{"device", {}, "", false};

    std::unique_ptr<ServerStore> open() const { return openServerStore({.database = postgres.connection}); }

    static Error write(ServerStore& to, const Caller& caller, const Batch& batch,
                       const std::vector<Document>& unchanged = {}) {
        // The null pointer stands for a commit without a number, which leaves no receipt to
        // recognise a repeat by. `unchanged` holds documents as the caller has read them; if one
        // has changed since, the result is Conflict.
        return to.commit(caller, batch, unchanged, nullptr).error;
    }
    /// Returns a caller who can prove to be the player.
    Caller playerOn(const std::string& device, const std::string& player) const {
        Caller someOperator;
        someOperator.isOperator = true;
        EXPECT_EQ(write(*store, someOperator, Batch().set(saveMappings() / player, {{MappingDeviceField, device}})),
                  Error::None);
        return {device, {}, player, false};
    }
    Document read(const DocumentPath& path) const {
        // An operator reads, so that a rule or a limit for players doesn't hide what is really
        // stored.
        Caller reader;
        reader.isOperator = true;
        std::vector<StoredDocument> found;
        EXPECT_EQ(store->read()->get(reader, {path}, found).error, Error::None);
        return found.empty() ? Document() : *found[0];
    }
    std::string ids(const Query& query) const {
        std::vector<StoredDocument> found;
        const Reply reply = store->read()->find(anybody, query, found);
        EXPECT_TRUE(reply) << reply.text;
        std::string all;
        for (const auto& document : found) all += document->id() + " ";
        return all;
    }
    /// Runs the function on several threads at once, with their numbers, half of them on each process.
    void race(int threads, const std::function<void(int number, ServerStore&)>& run) const {
        // Each thread counts itself in and spins until all have arrived, so that they start as
        // close together as possible. The vector of jthreads joins them when it is destroyed, so
        // `race` returns after the last one has finished, and `run` may use the caller's
        // variables.
        std::atomic<int> waiting = threads;
        std::vector<std::jthread> all;
        for (int i = 0; i < threads; i++)
            all.emplace_back([&, i] {
                waiting--;
                while (waiting > 0) std::this_thread::yield();
                run(i, i % 2 ? *store : *otherProcess);
            });
    }
};

TEST_F(ServerStoreTest, RulesHoldInRacesOnAbsentDocuments) {
    int taken = 0;
    for (int round = 0; round < 100; round++) {
        ASSERT_EQ(write(*store, anybody, Batch().remove(Seats / "left").remove(Seats / "right")), Error::None);
        std::atomic<int> successes = 0;
        race(2, [&](int number, ServerStore& process) {
            // The two threads write different documents, so a check of versions on the written
            // ones alone would let both pass. One must be refused after the other has taken its
            // seat, and both being refused would be wrong as well.
            const Error error = write(process, anybody, Batch().set(Seats / (number ? "left" : "right"), {{"a", 1}}));
            EXPECT_TRUE(error == Error::None || error == Error::Denied) << int(error);
            successes += error == Error::None;
        });
        EXPECT_EQ(read(Seats / "left").exists() + read(Seats / "right").exists(), 1);
        taken += successes;
    }
    EXPECT_EQ(taken, 100);
}

/// Also when it is refused in the end.
TEST_F(ServerStoreTest, ACommitKeepsNobodyWaitingWhileItIsDecided) {
    const DocumentPath score = Scores / "a", mine = CollectionPath("TestSlow") / "mine";
    for (const bool isAllowed : {false, true}) {
        ASSERT_EQ(write(*store, anybody, Batch().set(score, {{"N", 1}})), Error::None);
        int decisions = 0;
        // The other process writes the same document while the first commit is deciding. If that
        // commit already held its lock, this write would wait for a commit that in turn waits for
        // it. It happens in the first decision only, as the commit must decide again on the new
        // value.
        onDecision = [&] {
            if (decisions++ == 0) EXPECT_EQ(write(*otherProcess, anybody, Batch().set(score, {{"N", 2}})), Error::None);
        };
        const Batch batch = Batch().set(mine, {{"isAllowed", isAllowed}}).merge(score, {{"N", increment(1)}});
        EXPECT_EQ(write(*store, anybody, batch), isAllowed ? Error::None : Error::Denied);
        // The score is 1 at first and 2 after the other process. An allowed commit adds its one to
        // that and gives 3, not the 2 it would have got from the value it read first. A refused
        // one leaves 2.
        EXPECT_EQ(read(score)["N"], isAllowed ? 3 : 2);
    }
    onDecision = [] {};
}

/// When others were faster again and again, it locks before it decides.
TEST_F(ServerStoreTest, ACommitWithLocksGivesUpWhenItsDecisionTakesLong) {
    const DocumentPath score = Scores / "a", mine = CollectionPath("TestSlow") / "mine";
    const auto addOne = [&] {
        EXPECT_EQ(write(*otherProcess, anybody, Batch().merge(score, {{"N", increment(1)}})), Error::None);
    };
    using Clock = std::chrono::steady_clock;
    int decisions = 0;
    Clock::duration waited{};
    std::jthread other;
    onDecision = [&] {
        // The first three decisions each see the score change under them, so the commit loses
        // three times. In the fourth, another thread tries the same while the commit holds its
        // locks. Later decisions end at once.
        if (++decisions <= 3) return addOne();
        if (decisions > 4) return;
        other = std::jthread([&] {
            const auto begin = Clock::now();
            addOne();
            waited = Clock::now() - begin;
        });
        // 300 pauses of 10 ms would make three seconds. The other thread may wait less than two,
        // so the commit has to give up its locks before this loop would be over.
        for (int i = 0; i < 300; i++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
            engine::WorkMeter::count(1);
        }
    };
    const Batch batch = Batch().set(mine, {{"isAllowed", true}}).merge(score, {{"N", increment(1)}});
    EXPECT_EQ(write(*store, anybody, batch), Error::None);
    // The thread uses `waited` and `addOne`, so it must have ended before the checks read its
    // results.
    other.join();
    onDecision = [] {};
    // Three from the lost attempts, one from the waiting thread and one from the commit itself,
    // each counted once.
    EXPECT_EQ(read(score)["N"], 5);
    EXPECT_LT(waited, std::chrono::seconds(2));
}

TEST_F(ServerStoreTest, ManyAddToOneDocumentAtTheSameTime) {
    for (const size_t length : {10, 110'000}) {  // long documents are stored in two steps
        const DocumentPath sum = CollectionPath("TestSlow") / std::to_string(length);
        // The end of the text has characters that JSON has to escape and one of two bytes in
        // UTF-8, so that a merge which rewrites the body would show a mistake in any of them.
        const std::string text = std::string(length, 'x') + "\"\\{},\n\u00e9";
        ASSERT_EQ(write(*store, anybody, Batch().set(sum, {{"isAllowed", true}, {"Text", text}})), Error::None);
        std::atomic<int> added = 0;
        race(16, [&](int number, ServerStore& process) {
            const Caller caller{"device " + std::to_string(number), {}, "", false};
            for (int i = 0; i < 20; i++)
                added += write(process, caller, Batch().merge(sum, {{"N", increment(1)}})) == Error::None;
        });
        // The sum must equal the number of confirmed commits. A smaller one would mean that two
        // commits had started from the same value.
        EXPECT_EQ(read(sum)["N"], added.load());
        EXPECT_EQ(read(sum)["Text"], text);
        // With a long one, a commit that loses again and again may use too much of a slow processor.
        EXPECT_GE(added, length == 10 ? 16 * 20 : 16 * 5);
    }
}

TEST_F(ServerStoreTest, AnAccountNeverJoinsTwoSaves) {
    for (int round = 0; round < 30; round++) {
        Batch saves;
        for (const std::string id : {"1", "2"})
            saves.set(saveMappings() / id, {{MappingDeviceField, id}, {"Google", Data::List()}});
        ASSERT_EQ(write(*store, {"", {}, "", true}, saves), Error::None);
        std::atomic<int> successes = 0;
        // Both callers have the same account but different devices and saves. Their batches touch
        // no common document, so the conflict is only in the account that both lists would name.
        // The operator empties the lists before each round.
        race(2, [&](int number, ServerStore& process) {
            const std::string id = std::to_string(number + 1);
            const Caller caller{id, {{"Google", "ann"}}, "", false};
            successes += write(process, caller, Batch().merge(saveMappings() / id, {{"Google", Data::List{"ann"}}})) ==
                         Error::None;
        });
        EXPECT_EQ(successes, 1);
    }
}

TEST_F(ServerStoreTest, SimultaneousFirstStartsGetDifferentSaveIds) {
    constexpr int Players = 50;
    std::mutex mutex;
    std::set<int64_t> ids;
    race(Players, [&](int number, ServerStore& process) {
        const Caller caller{"device " + std::to_string(number), {}, "", false};
        // Only Conflict leads to another attempt, with the counter read again. Any other error
        // ends the loop without an id, and the count at the end is then too small.
        for (Error error = Error::Conflict; error == Error::Conflict;) {
            std::vector<StoredDocument> counter;
            ASSERT_TRUE(process.read()->get(caller, {saveIdCounter()}, counter));
            const int64_t id = lastSaveId(*counter[0]) + 1;
            // The counter is handed over as it was read. If another device has raised it
            // meanwhile, the whole batch fails, so no mapping is stored under an id that is
            // already taken. This has to hold for the first id too, when the counter doesn't exist
            // yet.
            error = write(process, caller,
                          Batch()
                              .set(saveIdCounter(), {{SaveIdCounterField, id}})
                              .set(saveMappings() / std::to_string(id), {{MappingDeviceField, caller.device}}),
                          {*counter[0]});
            const std::lock_guard lock(mutex);
            if (error == Error::None) EXPECT_TRUE(ids.insert(id).second);
        }
    });
    EXPECT_EQ(ids.size(), size_t(Players));
    // 50 different ids and a counter of 50 mean that they are 1 to 50, with none used up by a
    // failed attempt.
    EXPECT_EQ(lastSaveId(read(saveIdCounter())), Players);
}

TEST_F(ServerStoreTest, ARepeatedCommitIsStoredOnceAndGetsTheSameAnswer) {
    const DocumentPath score = Scores / "a";
    const Batch increase = Batch().merge(score, {{"N", increment(1)}}), tooEarly = Batch().update(Scores / "b", {});
    // A commit is known by its device, run and number. The process isn't part of that, so a repeat
    // may reach another server than the first request did.
    const auto commit = [&](ServerStore& process, const Batch& batch, int64_t number, const char* run = "run") {
        const CommitNumber name{"device", run, number};
        return process.commit(anybody, batch, {}, &name).error;
    };
    EXPECT_EQ(commit(*store, increase, 1), Error::None);
    EXPECT_EQ(commit(*otherProcess, increase, 1), Error::None);
    EXPECT_EQ(commit(*store, tooEarly, 2), Error::Missing);
    EXPECT_EQ(write(*store, anybody, Batch().set(Scores / "b", {})), Error::None);
    // The document exists by now and the update would succeed, but a repeat gets the answer that
    // was given first.
    EXPECT_EQ(commit(*store, tooEarly, 2), Error::Missing);
    EXPECT_EQ(commit(*store, increase, 1), Error::Failed) << "it is older than the last one";
    EXPECT_EQ(read(score)["N"], 1);
    EXPECT_EQ(commit(*store, increase, 1, "next run"), Error::None);
    EXPECT_EQ(read(score)["N"], 2);

    const std::string unfit = Cryptor::randomText(9000);  // a game would repeat it for ever after Offline
    EXPECT_EQ(commit(*store, increase, 1, unfit.c_str()), Error::Failed);

    // The first request may still be under way when the repeat arrives at another process.
    for (int number = 3; number < 40; number++)
        race(4, [&](int, ServerStore& process) { EXPECT_EQ(commit(process, increase, number), Error::None); });
    // It was 2, and the numbers 3 to 39 add 37, although four threads have sent each of them.
    EXPECT_EQ(read(score)["N"], 39);

    // A guest may have neither a device nor a name for the run. Operators don't number their commits.
    const CommitNumber nameless{"", "", 1};
    EXPECT_EQ(store->commit(anybody, increase, {}, &nameless).error, Error::None);
    EXPECT_EQ(write(*store, anybody, increase), Error::None);
}

TEST_F(ServerStoreTest, PollingMissesNoCommit) {
    constexpr int Writers = 8, Commits = 200;
    std::vector<DocumentPath> changed;
    // The first call only fixes the point from which later ones report changes, and says so with
    // false.
    EXPECT_FALSE(store->poll(changed)) << "nothing is known of what came before";
    std::set<DocumentPath> polled;
    const auto poll = [&] {
        ASSERT_TRUE(store->poll(changed));
        for (const DocumentPath& path : changed) EXPECT_TRUE(polled.insert(path).second) << path.text() << " twice";
    };
    std::atomic<bool> isWriting = true;
    std::jthread poller([&] {
        while (isWriting) poll();
    });
    race(Writers, [&](int number, ServerStore& process) {
        for (int i = 0; i < Commits; i++) {
            // Each commit writes a path of its own: thread 0 has 0 to 199, thread 1 starts at 200.
            // So a path that is reported twice is a mistake of the polling and not a second write.
            const std::string id = std::to_string(number * Commits + i);
            EXPECT_EQ(write(process, anybody, Batch().set(Scores / id, {{"Score", i}})), Error::None);
        }
    });
    // The poller must have ended before the last call, as both use the same list and set. That
    // call fetches what was committed after the poller's last one.
    isWriting = false;
    poller.join();
    poll();
    EXPECT_EQ(polled.size(), size_t(Writers * Commits));
}

TEST_F(ServerStoreTest, ACrashedDatabaseLosesNothingThatWasAnswered) {
    std::vector<DocumentPath> changed;
    // Sets the point to poll from, so that the false after the crash can't be that of a first
    // call.
    store->poll(changed);
    ASSERT_EQ(write(*store, anybody, Batch().set(Scores / "a", {{"N", 1}})), Error::None);
    postgres.crash();
    EXPECT_EQ(write(*store, anybody, Batch().set(Scores / "a", {{"N", 2}})), Error::Offline);
    std::vector<StoredDocument> found;
    EXPECT_EQ(store->read()->get(anybody, {Scores / "a"}, found).error, Error::Offline);
    std::map<std::string, std::string> accounts;
    EXPECT_EQ(store->signIns("device", accounts).error, Error::Offline);
    EXPECT_FALSE(store->poll(changed));

    postgres.start();
    // The same store connects again by itself. The value is still 1: the confirmed write has
    // survived, and the one answered with Offline wasn't stored.
    EXPECT_EQ(read(Scores / "a")["N"], 1);
    EXPECT_EQ(write(*store, anybody, Batch().set(Scores / "a", {{"N", 3}})), Error::None);
    // After a failure the store can't vouch for what it has missed, so the first poll reports that
    // once and the next one works as usual.
    EXPECT_FALSE(store->poll(changed));
    EXPECT_TRUE(store->poll(changed));
}

/// It ends those of requests that take too long.
TEST_F(ServerStoreTest, AConnectionThatTheDatabaseEndsFailsNoOtherRequest) {
    {
        // The reader keeps its transaction open after `get`, so its connection is idle in
        // transaction, which the statement below looks for. The 10000 are milliseconds to wait
        // until the connection has really ended. The block then ends the reader, and the next
        // request must not fail on its dead connection.
        const auto reading = store->read();
        std::vector<StoredDocument> found;
        ASSERT_TRUE(reading->get(anybody, {Scores / "a"}, found));
        Database(postgres.connection)
            .run({"SELECT pg_terminate_backend(pid, 10000) FROM pg_stat_activity WHERE state = 'idle in transaction'",
                  {}});
    }
    EXPECT_EQ(write(*store, anybody, Batch().set(Scores / "a", {{"Score", 1}})), Error::None);
}

/// PostgreSQL's own compression takes half a second for some texts, and others wait for the locks meanwhile.
TEST_F(ServerStoreTest, CompressesDocumentsWithAMethodThatIsNeverSlow) {
    // The text must be long, because PostgreSQL leaves short rows uncompressed and would then name
    // no method.
    ASSERT_EQ(write(*store, anybody, Batch().set(Scores / "a", {{"Text", std::string(10'000, 'a')}})), Error::None);
    const Rows methods =
        Database(postgres.connection).run({"SELECT pg_column_compression(body) FROM documents WHERE id = 'a'", {}});
    EXPECT_EQ(methods.text(0, 0), "lz4");
}

/// Otherwise each would take a round trip, and the commit would lose against quicker ones.
TEST(NeededDocuments, AreThoseThatTheRulesLookUpForAPlayer) {
    using Paths = FirebaseDocumentPaths;
    const Caller ann{"device", {{"Google", "ann"}}, "1", false, /*needsAccount=*/true};
    const auto forMessage = neededBy(ann, Paths::GetChatUserDoc("7", "1"), /*writes=*/true);
    for (const DocumentPath& path :
         {Paths::GetLBUserData("1"), Paths::GetLBTeamData("7"), Paths::GetLBTeamChatHistoryRoot("7")})
        EXPECT_TRUE(forMessage.contains(path)) << path.text();
    EXPECT_TRUE(neededBy(ann, Paths::getLBVisitors("2"), /*writes=*/true).contains(Paths::GetLBUserData("2")));
}

TEST_F(ServerStoreTest, AStatementEndsWhenItsClientHasLeft) {
    Database database(postgres.connection);
    const auto begin = std::chrono::steady_clock::now();
    const std::atomic<bool> hasLeft = true;
    {
        // The cost applies to this thread's requests while the object lives. It must be gone
        // before the last query, which would otherwise be ended as well and couldn't show that the
        // connection still works.
        const RequestCost cost(RequestCost::MostValues, &hasLeft);
        EXPECT_THROW(database.run({"SELECT pg_sleep(60)", {}}), CostsTooMuch);
    }
    // The statement sleeps for 60 seconds, so less than 50 shows that it was ended and didn't run
    // out.
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(50));
    EXPECT_EQ(database.run({"SELECT 7", {}}).number(0, 0), 7);
}

TEST_F(ServerStoreTest, RefusesToReadMoreThanTheMemoryHolds) {
    // Twenty documents of 900,000 letters, 18 million in all. They are inserted with SQL and so
    // pass none of the store's limits for writing.
    Database(postgres.connection)
        .runScript(
            "INSERT INTO documents SELECT 'TestSeats', number, 1, '{}', json_build_object('text', repeat('x', 900000))"
            " FROM generate_series(1, 20) AS numbers (number)");
    const Caller someOperator{"", {}, "", true};
    std::vector<StoredDocument> found;
    EXPECT_EQ(store->read()->find(anybody, Query(Seats), found).error, Error::Failed);
    EXPECT_EQ(store->read()->find(someOperator, Query(Seats), found).error, Error::None);
    EXPECT_EQ(found.size(), 20u);
}

/// The thread does nothing else while it waits for the answers.
TEST_F(ServerStoreTest, AQueryCannotAskTheDatabaseForEachOfThousandsOfDocuments) {
    Caller operator_;
    operator_.isOperator = true;
    const auto find = [&](int documents) {
        Batch batch;
        for (int i = 0; i < documents; i++) batch.set(Views / std::to_string(i), {});
        EXPECT_EQ(write(*store, operator_, batch), Error::None);
        std::vector<StoredDocument> found;
        // Counts what the query below costs until the function returns. The rule looks up one seat
        // for each document found, so the lookups grow with the result: 50 are allowed and 500 are
        // too many.
        const RequestCost cost;
        return store->read()->find(anybody, Query(Views), found).error;
    };
    EXPECT_EQ(find(50), Error::None);
    EXPECT_EQ(find(500), Error::Failed);
}

TEST_F(ServerStoreTest, LongDocumentsDoNotHideTheOthersThatAQueryFinds) {
    Database(postgres.connection)
        .runScript(
            "INSERT INTO documents SELECT 'TestScores', number, 1, '{\"Score\": 1}',"
            " json_build_object('Score', 1, 'text', repeat('x', 60000)) FROM generate_series(1, 400) AS numbers "
            "(number)");
    // These are 400 documents with 24 million letters in all. The answer may hold fewer than
    // exist, but it has to be a success with at least a hundred and not a refusal.
    std::vector<StoredDocument> found;
    EXPECT_TRUE(store->read()->find(anybody, Query(Scores).orderByDescending("Score"), found));
    EXPECT_GE(found.size(), 100u);
}

/// Those of a few guests can lead ten leaderboards, which all players open.
TEST_F(ServerStoreTest, LongRecordsSlowALeaderboardOnlyWhenTheyHaveChanged) {
    const CollectionPath players = FirebaseDocumentPaths::GetLBDataPath();
    Caller nobody, operator_;
    operator_.isOperator = true;
    Batch batch;
    // Each record has 400 hidden fields of 100 letters, so 40,000 letters of which the caller gets
    // none. Reading the hundred records means going through 4 million.
    for (int i = 0; i < 100; i++) {
        Data::Map fields{{"ReachLevel", 1000 - i}, {"DisplayName", "Ann"}};
        for (int field = 0; field < 400; field++)
            fields.emplace("Hidden" + std::to_string(field), std::string(100, 'x'));
        batch.set(players / std::to_string(i), fields);
    }
    ASSERT_EQ(write(*store, operator_, batch), Error::None);
    const auto secondsToFind = [&](int count) {
        std::vector<StoredDocument> found;
        // Processor time and not time on a clock, so that waiting for the database or for other
        // programs doesn't count.
        const double begin = processorSeconds();
        const Query leaderboard = Query(players).orderByDescending("ReachLevel").limit(count);
        EXPECT_TRUE(store->read()->find(nobody, leaderboard, found));
        EXPECT_EQ(int(found.size()), count);
        return processorSeconds() - begin;
    };
    const double first = secondsToFind(100);
    // The limit differs, so this is not the same query again. It can be so much cheaper only if
    // work on the single records is kept from the first one.
    EXPECT_LT(secondsToFind(99), first / 4);

    ASSERT_EQ(write(*otherProcess, operator_, Batch().merge(players / "7", {{"DisplayName", "Ben"}})), Error::None);
    std::vector<StoredDocument> found;
    ASSERT_TRUE(store->read()->find(nobody, Query(players).orderByDescending("ReachLevel").limit(9), found));
    // Record 7 has the level 1000 - 7 = 993 and is the eighth in descending order. Its new name
    // was written by the other process, so this store must notice that what it has kept is out of
    // date. The hidden fields don't appear.
    EXPECT_EQ(found[7]->fields, Data(Data::Map{{"DisplayName", "Ben"}, {"ReachLevel", 993}}));
    EXPECT_EQ(found[8]->fields, Data(Data::Map{{"DisplayName", "Ann"}, {"ReachLevel", 992}}));
}

/// A game reads the records of all who have asked to join the team, or who have visited the player.
TEST_F(ServerStoreTest, LongRecordsDoNotHideTheOthersThatAGameReads) {
    const CollectionPath players = FirebaseDocumentPaths::GetLBDataPath();
    Database(postgres.connection)
        .runScript("INSERT INTO documents SELECT " + sqlText(players.text()) +
                   ", number, 1, '{}', json_build_object('DisplayName', repeat('x', 55000))"
                   " FROM generate_series(1, 498) AS numbers (number)");
    Caller operator_;
    operator_.isOperator = true;
    const Data::Map ann{{"DisplayName", "Ann"}, {"Hidden", 1}};
    ASSERT_EQ(write(*store, operator_, Batch().set(players / "ann", ann)), Error::None);
    // The results come in the order of the paths. An absent document keeps its place as one that
    // doesn't exist, so the first long record is at index 2.
    std::vector<DocumentPath> paths{players / "ann", players / "nobody"};
    for (int i = 1; i <= 498; i++) paths.push_back(players / std::to_string(i));
    std::vector<StoredDocument> found;
    const RequestCost cost;
    ASSERT_EQ(store->read()->get(anybody, paths, found).error, Error::None);
    EXPECT_EQ(found[0]->fields, Data(Data::Map{{"DisplayName", "Ann"}}));
    EXPECT_FALSE(found[1]->exists());
    // The name was stored with 55,000 letters, and other players get 15 of them.
    EXPECT_EQ(found[2]->fields["DisplayName"].text().size(), 15U);
}

TEST_F(ServerStoreTest, ManyLargeCommitsLeaveRoomForTheLocksOfAll) {
    race(16, [&](int number, ServerStore& process) {
        Batch batch;
        std::vector<Document> unchanged;
        // The x keeps the names apart: without it, thread 1 with document 12 and thread 11 with
        // document 2 would both give 112.
        const std::string name = std::to_string(number) + "x";
        for (int i = 0; i < StoreLimits().writes; i++) {
            batch.set(Scores / (name + std::to_string(i)), {});
            // Version 0 says that the document was absent when it was read. That is true of all
            // these seats, so no commit may end in a conflict, and each has twice as many
            // documents to watch as it writes.
            unchanged.push_back({Seats / (name + std::to_string(i)), {}, 0});
        }
        for (int times = 0; times < 3; times++) EXPECT_EQ(write(process, anybody, batch, unchanged), Error::None);
    });
}

/// Locks it as a commit does, until the end of the connection's transaction.
void lock(Database& database, const std::string& name) {
    // The first 16 hexadecimal digits are 64 bits, read without a sign and then turned into the
    // signed number that PostgreSQL takes. A hash that begins with sixteen f becomes -1. The key
    // must be formed as the store forms it, or the lock would stop nobody.
    const auto key = int64_t(std::stoull(Cryptor::Hash(name).substr(0, 16), nullptr, 16));
    database.runScript("BEGIN; SELECT pg_advisory_xact_lock(" + std::to_string(key) + ")");
}

/// They take turns, and guests can make up any number of devices.
TEST_F(ServerStoreTest, LargeCommitsOfGuestsDelayNoneOfWhoHasSignedIn) {
    const auto writeMany = [&](const Caller& caller) {
        Batch batch;
        for (int i = 0; i < 100; i++) batch.set(Scores / (caller.device + std::to_string(i)), {});
        return write(*store, caller, batch);
    };
    Database other(postgres.connection), observer(postgres.connection);
    // Holds the first of the guest's documents, so that the guest's commit gets stuck. The loop
    // below goes on once the database shows a lock that somebody waits for.
    lock(other, (Scores / "guest0").text());
    std::jthread guest([&] { EXPECT_EQ(writeMany({"guest", {}, "", false, true}), Error::None); });
    while (observer.run({"SELECT FROM pg_locks WHERE NOT granted", {}}).size() == 0) std::this_thread::yield();
    // This would never return if it had to wait for the guest's turn, because the lock is released
    // only after it.
    EXPECT_EQ(writeMany({"ann", {{"Google", "ann"}}, "", false, true}), Error::None);
    other.runScript("COMMIT");
}

/// Otherwise two commits could each hold what the other one waits for.
TEST_F(ServerStoreTest, ARunDoesNotWaitForADocumentWhoseLockHasTheSameKey) {
    const CommitNumber number{"phone", "run", 1};
    Database other(postgres.connection);
    // A run's lock may not have the key that a document of this name would have. If it had, the
    // commit below would wait for this connection, which lets go only after the test.
    lock(other, "run phone run");
    EXPECT_TRUE(store->commit(anybody, Batch().set(Scores / "a", {{"N", 1}}), {}, &number));
}

TEST_F(ServerStoreTest, PlayersClaimAMessageAtTheSameTimeAndOnlyOnce) {
    constexpr int Players = 40;
    const DocumentPath message = FirebaseDocumentPaths::GetInboxDocument("1");
    Data::List earlier;  // as earlier versions have stored them
    // 5,000 earlier claims, from 1000 to 5999. The new players are 0 to 39, so just player 1000
    // below is among them.
    for (int i = 1000; i < 6000; i++) earlier.push_back(std::to_string(i));
    Batch all;
    all.set(message, {{"claimedBy", earlier}});
    for (int i = 0; i < Players; i++) all.set(saveMappings() / std::to_string(i), {{"Device", std::to_string(i)}});
    all.set(saveMappings() / "1000", {{"Device", "1000"}});
    ASSERT_EQ(write(*store, {"", {}, "", true}, all), Error::None);

    // What the game does, on two devices of each player at the same moment.
    const auto claim = [&](const std::string& player, ServerStore& process) {
        const Caller caller{player, {}, player, false};
        for (int conflicts = 0;; conflicts++) {
            std::vector<StoredDocument> read;
            EXPECT_TRUE(process.read()->get(caller, {message}, read));
            // A player sees no claim but their own: the list is empty or has one entry, in spite
            // of the thousands that are stored.
            Data::List claimedBy = (*read.at(0))["claimedBy"].list();
            if (!claimedBy.empty()) {
                EXPECT_EQ(claimedBy, Data::List{player});
                return false;
            }
            const Error error =
                write(process, caller, Batch().update(message, {{"claimedBy", Data::List{player}}}), {*read[0]});
            if (error == Error::None) return true;
            // A conflict can come from the player's other device, which has then claimed the
            // message. The next pass sees that claim and returns false, so there may be one
            // conflict at most.
            EXPECT_EQ(error, Error::Conflict);
            EXPECT_EQ(conflicts, 0) << "another player was in the way";
        }
    };
    std::atomic<int> paid = 0;
    // Threads 0 and 1 are both player 0, one on each process, and so on. `claim` returns true to
    // the device that may pay out, so the sum counts payments.
    race(2 * Players, [&](int number, ServerStore& process) { paid += claim(std::to_string(number / 2), process); });
    EXPECT_EQ(paid, Players);
    EXPECT_FALSE(claim("1000", *store));
    // The stored list is what it was, without the forty new claims, although each of them was
    // recognised when its player came again.
    EXPECT_EQ(read(message)["claimedBy"], earlier);
}

TEST_F(ServerStoreTest, ADeviceLeavesOnlyTheReceiptsOfItsLastRuns) {
    for (int run = 0; run < 130; run++) {
        const CommitNumber number{"device", "run " + std::to_string(run), 1};
        ASSERT_TRUE(store->commit(anybody, Batch().merge(Scores / "a", {{"N", increment(1)}}), {}, &number));
        ASSERT_TRUE(store->commit(anybody, Batch().merge(Scores / "a", {{"N", increment(1)}}), {}, &number));
    }
    EXPECT_EQ(read(Scores / "a")["N"], 130);
    const CommitNumber refused{"device", "refused", 1};
    // The document has no `isAllowed`, so the rule refuses it. The path has 1,000 letters, which
    // makes an explanation that quotes it long.
    const Batch batch = Batch().set(CollectionPath("TestSlow") / std::string(1000, 'x'), {{"a", 1}});
    for (int attempt = 0; attempt < 2; attempt++)
        EXPECT_EQ(store->commit(anybody, batch, {}, &refused).error, Error::Denied);
    const Rows left =
        Database(postgres.connection).run({"SELECT count(*), max(octet_length(explanation)) FROM receipts", {}});
    // 131 runs have left receipts, and the older ones are gone.
    EXPECT_EQ(left.number(0, 0), 100);
    EXPECT_LE(left.number(0, 1), 100) << "it quotes the path";
}

TEST_F(ServerStoreTest, ADeviceCannotStoreWithoutEnd) {
    const Caller ann = playerOn("device", "ann");
    const auto limited = openServerStore({.database = postgres.connection, .limits = {.deviceBytes = 100'000}});
    const Batch small = Batch().merge(AnnsSave / "0", {{"N", increment(1)}});
    const DocumentPath namedLikeAnn = Scores / "ann";  // as a team can be
    ASSERT_EQ(write(*limited, ann, Batch().set(namedLikeAnn, {{"a", std::string(20'000, 'x')}})), Error::None);
    const auto fill = [&](const std::string& device, const std::string& id, decltype(Caller::accounts) accounts = {}) {
        return write(*limited, {device, std::move(accounts), "ann", false},
                     Batch().set(AnnsSave / id, {{"a", std::string(20'000, 'x')}}));
    };
    ASSERT_EQ(write(*limited, ann, small), Error::None);
    std::atomic<int> stored = 0;
    race(8, [&](int number, ServerStore&) { stored += fill(ann.device, std::to_string(number)) == Error::None; });
    // Five texts of 20,000 letters come to more than 100,000 bytes with their field names, so four
    // fit. The eight threads start together, and none may pass on a sum that another is just
    // raising.
    EXPECT_EQ(stored, 4);
    EXPECT_EQ(fill(ann.device, "another"), Error::Failed);
    // A device that is full can still make small changes, so its game goes on saving. Another
    // device, or the same one with an account, can store long documents too.
    EXPECT_EQ(write(*limited, ann, small), Error::None);
    EXPECT_EQ(fill("tablet", "another"), Error::None);
    EXPECT_EQ(fill(ann.device, "anns", {{"Google", "ann"}}), Error::None) << "nobody can sign in there any more";
    // Removals give the room back. Some of these documents were never stored, and removing them
    // succeeds as well.
    for (int i = 0; i < 8; i++)
        EXPECT_EQ(write(*limited, ann, Batch().remove(AnnsSave / std::to_string(i))), Error::None);
    EXPECT_EQ(fill(ann.device, "a new one"), Error::None);
}

TEST_F(ServerStoreTest, ADeviceCannotGrowManyDocumentsInSmallSteps) {
    const Caller ann = playerOn("device", "ann");
    const auto limited = openServerStore({.database = postgres.connection, .limits = {.deviceBytes = 100'000}});
    int stored = 0;
    for (int step = 1; step <= 20; step++)
        for (int id = 0; id < 10; id++)
            stored += write(*limited, ann,
                            Batch().set(AnnsSave / std::to_string(id),
                                        {{"a", std::string(size_t(step) * 1000, 'x')}})) == Error::None;
    // Nine rounds of ten writes leave 90,000 letters. In the tenth round each write adds 1,000,
    // and the tenth of them would reach 100,000 letters, which is too much together with the field
    // names. That makes 90 + 9, and each later step would pass the limit too.
    EXPECT_EQ(stored, 99);
}

TEST_F(ServerStoreTest, ADeviceCannotWriteWithoutEnd) {
    const auto limited =
        openServerStore({.database = postgres.connection, .limits = {.writtenBytesPerHour = 1'000'000}});
    const Caller ann = playerOn("phone", "ann");
    const DocumentPath save = AnnsSave / "0";
    ASSERT_EQ(write(*limited, ann, Batch().set(save, {{"a", std::string(40'000, 'x')}})), Error::None);
    const Batch small = Batch().merge(save, {{"N", increment(1)}});
    int stored = 0;
    while (stored < 10 && write(*limited, ann, small) == Error::None) stored++;
    // The increment is tiny, but each merge counts as the whole document of 40,000 letters. If
    // just the change counted, all ten would be stored.
    EXPECT_EQ(stored, 3);
    EXPECT_EQ(write(*limited, {"tablet", {}, "", false}, small), Error::None);
}

/// Ann's game marks Bob's messages as read, for example, and the database then writes the whole document.
TEST_F(ServerStoreTest, LongDocumentsOfOthersKeepNobodyFromSaving) {
    const auto limited =
        openServerStore({.database = postgres.connection, .limits = {.writtenBytesPerHour = 2'000'000}});
    const Caller ann = playerOn("phone", "ann"), bob = playerOn("tablet", "bob");
    const DocumentPath bobs = Scores / "ann", save = AnnsSave / "0";  // he has named it like her
    const std::string longText(50'000, 'x');
    ASSERT_EQ(write(*limited, bob, Batch().set(bobs, {{"a", longText}})), Error::None);
    // Returns how many writes succeed before the first refusal, or 20 if there is none.
    const auto countStored = [&](const std::function<Batch(int)>& batch) {
        int number = 0;
        while (number < 20 && write(*limited, ann, batch(number)) == Error::None) number++;
        return number;
    };
    EXPECT_LT(countStored([&](int i) { return Batch().update(bobs, {{"N", i}}); }), 15) << "that has an end, too";
    // Ann has used up what she may write to Bob's document, yet more than four long saves of her
    // own still succeed. The two are not counted together.
    EXPECT_GT(countStored([&](int i) { return Batch().set(save, {{"a", longText}, {"N", i}}); }), 4);
}

/// Anybody can make up device keys, but not accounts.
TEST_F(ServerStoreTest, ManyDevicesOfOneAddressCannotFillTheDatabase) {
    const auto limited = openServerStore({.database = postgres.connection, .limits = {.deviceBytes = 50'000}});
    const auto store = [&](int device, const char* address, const std::string& account = "") {
        const std::string name = std::to_string(device);
        const CommitNumber number{name, "run", 1, address};
        const Batch batch = Batch().set(Scores / name, {{"a", std::string(45'000, 'x')}});
        Caller caller{name, {}, "", false};
        if (!account.empty()) caller.accounts["Google"] = account;
        return limited->commit(caller, batch, {}, &number).error;
    };
    int stored = 0;
    while (stored < 20 && store(stored, "203.0.113.7") == Error::None) stored++;
    // Each device stores 45,000 letters and stays below its own 50,000. Five make 225,000. A sixth
    // would make 270,000, more than five times the limit of one device.
    EXPECT_EQ(stored, 5);
    EXPECT_EQ(store(5, "203.0.113.7", "ben@example.com"), Error::None) << "the refused device has signed in";
    EXPECT_EQ(store(20, "203.0.113.8"), Error::None);
    EXPECT_EQ(store(21, ""), Error::None);
    // These devices share one account, so signing in on ever more of them doesn't give more room
    // than one address has.
    stored = 0;
    while (stored < 20 && store(30 + stored, "203.0.113.7", "ann@example.com") == Error::None) stored++;
    EXPECT_EQ(stored, 5);
}

/// One guest has made up thousands of devices, and stores with each of them as much as the server takes.
TEST(DeviceStorage, LeavesRoomForOthersAtTheAddress) {
    constexpr int Step = 16'000;
    const StoreLimits limits;
    DeviceStorage storage(limits);
    const auto mayStore = [&](const std::string& device, int bytes) {
        return storage.mayWrite(device, "203.0.113.7", size_t(bytes), bytes);
    };
    int64_t stored = 0;
    // Each device stores until it is refused. The total must reach what five devices may store but
    // stay below what twenty may, however many devices there are.
    for (int device = 0; device < 3000; device++)
        while (mayStore(std::to_string(device), Step)) stored += Step;
    EXPECT_GE(stored, int64_t(limits.deviceBytes) * 5);
    EXPECT_LT(stored, int64_t(limits.deviceBytes) * 5 * 4);
    // The address has no room left, but a new device still gets 60 small writes, 12,000 bytes in
    // all.
    for (int level = 0; level < 60; level++) EXPECT_TRUE(mayStore("a player's", 200));
}

/// Nobody deletes what made-up devices leave.
TEST(DeviceStorage, ComesBackWithinADay) {
    const StoreLimits limits{.deviceBytes = 2'000'000'000};
    const int64_t room = int64_t(limits.deviceBytes) * 5;
    DeviceStorage storage(limits);
    const auto mayGrow = [&](int64_t bytes) { return storage.mayWrite("device", "203.0.113.7", 0, bytes); };
    // Uses up the room of the address at once, which is 10,000,000,000 bytes here. The limit is
    // that large so that the little which comes back in a tenth of a second can be measured in
    // bytes.
    ASSERT_TRUE(mayGrow(room));
    ASSERT_TRUE(mayGrow(room / 500)) << "the device's own part";
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // Asks for about 139,000 bytes. If the room came back within an hour, 100 ms would return a
    // 36,000th of it, about 278,000, and this would be allowed.
    EXPECT_FALSE(mayGrow(room / (3600 * 20))) << "all of it would be back within an hour";
}

TEST_F(ServerStoreTest, ANewIndexFindsOldDocuments) {
    ASSERT_EQ(write(*store, anybody, Batch().set(Scores / "a", {{"Score", 1}}).set(Scores / "b", {{"Score", 2}})),
              Error::None);
    const Query query = Query(Scores).orderByDescending("Score").limit(10);
    EXPECT_EQ(ids(query), "b a ");
    // As an earlier version left it, without this index.
    Database(postgres.connection)
        .runScript(
            "UPDATE documents SET keys = '{}'; DELETE FROM indexed_fields;"
            "DO $$ DECLARE name text; BEGIN"
            " FOR name IN SELECT indexname FROM pg_indexes WHERE indexname LIKE 'by\\_%' LOOP"
            " EXECUTE 'DROP INDEX ' || name; END LOOP; END $$");
    // Stores that are already open don't notice the loss and find nothing. The index is filled
    // again when a store is opened, here by four at once, which must not get in each other's way.
    EXPECT_EQ(ids(query), "");
    race(4, [&](int, ServerStore&) { EXPECT_TRUE(open()); });
    EXPECT_EQ(ids(query), "b a ");
}

TEST_F(ServerStoreTest, ARestoredDumpNeedsHigherTransactionIds) {
    ASSERT_EQ(write(*store, anybody, Batch().set(Scores / "a", {{"Score", 1}})), Error::None);
    EXPECT_TRUE(open());
    // A dump restored into a new database keeps its old transaction numbers, while the new one
    // counts from a low number. Such a commit seems to lie in the future, and the store refuses to
    // open.
    Database(postgres.connection).runScript("UPDATE commits SET transaction = '99999999'");
    EXPECT_THROW(open(), DatabaseError);
    Database(postgres.connection).runScript("DELETE FROM commits");  // as when nobody has played lately
    EXPECT_TRUE(open());
    // With no commits left, the versions of the documents must still give it away.
    Database(postgres.connection).runScript("UPDATE documents SET version = 99999999");
    EXPECT_THROW(open(), DatabaseError);
    EXPECT_THROW(openServerStore({.database = postgres.connection, .isForOperator = true}), DatabaseError);
}

TEST_F(ServerStoreTest, ADeviceStaysSignedIn) {
    std::map<std::string, std::string> accounts;
    EXPECT_TRUE(store->rememberSignIn("phone", "Google", "ann"));
    // A second account of the same kind replaces the first, so bob remains and ann doesn't.
    EXPECT_TRUE(store->rememberSignIn("phone", "Google", "bob"));
    EXPECT_TRUE(store->rememberSignIn("phone", "Apple", "ann"));
    EXPECT_TRUE(store->rememberSignIn("tablet", "Google", "cem"));
    EXPECT_TRUE(otherProcess->signIns("phone", accounts));
    EXPECT_EQ(accounts, (std::map<std::string, std::string>{{"Apple", "ann"}, {"Google", "bob"}}));
    // An empty account signs the device out of Apple. The Google one is still stored and has to
    // drop out by its age of 91 days, so the empty result needs both.
    EXPECT_TRUE(store->rememberSignIn("phone", "Apple", ""));
    Database(postgres.connection).runScript("UPDATE sign_ins SET at = now() - interval '91 days'");
    accounts.clear();
    EXPECT_TRUE(store->signIns("phone", accounts));
    EXPECT_TRUE(accounts.empty());
}

}  // namespace
