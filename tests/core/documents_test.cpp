/*
 * Exercises a document store through its clients: writes, queries, listeners, transactions,
 * routines, access rules, limits and path names, and at the end stores in a file that meet a full
 * disk or a kill. The rules and indexes are objects at file level, set up before any test runs,
 * and apply to the Test collections. The fixture opens a store and connects two clients to it, ann
 * and bob, so that what one writes can be checked through the other. Answers arrive only while the
 * game is stepped, so a test makes its requests, steps and then looks at what came back.
 */
#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <csignal>
#include <filesystem>

#include "core/online/document_index.h"
#include "core/online/document_rules.h"
#include "core/online/document_store.h"
#include "core/online/messages.h"
#include "support/full_disk.h"
#include "support/game_test.h"
#include "support/unsteady_documents.h"

using namespace vantorel;
using Error = Reply::Error;

namespace {

const CollectionPath Players("TestPlayers"), Teams("TestTeams");

// names[0] is what the star matched. Everybody may read, but bob can't write TestPlayers/ann,
// because "bob" isn't "ann".
const DocumentRule players("TestPlayers/*", [](const Access& a) { return !a.writes || a.player == a.names[0]; });
// Allows everything in a team document, but a star stands for one name only, so the messages below
// a team need the next rule.
const DocumentRule teams("TestTeams/*", [](const Access&) { return true; });
// Membership comes from the Team field of the player's own document, so changing that field opens
// or closes the chat at once. names[0] is the team and names[1] the player a message belongs to:
// members read all messages of their team and write only their own.
const DocumentRule chat("TestTeams/*/Messages/*", [](const Access& a) {
    const bool member = a.other(Players / a.player)["Team"] == a.names[0];
    return member && (!a.writes || a.player == a.names[1]);
});

// A collection that grows with the number of players. Everybody may read it, except for secret entries.
const CollectionPath Ranks("TestRanks");
// Looks at the stored document, so a missing Secret leaves it readable. Anybody may write, which
// lets the tests create entries they can't read back.
const DocumentRule ranks("TestRanks/*", [](const Access& a) { return a.writes || a.before["Secret"] != true; });
// A collection with indexes answers only queries of these shapes, whereas Teams has none and
// answers any. The values are samples that set the type: "" admits strings, 0 whole numbers.
const DocumentIndex ranksIndexes[] = {
    DocumentIndex(Query(Ranks).equal("Name", "")),
    DocumentIndex(Query(Ranks).contains("Friends", "")),
    DocumentIndex(Query(Ranks).equal("Land", "").orderByDescending("Score")),
    DocumentIndex(Query(Ranks).greater("Date", 0).less("Date", 0).orderBy("Score"), {10}),
};

const PlayerClaimRule claims([](const Caller& caller, const DocumentLookup&) {
    return caller.account("Test") == caller.claimedPlayer;
});

// Uses one name for both the account and the claimed player, which is what the claim rule
// compares.
Credentials credentialsOf(const std::string& player) { return {"", {{"Test", player, ""}}, player}; }

struct DocumentsTest : GameTest {
    std::shared_ptr<DocumentStore> store = openDocumentStore();
    Mortal owner;
    UnsteadyDocuments ann{clientOf(store)}, bob{clientOf(store)};

    DocumentsTest() {
        ann.actAs(credentialsOf("ann"));
        bob.actAs(credentialsOf("bob"));
    }

    // Makes the request, steps the game and returns the error of the answer. An answer inside the
    // call or none at all fails the test, so the None returned for a missing answer can't hide it.
    Error errorOf(const std::function<void(Documents::Done)>& call) {
        std::optional<Error> error;
        call([&](const Reply& reply) { error = reply.error; });
        EXPECT_FALSE(error) << "answered inside the call";
        steps(.5);
        if (!error) steps(2);  // after conflicts, a transaction pauses
        EXPECT_TRUE(error) << "no answer";
        return error.value_or(Error::None);
    }
    Error write(Documents& by, const Batch& batch) {
        return errorOf([&](auto done) { by.commit(owner, batch, done); });
    }
    // Expects the request to succeed, so a test of a refusal has to use errorOf. A document that
    // doesn't exist is no error; it comes back with exists() false.
    Document read(Documents& by, const DocumentPath& path) {
        Document found;
        EXPECT_EQ(errorOf([&](auto done) {
                      by.get(owner, path, [&found, done](const Reply& reply, const Document& document) {
                          found = document;
                          done(reply);
                      });
                  }),
                  Error::None);
        return found;
    }
    // Puts a space after each id, as in "a c ". The reply is ignored, so a refused query gives ""
    // just like one that finds nothing; use errorOf where the difference matters.
    std::string ids(Documents& by, const Query& query) {
        std::string all;
        by.find(owner, query, [&](const Reply&, const std::vector<Document>& documents) {
            for (const Document& document : documents) all += document.id() + " ";
        });
        steps(.1);
        return all;
    }
};

// The kind of a change serves as index into "+~-", so its values must stay in the order added,
// changed, removed. "-a +c | c b" says that a left and c came, and that the result is now c, b.
std::string summaryOf(const Snapshot& snapshot) {
    std::string text;
    for (const DocumentChange& change : snapshot.changes) text += "+~-"[int(change.kind)] + change.document.id() + " ";
    text += "|";
    for (const Document& document : snapshot.documents) text += " " + document.id();
    return text;
}

}  // namespace

TEST_F(DocumentsTest, WritesChangeTheFieldsTheyName) {
    const DocumentPath team = Teams / "t1";
    // An update needs an existing document, while the merge below creates it.
    EXPECT_EQ(write(ann, Batch().update(team, {{"Name", "Chefs"}})), Error::Missing);
    EXPECT_EQ(write(ann, Batch().merge(team, {{"Name", "Chefs"}, {"Score", increment(2)}, {"Old", 1}})), Error::None);
    EXPECT_EQ(write(bob, Batch().update(team, {{"Score", increment(1.5)}, {"Old", removed()}, {"At", serverTime()}})),
              Error::None);
    Document found = read(ann, team);
    EXPECT_EQ(found["Name"], "Chefs");
    // The increment of a missing field starts at 0: 0 + 2 + 1.5.
    EXPECT_EQ(found["Score"], 3.5);
    EXPECT_FALSE(found.fields.has("Old"));
    EXPECT_LE(Date{found["At"].asInt()}, game.clock.utc);
    EXPECT_GT(Date{found["At"].asInt()}, game.clock.utc - Span::seconds(1));

    // A batch that can't be carried out as a whole leaves everything as it was.
    EXPECT_EQ(write(ann, Batch().set(team, {{"Name", "Cooks"}}).update(Teams / "none", {{"Name", "x"}})),
              Error::Missing);
    EXPECT_EQ(write(ann, Batch().remove(team).merge(Teams / "t2", {{"Score", "much"}, {"Name", increment("x")}})),
              Error::None);
    // Score holds the string "much", which can't be incremented. The failure also undoes the set
    // before it, so the team stays removed, as the previous batch left it.
    EXPECT_EQ(write(ann, Batch().set(team, {{"Name", "Cooks"}}).update(Teams / "t2", {{"Score", increment(1)}})),
              Error::Failed);
    EXPECT_FALSE(read(ann, team).exists());
}

TEST_F(DocumentsTest, QueriesFilterOrderAndLimit) {
    Batch batch;
    batch.set(Teams / "a", {{"Land", "India"}, {"Score", 5}, {"Members", Data::List{"ann", "bob"}}});
    batch.set(Teams / "b", {{"Land", "India"}, {"Score", 7.5}, {"Members", Data::List{"cem"}}});
    batch.set(Teams / "c", {{"Land", "Peru"}, {"Score", 7}, {"Members", Data::List{"ann"}}});
    batch.set(Teams / "d", {{"Land", "India"}, {"Score", 5}});
    batch.set(Teams / "e", {{"Land", "India"}});
    // Quotes in a value must be compared as plain text and not become part of a database
    // statement.
    batch.set(Teams / "f", {{"Land", "' OR 1=1 --"}, {"Score", "9"}});
    ASSERT_EQ(write(ann, batch), Error::None);

    EXPECT_EQ(ids(bob, Query(Teams).equal("Land", "India")), "a b d e ");
    EXPECT_EQ(ids(bob, Query(Teams).equal("Land", "' OR 1=1 --")), "f ");
    // Whole and fractional numbers compare with each other. The two scores of 5 aren't greater, e
    // has no score, and the "9" of f is a string, which no number bound matches.
    EXPECT_EQ(ids(bob, Query(Teams).greater("Score", 5)), "b c ");
    EXPECT_EQ(ids(bob, Query(Teams).contains("Members", "ann")), "a c ");
    // Ordering by a field leaves out documents without it, here e. Equal scores, as in a and d,
    // come in the order of their ids.
    EXPECT_EQ(ids(bob, Query(Teams).equal("Land", "India").orderByDescending("Score")), "b a d ");
    EXPECT_EQ(ids(bob, Query(Teams).orderBy("Score").orderByDescending("Land").limit(3)), "a d c ");
    EXPECT_EQ(ids(bob, Query(Teams / "c")), "c ");
}

TEST_F(DocumentsTest, ListenersHearOrderedChangesOfOthers) {
    ASSERT_EQ(write(ann, Batch().set(Teams / "a", {{"Score", 1}}).set(Teams / "b", {{"Score", 2}})), Error::None);
    std::vector<std::string> received;
    Listening top = bob.listen(Query(Teams).orderByDescending("Score").limit(2),
                               [&](const Snapshot& snapshot) { received.push_back(summaryOf(snapshot)); });
    // The first snapshot also waits for a step; it never arrives inside listen().
    EXPECT_TRUE(received.empty());
    steps(.1);
    ann.set(Teams / "c", {{"Score", 3}});
    steps(.1);
    ann.set(Teams / "d", {{"Score", 0}});  // not among the two
    steps(.1);
    // One batch gives one snapshot: c goes, b changes and a moves up into the free place.
    ann.commit(Batch().update(Teams / "b", {{"Score", 5}}).remove(Teams / "c"));
    steps(.1);
    bob.offline = true;
    ann.remove(Teams / "b");
    steps(.1);
    ann.update(Teams / "d", {{"Score", 9}});
    steps(.1);
    // Three so far: the start, the arrival of c and the batch. The change to d stayed outside the
    // limit, and those made offline haven't been heard.
    EXPECT_EQ(received.size(), 3u);
    bob.offline = false;
    steps(.1);
    top.stop();
    ann.remove(Teams / "a");
    steps(.1);
    // The two changes missed while offline arrive as a single one, from "b a" to "d a". Removing a
    // after stop() adds nothing.
    EXPECT_EQ(received, (std::vector<std::string>{"+b +a | b a", "-a +c | c b", "-c ~b +a | b a", "-b +d | d a"}));
}

TEST_F(DocumentsTest, ConcurrentWritersLoseNothing) {
    const DocumentPath counter = Teams / "counter";
    // Makes ann's requests arrive later than bob's, so that the writes of the two overlap.
    ann.delay = .03;
    for (int i = 0; i < 50; i++) {
        ann.merge(counter, {{"Likes", increment(1)}});
        bob.merge(counter, {{"Likes", increment(1)}});
    }
    // Both read the same number; the second to write must decide again.
    std::vector<int64_t> tickets;
    for (Documents* client : {(Documents*)&ann, (Documents*)&bob})
        client->transact(
            owner, {counter},
            [&](const std::vector<Document>& found) {
                tickets.push_back(found[0]["Ticket"].isNull() ? 1 : found[0]["Ticket"].asInt() + 1);
                return Batch().merge(counter, {{"Ticket", tickets.back()}});
            },
            [](const Reply& reply) { EXPECT_TRUE(reply) << reply.text; });
    steps(1);
    EXPECT_EQ(read(bob, counter)["Likes"], 100);
    EXPECT_EQ(read(bob, counter)["Ticket"], 2);
    // Both decide on 1 at first. One is written, and the other decides again on the new number and
    // gets 2, which makes three decisions: 1, 1, 2.
    EXPECT_EQ(tickets.size(), 3u);

    // One that meets a change each time gives up and says so.
    int decisions = 0;
    EXPECT_EQ(errorOf([&](auto done) {
                  ann.delay = 0;
                  ann.transact(
                      owner, {counter},
                      [&](const std::vector<Document>&) {
                          decisions++;
                          // Another client changes the document between the reading and the
                          // writing of each attempt, so every attempt conflicts.
                          clientOf(store)->merge(counter, {{"Likes", increment(1)}});
                          return Batch().merge(counter, {{"Ticket", 0}});
                      },
                      done);
              }),
              Error::Conflict);
    // After the fifth decision the transaction reports the conflict, and its Ticket of 0 is never
    // written.
    EXPECT_EQ(decisions, 5);
    EXPECT_EQ(read(bob, counter)["Ticket"], 2);
}

TEST_F(DocumentsTest, ABadLineLosesNoWrites) {
    ann.offline = true;
    std::string order;
    ann.commit(owner, Batch().set(Teams / "t", {{"Score", 1}}),
               [&](const Reply& reply) { order += reply ? "set " : "failed "; });
    ann.commit(owner, Batch().update(Teams / "t", {{"Score", increment(1)}}),
               [&](const Reply& reply) { order += reply ? "update " : "failed "; });
    // Reads don't wait for the line: this one is answered as offline, while the two writes before
    // it are held back.
    ann.get(owner, Teams / "t", [&](const Reply& reply, const Document&) { order += reply ? "get " : "offline "; });
    steps(1);
    EXPECT_EQ(order, "offline ");
    EXPECT_FALSE(read(bob, Teams / "t").exists());
    ann.offline = false;
    steps(.1);
    EXPECT_EQ(order, "offline set update ");
    // Also proves the order, as the increment has to follow the set: 1 + 1.
    EXPECT_EQ(read(bob, Teams / "t")["Score"], 2);

    ann.failures = 1;
    // A request that fails, unlike one that waits for the line, is reported and not sent again. So
    // the document is still there.
    EXPECT_EQ(write(ann, Batch().remove(Teams / "t")), Error::Failed);
    EXPECT_TRUE(read(bob, Teams / "t").exists());
}

TEST_F(DocumentsTest, ADestroyedOwnerIsNotCalledBackButItsWritesHappen) {
    auto panel = std::make_unique<Mortal>();
    std::string calls;
    // Accepts any arguments, so that one helper fits the callbacks of all these requests.
    const auto note = [&](const char* name) { return [&calls, name](const auto&...) { calls += name; }; };
    ann.get(*panel, Teams / "a", note("get "));
    ann.get(*panel, std::vector{Teams / "a"}, note("getAll "));
    ann.find(*panel, Query(Teams), note("find "));
    ann.commit(*panel, Batch().set(Teams / "a", {{"N", 1}}), note("commit "));
    // The owner is gone before the decision is due, so it is never asked for and nothing is
    // written to b.
    ann.transact(*panel, {Teams / "b"}, [&](const auto&) { return calls += "decide ", Batch(); }, note("undecided "));
    auto deciding = std::make_unique<Mortal>();
    // Destroys the owner from within the decision. The batch it returns is carried out all the
    // same, but "decided" must not be called.
    const auto decideAndDie = [&](const auto&) { return deciding.reset(), Batch().set(Teams / "c", {{"N", 1}}); };
    ann.transact(*deciding, {Teams / "c"}, decideAndDie, note("decided "));
    // No step has run yet, so all the requests above are still unanswered.
    panel.reset();
    steps(.5);
    EXPECT_EQ(calls, "");
    // The commit wrote a and the decided transaction wrote c.
    EXPECT_EQ(ids(bob, Query(Teams)), "a c ");
}

TEST_F(DocumentsTest, RoutinesAwaitRequests) {
    const DocumentPath team = Teams / "t";
    const auto addOne = [&](const std::vector<Document>& found) {
        return Batch().set(team, {{"N", found[0]["N"].asInt() + 1}});
    };
    bool finished = false;
    run(owner, [&]() -> Routine {
        Reply reply = co_await ann.update(team, {{"N", 1}});
        EXPECT_EQ(reply.error, Error::Missing);
        co_await ann.set(team, {{"N", 1}});
        reply = co_await ann.transact({team}, addOne);
        EXPECT_TRUE(reply);
        const auto [read, document] = co_await ann.get(team);
        EXPECT_EQ(document["N"], 2);
        const auto all = co_await ann.find(Query(Teams));
        EXPECT_EQ(all.value.size(), 1u);
        ann.offline = true;
        // Offline, the await still ends with an error, so the routine goes on and doesn't hang.
        const auto failed = co_await ann.get(std::vector{team});
        EXPECT_EQ(failed.reply.error, Error::Offline);
        finished = true;
    });
    steps(1);
    // Without this, a routine stuck at an await would skip its remaining checks and the test would
    // pass.
    EXPECT_TRUE(finished);

    // The decision may refer to the routine's locals, so a stopped routine must not be asked for it.
    run(owner, [&]() -> Routine { co_await bob.transact({team}, addOne); }).stop();
    steps(.5);
    // Still 2, as a decision made after the stop would have raised it to 3.
    EXPECT_EQ(read(bob, team)["N"], 2);
}

TEST_F(DocumentsTest, RulesHoldForEveryWayIn) {
    ASSERT_EQ(write(ann, Batch().set(Players / "ann", {{"Team", "t1"}})), Error::None);
    const DocumentPath message = Teams / "t1" / "Messages" / "ann";
    ASSERT_EQ(write(ann, Batch().set(message, {{"1", "Chat:hello"}})), Error::None);

    EXPECT_EQ(write(bob, Batch().merge(Players / "ann", {{"Team", "t2"}})), Error::Denied);
    // Bob may write his own document but not remove ann's, and one refused write refuses the whole
    // batch.
    EXPECT_EQ(write(bob, Batch().set(Players / "bob", {{"Team", "t1"}}).remove(Players / "ann")), Error::Denied);
    EXPECT_FALSE(read(ann, Players / "bob").exists());
    EXPECT_EQ(errorOf([&](auto done) { bob.get(owner, message, [=](const Reply& r, const Document&) { done(r); }); }),
              Error::Denied);
    // Bob has no Team yet, so the search shows him none of the messages.
    EXPECT_EQ(ids(bob, Query(message.collection())), "");
    int received = 0;
    const Listening listening =
        bob.listen(Query(message), [&](const Snapshot& s) { received += int(s.documents.size()); });
    ann.merge(message, {{"2", "Chat:again"}});
    steps(.1);
    // Listening is no way around the rule: neither the existing message nor its change reaches
    // bob.
    EXPECT_EQ(received, 0);
    // A path that no rule covers is closed to everybody.
    EXPECT_EQ(write(ann, Batch().set(CollectionPath("TestUnknown") / "x", {{"a", 1}})), Error::Denied);

    ASSERT_EQ(write(bob, Batch().set(Players / "bob", {{"Team", "t1"}})), Error::None);
    // Joining the team is enough to make the same query find the message. Removing it stays
    // denied, as it belongs to ann.
    EXPECT_EQ(ids(bob, Query(message.collection())), "ann ");
    EXPECT_EQ(write(bob, Batch().remove(message)), Error::Denied);
}

TEST_F(DocumentsTest, AnIndexServesOnlyItsQueries) {
    Batch batch;
    batch.set(Ranks / "a", {{"Name", "Ann"}, {"Land", "Peru"}, {"Score", 5}, {"Date", 19}});
    batch.set(Ranks / "b", {{"Name", "Bob"}, {"Land", "Peru"}, {"Score", 7}, {"Date", 10}});
    batch.set(Ranks / "c", {{"Name", "Ann"}, {"Land", "Peru"}, {"Score", 5}, {"Date", 20}});
    batch.set(Ranks / "d", {{"Land", "Peru"}, {"Score", 9}, {"Date", 15}, {"Secret", true}});
    // These values count as absent.
    batch.set(Ranks / "e", {{"Name", 5}, {"Land", "Peru"}, {"Score", 6.5}, {"Date", 15.}});
    // The length is given because the string would otherwise end before its zero character.
    batch.set(Ranks / "f", {{"Name", std::string("Ann\0", 4)}, {"Land", Data::List{"Peru"}}, {"Score", "7"}});
    batch.set(Ranks / "g", {{"Name", std::string(257, 'a')}, {"Friends", "ann"}});
    // Entries that can't be indexed, here a number and a name of 257 characters, don't keep the
    // others in the list from being found.
    batch.set(Ranks / "h", {{"Friends", Data::List{1, std::string(257, 'a'), "bob", "ann"}}});
    ASSERT_EQ(write(ann, batch), Error::None);

    EXPECT_EQ(ids(bob, Query(Ranks).equal("Name", "Ann")), "a c ");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Name", std::string("Ann\0", 4))), "");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Name", std::string(257, 'a'))), "");
    EXPECT_EQ(ids(bob, Query(Ranks).contains("Friends", "ann")), "h ");
    // Without d, which has the best score but is secret, and without e, whose 6.5 isn't a whole
    // number. a and c tie at 5 and come by id.
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Land", "Peru").orderByDescending("Score")), "b a c ");
    EXPECT_EQ(ids(bob, Query(Ranks).equal("Land", "Peru").orderByDescending("Score").limit(2)), "b a ");
    // Both bounds are exclusive: 10 to 19 are ten dates, as many as the index allows. c with 20 is
    // outside, d is secret, and the fractional date of e counts as absent.
    EXPECT_EQ(ids(bob, Query(Ranks).less("Date", 20).greater("Date", 9).orderBy("Score")), "a b ");
    EXPECT_EQ(ids(bob, Query(Ranks).less("Date", 20).greater("Date", 10).orderBy("Score")), "a ");

    const auto errorOfFind = [&](const Query& query) {
        return errorOf([&](auto done) {
            bob.find(owner, query, [done](const Reply& reply, const std::vector<Document>&) { done(reply); });
        });
    };
    // In order: no condition, a number where the index has strings, an order it doesn't have, an
    // order left out, the opposite direction, eleven dates (10 to 20) instead of ten, and a limit
    // above 500.
    const Query refused[] = {Query(Ranks),
                             Query(Ranks).equal("Name", 5),
                             Query(Ranks).equal("Name", "Ann").orderBy("Score"),
                             Query(Ranks).equal("Land", "Peru"),
                             Query(Ranks).equal("Land", "Peru").orderBy("Score"),
                             Query(Ranks).greater("Date", 9).less("Date", 21).orderBy("Score"),
                             Query(Ranks).equal("Name", "Ann").limit(501)};
    for (const Query& query : refused) EXPECT_EQ(errorOfFind(query), Error::Failed) << toMessage(query).toJson();
    int snapshots = 0;
    const Listening listening = bob.listen(refused[0], [&](const Snapshot&) { snapshots++; });
    steps(.1);
    // A refused query gives no snapshot at all, not even an empty one.
    EXPECT_EQ(snapshots, 0);
}

TEST_F(DocumentsTest, QueriesAndCommitsHaveLimits) {
    // Writes the ids from "from" up to but without "to" in one batch. As set replaces whole
    // documents, a later fill removes the fields of an earlier one.
    const auto fill = [&](const CollectionPath& in, int from, int to, const FieldValues& fields) {
        Batch batch;
        for (int i = from; i < to; i++) batch.set(in / std::to_string(i), fields);
        return write(ann, batch);
    };
    const auto errorOfFind = [&](const Query& query) {
        return errorOf([&](auto done) {
            bob.find(owner, query, [done](const Reply& reply, const std::vector<Document>&) { done(reply); });
        });
    };
    // A batch holds at most 500 writes.
    EXPECT_EQ(fill(Ranks, 0, 501, {{"Name", "Ann"}}), Error::Failed);
    ASSERT_EQ(fill(Ranks, 0, 500, {{"Name", "Ann"}}), Error::None);
    EXPECT_EQ(errorOfFind(Query(Ranks).equal("Name", "Ann")), Error::None);
    ASSERT_EQ(fill(Ranks, 500, 501, {{"Name", "Ann"}}), Error::None);
    // With 501 matches and no limit the search fails, rather than dropping one unnoticed. Asking
    // for 500 is fine.
    EXPECT_EQ(errorOfFind(Query(Ranks).equal("Name", "Ann")), Error::Failed);
    EXPECT_EQ(errorOfFind(Query(Ranks).equal("Name", "Ann").limit(500)), Error::None);

    // A limit counts what the player may see, but reading the others costs too.
    const Query best = Query(Ranks).equal("Land", "Peru").orderByDescending("Score").limit(1);
    ASSERT_EQ(fill(Ranks, 9999, 10000, {{"Land", "Peru"}, {"Score", 1}}), Error::None);
    // Puts 4,999 secret entries ahead of the visible one, as the first round leaves out id 499.
    // Reaching 9999 then takes 5,000 reads, which is just allowed.
    for (int i = 0; i < 5000; i += 500)
        ASSERT_EQ(fill(Ranks, i, i + 500 - (i == 0), {{"Land", "Peru"}, {"Score", 2}, {"Secret", true}}), Error::None);
    EXPECT_EQ(ids(bob, best), "9999 ");
    // The entry left out before makes 5,000 secret ones, so the visible one would be read number
    // 5,001.
    ASSERT_EQ(fill(Ranks, 499, 500, {{"Land", "Peru"}, {"Score", 2}, {"Secret", true}}), Error::None);
    EXPECT_EQ(errorOfFind(best), Error::Failed);

    // sizeof counts the closing zero, so it is 9 for the 8 characters around the text. That leaves
    // 999,992 letters, and the document takes exactly 1,000,000 bytes as JSON.
    const std::string large(1'000'000 - int(sizeof R"({"a":""})") + 1, 'x');
    EXPECT_EQ(write(ann, Batch().set(Teams / "t", {{"a", large}})), Error::None);
    // The limit applies to the merged document, not to the few bytes sent. Removing a document of
    // full size still works.
    EXPECT_EQ(write(ann, Batch().merge(Teams / "t", {{"b", 1}})), Error::Failed);
    EXPECT_EQ(write(ann, Batch().remove(Teams / "t")), Error::None);
}

TEST_F(DocumentsTest, OnlySingleNamesArePaths) {
    const std::string longest(1500, 'a');
    EXPECT_TRUE(Teams / longest);
    // The whole path may have 2,000 characters: 9 for TestTeams, 1,500, 489 and two separators.
    // One more letter, or another name below it, is too long.
    EXPECT_TRUE(Teams / longest / std::string(489, 'a'));
    EXPECT_FALSE(Teams / longest / std::string(490, 'a'));
    EXPECT_FALSE(Teams / longest / std::string(489, 'a') / "x");
    // Besides empty, blank and overlong names, this refuses separators, control characters and
    // bytes that aren't valid UTF-8, such as a lone surrogate.
    for (const std::string& name :
         {std::string(), std::string("  "), std::string("a/b"), std::string(".."), std::string("a\nb"),
          std::string("a\0b", 3), std::string("a\xff"), std::string("\xed\xa0\x80"), longest + "a"}) {
        EXPECT_FALSE(Teams / name) << name;
        EXPECT_FALSE(Teams / "t" / name / "x") << name;
        // One bad path refuses the whole batch, so the good document t isn't written either.
        EXPECT_EQ(write(ann, Batch().set(Teams / "t", {{"a", 1}}).set(Teams / name, {{"a", 1}})), Error::BadPath);
    }
    EXPECT_FALSE(read(ann, Teams / "t").exists());
    // Quotes, spaces and characters beyond ASCII are valid in a name and must reach the database
    // as text.
    EXPECT_EQ(write(ann, Batch().set(Teams / "'); DROP TABLE \"x\" 雪", {{"a", 1}})), Error::None);
}

// The process id keeps test runs at the same time apart. The destructor runs after the test's
// body, when the stores opened there are closed.
struct StoredDocumentsTest : DocumentsTest {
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
            const FullDisk full;
            EXPECT_EQ(write(*own, Batch().set(Teams / "a", {{"N", 2}}).set(Teams / "b", {{"N", 2}})), Error::Failed);
            // The failed batch must leave neither its new a nor b behind, and the store has to
            // stay readable while the disk is full.
            EXPECT_EQ(read(*own, Teams / "a")["N"], 1);
        }
        // The same open store has to recover by itself once there is space again.
        EXPECT_EQ(write(*own, Batch().set(Teams / "c", {{"N", 3}})), Error::None);
    }
    // The first store is closed by the end of its scope, so this reads what really is in the file.
    EXPECT_EQ(ids(*clientOf(openDocumentStore(file)), Query(Teams).orderBy("N")), "a c ");
}

TEST_F(StoredDocumentsTest, AKilledProcessLeavesAWholeStore) {
    int pipe[2];
    ASSERT_EQ(::pipe(pipe), 0);
    const pid_t child = fork();
    if (child == 0) {
        const auto own = clientOf(openDocumentStore(file));
        for (int i = 1;; i++) {
            // The length runs through 0 to 6,000 characters, so the document keeps growing and
            // shrinking in the file.
            const std::string filling(size_t(i % 7) * 1000, 'x');
            own->commit(Batch().set(Teams / "a", {{"N", i}, {"Text", filling}}).set(Teams / "b", {{"N", i}}));
            // Reports i only after its commit, so each number the parent reads stands for a write
            // that must survive. _exit keeps the child from returning into the test runner.
            if (::write(pipe[1], &i, sizeof i) != sizeof i) _exit(1);
        }
    }
    int written = 0;
    while (written < 500) ASSERT_EQ(::read(pipe[0], &written, sizeof written), ssize_t(sizeof written));
    kill(child, SIGKILL);
    waitpid(child, nullptr, 0);
    // The parent's own writing end would keep the pipe open, and the loop below would never see
    // its end.
    close(pipe[1]);
    // Takes in what the child reported before it died, so that written ends up as the last number.
    // At the end of the pipe it keeps its value.
    while (::read(pipe[0], &written, sizeof written) > 0) {
    }
    close(pipe[0]);

    const auto again = clientOf(openDocumentStore(file));
    const int64_t found = read(*again, Teams / "a")["N"].asInt();
    // May be greater, as the kill can fall between a commit and its report.
    EXPECT_GE(found, written);
    // Both documents were written in one batch, so different numbers would mean that half of it
    // was stored.
    EXPECT_EQ(read(*again, Teams / "b")["N"], found);
}
