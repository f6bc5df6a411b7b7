// What the server answers to one client.
#include <gtest/gtest.h>

#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "server/memory_store.h"
#include "server/player_client.h"
#include "server/running_server.h"

namespace vantorel {
namespace {

// Called with a player's id, as in player("1"), this gives the path of the document that holds the
// player's score in these tests.
const auto player = &FirebaseDocumentPaths::GetLBUserData;

// The store is declared before the server because members are built in this order and the server
// takes the store. The tests also hold the store themselves, so they can write behind the server's
// back, switch it off, or start a second server on the same data.
struct Session : testing::Test {
    const std::shared_ptr<MemoryStore> store = std::make_shared<MemoryStore>();
    const RunningServer server{store};

    // Save 1 belongs to the device whose key is "anns key". The mapping holds the id derived from
    // the key, not the key itself. That is why the same commit passes for Ann and is denied under
    // "bobs key" further down.
    Session() { store->write(Batch().set(saveMappings() / "1", {{"Device", deviceIdOf("anns key")}})); }
};

TEST_F(Session, DisconnectsAClientThatBreaksTheProtocol) {
    // The last brace closes the message that the "find" case below begins. The joined text is well
    // formed, so it can only be refused for coming before the identity.
    const std::string query = R"("query": {"collection": "Teams"}})";
    for (const auto& [message, reason] : std::map<std::string, std::string>{
             {"{", "not a message of this protocol"},
             {"[1]", "not a message of this protocol"},
             {R"({"type": "find"})", "not a message of this protocol"},
             {R"({"type": "find", "id": 1, )" + query, "a request before the identity"},
             {R"({"type": "identify", "id": 1, "protocol": 99, "deviceKey": "k"})", "another version of the protocol"},
             {R"({"type": "identify", "id": 1, "protocol": 1, "deviceKey": "", "player": ""})",
              "a device without a key"}}) {
        RawWebSocket client(server.address());
        // The server speaks first on a new connection. Its message is taken off here, before the
        // client sends anything.
        client.readMessage();
        client.send(message);
        // An empty read ends the loop, and only then is the reason for the closing compared.
        while (!client.read().empty()) {
        }
        EXPECT_EQ(client.closeReason, reason) << message;
    }
}

// All 100 requests are sent before the first answer is read, so the server has a queue to keep in
// order. Each get follows the commit with the same number: the third pair of answers must be a
// commit without an error and then a score of 3. A get that overtook its commit would still show
// 2.
TEST_F(Session, AnswersInTheOrderOfTheRequests) {
    PlayerClient ann(server.address(), "anns key", "1");
    constexpr int Rounds = 50;
    for (int i = 1; i <= Rounds; i++) {
        ann.post("commit",
                 {{"number", i}, {"writes", toMessage(Batch().merge(player("1"), {{"Score", increment(1)}}))}});
        ann.post("get", {{"paths", Data::List{player("1").text()}}});
    }
    for (int i = 1; i <= Rounds; i++) {
        EXPECT_FALSE(ann.readMessage().has("error"));
        EXPECT_EQ(ann.readMessage()["documents"].list().at(0)["fields"]["Score"], i);
    }
    // A malformed request has an answer, so that the client doesn't repeat it.
    EXPECT_EQ(ann.ask({{"type", "commit"}, {"id", 1}, {"writes", "none"}})["error"], "Failed");
    // This answer also shows that the malformed commit before it has left the connection open.
    EXPECT_EQ(ann.ask({{"type", "dance"}, {"id", 1}})["error"], "Failed");
}

// One connection changes its identity twice. The rights follow the latest one at once, in both
// directions: the commit that Ann may make is denied under Bob's key and passes again after her
// return.
TEST_F(Session, ActsAsTheLastIdentity) {
    PlayerClient client(server.address(), "anns key", "1");
    const Batch batch = Batch().merge(player("1"), {{"Score", 1}});
    EXPECT_FALSE(client.commit(batch).has("error"));
    client.identify({"bobs key", {}, "1"});
    EXPECT_EQ(client.commit(batch)["error"], "Denied");
    client.identify({"anns key", {}, "1"});
    EXPECT_FALSE(client.commit(batch).has("error"));
    // Names that can't stand for a player: one that is far too long, one with a zero byte and one
    // with a slash. The length 3 is needed because a string built from the bare literal would end
    // before the zero byte.
    for (const std::string& name : {std::string(100'000, 'x'), std::string("a\0b", 3), std::string("a/b")})
        EXPECT_EQ(client.identify({"anns key", {}, name})["error"], "Failed");
}

/// Accepts the token "valid ACCOUNT SIGN-IN.".
struct Provider : AccountCheck {
    // The account is the word after "valid ", which is 6 characters long. "valid ann again" gives
    // "ann", and so does "valid ann", where no second space is found and substr stops at the end
    // of the text. Whatever follows the account only makes tokens differ. An empty result means
    // that the token is refused, as it also is without a nonce.
    std::string verify(const std::string&, const std::string& token, const std::string& nonce) override {
        return token.starts_with("valid ") && !nonce.empty() ? token.substr(6, token.find(' ', 6) - 6) : "";
    }
};

TEST_F(Session, RemembersAnAccountUntilTheSignOut) {
    const RunningServer withProvider(store, {}, std::make_shared<Provider>());
    PlayerClient ann(withProvider.address(), "anns key");
    // Identifies again on the same connection and returns the platforms that the server accepts,
    // as JSON text. "[]" means that nobody is signed in.
    const auto accounts = [&](const std::string& id, const std::string& token) {
        return ann.identify({"anns key", {{"Google", id, token}}, ""})["accounts"].toJson();
    };
    EXPECT_EQ(accounts("ann", ""), "[]");
    EXPECT_EQ(accounts("ann", "forged"), "[]");
    // The token is genuine but names another account than the one claimed.
    EXPECT_EQ(accounts("bob", "valid ann"), "[]");
    EXPECT_EQ(accounts("ann", "valid ann"), R"(["Google"])");
    // The accepted sign-in is remembered for this device, so the same account needs no token any
    // more.
    EXPECT_EQ(accounts("ann", ""), R"(["Google"])");
    EXPECT_EQ(accounts("bob", ""), "[]");  // signs Ann out
    EXPECT_EQ(accounts("ann", ""), "[]");

    EXPECT_EQ(accounts("ann", "valid ann"), "[]") << "the token of a sign-in that has ended";
    accounts("ann", "valid ann again");
    store->isOffline = true;  // must not look like a sign-out
    // With the store out of reach the server can't tell whether Ann is signed in. It has to answer
    // with an error, since an empty list would tell the game that she isn't.
    EXPECT_EQ(ann.identify({"anns key", {{"Google", "ann", ""}}, ""})["error"], "Offline");
    store->isOffline = false;
    EXPECT_EQ(accounts("ann", ""), R"(["Google"])");
}

TEST_F(Session, ASignOutEndsTheDevicesOtherConnections) {
    const RunningServer withProvider(store, {}, std::make_shared<Provider>());
    // This save is mapped to an account instead of a device, so access to it depends on the
    // sign-in.
    store->write(Batch().set(saveMappings() / "2", {{"Google", Data::List{"ann"}}}));
    const DocumentPath progress = saveDocuments("2") / "GlobalData";
    const Credentials ann{"shared key", {{"Google", "ann", "valid ann"}}, "2"};
    PlayerClient game(withProvider.address()), copy(withProvider.address());
    for (PlayerClient* client : {&game, &copy}) client->identify(ann);
    EXPECT_FALSE(game.commit(Batch().set(progress, {{"Coins", 5}})).has("error"));
    EXPECT_FALSE(copy.get(progress).has("error"));
    // The same key without an account signs the whole device out, which also concerns the
    // connection of the copy.
    game.identify({"shared key", {}, ""});
    EXPECT_FALSE(game.get(player("2")).has("error")) << "the player's own connection goes on";
    // Posted without waiting for an answer, since the server may already be closing this
    // connection.
    copy.post("commit", {{"number", 1}, {"writes", toMessage(Batch().set(progress, {{"Coins", 0}}))}});
    while (!copy.read().empty()) {
    }
    EXPECT_EQ(copy.closeReason, "a sign-in has ended");
}

TEST(LiveQuery, TellsNothingMoreOfAnAccountAfterTheSignOut) {
    const auto store = std::make_shared<MemoryStore>();
    const RunningServer server(store, {}, std::make_shared<Provider>());
    store->write(Batch().set(saveMappings() / "2", {{"Google", Data::List{"ann"}}}));
    const DocumentPath progress = saveDocuments("2") / "GlobalData";
    const auto save = [&](int coins) { store->write(Batch().set(progress, {{"Coins", coins}})); };
    // The sign-in ends in two ways: the same device identifies without the account, or the
    // connection goes over to another device. The token contains the name of the round because a
    // token whose sign-in has ended isn't accepted again.
    for (const char* next : {"shared key", "another key"}) {
        save(1);
        PlayerClient client(server.address());
        client.identify({"shared key", {{"Google", "ann", std::string("valid ann ") + next}}, "2"});
        EXPECT_EQ(client.listen(Query(progress))["documents"].list().size(), 1);
        client.identify({"shared key", {{"Google", "ann", ""}}, "2"});
        save(2);
        EXPECT_EQ(client.readMessage()["type"], "snapshot") << "she is still signed in";
        client.identify({next, {}, "2"});
        save(3);
        // The snapshot after the sign-out has to be empty. It must not carry the 3 coins that were
        // just saved.
        EXPECT_TRUE(client.readMessage()["documents"].list().empty()) << next;
    }
}

TEST_F(Session, ASignOutEndsConnectionsWithoutProperRequests) {
    ServerSettings settings;
    settings.limits.secondsWithoutAnswer = .5;
    // The limits are raised so far that the flood of requests below can't close the connection for
    // a reason of its own.
    settings.limits.requestBurst = settings.limits.requestsPerSecond = 1'000'000;
    const RunningServer withProvider(store, settings, std::make_shared<Provider>());
    const Data::Map refused{{"a", Data::List(20'000, 0)}};  // takes the server longer than the client
    // With 0 requests the copy is silent, and with 30 the server has a backlog from it. The
    // sign-out has to reach it in both cases.
    for (const int requests : {0, 30}) {
        PlayerClient copy(withProvider.address());
        copy.identify({"shared key", {{"Google", "ann", "valid ann " + std::to_string(requests)}}, ""});
        for (int i = 0; i < requests; i++) copy.post("unknown", refused);
        PlayerClient game(withProvider.address());  // a busy computer would disconnect one that has waited
        game.identify({"shared key", {}, ""});
        // In the second case each message read is followed by another request, so the copy keeps
        // the server busy until it is cut off.
        while (!copy.read().empty())
            if (requests > 0) copy.post("unknown", refused);
        EXPECT_EQ(copy.closeReason, "a sign-in has ended") << requests;
    }
}

}  // namespace
}  // namespace vantorel
