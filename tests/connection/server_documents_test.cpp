/*
 * Tests the client that reads, writes and follows documents on a server, above all what it does
 * when the line is cut, slow, silent or damaged. The fixture joins a client to a loopback server
 * whose switches lose, change or delay messages, while some tests use a running server, at times
 * behind a proxy that cuts the line. Answers arrive while frames are played, so the tests wait
 * with until() and compare a log of words. The fixture's second access, stored, goes to the store
 * without that client, to prepare data and to check what really was written.
 */
#include "connection/server_documents.h"

#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <map>
#include <random>

#include "connection/server_back_end.h"
#include "core/online/server_sign_in.h"
#include "core/store/sprefs.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/documents/document_rules.h"
#include "records/documents/messages.h"
#include "server/damaged_messages.h"
#include "server/memory_store.h"
#include "server/running_server.h"
#include "support/cutting_proxy.h"
#include "support/full_disk.h"
#include "support/game_test.h"
#include "support/loopback_server.h"
#include "support/nginx.h"
#include "support/temp_folder.h"

using namespace vantorel;
using Error = Reply::Error;
using Paths = FirebaseDocumentPaths;

namespace {

const CollectionPath Notes("NetworkNotes");
// Reading is open to all callers. A write passes when the document has no Author afterwards, or
// when the Author is the caller's own device: a device with "other key" can't write the id of
// "key". No test names this object or the next one; constructing them is enough.
const DocumentRule notes("NetworkNotes/*", [](const Access& access) {
    return !access.writes || !access.after.fields.has("Author") || access.after["Author"] == access.caller.device;
});
const QueryRule searches("NetworkNotes");

Credentials deviceWith(const std::string& key) { return {key, {}, ""}; }

struct ServerDocumentsTest : GameTest {
    // The order of the members matters. The server needs the store and the client needs the
    // server's address, and in the reverse order of destruction the owner of the requests goes
    // first, then the client, then the server.
    std::shared_ptr<DocumentStore> store = openDocumentStore();
    LoopbackServer server{store};
    std::unique_ptr<Documents> stored = operatorOf(store);
    std::unique_ptr<ServerDocuments> client = connect(server.address());
    Mortal owner;
    std::string log;

    static std::unique_ptr<ServerDocuments> connect(const ServerAddress& address) {
        auto made = std::make_unique<ServerDocuments>(address);
        made->actAs(deviceWith("key"));
        return made;
    }
    /// Plays frames in real time until the condition holds. Returns the seconds that it took.
    double until(const std::function<bool()>& condition, double longest = 12) {
        // Time is measured on the real clock, since the sockets don't follow the game's time. The
        // condition is tried once more after the loop. When it doesn't hold, the test is marked as
        // failed but goes on, so the lines after a wait run in either case.
        const auto start = std::chrono::steady_clock::now();
        const auto passed = [&] {
            return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        };
        while (!condition() && passed() < longest) {
            game.step(.001);
            usleep(1000);
        }
        EXPECT_TRUE(condition()) << "after " << passed() << " s, with the log: " << log;
        return passed();
    }
    /// Writes down the answer as the name, or as the name and the error.
    Documents::Done note(const std::string& name) {
        // A success called "set" adds "set ", and a failed update adds "update-Missing ". The name
        // is copied, as the answer comes after this call has ended.
        return [this, name](const Reply& reply) {
            log += name + (reply ? "" : "-" + std::string(nameOf(reply.error))) + " ";
        };
    }
    Documents::Found noteRead(const std::string& name) {
        return [done = note(name)](const Reply& reply, const Document&) { done(reply); };
    }
    bool logged(const std::string& word) const { return log.find(word) != log.npos; }
    // Reads the store itself, so the result doesn't depend on the client under test. The answer is
    // written into locals, which is why the function waits for it before it returns.
    Document now(const std::string& id) {
        Document found;
        bool answered = false;
        stored->get(owner, Notes / id, [&](const Reply&, const Document& document) {
            found = document;
            answered = true;
        });
        until([&] { return answered; });
        return found;
    }
};

}  // namespace

TEST(ServerAddressTest, OnlyLoopbackMayDoWithoutTls) {
    const std::vector<std::pair<std::string, std::string>> table = {
        {"wss://Play.Example.org", "wss://play.example.org:443"},
        {" wss://play.example.org:8443/ ", "wss://play.example.org:8443"},
        {"wss://[2001:db8::1]:90", "wss://[2001:db8::1]:90"},
        {"ws://localhost:8080", "ws://localhost:8080"},
        {"ws://127.0.0.9", "ws://127.0.0.9:80"},
        {"ws://[::1]:7", "ws://[::1]:7"},
        {"ws://play.example.org", ""},
        {"ws://127.0.0.1.example.org", ""},
        {"ws://128.0.0.1", ""},
        {"https://play.example.org", ""},
        {"play.example.org", ""},
        {"wss://", ""},
        {"wss://:443", ""},
        {"wss://a b", ""},
        {"wss://user@host", ""},
        {"wss://host:0", ""},
        {"wss://host:65536", ""},
        {"wss://host:1x", ""},
        {"wss://[::1", ""},
        {"wss://host/path", ""},
        {"none", ""},
    };
    for (const auto& [typed, expected] : table) {
        const auto address = ServerAddress::parse(typed);
        EXPECT_EQ(address ? address->text() : "", expected) << typed;
    }
}

TEST(ServerAddressTest, TheChoiceIsRemembered) {
    const TempFolder folder;
    EXPECT_FALSE(rememberedServer(folder.path));
    EXPECT_TRUE(rememberServer(folder.path, ServerAddress::parse("wss://[::1]:90")));
    EXPECT_EQ(rememberedServer(folder.path)->text(), "wss://[::1]:90");
    // Remembering no address takes back the earlier choice.
    EXPECT_TRUE(rememberServer(folder.path, std::nullopt));
    EXPECT_FALSE(rememberedServer(folder.path));
}

TEST_F(ServerDocumentsTest, RequestsTakeEffectInTheirOrder) {
    client->commit(owner, Batch().set(Notes / "a", {{"N", 1}}), note("set"));
    client->commit(owner, Batch().update(Notes / "a", {{"N", increment(1)}}), note("add"));
    client->get(owner, Notes / "a", [&](const Reply&, const Document& found) { log += found["N"].asText() + " "; });
    // An update needs an existing document. It fails without creating one, so the search after it
    // finds just "a".
    client->commit(owner, Batch().update(Notes / "none", {{"N", 1}}), note("update"));
    client->find(owner, Query(Notes).equal("N", 2),
                 [&](const Reply&, const std::vector<Document>& all) { log += std::to_string(all.size()) + " "; });
    // A transaction has to read before its function can build the batch, so it is answered after
    // the commit that is requested behind it. It reads the 2 left by set and add, and stores 2 * 5
    // = 10.
    client->transact(
        owner, {Notes / "a"},
        [](const std::vector<Document>& read) {
            return Batch().update(Notes / "a", {{"N", read[0]["N"].asInt() * 5}});
        },
        note("transact"));
    // An empty path is an error of the caller, and yet it is reported later like other answers,
    // not inside the call.
    client->commit(owner, Batch().set(DocumentPath(), {{"N", 1}}), note("nowhere"));
    EXPECT_EQ(log, "") << "answered inside the call";
    until([&] { return !client->isWaitingForAnswers() && logged("transact"); });
    EXPECT_EQ(log, "set add 2 update-Missing 1 nowhere-BadPath transact ");
    EXPECT_EQ(now("a")["N"], 10);
}

/// The connection is cut before a commit arrives, or after it was stored and before the answer.
TEST_F(ServerDocumentsTest, ACutCommitIsStoredOnce) {
    constexpr int Commits = 40;
    std::string expected;
    for (int i = 0; i < Commits; i++) {
        // Increments show both faults: a commit that is lost leaves N below 40, and one that is
        // stored twice lifts it above.
        client->commit(owner, Batch().merge(Notes / "a", {{"N", increment(1)}}), note(std::to_string(i)));
        expected += std::to_string(i) + " ";
    }
    // Rounds 0 and 2 lose an answer, rounds 1 and 3 a request. Waiting for more than three further
    // commits proves that the client has recovered before the next cut, while later commits are
    // still in the queue.
    for (int cuts = 0; cuts < 4; cuts++) {
        const int before = server.commits;
        (cuts % 2 ? server.lostRequests : server.lostAnswers) = 1;
        until([&] { return server.lostRequests + server.lostAnswers == 0 && server.commits > before + 3; });
    }
    until([&] { return log == expected; });
    EXPECT_EQ(now("a")["N"], Commits);
    // The first connection and one more after each of the four cuts.
    EXPECT_EQ(server.connections, 5);

    // Without receipts the server can't recognise a commit that is sent again. The lost answer
    // makes the client repeat it, so one increment counts twice and N goes from 40 to 42.
    server.keepsReceipts = false;  // shows that the test can fail
    server.lostAnswers = 1;
    client->commit(owner, Batch().merge(Notes / "a", {{"N", increment(1)}}), note("last"));
    until([&] { return logged("last"); });
    EXPECT_EQ(now("a")["N"], Commits + 2);
}

TEST_F(ServerDocumentsTest, WritesWaitForTheServerWithTheirIdentity) {
    // The new client is made while the server is down, so it starts with no connection at all.
    server.setRunning(false);
    client = connect(server.address());
    client->commit(owner, Batch().set(Notes / "a", {{"Author", deviceIdOf("key")}}), note("old"));
    // The commit above keeps the identity it was made with. That is why "old" is accepted later,
    // while "forged", made from here on with the first device as its author, is denied.
    client->actAs({"other key", {{"Google", "ann", "token"}, {"Apple", "refused", ""}}, ""});
    client->commit(owner, Batch().set(Notes / "b", {{"Author", deviceIdOf("key")}}), note("forged"));
    client->commit(owner, Batch().set(Notes / "c", {{"Author", deviceIdOf("other key")}}), note("new"));
    // Reads and transactions don't wait for the server as commits do. They fail as Offline within
    // ten seconds, and the log shows nothing of the three commits.
    client->get(owner, Notes / "a", noteRead("get"));
    client->transact(owner, {Notes / "a"}, [](const auto&) { return Batch(); }, note("transact"));
    EXPECT_LT(until([&] { return logged("get") && logged("transact"); }), 10);
    EXPECT_EQ(log, "get-Offline transact-Offline ");
    EXPECT_TRUE(client->isAway());
    // Commits that wait for a connection don't count as waiting for answers, so this is false with
    // three of them in the queue.
    EXPECT_FALSE(client->isWaitingForAnswers());

    std::string refused;
    state<ServerSignIn>().onAccountRefused.listen(
        owner, [&](const std::string& platform, const std::string& id) { refused += platform + " " + id + ";"; });
    log.clear();
    server.setRunning(true);
    // The refused account doesn't spoil the sign-in: the commits are still answered, and the
    // refusal is reported on its own. Both are awaited, since their order isn't fixed here.
    until([&] { return logged("new") && !refused.empty(); }, 30);
    EXPECT_EQ(log, "old forged-Denied new ");
    EXPECT_EQ(refused, "Apple refused;");
    EXPECT_FALSE(state<ServerSignIn>().nonce.empty());
    EXPECT_TRUE(now("a").exists() && !now("b").exists() && now("c").exists());

    // There is a limit to what waits. What is too much fails, and the rest stays.
    server.setRunning(false);
    // The nonce becomes empty when the client has noticed the loss. Commits made earlier could
    // still go out on the old connection instead of into the queue.
    until([&] { return state<ServerSignIn>().nonce.empty(); });
    int offline = 0;
    // Of 1010 commits exactly 10 come back as Offline, so 1000 may wait.
    for (int i = 0; i < 1010; i++)
        client->commit(owner, Batch().merge(Notes / "many", {{"N", increment(1)}}),
                       [&](const Reply& reply) { offline += reply.error == Error::Offline; });
    until([&] { return offline == 10; });
}

TEST(ServerDocumentsOnAFullDisk, CommitsWaitUntilTheSaveHasTheirFrame) {
    const TempFolder folder;
    GameOptions options;
    options.data = folder.path;
    Game game(options);
    const auto store = openDocumentStore();
    const LoopbackServer server(store);
    ServerDocuments client(server.address());
    client.actAs(deviceWith("key"));
    Mortal owner;
    int written = 0;
    const auto write = [&] {
        client.commit(owner, Batch().set(Notes / "n", {{"Text", "t"}}),
                      [&](const Reply& reply) { written += bool(reply); });
    };
    // Stops early when the wanted number is reached. A frame takes at least ten milliseconds, so
    // 1000 frames leave ten seconds or more for an answer, and 50 frames half a second.
    const auto play = [&](int frames, int wanted) {
        for (int frame = 0; frame < frames && written < wanted; frame++) {
            game.step(.01);
            usleep(10'000);
        }
    };
    write();
    // Proves that the line works, so that the silence below can only come from the full disk.
    play(1000, 1);
    ASSERT_EQ(written, 1);
    {
        // The disk is full until the end of this block. The setting below gives the save something
        // to store, and the commit of the same frame has to wait for it.
        const FullDisk full;
        SPrefs::SetInt("paid", 1);
        write();
        play(50, 2);
        EXPECT_EQ(written, 1) << "a kill would leave the server ahead of the save";
    }
    // With space on the disk again, the waiting commit goes out without being asked for a second
    // time.
    play(1000, 2);
    EXPECT_EQ(written, 2);
}

TEST_F(ServerDocumentsTest, ListenersCatchUpAfterAnInterruption) {
    const auto write = [&](const std::string& id, int n) { stored->merge(Notes / id, {{"N", n}}); };
    write("a", 1), write("b", 2), write("c", 3);
    const auto describe = [this](const Snapshot& snapshot) {
        // The kind of a change picks its sign: + for a new document, ~ for a changed one, - for
        // one that left. The ids behind the bar are the whole list in its order.
        for (const auto& change : snapshot.changes) log += "+~-"[int(change.kind)] + change.document.id();
        log += "|";
        for (const auto& document : snapshot.documents) log += document.id();
        log += " ";
    };
    Listening best = client->listen(Query(Notes).orderByDescending("N").limit(3), describe);
    until([&] { return log == "+c+b+a|cba "; });
    write("a", 9);
    until([&] { return log == "+c+b+a|cba ~a|acb "; });

    log.clear();
    server.setRunning(false);
    // The changes below must fall into the gap, so the client has to know first that the
    // connection is gone.
    until([&] { return state<ServerSignIn>().nonce.empty(); });
    stored->remove(Notes / "c");
    write("b", 10), write("d", 5);
    server.setRunning(true);
    until([&] { return !log.empty(); });
    // With b at 10, a at 9 and d at 5, the list is b, a, d. The document a takes another place but
    // has the same content, so it isn't among the changes.
    EXPECT_EQ(log, "-c~b+d|bad ");

    log.clear();
    server.cut();  // nothing has changed meanwhile, so nobody is called
    // An answer to this read proves that the connection is back. A needless call of the listener
    // would show up in the log beside it.
    client->get(owner, Notes / "a", noteRead("get"));
    until([&] { return !log.empty(); });
    // A stopped listener hears nothing more, so the write below must leave no trace in the log.
    best.stop();
    write("a", 11);
    steps(.2);
    EXPECT_EQ(log, "get ");
}

/// The members of a team can write faster than a game reads their long chat.
TEST_F(ServerDocumentsTest, ManyChangesInOneFrameAreOneCall) {
    Data message;
    // Keeps a copy of the snapshot that follows the listener's first call, as a pattern for the
    // messages sent below.
    server.change = [&](const std::string& text) {
        if (logged("listening") && Data::fromJson(text)["type"] == Data("snapshot")) message = Data::fromJson(text);
        return text;
    };
    int calls = 0;
    int64_t newest = 0;
    const Listening listening = client->listen(Query(Notes), [&](const Snapshot& snapshot) {
        calls++;
        log += "listening ";
        for (const DocumentChange& change : snapshot.changes) newest = change.document["N"].asInt();
    });
    until([&] { return calls == 1; });
    stored->commit(owner, Batch().set(Notes / "a", {{"N", 1}}), {});
    until([&] { return newest == 1; });

    Data& document = message["documents"].list().front();
    // Sends 19 copies without a pause, each with the next version and the next N, as if the
    // document had been written 19 times.
    for (int i = 2; i <= 20; i++) {
        document["version"] = document["version"].asInt() + 1;
        document["fields"]["N"] = i;
        server.sendToAll(message.toJson());
    }
    until([&] { return newest == 20; });
    // The count includes the two calls from before. Nineteen messages must therefore have been
    // joined into fewer than eight.
    EXPECT_LT(calls, 10);
}

/// Earlier servers let strangers choose any id. A request can't name such documents.
TEST_F(ServerDocumentsTest, LongIdsEndNoLeaderboard) {
    const auto teamStore = std::make_shared<MemoryStore>();
    const RunningServer today(teamStore);
    Batch batch;
    for (const size_t length : {5, 150})
        batch.set(Paths::GetLBTeamData(std::string(length, '7')), {{"Country", "India"}, {"TeamScore", 1}});
    // Written straight into the store, because a server would not accept a request that names the
    // id with 150 characters.
    teamStore->write(batch);

    const auto game = connect(*ServerAddress::parse(today.address()));
    size_t teams = 0, inCountry = 0;
    const auto follow = [&](const Query& query, size_t& count) {
        return game->listen(Query(query).orderByDescending("TeamScore").limit(100),
                            [&](const Snapshot& found) { count = found.documents.size(); });
    };
    const Listening all = follow(Query(Paths::GetLBTeamPath()), teams);
    until([&] { return teams == 2; });
    // Both lists must hold two teams, so the long id may end neither the whole leaderboard nor the
    // one of a country.
    const Listening some = follow(Query(Paths::GetLBTeamPath()).equal("Country", "India"), inCountry);
    until([&] { return inCountry == 2; });
}

/// After an interruption, the server sends all that each member has written again, one member after the other.
TEST_F(ServerDocumentsTest, NothingDisappearsFromALongChat) {
    const auto chats = std::make_shared<MemoryStore>();
    const RunningServer today(chats);
    CuttingProxy line;
    line.forwardTo({today.address()});
    line.slowDown(500'000, 0);
    const CollectionPath chat = Paths::GetLBTeamChatHistory("t");
    const auto say = [&](int time, size_t length) {
        Batch batch;
        for (const char* member : {"a", "b", "c"})
            batch.merge(chat / member, {{std::to_string(time), "ChatType:" + std::string(length, 'x')}});
        chats->write(batch);
    };
    // These documents tie the device to the user a, and a to the team t. They make the client a
    // member who may read the team's chat.
    chats->write(Batch()
                     .set(saveMappings() / "a", {{"Device", deviceIdOf("key")}})
                     .set(Paths::GetLBUserData("a"), {{"TeamID", "t"}})
                     .set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "a,b,c"}}));
    // 25 times for three members make the 75 messages that are awaited below, about 150,000
    // characters in all.
    for (int time = 1000; time < 1025; time++) say(time, 2000);

    const auto game = connect(line.address());
    game->actAs({"key", {}, "a"});
    until([&] { return !game->isWaitingForAnswers(); });
    size_t shown = 0;
    bool hasLost = false, showsPart = false, seemsComplete = false;
    const Listening listening = game->listen(Query(chat), [&](const Snapshot& snapshot) {
        // Counts the messages of all senders together. The number may never shrink. Fewer than 75
        // are fine as long as older ones are offered, and 76 or 77 would be a part of the last
        // batch, which adds one message for each of the three members.
        const size_t before = std::exchange(shown, 0);
        for (const Document& sender : snapshot.documents) shown += sender.fields.map().size();
        hasLost |= shown < before;
        showsPart |= shown == 76 || shown == 77;
        seemsComplete |= shown < 75 && !snapshot.loadOlder;
        if (snapshot.loadOlder) snapshot.loadOlder(true);
    });
    // The local game hides the fixture's, hence this->. One frame sends the request, and then no
    // frame is played while data comes in, so the client finds the first part and the cut
    // together.
    this->game.step(.001);
    usleep(300'000);
    line.cut();  // in the frame in which the first part arrives
    usleep(50'000);
    until([&] { return shown == 75; });
    line.cut();
    // Said right after the cut, so the client has to learn of these three messages when it
    // connects again: 75 + 3 = 78.
    say(2000, 5);
    until([&] { return shown == 78; });
    EXPECT_FALSE(hasLost);
    EXPECT_FALSE(seemsComplete) << "a private chat would stay without its older messages";
    EXPECT_FALSE(showsPart) << "an answer would stand below another question";
}

/// The game says what it knows of each sender, but servers refuse a long request.
TEST_F(ServerDocumentsTest, AChatOfManyIsCompleteAfterChangesAndInterruptions) {
    constexpr int Senders = 140, Long = 5;
    const auto chats = std::make_shared<MemoryStore>();
    const RunningServer today(chats);
    CuttingProxy line;
    line.forwardTo({today.address()});
    // Shortens the pause before the client connects again, as the line is cut in all 15 rounds.
    LongestServerPause.set(.001f);
    std::mt19937 random(1);
    // Times serve as field names. From this start they all have ten digits, so their order as text
    // is also their order in time.
    int64_t time = 1'000'000'000;
    const CollectionPath chat = Paths::GetLBTeamChatHistory("t");
    // The long ids are there for the size of the request: 140 names of more than 90 characters are
    // over 12,600 characters for the names alone.
    const auto sender = [&](int number) { return chat / (std::string(90, 's') + std::to_string(number)); };
    const auto words = [&](size_t length) { return "ChatType:" + std::string(length, char('a' + random() % 26)); };
    Batch batch;
    for (int i = 0; i < Senders; i++)
        for (int said = i < Long ? 30 : 3; said > 0; said--)
            batch.merge(sender(i), {{std::to_string(++time), words(800)}});
    chats->write(batch.set(saveMappings() / "a", {{"Device", deviceIdOf("key")}})
                     .set(Paths::GetLBUserData("a"), {{"TeamID", "t"}})
                     .set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "a"}}));

    const auto game = connect(line.address());
    game->actAs({"key", {}, "a"});
    std::map<DocumentPath, Data> shown;
    const Listening listening = game->listen(Query(chat), [&](const Snapshot& snapshot) {
        shown.clear();
        for (const Document& found : snapshot.documents) shown[found.path] = found.fields;
        if (snapshot.loadOlder) snapshot.loadOlder(random() % 2);
    });
    std::vector<StoredDocument> stored;
    // Compares with what the store gives the same caller, field by field, so a message that was
    // changed or removed during a cut counts as well as a missing one.
    const auto isComplete = [&] {
        return shown.size() == stored.size() &&
               std::ranges::all_of(stored, [&](const auto& each) { return shown[each->path] == each->fields; });
    };
    for (int round = 0; round < 15; round++) {
        stored.clear();
        ASSERT_TRUE(chats->read()->find({deviceIdOf("key"), {}, "a", false}, Query(chat), stored));
        // Rounds 0, 3, 6, 9 and 12 wait for the full chat. In the others the next cut comes
        // whether or not the client has caught up, so that changes pile up over several
        // interruptions.
        if (round % 3 == 0) until(isComplete);
        line.cut();
        for (int i = 0; i < 4; i++) {
            // The first two changes pick among five documents, so that some senders are changed
            // again and again. The last one removes a sender completely, and the others alter or
            // remove an old message and add a new one.
            const Document& changed = *stored[random() % (i < 2 ? Long : stored.size())];
            const auto& fields = changed.fields.map();
            const std::string& old = std::next(fields.begin(), ptrdiff_t(random() % fields.size()))->first;
            Batch change;
            if (i == 3)
                change.remove(changed.path);
            else
                change.merge(changed.path, {{old, random() % 2 ? FieldValue(words(5)) : removed()},
                                            {std::to_string(++time), words(random() % 3000)}});
            chats->write(change);
        }
        // Between 0 and 29 frames, so that the next cut meets the client at different stages of
        // catching up.
        for (size_t frames = random() % 30; frames > 0; frames--) {
            this->game.step(.001);
            usleep(1000);
        }
    }
}

TEST_F(ServerDocumentsTest, AListenerThatABusyServerHasRefusedAsksAgain) {
    ServerSettings settings;
    // With room for one listener, the second is refused until the first one gives up its place.
    settings.limits.listeners = 1;
    const RunningServer busy(std::make_shared<MemoryStore>(), settings);
    const auto game = connect(*ServerAddress::parse(busy.address()));
    int first = 0, second = 0;
    Listening other = game->listen(Query(Paths::GetLBTeamData("a")), [&](const Snapshot&) { first++; });
    until([&] { return first == 1; });
    const Listening refused = game->listen(Query(Paths::GetLBTeamData("b")), [&](const Snapshot&) { second++; });
    until([&] { return !game->isWaitingForAnswers(); });
    // The refused listener isn't called with an empty result, which would look like a document
    // that doesn't exist.
    EXPECT_EQ(second, 0);
    // Assigning an empty Listening ends the old one. The refused listener then gets its answer
    // without any call from the game.
    other = {};
    until([&] { return second == 1; });
}

TEST_F(ServerDocumentsTest, AnEarlierServerSendsAllFields) {
    stored->merge(Notes / "a", {{"N", 1}, {"Text", "x"}});
    Data fields;
    // The search asks for N alone and still gets Text from this server. The client hands on what
    // it receives, so a caller of only() must put up with further fields.
    client->find(owner, Query(Notes).only({"N"}), [&](const Reply& reply, const std::vector<Document>& found) {
        if (reply) fields = found.at(0).fields;
        note("find")(reply);
    });
    until([&] { return !log.empty(); });
    EXPECT_EQ(fields, (Data::Map{{"N", 1}, {"Text", "x"}}));
}

TEST_F(ServerDocumentsTest, ASilentServerDelaysNobodyForLong) {
    // The sign-in has to be over first, or its time would be measured too.
    until([&] { return !client->isWaitingForAnswers(); });
    server.isSilent = true;
    client->get(owner, Notes / "a", noteRead("get"));
    const double seconds = until([&] { return !log.empty(); });
    EXPECT_GT(seconds, 5);
    EXPECT_LT(seconds, 10);
    EXPECT_EQ(log, "get-Offline ");
}

/// A long answer takes longer than a server may be silent, and what is asked meanwhile comes after it.
TEST_F(ServerDocumentsTest, ASlowLineOnlyTakesTime) {
    // At 10,000 bytes a second these 220,000 characters take about 22 seconds, hence the lower
    // bound of 20 below.
    stored->merge(Notes / "long", {{"Text", std::string(220'000, 'x')}});
    until([&] { return !client->isWaitingForAnswers(); });
    server.bytesPerSecond = 10'000;
    client->get(owner, Notes / "long", noteRead("long"));
    client->transact(
        owner, {Notes / "a"}, [](const auto&) { return Batch().merge(Notes / "a", {{"N", increment(1)}}); },
        note("transact"));
    EXPECT_GT(until([&] { return logged("transact"); }, 40), 20);
    EXPECT_EQ(log, "long transact ");
    // A client that took the slow answer for silence would have connected again.
    EXPECT_EQ(server.connections, 1);
    EXPECT_EQ(now("a")["N"], 1);
}

/// What was sent may have happened, so it fails only when the server says so.
TEST_F(ServerDocumentsTest, ATransactionThatWasSentOutlivesAnInterruption) {
    until([&] { return !client->isWaitingForAnswers(); });
    server.lostAnswers = 1;
    client->transact(
        owner, {Notes / "a"}, [](const auto&) { return Batch().merge(Notes / "a", {{"N", increment(1)}}); },
        note("transact"));
    until([&] { return server.lostAnswers == 0; });
    server.setRunning(false);
    const auto begin = std::chrono::steady_clock::now();
    // Eleven seconds are longer than the ten within which an unsent transaction fails as Offline.
    // This one was sent, so it must stay unanswered.
    until([&] { return std::chrono::steady_clock::now() - begin > std::chrono::seconds(11); });
    EXPECT_EQ(log, "");
    server.setRunning(true);
    until([&] { return logged("transact"); }, 40);
    EXPECT_EQ(log, "transact ");
    // The transaction is settled after the restart without a second increment.
    EXPECT_EQ(now("a")["N"], 1);
}

/// MESSAGES=100000 ./test Damaged sends more of them.
TEST_F(ServerDocumentsTest, DamagedMessagesOnlyInterruptTheConnection) {
    const char* wanted = std::getenv("MESSAGES");
    const int messages = wanted ? std::atoi(wanted) : 2000;
    LongestServerPause.set(.001f);
    int sent = 0;
    // Every third message is damaged. Its number is the seed, so the damage doesn't depend on a
    // random start.
    server.change = [&](const std::string& message) {
        return ++sent % 3 ? message : DamagedMessages({message}, unsigned(sent)).next();
    };
    std::vector<Document> listed;
    const auto listen = [&] {
        return client->listen(Query(Notes).orderBy("N").limit(5),
                              [&](const Snapshot& snapshot) { listed = snapshot.documents; });
    };
    Listening best = listen();
    int frame = 0, unanswered = 0;
    // Takes any arguments, so it fits the answers to commits, reads and searches alike.
    const auto answered = [&](const auto&...) { unanswered--; };
    while (sent < messages) {
        const DocumentPath note = Notes / std::to_string(++frame % 7);
        // Each turn adds three requests, and none are added from 20 open ones on. Otherwise lost
        // answers would let the queue grow without end.
        if (unanswered < 20) {
            unanswered += 3;
            client->commit(owner, Batch().merge(note, {{"N", increment(1)}}), answered);
            client->get(owner, note, answered);
            client->find(owner, Query(Notes).greater("N", 3), answered);
        }
        if (frame % 20 == 0) server.cut();  // many a damaged answer leaves the client waiting
        game.step(.001);
        usleep(500);
    }

    server.change = nullptr;
    server.cut();
    best = listen();  // a damaged answer may have refused the first one
    until([&] { return !client->isWaitingForAnswers(); }, 30);
    // The seven documents get N from 100 to 106, so the first five end with 104. Last is written
    // nowhere else, which proves that the list comes from here and not from a damaged message.
    for (int i = 0; i < 7; i++) stored->merge(Notes / std::to_string(i), {{"N", 100 + i}, {"Last", true}});
    until([&] { return listed.size() == 5 && listed.back()["N"] == 104 && listed.back()["Last"] == true; }, 60);
}

TEST_F(ServerDocumentsTest, AFloodThatNobodyReadsEndsTheConnection) {
    // The fixture's client goes first, so that the number of open connections speaks of the bare
    // socket alone.
    client = nullptr;
    until([&] { return server.openConnections() == 0; });
    WebSocket socket(server.address());
    socket.connect();
    until([&] { return server.openConnections() == 1; });
    const std::string message = Data(Data::Map{{"text", std::string(4'000'000, 'x')}}).toJson();
    // Together 80 million characters, while the socket's events are left untaken until the server
    // has closed the connection.
    for (int i = 0; i < 20; i++) server.sendToAll(message);
    until([&] { return server.openConnections() == 0; }, 60);
    const auto events = socket.takeEvents();
    ASSERT_FALSE(events.empty());
    EXPECT_EQ(events.back().kind, WebSocket::Event::Kind::Closed);
}

TEST_F(ServerDocumentsTest, OnlyAValidCertificateIsTrusted) {
    const Nginx proxy("location / { proxy_pass http://" + server.address().authority() +
                          "; proxy_http_version 1.1; proxy_set_header Upgrade $http_upgrade;"
                          " proxy_set_header Connection upgrade; }",
                      Nginx::Protocol::SelfSignedHttps);
    const std::string authority = proxy.url("").substr(8), port = authority.substr(authority.find(':'));
    // A new client for each address, so no earlier connection can answer. A refused certificate
    // shows as an ordinary failed read.
    const auto reaches = [&](const std::string& address) {
        log.clear();
        client = connect(ServerAddress::parse("wss://" + address).value());
        client->get(owner, Notes / "a", noteRead("get"));
        until([&] { return !log.empty(); });
        return log == "get ";
    };
    // The list of trusted certificates is read once in a process.
    setenv("SSL_CERT_FILE", proxy.certificate().c_str(), 1);
    EXPECT_TRUE(reaches(authority));
    // Same server, port and certificate as before; the name alone makes the difference.
    EXPECT_FALSE(reaches("localhost" + port)) << "the certificate is for another name";
    // The client's answer doesn't tell why it failed, so a bare socket is used to see that the
    // name was the reason.
    WebSocket socket(ServerAddress::parse("wss://localhost" + port).value());
    socket.connect();
    socket.waitForEvent(20);
    const auto events = socket.takeEvents();
    ASSERT_EQ(events.size(), 1);
    EXPECT_NE(events[0].reason.find("hostname mismatch"), std::string::npos) << events[0].reason;

    // This server has a certificate of its own, which isn't in the file that was set above.
    const Nginx stranger("", Nginx::Protocol::SelfSignedHttps);
    EXPECT_FALSE(reaches(stranger.url("").substr(8, stranger.url("").size() - 9)));
}
