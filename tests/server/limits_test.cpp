// What happens to clients that ask for too much, while the server goes on serving another.
#include <gtest/gtest.h>

#include <fstream>
#include <functional>
#include <sstream>

#include "records/access/save_access.h"
#include "records/chat/message_types_class.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "server/address_limits.h"
#include "server/memory_store.h"
#include "server/player_client.h"
#include "server/running_server.h"
#include "support/postgres.h"

namespace vantorel {
namespace {

// The constructor of ServerLimits stores this document with 900,000 bytes of text, so that a few
// tiny requests for it cause a lot of traffic.
const DocumentPath Large = FirebaseDocumentPaths::GetInboxDocument("large");
const Data::Map GetLarge{{"paths", Data::List{Large.text()}}};

struct ServerLimits : testing::Test {
    const std::shared_ptr<MemoryStore> store = std::make_shared<MemoryStore>();
    // A test changes these before it starts its RunningServer, and starts a new server when it
    // needs other values later.
    ServerSettings settings;

    ServerLimits() {
        // The values are small so that a test reaches them within seconds. Limits that aren't
        // named here keep the defaults of their type, and some tests lower those themselves.
        settings.limits = {.messageBytes = 100'000,
                           .unsentBytes = 2'000'000,
                           .secondsToIdentify = 3,
                           .listeners = 3,
                           .requestsPerSecond = 50,
                           .requestBurst = 100};
        // Two copies make 1.8 MB and fit into unsentBytes, and a third one would exceed it. The
        // text is longer than messageBytes, which is about what clients send and not about
        // answers.
        store->write(Batch().set(Large, {{"text", std::string(900'000, 'x')}}));
    }
    /// Reads what was sent before the server disconnected. Throws if it doesn't.
    static void expectDisconnected(RawWebSocket& client, const std::string& reason) {
        // An empty result is the end of the connection. Answers that were already on their way
        // have to be read first, or the loop would stop at one of them instead of at the end.
        while (!client.read().empty()) {
        }
        EXPECT_EQ(client.closeReason, reason);
    }
};

TEST_F(ServerLimits, DisconnectOnlyTheClientThatBreaksThem) {
    const RunningServer server(store, settings);
    PlayerClient other(server.address());
    // Each part of the test asks this before it looks at the offender, so the other client has to
    // get its answer while the server is dealing with the excess.
    const auto isServed = [&] { return other.get(FirebaseDocumentPaths::GetInboxDocument("1"))["type"] == "answer"; };

    PlayerClient oversized(server.address());
    // The text alone has as many bytes as a message may have, and the JSON around it takes the
    // message over the limit.
    oversized.post("get", {{"paths", Data::List{std::string(100'000, 'x')}}});
    EXPECT_TRUE(isServed());
    expectDisconnected(oversized, "none");

    PlayerClient flooding(server.address());
    // A burst of 100 and then 50 a second would allow 300 requests only over 4 seconds. They are
    // sent without a pause, so they come much faster.
    for (int i = 0; i < 300; i++) flooding.post("stop", {});
    EXPECT_TRUE(isServed());
    expectDisconnected(flooding, "too many requests");

    PlayerClient pinging(server.address());
    // The 9 marks a WebSocket ping. Pings are no requests and have no content, but answering them
    // costs work too, so a flood of them has to end the connection as well.
    for (int i = 0; i < 300; i++) pinging.send("", 9);
    EXPECT_TRUE(isServed());
    expectDisconnected(pinging, "");

    PlayerClient withoutContent(server.address());
    // The length is given because the bytes contain zeros, at which a plain C string would end. As
    // no frame has content, the message never gets longer, and a limit for its length alone would
    // not stop the client.
    withoutContent.sendBytes({"\x01\x80\0\0\0\0", 6});  // the first frame of a message, and then further ones
    for (int i = 0; i < 200'000; i++) withoutContent.sendBytes({"\0\x80\0\0\0\0", 6});
    EXPECT_TRUE(isServed());
    expectDisconnected(withoutContent, "");

    // Both are opened before either is checked, so their 3 seconds to identify run at the same
    // time. One doesn't even finish the handshake, and the other stops after it.
    RawWebSocket withoutHandshake(server.address(), RawWebSocket::NoHandshake{}), withoutIdentity(server.address());
    EXPECT_TRUE(isServed());
    expectDisconnected(withoutHandshake, "");
    expectDisconnected(withoutIdentity, "");
}

/// Identifying takes a while.
struct SlowSignIns : MemoryStore {
    // The second of sleep keeps the identification unfinished while the test sends its flood. The
    // result then arrives for a client that has been refused in the meantime.
    Reply signIns(const std::string& device, std::map<std::string, std::string>& accounts) override {
        std::this_thread::sleep_for(std::chrono::seconds(1));
        return MemoryStore::signIns(device, accounts);
    }
};

TEST_F(ServerLimits, DisconnectAClientThatIdentifiesWhileItIsRefused) {
    const RunningServer server(std::make_shared<SlowSignIns>(), settings);
    RawWebSocket client(server.address());
    client.readMessage();
    client.send(R"({"type":"identify","id":1,"protocol":1,"run":"r","deviceKey":"k","accounts":[],"player":""})");
    // 500 requests exceed the burst of 100 long before the sign-in is done. The client must still
    // be told the reason, and the late result must not follow it.
    for (int i = 0; i < 500; i++) client.send(R"({"type": "stop", "id": 2})");
    expectDisconnected(client, "too many requests");
    EXPECT_EQ(client.read(), "");  // the end, although the client doesn't confirm it
}

/// Returns how much the system keeps until the server's clients have read it.
size_t unreadBytes(const RunningServer& server) {
    const std::string address = server.address();
    // The part after the last colon is the port, which also works for an IPv6 address with colons
    // of its own.
    const unsigned long port = std::stoul(address.substr(address.rfind(':') + 1));
    std::ifstream sockets("/proc/net/tcp");
    std::string line, number, local, remote, state, queues;
    size_t unread = 0;
    std::getline(sockets, line);  // the columns' names
    // The table has hexadecimal numbers. Only sockets whose local port is the server's count,
    // which leaves out the clients' ends of the same connections. The queues column has the form
    // sent:received, and stoul stops at the colon, so 0000000A:00000003 adds 10 bytes that are
    // still to be delivered.
    while (std::getline(sockets, line))
        if (std::istringstream(line) >> number >> local >> remote >> state >> queues &&
            std::stoul(local.substr(local.find(':') + 1), nullptr, 16) == port)
            unread += std::stoul(queues, nullptr, 16);
    return unread;
}

TEST_F(ServerLimits, DisconnectAClientThatDoesNotReadOrAnswerPings) {
    settings.limits.secondsWithoutAnswer = 3;
    // The capture starts before the server does, so the comparison at the end covers its whole log
    // and would also show an unexpected line.
    testing::internal::CaptureStderr();
    const RunningServer server(store, settings);
    // The test reads nothing from the last two until their end, so they can't answer pings. One
    // has nothing to receive and the other has far too much, because the server must notice both
    // cases.
    PlayerClient other(server.address()), asleep(server.address()), neverReading(server.address());
    const int before = store->readings;
    // 80 requests stay within the burst of 100, so it isn't the rate of requests that ends this
    // client.
    for (int i = 0; i < 80; i++) neverReading.post("get", GetLarge);
    // The 40 rounds take at least 4 seconds, longer than the 3 that a client may go without an
    // answer. The one that keeps reading has to be served throughout.
    for (int i = 0; i < 40; i++) {
        std::this_thread::sleep_for(std::chrono::milliseconds(100));
        EXPECT_TRUE(other.get(FirebaseDocumentPaths::GetInboxDocument("1")).has("documents"));
    }
    // 40 of these readings are for the client that is served all the time. Without a stop, the 80
    // large requests would add 80 more and hold 72 MB in memory.
    EXPECT_LT(store->readings - before, 40 + 20);  // most requests had to wait until it reads
    expectDisconnected(asleep, "");
    // The system may need a moment to drop what it kept for the closed connections, so this waits
    // for up to 2 seconds.
    for (int i = 0; i < 20 && unreadBytes(server) > 0; i++) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_EQ(unreadBytes(server), 0u) << "clients who connect again and again would fill the system's memory";
    // The first write after the other side has closed can still succeed, because the system merely
    // accepts it and learns of the reset later. That is why two are sent, here and wherever else a
    // test asks whether a client is connected.
    EXPECT_FALSE(neverReading.post("get", GetLarge) && neverReading.post("get", GetLarge));
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_EQ(log, "Disconnected loopback: it doesn't answer pings\nDisconnected loopback: it doesn't answer pings\n");
}

TEST_F(ServerLimits, LetASlowClientRead) {
    constexpr int Answers = 16;
    // 16 copies of 900,000 bytes are 14.4 MB. At 2 MB a second they take about 7 seconds, longer
    // than the 6 that are allowed without an answer, so a client that is making progress must not
    // count as silent. The limit for unsent bytes is raised to let the answer through at all.
    settings.limits.secondsWithoutAnswer = 6;
    settings.limits.unsentBytes = 20'000'000;
    const RunningServer server(store, settings);
    PlayerClient client(server.address());
    client.slowDown(2'000'000);
    client.post("get", {{"paths", Data::List(Answers, Large.text())}});  // one message that takes longer to read
    EXPECT_EQ(client.readMessage()["documents"].list().size(), size_t(Answers));
}

TEST_F(ServerLimits, BoundTheMemoryOfAllClients) {
    settings.proxyProtocol = true;
    // The answer to the honest client takes 1.8 MB of these 4 MB, and the others ask for 9 MB
    // each.
    settings.limits.waitingBytes = 4'000'000;
    const RunningServer server(store, settings);
    const auto connectFrom = [&](const std::string& address) {
        return std::make_unique<PlayerClient>(server.address(), address, "", proxyLine(address));
    };
    const auto honest = connectFrom("203.0.113.8");
    honest->slowDown(1'000'000);
    const Data::Map getMore{{"paths", Data::List{Large.text(), Large.text()}}};
    // If the server simply ended the connection with the longest answer, it would hit this client.
    // The eight that don't read come from one other address, and the honest one has to outlast
    // them.
    honest->post("get", getMore);  // the longest answer of all
    std::vector<std::unique_ptr<PlayerClient>> neverReading;
    for (int i = 0; i < 8; i++) {
        neverReading.push_back(connectFrom("203.0.113.7"));
        for (int request = 0; request < 10; request++) neverReading.back()->post("get", GetLarge);
    }
    EXPECT_EQ(honest->readMessage()["documents"].list().size(), 2u);
    int disconnected = 0;
    // Each term is 0 or 1, so the sum counts the clients for which one of two writes fails.
    for (const auto& client : neverReading) disconnected += !client->post("stop", {}) || !client->post("stop", {});
    EXPECT_GE(disconnected, 3);
    EXPECT_TRUE(honest->get(Large).has("documents"));
}

TEST_F(ServerLimits, BoundTheMemoryOfAllConnections) {
    settings.proxyProtocol = true;
    settings.limits.listeners = 200;
    // Both this and the limit for listeners leave room for the 200 queries of each client, so that
    // memory is the only limit that the test reaches.
    settings.limits.requestBurst = 300;
    settings.limits.clientBytes = 1'000'000;
    const RunningServer server(store, settings);
    std::vector<std::unique_ptr<PlayerClient>> clients;
    for (int i = 0; i < 29; i++) {  // the first one is honest, and the others are on one host with many networks
        // The digits of the id begin the fourth group, so client 12 comes from 2001:db8:1:1200::1.
        // The clients on the host thus have different networks but the same first three groups.
        const std::string id = std::to_string(i), host = i == 0 ? "2001:db8:2::1" : "2001:db8:1:" + id + "00::1";
        clients.push_back(std::make_unique<PlayerClient>(server.address(), "device " + id, "", proxyLine(host)));
        // The odd numbers from 1 to 27 are 14 connections of one account, and the even ones from 2
        // to 28 are 14 guests. The sign-in has to be remembered first, as identify refers to it.
        if (i % 2 == 1) {  // half of them have the same account
            ASSERT_TRUE(store->rememberSignIn(deviceIdOf("device " + id), "Google", "eve"));
            clients.back()->identify({"device " + id, {{"Google", "eve", ""}}, ""});
        }
        for (int query = 0; query < 200; query++) {
            // The long names make each query of the 28 others costly to keep, about 140,000 bytes
            // of names for each client. The honest one has as many queries with short names.
            const std::string name = id + "-" + std::to_string(query) + std::string(i == 0 ? 0 : 700, 'x');
            clients.back()->post("listen",
                                 {{"query", toMessage(Query(FirebaseDocumentPaths::GetInboxDocument(name)))}});
        }
    }
    const auto isConnected = [](const auto& client) { return client->post("stop", {}) && client->post("stop", {}); };
    const auto connected = [&] { return std::ranges::count_if(clients, isConnected); };
    // The server needs time to take in all queries, so this waits for a minute or more if
    // necessary. A round sends two requests from each client, at most about 20 a second, which
    // stays below the 50 that are allowed.
    for (int i = 0; i < 600 && connected() > 23; i++) std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // A server that ends more connections than it needs to would do so in this pause, and the
    // lower bound below would then find too few.
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    EXPECT_LE(connected(), 23);
    EXPECT_GE(connected(), 21) << "a guest may have 10 MB, and so may an account";
    EXPECT_TRUE(isConnected(clients[0]));
}

/// Its players share what the server knows of the leaderboards.
TEST_F(ServerLimits, LetASchoolPlay) {
    using Paths = FirebaseDocumentPaths;
    settings.proxyProtocol = true;
    // With one byte for each client, whatever the server charged to a single one of them would be
    // too much. The test passes because all ask the same query, and its result isn't charged to
    // them.
    settings.limits.clientBytes = 1;
    Batch players;
    for (int i = 0; i < 500; i++) players.set(Paths::GetLBUserData(std::to_string(i)), {{"ReachLevel", i}});
    store->write(players);
    const Query best = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(500);
    const RunningServer server(store, settings);
    std::vector<std::unique_ptr<PlayerClient>> clients;
    // The school has as many players as one address may have connections by default, each on a
    // device of its own.
    for (int i = 0; i < settings.limits.connectionsPerAddress; i++) {
        clients.push_back(std::make_unique<PlayerClient>(server.address(), "device " + std::to_string(i), "",
                                                         proxyLine("203.0.113.7")));
        clients.back()->post("listen", {{"query", toMessage(best)}});
    }
    // All snapshots are read before the pause, so no answers are left unsent that could count as
    // memory too.
    for (const auto& client : clients) EXPECT_EQ(client->readMessage()["type"], "snapshot");
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));  // it looks for room once a second
    for (const auto& client : clients) EXPECT_TRUE(client->post("stop", {}) && client->post("stop", {}));
}

TEST_F(ServerLimits, RefuseFurtherListeners) {
    const RunningServer server(store, settings);
    PlayerClient client(server.address());
    // The same query is started each time, and each start counts. Three are allowed, and the
    // fourth is refused while the connection stays open.
    for (int i = 0; i < settings.limits.listeners; i++) EXPECT_EQ(client.listen(Query(Large))["type"], "snapshot");
    EXPECT_EQ(client.listen(Query(Large))["error"], "Failed");
}

TEST_F(ServerLimits, RefuseRequestsThatNeedTooMuch) {
    // Raised because some of these requests are longer than 100,000 bytes. They have to reach the
    // checks for their content instead of ending the connection.
    settings.limits.messageBytes = 1'000'000;
    const RunningServer server(store, settings);
    PlayerClient client(server.address());
    const auto ask = [&](const std::string& type, Data::Map fields) {
        client.post(type, std::move(fields));
        return client.readMessage()["text"];
    };
    const Data tooMany = "the request names too many documents", tooLong = "the query is too long";
    const Data version = Data::Map{{"path", Large.text()}, {"version", 1}};
    // 501 names are refused for their number. 500 are just allowed, but the answer would have 450
    // MB, so the next request fails for another reason. Naming the same document again doesn't
    // make it cheaper.
    EXPECT_EQ(ask("get", {{"paths", Data::List(501, Large.text())}}), tooMany);
    EXPECT_EQ(ask("get", {{"paths", Data::List(500, Large.text())}}), "the answer is too long");
    EXPECT_EQ(ask("commit", {{"number", 1}, {"writes", {}}, {"unchanged", Data::List(501, version)}}), tooMany);

    const auto queryOf = [](size_t bytes) {
        return toMessage(Query(FirebaseDocumentPaths::GetLBDataPath()).equal("TeamID", std::string(bytes, 'x')));
    };
    // Teams of earlier servers have ids of up to 1,500 bytes, and one of them would end the Team Tournament.
    EXPECT_EQ(ask("find", {{"query", queryOf(1'500)}}), Data());
    // The same query of 1,500 bytes is accepted by find, which forgets it after the answer. Both
    // types refuse 40,000 bytes.
    EXPECT_EQ(ask("listen", {{"query", queryOf(1'500)}}), tooLong) << "the server keeps it";
    for (const char* type : {"find", "listen"}) EXPECT_EQ(ask(type, {{"query", queryOf(40'000)}}), tooLong);
    // All refusals above were answers, so the client is still connected and gets what it may have.
    EXPECT_EQ(client.get(Large)["documents"].list().size(), 1u);
}

TEST_F(ServerLimits, HoldForEachAddress) {
    settings.proxyProtocol = true;
    settings.limits.connectionsPerAddress = 3;
    settings.limits.newDevicesPerHour = 2;
    const RunningServer server(store, settings);
    const auto connect = [&](const std::string& key, const std::string& from) {
        return std::make_unique<PlayerClient>(server.address(), key, "", proxyLine(from));
    };
    const auto isAccepted = [](const auto& client) { return client->identity.has("accounts"); };

    const auto first = connect("a", "203.0.113.7"), second = connect("b", "203.0.113.7");
    EXPECT_TRUE(isAccepted(first) && isAccepted(second));
    // A client may write the document that belongs to its device once the server has accepted that
    // device, so an error here means that it wasn't accepted.
    const auto canStore = [](const auto& client, const std::string& key) {
        return client->commit(Batch().set(CollectionPath("TestTime") / deviceIdOf(key), {{"a", 1}}))["error"].isNull();
    };
    EXPECT_TRUE(canStore(first, "a") && canStore(second, "b"));
    {
        // The third new device within an hour may connect but gets no rights, and identifying
        // again doesn't change that. An account that the store remembers for the device does. The
        // block ends this connection, which makes room for the ones below.
        const auto late = connect("c", "203.0.113.7");
        EXPECT_FALSE(canStore(late, "c"));
        late->identify({"c", {}, ""});
        EXPECT_FALSE(canStore(late, "c"));
        ASSERT_TRUE(store->rememberSignIn(deviceIdOf("c"), "Google", "ann"));
        late->identify({"c", {{"Google", "ann", ""}}, ""});
        EXPECT_TRUE(canStore(late, "c")) << "strangers keep the players at their address from signing in";
    }
    EXPECT_TRUE(canStore(connect("d", "203.0.113.8"), "d"));
    EXPECT_TRUE(canStore(connect("d", "127.0.0.1"), "d"));

    // With the first two, this is the third connection from the address and reaches the limit. The
    // next one is a fourth and is let in all the same, because device a already has two that can
    // give way.
    const auto third = connect("a", "203.0.113.7");
    EXPECT_TRUE(isAccepted(third));
    EXPECT_TRUE(isAccepted(connect("a", "203.0.113.7"))) << "the first one may be dead";
    // Device e would be another new one after a and b. Changing the identity on an open connection
    // must not get round the limit for new devices.
    third->identify({"e", {}, ""});
    EXPECT_FALSE(canStore(third, "e")) << "another device on this connection";
}

/// In a school, somebody could otherwise keep everybody else off the server.
TEST_F(ServerLimits, ShareTheConnectionsOfAnAddress) {
    settings.proxyProtocol = true;
    settings.limits.connectionsPerAddress = 3;
    auto server = std::make_unique<RunningServer>(store, settings);
    std::vector<std::unique_ptr<RawWebSocket>> clients;
    const auto connects = [&](const std::string& device, const std::string& account = "") {
        // The list keeps the connections open, and the tests below refer to them by the order in
        // which they were made. A refused one takes a place in it too.
        clients.push_back(std::make_unique<RawWebSocket>(server->address(), proxyLine("203.0.113.7")));
        clients.back()->readMessage();
        if (!account.empty()) EXPECT_TRUE(store->rememberSignIn(deviceIdOf(device), "Google", account));
        Data::Map request = toMessage(Credentials{device, {{"Google", account, ""}}, ""}).map();
        request.insert({{"type", "identify"}, {"id", 1}, {"protocol", ProtocolVersion}, {"run", "r"}});
        return clients.back()->ask(std::move(request)).has("accounts");
    };
    for (int i = 0; i < 3; i++) EXPECT_TRUE(connects("eve"));
    // Eve holds 0, 1 and 2. Bob and Cem each take one of hers, so that 2, 3 and 4 remain with one
    // connection for each of three guests, and Dan finds nobody who has more than one.
    EXPECT_TRUE(connects("bob") && connects("cem")) << "Eve has more than others";
    EXPECT_FALSE(connects("dan")) << "each has one";
    // Ann's three devices share an account, and accounts go before guests, so these take the
    // places of 2, 3 and 4. Afterwards Ann alone fills the address, and Fay gets one of her
    // places.
    for (int i = 0; i < 3; i++) EXPECT_TRUE(connects("ann " + std::to_string(i), "ann"));
    EXPECT_FALSE(connects("eve")) << "guests don't end the connections of accounts";
    EXPECT_TRUE(connects("fay", "fay")) << "Ann has more than others";
    for (const int ended : {0, 1, 2, 3, 4}) expectDisconnected(*clients[size_t(ended)], "");

    // The new server counts from zero. The old clients go first, as they belong to the server that
    // is replaced.
    clients.clear();
    settings.limits.connectionsPerAddress = 12;
    server = std::make_unique<RunningServer>(store, settings);
    // One account opens as many connections as the address may have. Bob, a guest, could not
    // replace an account's connection by the rule above, so the account must have been kept below
    // all 12.
    for (int i = 0; i < 12; i++) EXPECT_TRUE(connects("ann 1", "ann"));
    EXPECT_TRUE(connects("bob")) << "no account needs so many";
}

/// An IPv6 site has 256 networks that each count as an address.
TEST_F(ServerLimits, GiveASiteTheConnectionsOfAFewAddresses) {
    settings.proxyProtocol = true;
    settings.limits.connectionsPerAddress = 1;
    const RunningServer server(store, settings);
    std::vector<std::unique_ptr<PlayerClient>> clients;
    const auto connects = [&](const std::string& from) {
        clients.push_back(std::make_unique<PlayerClient>(server.address(), from, "", proxyLine(from)));
        return clients.back()->identity.has("accounts");
    };
    // The networks are 2001:db8:1:100 to 2001:db8:1:800. Each has its single connection, and
    // together they are the eight that the site gets, so a ninth network is refused although it
    // has none yet.
    for (const char network : std::string("12345678"))
        EXPECT_TRUE(connects(std::string("2001:db8:1:") + network + "00::1"));
    EXPECT_FALSE(connects("2001:db8:1:900::1"));
    EXPECT_TRUE(connects("2001:db8:2::1"));
    // The first client is the one from network 100. Its end frees a place for the site, which the
    // refused network can then take.
    clients.erase(clients.begin());
    EXPECT_TRUE(connects("2001:db8:1:900::1"));
}

TEST_F(ServerLimits, RefuseToConnectAgainAndAgain) {
    settings.proxyProtocol = true;
    settings.limits.connectionsPerMinute = 5;
    const RunningServer server(store, settings);
    // The client is gone as soon as the statement ends, so what counts is how often somebody
    // connects and not how many connections are open.
    const auto connect = [&](const std::string& from) { PlayerClient(server.address(), "a", "", proxyLine(from)); };
    for (int i = 0; i < 5; i++) connect("203.0.113.7");
    EXPECT_THROW(connect("203.0.113.7"), std::runtime_error);
    // Ten connections are twice the limit, which doesn't hold for the computer itself.
    for (int i = 0; i < 10; i++) connect("127.0.0.1");
    connect("203.0.113.8");

    const auto connectMany = [&] {  // a busy computer may take seconds, and then some more may connect
        // The 80 networks connect once each, far below the 5 that each may have in a minute. What
        // refuses them can only be a limit for the site as a whole.
        for (int i = 10; i < 90; i++) connect("2001:db8:1:" + std::to_string(i) + "00::1");
    };
    EXPECT_THROW(connectMany(), std::runtime_error) << "one site has 256 networks that count as an address";
    connect("2001:db8:2::1");
}

/// Each live query of players costs time when one of them changes.
TEST_F(ServerLimits, LetAHostStartAFewThousandLiveQueries) {
    settings.proxyProtocol = true;
    settings.limits.listeners = 1;
    const RunningServer server(store, settings);
    std::vector<std::unique_ptr<PlayerClient>> clients;
    const auto listen = [&](const std::string& team, const std::string& from) {
        clients.push_back(std::make_unique<PlayerClient>(server.address(), team, "", proxyLine(from)));
        const Query members = Query(FirebaseDocumentPaths::GetLBDataPath()).equal("TeamID", team);
        return clients.back()->listen(members)["type"] == "snapshot";
    };
    // 50 networks of one site each start a query for a team of their own, within their limit of
    // one listener. The next new query from this site is refused.
    for (int i = 10; i < 60; i++) EXPECT_TRUE(listen(std::to_string(i), "2001:db8:1:" + std::to_string(i) + "00::1"));
    EXPECT_FALSE(listen("60", "2001:db8:1::1"));
    // Team 59 already has a live query from the loop, and another listener to it doesn't make
    // changes more expensive.
    EXPECT_TRUE(listen("59", "2001:db8:1::1")) << "somebody has started it";
    EXPECT_TRUE(listen("60", "2001:db8:2::1"));
    // The first client was the only one that listened to team 10. Without it this query ends, and
    // the site may start another one.
    clients.erase(clients.begin());
    EXPECT_TRUE(listen("61", "2001:db8:1::1"));
}

/// With each new save, a guest is another stranger.
TEST_F(ServerLimits, LetADeviceDrawFewSaveIds) {
    settings.proxyProtocol = true;
    settings.limits.saveIdsPerHour = 2;
    settings.limits.newDevicesPerHour = 3;
    const RunningServer server(store, settings);
    // Each call makes a new connection, so the counts have to outlive connections. The server
    // accepts the number that follows the last one drawn, and the ids in this test go on from 1
    // without a gap.
    const auto draw = [&](const std::string& from, const std::string& device, int id) {
        PlayerClient client(server.address(), device, "", proxyLine(from));
        return client.commit(Batch().set(saveIdCounter(), {{SaveIdCounterField, id}}))["error"];
    };
    const std::string loopback = "127.0.0.1", cafe = "203.0.113.7";
    // While the counter is unset, 7 isn't the next number. If these five attempts counted, the two
    // draws that follow would fail.
    for (int i = 0; i < 5; i++) EXPECT_EQ(draw(loopback, "eve", 7), "Denied");  // doesn't count
    EXPECT_TRUE(draw(loopback, "eve", 1).isNull() && draw(loopback, "eve", 2).isNull());
    // The refused draw leaves the counter at 2, so Ann gets the 3.
    EXPECT_EQ(draw(loopback, "eve", 3), "Failed");
    EXPECT_TRUE(draw(loopback, "ann", 3).isNull());

    // Three draws use up what the address may have, even though device b has made only one of them
    // and could have two.
    EXPECT_TRUE(draw(cafe, "a", 4).isNull() && draw(cafe, "a", 5).isNull() && draw(cafe, "b", 6).isNull());
    EXPECT_EQ(draw(cafe, "b", 7), "Failed") << "anybody can make up devices";
    EXPECT_TRUE(draw("203.0.113.8", "c", 7).isNull());
    // Three devices use up one home network as well. The next network differs only in its last
    // group, 200 instead of 100, and has its own count.
    for (int id = 8; id < 11; id++) EXPECT_TRUE(draw("2001:db8:0:100::1", std::to_string(id), id).isNull());
    EXPECT_TRUE(draw("2001:db8:0:200::1", "d", 11).isNull()) << "another home with the same provider";
}

/// Others could never change what a player rewrites all the time.
TEST_F(ServerLimits, LetAPlayerChangeADocumentNowAndThen) {
    settings.limits.changesPerSecond = 1;
    settings.limits.changeBurst = 3;
    const RunningServer server(store, settings);
    const auto secondsFor = [&](const std::vector<PlayerClient*>& clients, const DocumentPath& document, int changes) {
        const auto begin = std::chrono::steady_clock::now();
        // The value changes each time, so that each commit is a real change. None may fail,
        // because a player who writes too often has to wait and isn't refused.
        for (int i = 0; i < changes; i++)
            for (PlayerClient* const client : clients)
                EXPECT_TRUE(client->commit(Batch().merge(document, {{"a", i}}))["error"].isNull());
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    };
    PlayerClient eve(server.address(), "eve"), ann(server.address(), "ann");
    // Three of the five changes are covered by the burst and two have to wait about a second each.
    // Ann's three fit into her burst.
    EXPECT_GT(secondsFor({&eve}, CollectionPath("TestTime") / deviceIdOf("eve"), 5), 1);
    EXPECT_LT(secondsFor({&ann}, CollectionPath("TestTime") / deviceIdOf("ann"), 3), 1);

    for (const std::string device : {"eve", "ann"}) {
        ASSERT_TRUE(store->rememberSignIn(deviceIdOf(device), "Google", "bob"));
        (device == "eve" ? eve : ann).identify({device, {{"Google", "bob", ""}}, "bob"});
    }
    // The save is written after both have identified, so the server can't rely on what it knew of
    // them at that time.
    store->write(Batch().set(saveMappings() / "bob", {{"Google", Data::List{"bob"}}}));
    // Two clients make 6 changes to one document, 3 more than the burst. If each client had its
    // own count, 3 changes each would fit into it and take no time.
    EXPECT_GT(secondsFor({&eve, &ann}, FirebaseDocumentPaths::GetLBUserData("bob"), 3), 1)
        << "both identified before the save existed";
}

/// All members together could otherwise fill each other's lines for half a minute.
TEST_F(ServerLimits, CountLongWordsToATeamAsSeveralChanges) {
    using Paths = FirebaseDocumentPaths;
    settings.limits.changesPerSecond = 2;
    settings.limits.changeBurst = 6;
    const RunningServer server(store, settings);
    // The mapping makes the save belong to Ann's device, and the team lists her as a member, so
    // she may write her lines in its chat.
    store->write(Batch()
                     .set(saveMappings() / "ann", {{"Device", deviceIdOf("ann")}})
                     .set(Paths::GetLBUserData("ann"), {{"DisplayName", "Ann"}, {"TeamID", "t"}, {"ReachLevel", 5}})
                     .set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "ann"}, {"Leader", "ann"}}));
    PlayerClient ann(server.address(), "ann", "ann");
    const int64_t now = Date::now().unixSeconds();
    const auto secondsFor = [&](int64_t first, const std::string& words) {
        const auto begin = std::chrono::steady_clock::now();
        for (int64_t time = first; time < first + 3; time++)
            EXPECT_TRUE(ann.commit(Batch().merge(Paths::GetChatUserDoc("t", "ann"),
                                                 {{std::to_string(time), "ChatType:" + words}}))["error"]
                            .isNull());
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - begin).count();
    };
    // Three short lines use half of the burst of 6. If long ones counted the same, three more
    // would just fit and be as quick, so the wait shows that each counts as more than one. They
    // start 10 seconds later to get fields of their own.
    EXPECT_LT(secondsFor(now, "Hello!"), .9);
    EXPECT_GT(secondsFor(now + 10, std::string(490, 'x')), .9);
}

TEST_F(ServerLimits, LetAPlayerAskForFriendshipAFewTimes) {
    settings.limits.friendRequestsPerDay = 3;
    settings.limits.strangersAskedPerDay = 5;
    // Looking up a platform creates an entry with default settings, which is enough to offer it.
    for (const char* platform : {"Apple", "Facebook"}) settings.signIn[platform];
    store->write(Batch()
                     .set(saveMappings() / "eve", {{"Facebook", Data::List{"f1"}}})
                     .set(FirebaseDocumentPaths::GetLBUserData("eve"), {{"DisplayName", "Eve"}, {"FBUserID", "f1"}})
                     .set(FirebaseDocumentPaths::GetLBUserData("ann"), {{"DisplayName", "Ann"}, {"FBUserID", "f2"}}));
    const RunningServer server(store, settings);
    PlayerClient eve(server.address());
    ASSERT_TRUE(store->rememberSignIn(deviceIdOf("eve"), "Facebook", "f1"));
    eve.identify({"eve", {{"Facebook", "f1", ""}}, "eve"});
    const CollectionPath lists = FriendDocuments::UserGameFriendDataBase();
    const auto commit = [&](const Batch& batch) {  // the same number each time, which the store may have forgotten
        eve.post("commit", {{"number", 1}, {"writes", toMessage(batch)}});
        return eve.readMessage()["error"];
    };
    // Both lists change in one commit, since a request is in the list of the one who asks and of
    // the one who is asked. Without requests this takes back what was there.
    const auto change = [&](std::vector<GameFriendRequest> requests) {
        const FieldValues fields = FriendDocuments::fields(UserGameFriendsData{std::move(requests), {}});
        return commit(Batch().merge(lists / "ann", fields).merge(lists / "eve", fields));
    };
    const FieldValues asks = FriendDocuments::fields(UserGameFriendsData{{{"eve", "nobody", 1}}, {}}),
                      asksNot = FriendDocuments::fields(UserGameFriendsData());
    // The second write undoes the first within the same commit, so the list ends as it began. Five
    // of these would use up the limit for strangers if they counted.
    for (int time = 0; time < settings.limits.strangersAskedPerDay; time++)  // doesn't count, because nothing changes
        EXPECT_TRUE(commit(Batch().merge(lists / "nobody", asks).merge(lists / "nobody", asksNot)).isNull());
    // Each round asks and withdraws once, so two of the three requests are used afterwards.
    // Withdrawing doesn't give one back.
    for (int time = 0; time < 2; time++) {
        EXPECT_TRUE(change({{"eve", "ann", time}}).isNull() && change({}).isNull());  // each is withdrawn
        EXPECT_EQ(change({{"eve", "ann", 1}, {"ann", "eve", 1}}), "Denied");          // doesn't count
    }

    const DocumentPath chat = FriendDocuments::UserGameFriendshipDataBase() / "chat";
    const auto befriend = [&] {
        const auto with = [](const char* id) {
            return FriendDocuments::fields(UserGameFriendsData{{}, {{id, "chat"}}});
        };
        const GameFriendshipData started{"chat", {"ann", "eve"}, 1, {}, {0, 0}};
        return commit(Batch()
                          .merge(lists / "ann", with("eve"))
                          .merge(lists / "eve", with("ann"))
                          .set(chat, FriendDocuments::fields(started)));
    };
    EXPECT_EQ(befriend(), "Denied") << "the server doesn't know who is a friend in the social network";
    // Ann's own request to Eve is what allows the friendship. Making friends then counts like a
    // request and is the third, so both another friendship and another request fail.
    store->write(Batch().merge(lists / "ann", FriendDocuments::fields(UserGameFriendsData{{{"ann", "eve", 1}}, {}})));
    EXPECT_TRUE(befriend().isNull());
    EXPECT_EQ(befriend(), "Failed");
    EXPECT_EQ(change({{"eve", "ann", 1}}), "Failed");
    ASSERT_TRUE(store->rememberSignIn(deviceIdOf("eve"), "Apple", "a1"));
    // Both accounts must have been accepted, or the next refusal would say nothing about what a
    // further account changes.
    ASSERT_EQ(eve.identify({"eve", {{"Facebook", "f1", ""}, {"Apple", "a1", ""}}, "eve"})["accounts"].list().size(),
              2U);
    EXPECT_EQ(change({{"eve", "ann", 1}}), "Failed") << "she has signed in with one more account";

    // By taking back one request after the other, a player could otherwise ask everybody.
    const auto ask = [&](const std::string& other, Batch batch) {
        store->write(Batch().set(FirebaseDocumentPaths::GetLBUserData(other), {{"DisplayName", other}}));
        const GameFriendRequest request{"eve", other, 1};
        // Eve's list has to keep Ann as a friend, because the commit writes the whole list and
        // would otherwise end that friendship too.
        const UserGameFriendsData mine{{request}, {{"ann", "chat"}}}, theirs{{request}, {}};
        return commit(batch.merge(lists / "eve", FriendDocuments::fields(mine))
                          .merge(lists / other, FriendDocuments::fields(theirs)));
    };
    const auto withdraw = [&](const char* other) {
        return Batch().merge(lists / other, FriendDocuments::fields(UserGameFriendsData()));
    };
    // Bob and Cy can still be asked after the requests to Ann have run out. Dan can't, although
    // the request before his is taken back in the same commit.
    EXPECT_TRUE(ask("bob", {}).isNull() && ask("cy", withdraw("bob")).isNull());
    EXPECT_EQ(ask("dan", withdraw("cy")), "Failed");
    store->write(Batch().set(FirebaseDocumentPaths::GetLBTeamData("team"), {{"TeamType", "Private"}}));
    // Asking to join a private team reaches a stranger too, so it fails once the requests to
    // strangers are used up.
    EXPECT_EQ(commit(Batch().merge(FirebaseDocumentPaths::GetChatUserDoc("team", "eve"),
                                   {{"5", "RequestToJoinTeamType: wants to join the Team"}})),
              "Failed");

    const auto visit = [&](const std::string& other) {
        const DocumentPath record = FirebaseDocumentPaths::GetLBUserData(other);
        store->write(Batch().set(record, {{"DisplayName", other}}));
        return commit(Batch().update(record, {{"ViewedUsers", "eve"}}));
    };
    // Five visits succeed although no more strangers can be asked, so visits have a count of their
    // own. The sixth fails, and so does the other document in which a visit can be recorded.
    for (int i = 0; i < settings.limits.strangersAskedPerDay; i++) EXPECT_TRUE(visit(std::to_string(i)).isNull());
    EXPECT_EQ(visit("fay"), "Failed");
    EXPECT_EQ(commit(Batch().merge(FirebaseDocumentPaths::getLBVisitors("fay"), {{"eve", true}})), "Failed");
}

TEST_F(ServerLimits, RememberOnlyWhatHasHappenedAndNotForEver) {
    AddressLimit limit(1, std::chrono::days(1));
    const auto counts = [&](const std::string& player, const char* thing, bool isStored) {
        CommitCounts commit;
        commit.add(limit, player, thing);
        const bool isAllowed = commit.areAllowed();
        // Adding to the counts only asks whether the commit is allowed. It counts for later ones
        // once onStored is called, so a commit that fails before that leaves no trace.
        if (isStored) commit.onStored({});
        return isAllowed;
    };
    EXPECT_TRUE(counts("eve", "a", false)) << "and then the commit fails, perhaps with an exception";
    EXPECT_TRUE(counts("eve", "b", true));
    EXPECT_FALSE(counts("eve", "c", true));
    // The many others push Eve out of the memory, so she may do again what was refused before. The
    // last of them is still remembered, which shows that the oldest go first.
    for (int i = 0; i < 250'000; i++) EXPECT_TRUE(counts("stranger " + std::to_string(i), "a", true));
    EXPECT_TRUE(counts("eve", "c", true)) << "the memory must have an end";
    EXPECT_FALSE(counts("stranger 249999", "b", true));
}

/// Whatever it names: a guest could otherwise fill the memory with made-up players.
TEST_F(ServerLimits, CountNothingForARepeatedCommit) {
    const Postgres database;
    const std::shared_ptr<ServerStore> numbered = openServerStore({database.connection});
    const auto record = [](const char* player) { return FirebaseDocumentPaths::GetLBUserData(player); };
    Caller someOperator;
    someOperator.isOperator = true;
    const Batch players = Batch()
                              .set(saveMappings() / "eve", {{MappingDeviceField, deviceIdOf("eve")}})
                              .set(record("ann"), {{"DisplayName", "Ann"}})
                              .set(record("bob"), {{"DisplayName", "Bob"}});
    // An operator writes the players, because no player may create the records of others.
    ASSERT_TRUE(numbered->commit(someOperator, players, {}, nullptr));
    settings.limits.strangersAskedPerDay = 1;
    const RunningServer server(numbered, settings);
    PlayerClient eve(server.address(), "eve", "eve");
    const auto visit = [&](const char* player, int number) {
        eve.post("commit",
                 {{"number", number}, {"writes", toMessage(Batch().update(record(player), {{"ViewedUsers", "eve"}}))}});
        return eve.readMessage()["error"];
    };
    // This uses number 1, so the visit that follows repeats it and gets the stored answer, even
    // though it names another player. If that visit counted, it would use up the single stranger
    // of the day, and visiting Ann would fail.
    EXPECT_TRUE(eve.commit({})["error"].isNull());
    EXPECT_TRUE(visit("nobody", 1).isNull()) << "the answer to the first commit";
    EXPECT_TRUE(visit("ann", 2).isNull());
    EXPECT_EQ(visit("bob", 3), "Failed");
}

/// On a slow line, nobody else could join or edit a team that a stranger enters and leaves all the time.
TEST_F(ServerLimits, LetAPlayerEnterATeamAFewTimes) {
    using Paths = FirebaseDocumentPaths;
    settings.limits.friendRequestsPerDay = 2;
    store->write(
        Batch()
            .set(saveMappings() / "eve", {{MappingDeviceField, deviceIdOf("eve")}})
            .set(Paths::GetLBUserData("ann"), {{"TeamID", "7"}})
            .set(Paths::GetLBUserData("eve"), {{"ReachLevel", 20}, {"DisplayName", "Eve"}})
            .set(Paths::GetLBTeamData("7"), {{"TeamType", "Public"}, {"Leader", "ann"}, {"TeamUserIDs", "ann"}}));
    const RunningServer server(store, settings);
    PlayerClient eve(server.address(), "eve", "eve");
    // Leaving changes only Eve's own record, so the list of the team still names her. Entering
    // again writes the same list as before and must count nevertheless.
    const Batch leave = Batch().update(Paths::GetLBUserData("eve"), {{"TeamID", ""}});
    const std::string notice = std::string("JoinedTeamType:Eve") + storedNoticeOf(MessageType::JoinedTeamType);
    // The record, the team and the notice in the chat change in one commit, as the three have to
    // agree.
    const Batch enter = Batch()
                            .update(Paths::GetLBUserData("eve"), {{"TeamID", "7"}})
                            .update(Paths::GetLBTeamData("7"), {{"TeamUserIDs", "ann,eve"}, {"Member", 2}})
                            .merge(Paths::GetChatUserDoc("7", "eve"), {{"5", notice}});
    // Two entries are allowed, and leaving in between doesn't restore them.
    for (int time = 0; time < 2; time++) {
        EXPECT_TRUE(eve.commit(enter)["error"].isNull());
        EXPECT_TRUE(eve.commit(leave)["error"].isNull());
    }
    EXPECT_EQ(eve.commit(enter)["error"], "Failed");
}

/// With many devices, one account must not become a crowd that fills teams and lists of requests.
TEST_F(ServerLimits, CountAnAccountOnceForAllItsDevices) {
    settings.proxyProtocol = true;
    settings.signIn["Google"];
    settings.signIn["Facebook"];
    settings.limits.newDevicesPerHour = 3;
    settings.limits.saveIdsPerHour = 2;
    store->write(Batch()
                     .set(saveMappings() / "eve", {{"Google", Data::List{"eve@example.com"}}})
                     .set(saveMappings() / "guest", {{MappingDeviceField, deviceIdOf("phone 1")}})
                     .set(FirebaseDocumentPaths::GetLBUserData("eve"), {{"DisplayName", "Eve"}})
                     .set(FirebaseDocumentPaths::GetLBUserData("ann"), {{"DisplayName", "Ann"}}));
    const RunningServer server(store, settings);
    Data accepted;
    const auto signIn = [&](int phone, const std::string& player, const std::string& platform = "Google") {
        const std::string key = "phone " + std::to_string(phone), from = "203.0.113." + std::to_string(phone);
        // Each phone has an address of its own, so the refusals below don't come from the limits
        // for one address. The connection starts with another key and then identifies as the
        // phone.
        auto client = std::make_unique<PlayerClient>(server.address(), "key", "", proxyLine(from));
        EXPECT_TRUE(store->rememberSignIn(deviceIdOf(key), platform, "eve@example.com"));
        accepted = client->identify({key, {{platform, "eve@example.com", ""}}, player})["accounts"];
        return client;
    };
    const auto asksAnn = [](PlayerClient& client, const std::string& player) {
        const CollectionPath lists = FriendDocuments::UserGameFriendDataBase();
        const FieldValues fields = FriendDocuments::fields(UserGameFriendsData{{{player, "ann", 1}}, {}});
        return client.commit(Batch().merge(lists / "ann", fields).merge(lists / player, fields))["error"].isNull();
    };
    const auto visitsAnn = [](PlayerClient& client, const std::string& player) {
        const DocumentPath ann = FirebaseDocumentPaths::GetLBUserData("ann");
        return client.commit(Batch().update(ann, {{"ViewedUsers", player}}))["error"].isNull();
    };
    const auto readsAnnsList = [](PlayerClient& client, const std::string&) {
        return client.get(FriendDocuments::UserGameFriendDataBase() / "ann")["error"].isNull();
    };
    const auto showsPhoto = [](PlayerClient& client, const std::string& player) {
        const DocumentPath record = FirebaseDocumentPaths::GetLBUserData(player);
        const FieldValues fields{{"DisplayName", "Eve"}, {"GoogleProfileUrl", "https://lh3.googleusercontent.com/a"}};
        EXPECT_TRUE(client.commit(Batch().set(record, fields))["error"].isNull()) << "earlier games write it";
        // The server accepts the commit in both cases, so the difference only shows when the
        // record is read again and the field is there or not.
        return documentFrom(client.get(record)["documents"].list().at(0)).fields.has("GoogleProfileUrl");
    };
    const auto draw = [](PlayerClient& client, int id) {
        return client.commit(Batch().set(saveIdCounter(), {{SaveIdCounterField, id}}))["error"];
    };
    // The account belongs to the save eve, and phone 1 uses it with the save of a guest. That save
    // must not reach others, as the account would then count as two players.
    for (const auto& reachesAnn :
         {std::function(asksAnn), std::function(visitsAnn), std::function(readsAnnsList), std::function(showsPhoto)}) {
        EXPECT_FALSE(reachesAnn(*signIn(1, "guest"), "guest"));
        EXPECT_TRUE(reachesAnn(*signIn(2, "eve"), "eve"));
    }
    // Two phones draw one id each, and together they use up the two of the account. A third phone
    // with the same account gets none.
    EXPECT_TRUE(draw(*signIn(1, "guest"), 1).isNull() && draw(*signIn(2, "eve"), 2).isNull());
    EXPECT_EQ(draw(*signIn(3, ""), 3), "Failed");
    EXPECT_TRUE(draw(*signIn(3, "", "Facebook"), 3).isNull()) << "somebody else, who has chosen the same id there";

    // With a new save each time, the account would be one stranger after another.
    auto asksTeam = [&, time = 5](const std::string& player) mutable {
        store->write(Batch()
                         .remove(saveMappings() / "eve")
                         .set(saveMappings() / player, {{"Google", Data::List{"eve@example.com"}}})
                         .set(FirebaseDocumentPaths::GetLBUserData(player), {{"DisplayName", "Eve"}}));
        return signIn(2, player)->commit(
            Batch().merge(FirebaseDocumentPaths::GetChatUserDoc("team", player),
                          {{std::to_string(time++), "RequestToJoinTeamType: wants to join the Team"}}))["error"];
    };
    const DocumentPath team = FirebaseDocumentPaths::GetLBTeamData("team");
    // The team doesn't exist yet, so these three are denied. If they counted, the requests of
    // save1 and save2 below would be refused.
    for (const char* const refused : {"a", "b", "c"}) EXPECT_EQ(asksTeam(refused), "Denied");  // doesn't count
    store->write(Batch().set(team, {{"TeamType", "Private"}}));
    EXPECT_TRUE(asksTeam("save1").isNull() && asksTeam("save2").isNull());
    EXPECT_EQ(asksTeam("save2"), "Denied") << "it has asked already";
    // Each save asks for the first time, but the account behind them has already come with two
    // others, so the third is refused.
    EXPECT_EQ(asksTeam("save3"), "Failed");
    EXPECT_TRUE(visitsAnn(*signIn(2, "save1"), "save1"));
    EXPECT_FALSE(visitsAnn(*signIn(2, "save2"), "save2"));
    EXPECT_TRUE(accepted.isList());
    // Phones 1, 2 and 3 are the three new devices that the account may use within an hour, so a
    // fourth isn't accepted. The check before it shows that an accepted sign-in does give a list.
    signIn(4, "");
    EXPECT_FALSE(accepted.isList());
}

TEST_F(ServerLimits, BelieveOnlyATrustedProxy) {
    settings.limits.connectionsPerAddress = 1;
    // The first client stays connected while the second one identifies. With one connection for
    // each address, the second is accepted if the server takes them for different addresses, or
    // for clients on its own computer, which the limit leaves out.
    const auto acceptsTwo = [&](const ProxyWords& first, const ProxyWords& second) {
        const RunningServer server(store, settings);
        const PlayerClient one(server.address(), "a", "", first);
        return PlayerClient(server.address(), "b", "", second).identity.has("accounts");
    };
    const auto forwarded = [](const std::string& addresses) {
        return ProxyWords{"", "X-Forwarded-For: " + addresses + "\r\n"};
    };
    EXPECT_TRUE(acceptsTwo(forwarded("203.0.113.7"), forwarded("203.0.113.7")));  // all are clients of this computer

    settings.trustedProxies = {"127.0.0.1"};
    EXPECT_FALSE(acceptsTwo(forwarded("203.0.113.7"), forwarded("203.0.113.7")));
    EXPECT_TRUE(acceptsTwo(forwarded("203.0.113.7"), forwarded("203.0.113.8")));
    // These are IPv4 addresses in IPv6 form. If they were grouped by network like other IPv6
    // addresses, both would be in the same one and the second would be refused.
    EXPECT_TRUE(acceptsTwo(forwarded("::ffff:203.0.113.7"), forwarded("::ffff:203.0.113.8")));
    // 100 and 1ff have the same upper byte in the fourth group and thus belong to one network of
    // 56 bits. In the next line, 200 doesn't.
    EXPECT_FALSE(acceptsTwo(forwarded("2001:db8:0:100::1"), forwarded("2001:db8:0:1ff::2")));  // the same home
    EXPECT_TRUE(acceptsTwo(forwarded("2001:db8:0:100::1"), forwarded("2001:db8:0:200::1")));
    // What the client claims comes first.
    EXPECT_FALSE(acceptsTwo(forwarded("203.0.113.1, 203.0.113.7"), forwarded("127.0.0.1,203.0.113.7")));
    // The text adds a second header with other capitals. The address in the last header counts,
    // since a proxy adds its own after what the client has sent.
    EXPECT_FALSE(acceptsTwo(forwarded("203.0.113.1\r\nx-forwarded-for: 203.0.113.7"), forwarded("203.0.113.7")));
    // A listed proxy that names no address gives the server nothing to count by, so the connection
    // is refused.
    EXPECT_THROW(acceptsTwo({}, {}), std::runtime_error);

    settings.proxyProtocol = true;
    EXPECT_FALSE(acceptsTwo(proxyLine("203.0.113.7"), proxyLine("203.0.113.7")));
    settings.trustedProxies = {"192.0.2.1"};
    EXPECT_TRUE(acceptsTwo({}, {}));
    EXPECT_THROW(acceptsTwo(proxyLine("203.0.113.7"), {}), std::runtime_error);
}

}  // namespace
}  // namespace vantorel
