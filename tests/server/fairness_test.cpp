// Whoever asks for much must not make the others wait.
#include <gtest/gtest.h>

#include <deque>
#include <thread>

#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "server/activity.h"
#include "server/fair_queue.h"
#include "server/memory_store.h"
#include "server/network.h"
#include "server/player_client.h"
#include "server/running_server.h"

namespace vantorel {
namespace {

// The tests check that work is shared out by the time each player has cost, first on the bare
// queue and then on running servers. The queue tests push work, take turns and finish them with an
// invented cost, so that the order can be foretold without waiting. The server tests use a store
// that is slow for one player's saves and count how many slow readings begin while somebody else
// is served. Limits on those counts, rather than on time, keep them steady on a busy computer.
struct FairQueueTest : testing::Test {
    FairQueue<std::string> queue{{.ofAddress = 2}};

    // The work is the name of its player, so the order of the turns can be read from the texts.
    void push(const std::string& player, const std::string& address, int count) {
        for (int i = 0; i < count; i++) queue.push({player, address}, player);
    }
    /// Returns whose turn it is, one after another. A turn of "eve" takes long.
    std::string serve(int turns) {
        std::string order;
        while (turns-- > 0)
            if (const auto turn = queue.take()) {
                order += turn->work + " ";
                // One turn of "eve" costs as much as ten of anybody else.
                queue.finish(*turn, turn->work == "eve" ? 10 : 1);
            }
        return order;
    }
};

TEST_F(FairQueueTest, CountsWhatEachTurnCosts) {
    push("eve", "", 100);
    push("ann", "", 5);
    push("bob", "", 5);
    // Eve's first turn costs 10, while Ann and Bob reach only 5 each with their five turns. So
    // both finish all their work before she has her second, which is the twelfth.
    EXPECT_EQ(serve(12), "eve ann bob ann bob ann bob ann bob ann bob eve ");
    push("ann", "", 2);  // she comes back without a credit
    EXPECT_EQ(serve(4), "ann ann eve eve ");
}

TEST_F(FairQueueTest, LetsNobodyWaitBehindAnEndlessStreamOfOthers) {
    push("ann", "", 2);
    queue.push({"first", ""}, "stranger");
    // Ann pushed first, so this takes her turn. It costs ten times as much as that of a stranger
    // below.
    queue.finish(*queue.take(), .01);  // Ann's, so her next turn comes later than that of everybody new
    int strangers = 1;
    for (std::string next; next != "ann"; strangers++) {
        ASSERT_LT(strangers, 10'000);
        // Each round adds a new stranger and serves one, so there is always somebody waiting who
        // has used nothing yet.
        queue.push({std::to_string(strangers), ""}, "stranger");
        const auto turn = queue.take();
        next = turn->work;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
        queue.finish(*turn, .001);
    }
    EXPECT_GT(strangers, 1);  // how many depends on the computer, which may be busy
}

TEST_F(FairQueueTest, LetsLiveQueriesGoOnWhileRequestsTakeAllPlaces) {
    constexpr int Places = 4;
    FairQueue<std::string> busy({.ofAddress = 2, .all = Places});
    std::deque<FairQueue<std::string>::Turn> running;
    int players = 0;
    // Every request has a player of its own, so that only the number of places holds them back,
    // not the limit of one turn for each player.
    const auto request = [&] { busy.push({std::to_string(players++), ""}, "request"); };
    // Eight requests for four places: four run and four wait before the live query joins.
    for (int i = 0; i < 2 * Places; i++) request();
    while (running.size() < Places) running.push_back(*busy.take());
    busy.push({"", "", /*isForOthers=*/true}, "live query");
    // The newest turn is at the back. Each round adds a request before it frees the oldest place,
    // so the live query always competes with waiting requests and must still get a place within
    // 100 rounds.
    for (int turns = 0; running.back().work != "live query"; turns++) {
        ASSERT_LT(turns, 100);
        request();
        busy.finish(running.front(), .01);
        running.pop_front();
        running.push_back(*busy.take());
    }
}

TEST_F(FairQueueTest, GivesAPlayerOneTurnAtATimeAndAnAddressAFew) {
    const std::vector<std::string> eves{"eve", "eves sister", "eves brother"};
    for (const std::string& each : eves) {
        // Gives each of the three a used time of 1, so that Ann, who is new, goes before them.
        push(each, "203.0.113.7", 1);
        queue.finish(*queue.take(), 1);
    }
    for (const std::string& each : eves) push(each, "203.0.113.7", 3);
    push("ann", "203.0.113.8", 1);
    std::vector<FairQueue<std::string>::Turn> running;
    std::string order;
    while (auto turn = queue.take()) {
        order += turn->work + ", ";
        running.push_back(std::move(*turn));
    }
    EXPECT_EQ(order, "ann, eve, ") << "an address gets a second place only while few are taken";
    push("neighbour", "203.0.113.7", 1);
    const auto neighbours = queue.take();
    EXPECT_EQ(neighbours->work, "neighbour") << "who has used little time";
    // This is Ann's turn, at the other address. Its end helps nobody here, as Eve and the
    // neighbour still hold both places of theirs.
    queue.finish(running[0], 1);
    EXPECT_FALSE(queue.take());
    queue.finish(*neighbours, .001);
    // With the neighbour done and Ann gone, Eve's is the only turn left running, so her address
    // gets its second place again. After that it is full, though work still waits.
    EXPECT_EQ(queue.take()->work, "eves sister");
    EXPECT_FALSE(queue.take());
    EXPECT_FALSE(queue.isEmpty());
}

/// Guests can make up any number of devices. But who has had a long turn has to get the next one in time, too.
TEST_F(FairQueueTest, LetsThoseWithoutLongTurnsGoFirstAtTheirAddress) {
    const std::string cafe = "203.0.113.7";
    // Takes and finishes a turn at once, so only the cost decides the order, never the number of
    // places.
    const auto next = [&] {
        const auto turn = queue.take();
        queue.finish(*turn, turn->work.starts_with("eve") ? 10 : .001);
        return turn->work;
    };
    for (int i = 0; i < 20; i++) push("eve" + std::to_string(i), cafe, 1);
    for (int i = 0; i < 20; i++) next();
    // All twenty devices have had a long turn by now and come back, while Ann arrives last and has
    // used nothing. She must be served by the fifth turn.
    for (int i = 0; i < 20; i++) push("eve" + std::to_string(i), cafe, 1);
    push("ann", cafe, 1);
    int turns = 1;
    while (next() != "ann") turns++;
    EXPECT_LT(turns, 6);
    // Now the other side: a new guest without long turns arrives after every turn, and the last of
    // the twenty must still be served before the fiftieth.
    for (turns = 1; next() != "eve19"; turns++) push("ann" + std::to_string(turns), cafe, 1);
    EXPECT_LT(turns, 50);
}

TEST_F(FairQueueTest, KeepsPlacesForThoseWithoutLongTurns) {
    // Only one place may be held by players who have had long turns, whatever else is free.
    FairQueue<std::string> places{{.ofAddress = 2, .ofSlow = 1}};
    // "nobody" stands for an empty result: work may be waiting, but none of it may start now.
    const auto nextIs = [&](const std::string& player) {
        auto turn = places.take();
        EXPECT_EQ(turn ? turn->work : "nobody", player);
        return turn;
    };
    const auto push = [&](const std::string& player) { places.push({player, ""}, player); };
    for (const std::string player : {"eve", "mallory"}) {
        push(player);
        // A cost of 2 is enough to count as a long turn for what follows.
        places.finish(*nextIs(player), 2);
    }
    push("eve"), push("mallory");
    const auto eves = nextIs("eve");
    // Mallory waits although places are free, because Eve holds the only one for slow players.
    // Ann, who has had no long turn, passes her.
    nextIs("nobody");
    push("ann");
    places.finish(*nextIs("ann"), .001);
    places.finish(*eves, 2);
    places.finish(*nextIs("mallory"), 2);

    // Live queries cost their player too, but never wait for its other turns.
    push("ann");
    const auto anns = nextIs("ann");
    places.push({"ann", "", /*isForOthers=*/true}, "live query");
    // Runs while Ann's own turn is still open, which a second request of hers could not do. Its
    // cost of 2 goes to her account.
    places.finish(*nextIs("live query"), 2);
    places.finish(*anns, .001);
    push("eve"), push("ann");
    // Ann has used about 2 and Eve 4, so Ann is first. As the live query has made her slow too,
    // she now fills the slow place and Eve has to wait. Without that cost, Eve would get a turn
    // here.
    nextIs("ann");
    nextIs("nobody");
}

TEST_F(FairQueueTest, KeepsTheLastPlaceFreeOfLiveQueries) {
    FairQueue<std::string> places{{.ofAddress = 2, .all = 4}};
    for (const std::string player : {"eve", "mallory"}) places.push({player, ""}, "request");
    for (int i = 0; i < 2; i++) places.push({"", "", /*isForOthers=*/true}, "live query");
    std::string order;
    while (const auto turn = places.take()) order += turn->work + ", ";
    // Two requests and one live query take three of the four places. The second live query must
    // leave the last one, which Ann's request then gets at once.
    EXPECT_EQ(order, "request, request, live query, ");
    places.push({"ann", ""}, "ann");
    EXPECT_EQ(places.take()->work, "ann");
}

TEST_F(FairQueueTest, ForgetsWhatNobodyNeedsAnyMore) {
    FairQueue<std::string> places{{.ofAddress = 2}, [](const std::string& work) { return work == "over"; }};
    // Only i = 0, 1000 and so on up to 9000 are still needed, which makes ten.
    for (int i = 0; i < 10'000; i++) places.push({"eve", "203.0.113.7"}, i % 1000 == 0 ? "needed" : "over");
    // Nothing has been taken yet, so the finished work must already be dropped while more is
    // pushed. Otherwise the load would come from 10,000 entries.
    EXPECT_LT(places.loadOf({"eve", "203.0.113.7"}), 300);
    int needed = 0;
    while (const auto turn = places.take()) needed += int(turn->work == "needed"), places.finish(*turn, 0);
    EXPECT_EQ(needed, 10);
    EXPECT_TRUE(places.isEmpty());
}

/// Finding the saves of "eve" takes long.
struct SlowStore : MemoryStore {
    // Wraps a reading of the memory store and delays only searches in the saves of "eve".
    // Everything else passes straight through. It keeps a reference to the store, which must
    // outlive it.
    struct SlowReading : StoreReading {
        SlowReading(SlowStore& of, std::unique_ptr<StoreReading> with) : store(of), reading(std::move(with)) {}
        Reply get(const Caller& caller, const std::vector<DocumentPath>& paths,
                  std::vector<StoredDocument>& found) override {
            return reading->get(caller, paths, found);
        }
        Reply find(const Caller& caller, const Query& query, std::vector<StoredDocument>& found) override {
            if (query.collection == saveDocuments("eve")) {
                // Counted before and after the sleep, so a test can tell a search that has begun
                // from one that is done.
                store.slowReadings++;
                std::this_thread::sleep_for(std::chrono::milliseconds(store.milliseconds));
                store.finishedReadings++;
            }
            return reading->find(caller, query, found);
        }
        SlowStore& store;
        const std::unique_ptr<StoreReading> reading;
    };
    std::unique_ptr<StoreReading> read(std::span<const Caller* const> callers) override {
        return std::make_unique<SlowReading>(*this, MemoryStore::read(callers));
    }
    // Atomic, because the server's threads and the test use them at the same time.
    std::atomic<int> milliseconds = 100, slowReadings = 0, finishedReadings = 0;
};

// The store has to be declared before the server that is built from it. The mappings are written
// when the server is already running, but before a test connects anybody.
struct Fairness : testing::Test {
    const std::shared_ptr<SlowStore> store = std::make_shared<SlowStore>();
    const RunningServer server{store};
    const DocumentPath record = FirebaseDocumentPaths::GetLBUserData("ann");

    Fairness() {
        Batch saves;
        for (const std::string id : {"ann", "eve"}) saves.set(saveMappings() / id, {{"Device", deviceIdOf(id)}});
        store->write(saves.set(record, {{"Score", 0}}));
    }
    static Data slowQuery(int number) {
        return toMessage(Query(saveDocuments("eve")).equal("Number", number));  // each is another live query
    }
};

TEST_F(Fairness, ManyConnectionsOfOnePlayerDoNotDelayAnother) {
    PlayerClient ann(server.address(), "ann", "ann");
    std::vector<std::unique_ptr<PlayerClient>> eves;
    for (int i = 0; i < 30; i++) {
        eves.push_back(std::make_unique<PlayerClient>(server.address(), "eve", "eve"));
        // Posts without reading the answers, so that 600 slow searches pile up.
        for (int request = 0; request < 20; request++) eves.back()->post("find", {{"query", slowQuery(0)}});
    }
    // Counting starts here, since some searches have begun while the connections were made.
    const int before = store->slowReadings;
    for (int i = 0; i < 20; i++) EXPECT_FALSE(ann.commit(Batch().merge(record, {{"Score", i}})).has("error"));
    EXPECT_LT(store->slowReadings - before, 30);  // in turn with the connections, it would be hundreds
}

/// In a school or behind a mobile network, a guest can make up any number of devices.
TEST_F(Fairness, GuestsAtANetworkAddressDoNotDelayWhoHasSignedInThere) {
    ServerSettings settings;
    // Lets each client name its network address in a proxy line, so that all of them seem to come
    // from the same one.
    settings.proxyProtocol = true;
    const RunningServer behindProxy(store, settings);
    const ProxyWords here = proxyLine("203.0.113.7");
    PlayerClient ann(behindProxy.address(), "ann", "ann", here);
    // Ann's account has to be known to the store for identify() to return it. The check below
    // makes sure that she does count as signed in, unlike the guests.
    ASSERT_TRUE(store->rememberSignIn(deviceIdOf("ann"), "Google", "ann"));
    EXPECT_FALSE(ann.identify({"ann", {{"Google", "ann", ""}}, "ann"})["accounts"].list().empty());
    std::vector<std::unique_ptr<PlayerClient>> guests;
    for (int i = 0; i < 30; i++) {
        guests.push_back(std::make_unique<PlayerClient>(behindProxy.address(), std::to_string(i), "", here));
        for (int request = 0; request < 10; request++) guests.back()->post("find", {{"query", slowQuery(0)}});
    }
    const int before = store->slowReadings;
    for (int i = 0; i < 5; i++) EXPECT_TRUE(ann.get(record).has("documents"));
    EXPECT_LT(store->slowReadings - before, 50);  // in turn with the guests, it would be 150
    const int whenConnecting = store->slowReadings;
    // Each of these clients connects, identifies itself and leaves again. Connecting has to be
    // quick as well, not only the requests that follow.
    for (int i = 0; i < 3; i++) PlayerClient(behindProxy.address(), "ann", "ann", here);
    EXPECT_LT(store->slowReadings - whenConnecting, 30);  // and here 90
}

/// Each of its 256 networks could be a home elsewhere.
TEST_F(Fairness, AHostWithManyNetworksTakesTurnsAsOne) {
    ServerSettings settings;
    settings.proxyProtocol = true;
    const RunningServer behindProxy(store, settings);
    const auto join = [&](const std::string& id, const std::string& from) {
        return std::make_unique<PlayerClient>(behindProxy.address(), id, "", proxyLine(from));
    };
    const auto ann = join("ann", "2001:db8:2::1");
    std::vector<std::unique_ptr<PlayerClient>> eves;
    // The addresses run from 2001:db8:1:1000::1 to 2001:db8:1:9800::1. They share their first 48
    // bits and differ in the next 8, so these are 89 of the 256 networks. Ann's address lies
    // outside that range.
    for (int i = 10; i < 99; i++) eves.push_back(join(std::to_string(i), "2001:db8:1:" + std::to_string(i) + "00::1"));
    for (const auto& eve : eves) eve->post("find", {{"query", slowQuery(0)}});
    // Long enough for the requests to arrive, but shorter than one slow reading of 100
    // milliseconds, so the first ones are still running when Ann asks.
    std::this_thread::sleep_for(std::chrono::milliseconds(50));
    EXPECT_TRUE(ann->get(record).has("documents"));
    EXPECT_LT(store->slowReadings, 20);
}

/// Each reading waits for all else that the network thread has to do.
TEST(BusyNetwork, ReadsAProxyLineAtOnce) {
    struct Silent : ConnectionHandler {
        void onMessage(ReceivedMessage) override {}
        void onStopping() override {}
        void onClosed() override {}
    };
    ServerSettings settings;
    settings.proxyProtocol = true;
    Network network(settings, [](const auto&) { return std::make_shared<Silent>(); });
    std::atomic<int> rounds = 0;
    // Posts itself again after every round of 5 milliseconds, so the network thread is never idle.
    // The rounds thus measure how often a new connection had to wait for its next step.
    const std::function<void()> work = [&] {
        rounds++;
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
        network.post(work);
    };
    network.post(work);
    int least = 1000;
    // Connects from a second thread, because run() keeps this one until stop() is called. The
    // result in "least" is read only after join().
    std::thread balancer([&] {
        for (int i = 0; i < 3; i++) {  // this thread may have to wait for a processor, too
            const int before = rounds;
            const RawWebSocket client(network.address(), proxyLine("203.0.113.7"));
            least = std::min(least, rounds - before);
        }
        network.stop();
    });
    network.run();
    balancer.join();
    EXPECT_LT(least, 15);
}

TEST_F(Fairness, NobodyWaitsForClosedConnections) {
    // The client is a temporary, so its connection closes right after the request is sent.
    for (int i = 0; i < 30; i++) PlayerClient(server.address(), "eve", "eve").post("find", {{"query", slowQuery(0)}});
    PlayerClient(server.address(), "eve", "eve").get(record);  // has its turn after all of them
    EXPECT_LT(store->slowReadings, 10);
}

TEST_F(Fairness, ManyLiveQueriesOfOnePlayerDoNotDelayAnother) {
    PlayerClient ann(server.address(), "ann", "ann");
    ann.listen(Query(record));
    std::vector<std::unique_ptr<PlayerClient>> eves;
    for (int i = 0; i < 10; i++) {
        eves.push_back(std::make_unique<PlayerClient>(server.address(), "eve", "eve"));
        // The numbers run from 0 to 199, so no two of these live queries are the same and each
        // needs a reading of its own.
        for (int query = 0; query < 20; query++) eves.back()->post("listen", {{"query", slowQuery(i * 20 + query)}});
        eves.back()->post("listen", {{"query", toMessage(Query(record))}});  // Ann doesn't wait behind Eve's others
    }
    const int before = store->slowReadings;
    for (int i = 1; i <= 5; i++) {
        store->write(Batch().merge(record, {{"Score", i}}));
        // Reads one message for each write and expects exactly its score, so an update that came
        // late or was left out would fail the test.
        EXPECT_EQ(documentFrom(ann.readMessage()["documents"].list().at(0))["Score"], i);
    }
    EXPECT_LT(store->slowReadings - before, 20);  // in the order of the listeners, it would be almost 200
}

/// A live query counts against anybody who listens to it.
TEST_F(Fairness, AChatDoesNotWaitForTheLongRequestsOfStrangers) {
    PlayerClient ann(server.address(), "ann", "ann");
    ann.listen(Query(record));
    std::vector<std::unique_ptr<PlayerClient>> strangers;
    for (int i = 0; i < 4; i++) {
        strangers.push_back(std::make_unique<PlayerClient>(server.address(), "stranger " + std::to_string(i), ""));
        // Twenty listeners of strangers share Ann's live query, so its cost and its turn are
        // theirs as well.
        for (int listener = 0; listener < 5; listener++) strangers.back()->listen(Query(record));
    }
    const auto askAll = [&] {
        for (const auto& stranger : strangers) stranger->post("find", {{"query", slowQuery(0)}});
    };
    // Fifteen rounds of four requests give every stranger a history of long turns, 60 searches in
    // all.
    for (int i = 0; i < 15; i++) {
        askAll();
        for (const auto& stranger : strangers) stranger->readMessage();
    }
    // From here a search takes 3 seconds. The loop below waits for the 64th to begin, so all four
    // strangers are in the middle of one when the writes start.
    store->milliseconds = 3000;
    askAll();
    while (store->slowReadings < 16 * 4) std::this_thread::yield();
    for (int i = 1; i <= 10; i++) {
        store->write(Batch().merge(record, {{"Score", i}}));
        ann.readMessage();
    }
    // Still the 60 from before: all ten messages reached Ann before any of the long searches
    // ended.
    EXPECT_EQ(store->finishedReadings, 15 * 4);
}

TEST(Activity, IsSummedUpOnceAMinute) {
    Activity activity;
    EXPECT_EQ(activity.summary(), "0 players, 0 requests answered");
    activity.addPlayers(3);
    const auto finish = [&](Activity::Request request, int milliseconds) {
        // Moves the beginning into the past, so that long requests can be tested without waiting
        // for them.
        request.begin -= std::chrono::milliseconds(milliseconds);
        activity.finish(request, true);
    };
    for (int i = 1; i <= 200; i++) finish(activity.begin("ann"), i * 1000);
    activity.addPlayers(-1);
    // Of 200 requests lasting 1 to 200 seconds, the 199th is the one reported, with 199 seconds.
    // The text stops after "1990" because the few milliseconds that really pass are added.
    EXPECT_TRUE(activity.summary().starts_with("2 players, 200 requests answered, 99 % within 1990"));

    // Eve waits for her own requests, and for one that nobody answers any more.
    const auto closed = activity.begin("eve"), first = activity.begin("eve"), second = activity.begin("eve");
    finish(first, 100'000);
    finish(second, 200'000);
    activity.finish(closed, false);
    // Counts only what came after the last summary. The two answered requests overlapped with
    // others of Eve's, so no time is given for them, and the closed one is not counted as
    // answered.
    EXPECT_EQ(activity.summary(), "2 players, 2 requests answered");
    // With the closed request finished, Eve has nothing else open, so the time of this one counts
    // again.
    finish(activity.begin("eve"), 1000);
    EXPECT_TRUE(activity.summary().starts_with("2 players, 1 requests answered, 99 % within 100"));
}

}  // namespace
}  // namespace vantorel
