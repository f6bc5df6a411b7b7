// What the server sends to players who listen to a query.
#include <gtest/gtest.h>
#include <malloc.h>

#include <map>
#include <random>

#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "server/memory_store.h"
#include "server/player_client.h"
#include "server/query_run.h"
#include "server/running_server.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

// Checks which messages a listener gets, how long they are and when they come. Most tests write to
// a memory store, often directly to play the other players, and read what a running server then
// sends to clients; some drive a query run or the memory for known texts without a server. This
// fixture gives a test its own store and a server on top of it. The store is declared first
// because the server is built from it. ChatReader and ReceivedResult rebuild documents from
// snapshots, so that the sum of many differences can be compared with what the store holds.
struct LiveQueries : testing::Test {
    const std::shared_ptr<MemoryStore> store = std::make_shared<MemoryStore>();
    const RunningServer server{store};

    // The server already runs when this is written, but no client has joined yet. All three have
    // ReachLevel 5, so leaderboard tests expect them in the order of their ids until a level
    // changes.
    LiveQueries() {
        Batch batch;
        for (const std::string id : {"ann", "bob", "cem"})
            batch.set(saveMappings() / id, {{"Device", deviceIdOf(id)}})
                .set(Paths::GetLBUserData(id), {{"TeamID", "t"}, {"ReachLevel", 5}})
                .set(Paths::GetChatUserDoc("t", id), {{"1", "ChatType:I am " + id}});
        store->write(batch.set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "ann,bob,cem"}}));
    }
    static PlayerClient join(const std::string& address, const std::string& id) {
        return PlayerClient(address, id, id);
    }
    // The merge keeps the player's earlier messages. The time is the field's name, so a second
    // message with the same time would replace the first; tests count on different times when they
    // count fields.
    void say(const std::string& player, const std::string& time, const std::string& text) {
        store->write(Batch().merge(Paths::GetChatUserDoc("t", player), {{time, "ChatType:" + text}}));
    }
    // Puts a space after every id, the last one too, so expected texts end with a space and an
    // empty list gives "". The entries of "order" are plain ids, while those of "documents" are
    // objects whose id comes from their path.
    static std::string idsIn(const Data& snapshot, const char* field = "order") {
        std::string ids;
        for (const Data& each : snapshot[field].list())
            ids += (each.isText() ? each.text() : documentFrom(each).id()) + " ";
        return ids;
    }
};

const Query Chat(Paths::GetLBTeamChatHistory("t"));

TEST_F(LiveQueries, SendOnlyDifferences) {
    PlayerClient ann(server.address(), "ann", "ann");
    // The first snapshot holds both the order and all documents. Later ones are relative to it, so
    // a client has to keep what it received.
    Data snapshot = ann.listen(Chat);
    EXPECT_EQ(idsIn(snapshot), "ann bob cem ");
    EXPECT_EQ(idsIn(snapshot, "documents"), "ann bob cem ");

    say("bob", "2", "hello");
    // Bob's document existed with field "1", yet only the new field "2" comes. The order is left
    // out because neither the set of documents nor their order has changed.
    snapshot = ann.readMessage();
    EXPECT_EQ(idsIn(snapshot, "documents"), "bob ");
    EXPECT_FALSE(snapshot.has("order"));
    EXPECT_EQ(documentFrom(snapshot["documents"].list().at(0)).fields, (Data::Map{{"2", "ChatType:hello"}}));

    store->write(Batch().remove(Paths::GetChatUserDoc("t", "bob")));
    snapshot = ann.readMessage();
    // A removal isn't sent as a document. The client notices it because bob is missing from the
    // new order.
    EXPECT_EQ(idsIn(snapshot, "documents"), "");
    EXPECT_EQ(idsIn(snapshot), "ann cem ");
}

/// Reads the messages with a snapshot as the game does, and asks for more.
struct ChatReader {
    // Held by reference, so the client has to outlive the reader. Some tests use a temporary
    // reader just to send the request, and then read from the client themselves.
    PlayerClient& client;
    std::map<std::string, Document> documents = {};
    size_t longest = 0;  // bytes of a message
    // Counts finished snapshots, including the last one. Messages that say "goesOn" belong to the
    // snapshot that follows and don't count.
    int parts = 0;

    // Follows two kinds of continuation. After "goesOn" the next message comes unasked; after
    // "isPart" the server has more, but the reader has to ask for it with the query's id. It
    // returns at the first message that has neither, so the caller must know that another message
    // is due before reading again. The message is taken by value, as the loop replaces it.
    void read(Data message) {
        while (true) {
            longest = std::max(longest, message.toJson().size());
            for (const Data& changed : message["documents"].list()) {
                // An unknown id gets an empty document here, so a whole document and a difference
                // take the same path: both are applied to what is known so far.
                Document& known = documents[documentPath(changed["path"].text()).id()];
                known = documentFrom(changed, known);
            }
            if (!message.has("goesOn")) {
                parts++;
                if (!message.has("isPart")) return;
                client.send(Data(Data::Map{{"type", "more"}, {"id", message["id"]}}).toJson());
            }
            message = client.readMessage();
        }
    }
    // Sends the request without waiting for the snapshot, which the caller reads. A map passed as
    // how replaces the default altogether, so whoever wants parts as well as "known" has to name
    // "inParts" again.
    void listen(const Query& query, Data::Map how = {{"inParts", true}}) {
        how["query"] = toMessage(query);
        client.post("listen", how);
    }
};

TEST_F(LiveQueries, ALongChatBeginsWithItsNewestMessages) {
    // Writes 600 messages for each of three players, more than 180,000 bytes of text. With field
    // "1" from the fixture, each of their documents has 601 fields.
    for (int i = 1000; i < 1600; i++)
        for (const std::string id : {"ann", "bob", "cem"}) say(id, std::to_string(i), std::string(100, 'x'));
    store->write(Batch().set(Paths::GetChatUserDoc("t", "sid"), {{"999", "RequestToJoinTeamType:Sid"}}));
    PlayerClient ann(server.address(), "ann", "ann");
    ChatReader chat{ann};
    chat.listen(Chat);
    // Read before anything else is written, and kept, so that the test can look at this first part
    // alone and later hand it to the reader as the start of the whole chat.
    Data first = ann.readMessage();
    EXPECT_TRUE(first.has("isPart"));
    EXPECT_LT(first.toJson().size(), 20'000U);
    const Document newest = documentFrom(first["documents"].list().at(0));
    EXPECT_TRUE(newest.fields.has("1599"));
    EXPECT_FALSE(newest.fields.has("1000"));
    EXPECT_TRUE(documentFrom(first["documents"].list().back()).fields.has("999")) << "it stands below all messages";
    Data::List known;
    // A listener tells what it has as pairs of id and version. These pairs come from a first part,
    // so they stand for documents that the client has only in part.
    for (const Data& each : first["documents"].list())
        known.push_back(Data::List{documentFrom(each).id(), each["version"]});
    // This has to happen before bob writes again, or his document would have a newer version than
    // the one in the list. The answer has no documents but still says "isPart", because the older
    // messages are yet to be asked for.
    PlayerClient withPart(server.address(), "ann", "ann");
    ChatReader{withPart}.listen(Chat, {{"inParts", true}, {"known", known}});
    const Data same = withPart.readMessage();
    EXPECT_EQ(idsIn(same, "documents"), "") << "after an interruption, only what has changed is sent";
    EXPECT_TRUE(same.has("isPart"));

    // Written between the first part and the next ones. The change must neither get lost nor
    // disturb the older messages that are still to come.
    say("bob", "1700", "meanwhile");
    chat.read(std::move(first));
    EXPECT_LE(chat.parts, 6);  // the message of meanwhile can come in a part of its own
    EXPECT_LT(chat.longest, 25'000U);
    // Sid has his one request. The others have 600 + 1 fields, and bob one more for the message
    // written meanwhile: 602.
    for (const auto& [id, document] : chat.documents)
        EXPECT_EQ(document.fields.map().size(), id == "sid" ? 1U : id == "bob" ? 602U : 601U) << id;

    // The versions show which documents changed, and the pieces describe what the client holds of
    // each, so that the server needn't send a changed document whole. The next client sends just
    // the versions, the one after it both.
    known.clear();  // the same for the whole chat
    Data::Map pieces;
    for (const auto& [id, document] : chat.documents) {
        known.push_back(Data::List{id, document.version});
        pieces.emplace(id, piecesOf(document));
    }
    // Happens after the versions were noted, so cem's is the one document that differs. As the
    // same ids stand in the same order, no order is sent.
    say("cem", "1701", "welcome back");
    PlayerClient again(server.address(), "ann", "ann");
    ChatReader{again}.listen(Chat, {{"known", known}});
    const Data changed = again.readMessage();
    EXPECT_EQ(idsIn(changed, "documents"), "cem ");
    EXPECT_FALSE(changed.has("order"));

    // Removes a field instead of adding one. A client that only ever added what it receives would
    // keep the message, so the difference has to tell of the removal, too.
    store->write(Batch().update(Paths::GetChatUserDoc("t", "bob"), {{"1000", removed()}}));
    PlayerClient sayingMore(server.address(), "ann", "ann");
    ChatReader{sayingMore}.listen(Chat, {{"known", known}, {"pieces", pieces}});
    const Data news = sayingMore.readMessage();
    ASSERT_EQ(idsIn(news, "documents"), "bob cem ");
    // Either document has about 600 messages of 100 letters, more than 60,000 bytes. Staying below
    // 12,000 for both shows that the unchanged pieces are left out.
    EXPECT_LT(news.toJson().size(), 12'000U);
    // Applies the difference to the documents that the first reader collected, because the pieces
    // sent with the request describe exactly those.
    const auto fieldsOf = [&](size_t i, const char* id) {
        return documentFrom(news["documents"].list()[i], chat.documents[id]).fields.map();
    };
    Data::Map expected = chat.documents["bob"].fields.map();
    expected.erase("1000");
    EXPECT_EQ(fieldsOf(0, "bob"), expected);
    // Cem had 601 fields when the list was made, and "1701" makes 602.
    EXPECT_EQ(fieldsOf(1, "cem").size(), 602U);
}

/// It is a single text, which earlier games read and write as a whole.
TEST_F(LiveQueries, ALongPrivateChatCostsNoMoreThanItsNewMessage) {
    const DocumentPath path = FriendDocuments::UserGameFriendshipDataBase() / "f";
    GameFriendshipData talk{"f", {"ann", "bob"}, 1, {}, {0, 0}};
    // Fills the chat up to LongestChat, with 7 seconds between entries. Every second text has
    // characters that take several bytes in UTF-8, so a difference that cut or counted them
    // wrongly would show in the comparisons below.
    for (int i = 0; i < int(GameFriendshipData::LongestChat); i++)
        talk.add({i % 3 == 1 ? "ann" : "bob", 1'767'000'000 + i * 7, 2, i % 2 ? "Grüße, wie geht’s?" : "ok"});
    // Fits the place it takes: entry 250 has the time 1'767'000'000 + 250 * 7 = 1'767'001'750, and
    // as 250 % 3 is 1, it is ann's. The chat stays in the order of its times.
    const GameFriendChatData request{"ann", 1'767'001'750, int(MessageType::RequestingHeartType), "0/1/"};
    talk.gameFriendChatDatas[250] = request;
    store->write(Batch()
                     .set(path, FriendDocuments::fields(talk))
                     .set(FriendDocuments::UserGameFriendDataBase() / "ann",
                          FriendDocuments::fields(UserGameFriendsData{{}, {{"bob", "f"}}})));
    PlayerClient ann(server.address(), "ann", "ann"), bob(server.address(), "bob", "bob");
    ChatReader chat{ann};
    chat.listen(Query(path));
    chat.read(ann.readMessage());
    // The chat must have arrived complete before the changes begin, since all later messages are
    // applied to it.
    ASSERT_EQ(FriendDocuments::friendship(chat.documents["f"])->gameFriendChatDatas, talk.gameFriendChatDatas);

    const GameFriendChatData message{"bob", 1'767'100'000, 2, "Grüß dich!"};
    talk.add(message);
    // Forgets the length of the first, whole transfer. The limit at the end is for the changes
    // alone.
    chat.longest = 0;
    // Bob commits through his own connection and sends just the added message, while talk gets the
    // same change locally as the expected state.
    EXPECT_FALSE(bob.commit(Batch().update(path, FriendDocuments::added(message))).has("error"));
    chat.read(ann.readMessage());
    // The const request keeps its old text while the entry in talk changes. The second search
    // below still has to find the entry, so it can't depend on an equal chatMessage.
    talk.find(request)->chatMessage = "1/1/{1_bob:5},";
    EXPECT_FALSE(bob.commit(Batch()
                                .update(path, FriendDocuments::addedAnswer(*talk.find(request)))
                                .merge(FirebaseDocumentPaths::GetLBLifeUserData("ann"), {{"9", "bob:bob"}}))
                     .has("error"));
    chat.read(ann.readMessage());
    // Takes the later position first. Erasing entry 2 before entry 4 would move the later ones
    // down, and the second step would hit another message.
    for (const int deleted : {4, 2}) talk.gameFriendChatDatas.erase(talk.gameFriendChatDatas.begin() + deleted);
    talk.add({"bob", 1'767'100'009, 2, "Grüße!"});
    // Writes the whole text anew, with two messages gone and one added. Even then the listener
    // must get a short difference, not the chat.
    store->write(Batch().merge(path, FriendDocuments::fields(talk)));
    chat.read(ann.readMessage());
    EXPECT_LT(chat.longest, 800U);
    EXPECT_EQ(chat.documents["f"].fields, Data(Data::Map{{FriendDocuments::DocumentGameFriendShipData, toJson(talk)}}));
}

/// They get all of it with each message, so a playmate who has filled it could fill their lines too.
TEST_F(LiveQueries, EarlierGamesGetALongPrivateChatLessOften) {
    const DocumentPath path = FriendDocuments::UserGameFriendshipDataBase() / "f";
    GameFriendshipData talk{"f", {"ann", "bob"}, 1, {}, {0, 0}};
    // 200 messages of 500 letters make at least 100,000 bytes, which a client that can't apply
    // differences to the text gets again with every snapshot.
    for (int i = 0; i < 200; i++) talk.add({"bob", 1'767'000'000 + i, 2, std::string(500, 'x')});
    store->write(Batch().set(path, FriendDocuments::fields(talk)));
    PlayerClient earlier(server.address(), "ann", "ann"), today(server.address(), "ann", "ann");
    // Listens without "inParts" and without "known", which is how the server tells this client
    // from the other one.
    earlier.listen(Query(path));
    ChatReader chat{today};
    chat.listen(Query(path));
    chat.read(today.readMessage());
    constexpr int Messages = 30;
    for (int i = 1; i <= Messages; i++) {
        talk.add({"bob", 1'767'001'000 + i, 2, std::to_string(i)});
        store->write(Batch().merge(path, FriendDocuments::fields(talk)));
        // Waiting here makes the loop go at the pace of the second client, and shows that its
        // updates aren't held back. The first client's snapshots stay unread until the loop is
        // done.
        chat.read(today.readMessage());
    }
    const std::string newest = toJson(talk);
    int read = 0;
    // Reads until the full text equals the final state, so skipping states is allowed but ending
    // with an old one isn't. The count includes that last snapshot and has to stay below 15 for 30
    // changes.
    for (bool isNewest = false; !isNewest; read++)
        isNewest = documentFrom(earlier.readMessage()["documents"].list().at(0))
                       .fields[FriendDocuments::DocumentGameFriendShipData] == newest;
    EXPECT_LT(read, Messages / 2);
}

/// Games read all of it again for each change, so team-mates who write all the time could freeze them.
TEST_F(LiveQueries, ChangesOfALongTeamChatComeTogether) {
    FieldValues stickers;
    // 120,000 entries in a single document, more than two megabytes as JSON. The length of the
    // whole chat is what makes the server gather changes, even when the changes themselves are
    // short.
    for (int i = 100'000; i < 220'000; i++) stickers.emplace(std::to_string(i), "EmojiType:1");
    store->write(Batch().merge(Paths::GetChatUserDoc("t", "cem"), std::move(stickers)));
    PlayerClient earlier(server.address(), "ann", "ann"), today(server.address(), "ann", "ann");
    const Data all = earlier.listen(Chat);
    Data::List known;
    for (const Data& each : all["documents"].list())
        known.push_back(Data::List{documentFrom(each).id(), each["version"]});
    // Takes the versions from the other client's snapshot, so this one starts without receiving
    // the long documents again. Its first message is read and dropped, and later ones are changes.
    ChatReader{today}.listen(Chat, {{"inParts", true}, {"known", known}});
    today.readMessage();
    constexpr int Messages = 20;
    // Writes for about a second while neither client reads, so whatever the server sends in this
    // time waits to be counted below.
    for (int i = 1; i <= Messages; i++) {
        say("bob", std::to_string(i), "number " + std::to_string(i));
        std::this_thread::sleep_for(std::chrono::milliseconds(50));
    }
    int number = 0;
    // Both clients are ann and write to the same document. Different fields and numbers keep the
    // second one's words from being mistaken for those of the first.
    for (PlayerClient* const player : {&earlier, &today}) {
        const std::string own = "my own words " + std::to_string(++number);
        const Batch batch =
            Batch().merge(Paths::GetChatUserDoc("t", "ann"), {{std::to_string(number + 1), "ChatType:" + own}});
        // Goes through the player's connection, not directly to the store, because the server has
        // to know whose words these are to show them early.
        player->post("commit", {{"number", number}, {"writes", toMessage(batch)}});
        std::string received;
        int snapshots = 0;
        // Snapshots that were sent before the answer come first. They are counted, and also kept,
        // as the player's own words or bob's last message may already be among them.
        for (Data message = player->readMessage(); message["type"] != "answer"; message = player->readMessage()) {
            received += message.toJson();
            snapshots++;
        }
        EXPECT_LT(snapshots, Messages / 2);
        // The own words may come after the answer, but no gap between messages may exceed five
        // seconds until then.
        while (received.find(own) == std::string::npos) {
            ASSERT_TRUE(player->canRead(5000)) << "players see their own messages soon";
            received += player->readMessage().toJson();
        }
        EXPECT_NE(received.find("number 20"), std::string::npos) << "nothing is left out for good";
    }
}

TEST_F(LiveQueries, SendWholeDocumentsWhenTheyWouldRememberTooMuch) {
    ServerSettings settings;
    // Ten bytes are less than either document needs, so the server can't keep the old fields to
    // compare with. The limit has to be set before the server is built with these settings.
    settings.limits.knownBytes = 10;
    const auto inbox = std::make_shared<MemoryStore>();
    for (const std::string id : {"1", "2"}) inbox->write(Batch().set(Paths::GetInboxDocument(id), {{"text", "hello"}}));
    const RunningServer forgetful(inbox, settings);
    PlayerClient ann(forgetful.address(), "ann", "ann");
    EXPECT_EQ(idsIn(ann.listen(Query(Paths::GetInboxCollection()))), "1 2 ");
    inbox->write(Batch().merge(Paths::GetInboxDocument("2"), {{"gift", 5}}));
    const Document changed = documentFrom(ann.readMessage()["documents"].list().at(0));
    // The merge wrote just "gift", yet "text" comes along, which a difference would have left out.
    EXPECT_EQ(changed.fields.toJson(), R"({"claimedBy":[],"gift":5,"text":"hello"})");
}

/// For what the server knows of the players' live queries. They have network addresses, and can sign in.
ServerSettings withLittleMemory() {
    ServerSettings settings;
    settings.limits.knownBytes = 320'000;
    // Lets a client name its network address with a proxy line when it connects, so that one test
    // can play many networks.
    settings.proxyProtocol = true;
    // Indexing alone adds the entry with its default values, and so permits this way to sign in.
    settings.signIn["Google"];
    return settings;
}

TEST(LiveQuery, AStrangerInManyNetworksCostsNobodyWholeChats) {
    const ServerSettings settings = withLittleMemory();
    const auto store = std::make_shared<MemoryStore>();
    const DocumentPath words = Paths::GetChatUserDoc("t", "ann");
    store->write(Batch()
                     .set(saveMappings() / "eve", {{"Google", Data::List{"eve@example.com"}}})
                     .set(saveDocuments("eve") / "GlobalData", {{"Text", std::string(20'000, 'x')}})
                     .set(saveMappings() / "ann", {{"Device", deviceIdOf("ann")}})
                     .set(Paths::GetLBUserData("ann"), {{"TeamID", "t"}})
                     .set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "ann"}})
                     .set(words, {{"1", "ChatType:" + std::string(1'000, 'y')}}));
    // The phone has to be tied to the account before eve identifies herself with it below.
    EXPECT_TRUE(store->rememberSignIn(deviceIdOf("phone"), "Google", "eve@example.com"));
    const RunningServer server(store, settings);
    std::vector<std::unique_ptr<PlayerClient>> strangers;
    // The clients are kept in the vector because their live queries, and the memory these take,
    // must last until ann's messages have been measured.
    for (int address = 1; address <= 25; address++) {
        PlayerClient& eve = *strangers.emplace_back(std::make_unique<PlayerClient>(
            server.address(), "key", "", proxyLine("203.0.113." + std::to_string(address))));
        eve.identify({"phone", {{"Google", "eve@example.com", ""}}, "eve"});
        eve.listen(Query(saveDocuments("eve")));  // uses up the own room
        // Ann opens this same query later. Her short messages below show that eve's being there
        // first, without room left, doesn't decide whether the words of the chat are remembered.
        eve.listen(Chat);
    }
    PlayerClient ann(server.address(), "ann", "ann", proxyLine("203.0.113.99"));
    EXPECT_TRUE(ann.listen(Chat).has("documents"));
    // Ann's document has 1,000 letters in field "1", so fewer than 500 bytes prove a difference.
    // The second round checks that the text is still remembered after a change.
    for (const char* const time : {"2", "3"}) {
        store->write(Batch().merge(words, {{time, "ChatType:hello"}}));
        EXPECT_LT(ann.readMessage().toJson().size(), 500U);
    }
}

/// All guests together have half of the memory, and those of one host an eighth.
TEST(LiveQuery, GuestsInManyNetworksOfOneHostLeaveRoomForOthers) {
    const ServerSettings settings = withLittleMemory();
    const auto store = std::make_shared<MemoryStore>();
    const RunningServer server(store, settings);
    // Creates a guest with a save of the given size and listens to it from the given address. The
    // caller has to keep the returned client, as its memory is freed when it goes.
    const auto listen = [&](const std::string& id, const std::string& address, size_t bytes) {
        store->write(Batch()
                         .set(saveMappings() / id, {{"Device", deviceIdOf(id)}})
                         .set(saveDocuments(id) / "GlobalData", {{"Text", std::string(bytes, 'x')}}));
        auto guest = std::make_unique<PlayerClient>(server.address(), id, id, proxyLine(address));
        EXPECT_TRUE(guest->listen(Query(saveDocuments(id))).has("documents"));
        return guest;
    };
    std::vector<std::unique_ptr<PlayerClient>> strangers;
    // The four networks differ in their fourth group but share 2001:db8:1. Together they would
    // take 4 * 39,000 = 156,000 bytes, and ann's 5,000 would go beyond half of 320,000. An eighth
    // for their host, 40,000, is what leaves room for her.
    for (int i = 0; i < 4; i++)
        strangers.push_back(listen(std::to_string(i), "2001:db8:1:" + std::to_string(i) + "00::1", 39'000));
    const auto ann = listen("ann", "2001:db8:2::1", 5'000);
    store->write(Batch().merge(saveDocuments("ann") / "GlobalData", {{"Coins", 5}}));
    // Without room for ann's save, the server would have to send its 5,000 letters again with the
    // coins.
    EXPECT_LT(ann->readMessage().toJson().size(), 500U);
}

TEST(KnownTexts, LeaveRoomForOthers) {
    using enum KnownTexts::Payer::Kind;
    const auto known = std::make_shared<KnownTexts>(800'000);
    const KnownTexts::Payer school{Guest, "203.0.113.7"}, home{Guest, "203.0.113.8"}, ann{Account, "account ann"};
    // One guest address may take an eighth of 800,000, so 100,000 bytes use it up exactly. The
    // returned pointer holds the share: it is given back when the last owner lets go, as the reset
    // below shows.
    auto text = known->count(std::string(100'000, 'x'), school);
    EXPECT_FALSE(known->hasRoom(school));
    EXPECT_TRUE(known->hasRoom(home));
    text.reset();
    EXPECT_TRUE(known->hasRoom(school));

    std::vector<std::shared_ptr<const std::string>> texts;
    // Four addresses with 100,000 bytes each reach half of the total, the share of all guests. So
    // home has no room left, although nothing is counted for it.
    for (const char* address : {"198.51.100.1", "198.51.100.2", "198.51.100.3", "198.51.100.4"})
        texts.push_back(known->count(std::string(100'000, 'x'), {Guest, address}));
    EXPECT_FALSE(known->hasRoom(home));
    EXPECT_TRUE(known->hasRoom(ann)) << "guests can't use up the room of those who have signed in";
    // An account reaches its limit at 25,000 bytes, a thirty-second of the total.
    texts.push_back(known->count(std::string(25'000, 'x'), ann));
    EXPECT_FALSE(known->hasRoom(ann));

    const KnownTexts::Payer bob{Account, "account bob"}, cem{Account, "account cem"};
    // Stays 5,000 below what filled ann's share, so bob may go on for now.
    texts.push_back(known->count(std::string(20'000, 'x'), bob));
    EXPECT_TRUE(known->hasRoom(bob));
    // Brings the total to 400,000 + 25,000 + 20,000 + 7 * 25,000 = 620,000. Bob's own count is
    // still 20,000, but now that is too much, while cem, who has nothing yet, may begin. So the
    // room of an account shrinks as the memory fills.
    for (int i = 0; i < 7; i++)
        texts.push_back(known->count(std::string(25'000, 'x'), {Account, "account " + std::to_string(i)}));
    EXPECT_FALSE(known->hasRoom(bob));
    EXPECT_TRUE(known->hasRoom(cem)) << "a few accounts can't use up the room of all others";
}

/// Clients have as many live queries as the limits of memory allow.
TEST(LiveQuery, ResultsTakeNoMoreMemoryThanTheyCount) {
    constexpr size_t KnownBytes = 1'000'000;
    const Query query = Query(Paths::GetLBTeamPath())
                            .less("RequiredLevel", 50)
                            .less("Member", 30)
                            .orderByDescending("TeamScore")
                            .limit(9);
    MemoryStore store;
    const auto texts = std::make_shared<KnownTexts>(KnownBytes);
    const KnownTexts::Payer nobody;
    std::vector<std::shared_ptr<const KnownResult>> results;
    // Starts with the full limit for texts, which the results may share. What the results take
    // beyond the texts is added for each of them.
    size_t counted = KnownBytes;
    // New versions of all nine teams in every round keep the results from sharing their documents
    // with each other.
    for (int i = 0; i < 3000; i++) {  // more than there is room for their texts
        Data::Map team{{"RequiredLevel", 1}, {"Member", 1}, {"TeamScore", i}};
        for (const char* field : {"Country", "Leader", "TeamDESC", "TeamName", "TeamType"}) team[field] = "a few words";
        for (int each = 0; each < 9; each++) store.write(Batch().set(Paths::GetLBTeamData(std::to_string(each)), team));
        QueryRun run(query, nullptr, texts, nobody);
        // The run is used without a server, so it needs a listener of its own; the null pointer
        // stands for one that knows nothing yet.
        run.deliveries.push_back({std::make_shared<Caller>(), nullptr});
        run.read(store);
        ASSERT_EQ(run.latest->documents.size(), 9u);
        results.push_back(run.latest);
        counted += bytesOf(*run.latest);
    }
    // Measures what is freed, not what is in use. The store with its documents stays alive between
    // the two readings and therefore doesn't disturb the difference.
    const size_t before = mallinfo2().uordblks;  // always 0 with a sanitizer
    results.clear();
    EXPECT_LE(before - mallinfo2().uordblks, counted);
}

TEST_F(LiveQueries, FindALimitedNumberOfDocumentsForAClient) {
    ServerSettings settings;
    // The chat and the leaderboard find three documents each, so one client can listen to either,
    // but not to both: 3 + 3 is more than 5. What counts is the documents found, not the limit of
    // 100 in the query.
    settings.limits.listenedDocuments = 5;
    const RunningServer strict(store, settings);
    const Query best = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(100);
    PlayerClient ann(strict.address(), "ann", "ann"), bob(strict.address(), "bob", "bob");
    const Data first = ann.listen(Chat);
    EXPECT_EQ(idsIn(first), "ann bob cem ");
    EXPECT_EQ(ann.listen(best)["error"], "Failed");
    // Stopping needs the id from the query's snapshot. It gives back the three documents, so the
    // same leaderboard is accepted afterwards.
    ann.send(Data(Data::Map{{"type", "stop"}, {"id", first["id"]}}).toJson());
    EXPECT_EQ(idsIn(ann.listen(best)), "ann bob cem ");
    // Bob succeeds while ann still listens, so the limit is for a client and not for the server.
    EXPECT_EQ(idsIn(bob.listen(best)), "ann bob cem ");

    // What a client says that it knows takes memory, too.
    Data::List known{Data::List{"x", 1}, Data::List{"y", 1}, Data::List{"z", 1}};
    // Three invented entries and three true ones make six, again more than 5. The list is then not
    // used, although half of it is right: all three documents are sent as if nothing were known.
    for (const Data& each : first["documents"].list())
        known.push_back(Data::List{documentFrom(each).id(), each["version"]});
    PlayerClient cem(strict.address(), "cem", "cem");
    cem.post("listen", {{"query", toMessage(Chat)}, {"known", known}});
    EXPECT_EQ(idsIn(cem.readMessage(), "documents"), "ann bob cem ");
}

TEST_F(LiveQueries, ARemovedMemberReceivesNoFurtherChat) {
    PlayerClient ann(server.address(), "ann", "ann"), bob(server.address(), "bob", "bob");
    ann.listen(Chat), bob.listen(Chat);
    // Takes bob out on both sides, in his own record and in the team's list, with a single write.
    store->write(Batch()
                     .merge(Paths::GetLBUserData("bob"), {{"TeamID", ""}})
                     .merge(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "ann,cem"}}));
    say("ann", "2", "a secret");
    EXPECT_EQ(idsIn(ann.readMessage(), "documents"), "ann ");
    const Data last = bob.readMessage();  // players always see their own messages
    // The new order names just bob, which makes his client drop the others' messages. No document
    // comes with it, so the secret isn't in there.
    EXPECT_EQ(idsIn(last), "bob ");
    EXPECT_EQ(idsIn(last, "documents"), "");
    say("ann", "3", "another");
    // Waiting for ann's snapshot first makes sure that the server has dealt with the message. A
    // snapshot for bob would then be on its way before the answer to his next request.
    EXPECT_EQ(idsIn(ann.readMessage(), "documents"), "ann ");
    EXPECT_EQ(bob.get(Paths::GetChatUserDoc("t", "bob"))["type"], "answer");  // and no snapshot before it
}

/// On a slow line, playmates who write all the time could otherwise keep the lists away.
TEST_F(LiveQueries, ManyLongChatsTakeTheirTurnsTogether) {
    constexpr int Friends = 20;
    Batch batch;
    UserGameFriendsData friends;
    // Each chat has 100 messages of 500 letters, at least 50,000 bytes, so all twenty are about a
    // megabyte that has to share one line with the leaderboard.
    for (int i = 0; i < Friends; i++) {
        const std::string id = "f" + std::to_string(i);
        GameFriendshipData talk{id, {"ann", id}, 1, {}, {0, 0}};
        for (int j = 0; j < 100; j++) talk.add({id, 1'767'000'000 + j, 2, std::string(500, 'x')});
        friends.gameFriends.push_back({id, id});
        batch.set(FriendDocuments::UserGameFriendshipDataBase() / id, FriendDocuments::fields(talk));
    }
    for (int i = 0; i < 200; i++)
        batch.set(Paths::GetLBUserData(std::to_string(i)),
                  {{"ReachLevel", i}, {"DisplayName", "Player " + std::to_string(i)}});
    store->write(batch.set(FriendDocuments::UserGameFriendDataBase() / "ann", FriendDocuments::fields(friends)));

    PlayerClient ann(server.address(), "ann", "ann");
    ann.slowDown(1'000'000);
    // The chats are asked for first and without "inParts", so every snapshot of one stands for a
    // whole chat. The leaderboard comes last and would wait for all of them if messages went out
    // in the order of the requests.
    for (const GameFriend& each : friends.gameFriends)
        ann.post("listen", {{"query", toMessage(Query(FriendDocuments::UserGameFriendshipDataBase() / each.userID))}});
    const int64_t best = ann.post(
        "listen", {{"query", toMessage(Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(200))},
                   {"inParts", true}});
    int chats = 0;
    for (bool isComplete = false; !isComplete;) {
        const Data snapshot = ann.readMessage();
        // The id returned when posting tells the snapshots apart. The list is complete with its
        // first message that doesn't go on.
        if (snapshot["id"] == best)
            isComplete = !snapshot.has("goesOn");
        else
            chats++;
    }
    EXPECT_LT(chats, Friends / 2);
}

TEST_F(LiveQueries, LeaderboardsAreReadOnceASecondForAllPlayers) {
    const Query best = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(100);
    std::vector<std::unique_ptr<PlayerClient>> players;
    int before = store->readings;
    for (int i = 0; i < 60; i++) {
        players.push_back(std::make_unique<PlayerClient>(server.address()));
        players.back()->post("listen", {{"query", toMessage(best)}});
    }
    for (const auto& each : players) EXPECT_EQ(idsIn(each->readMessage()), "ann bob cem ");
    // Sixty listeners cost fewer than ten readings, so those with the same query must share a run.
    EXPECT_LT(store->readings, before + 10);
    store->write(Batch().merge(Paths::GetLBUserData("cem"), {{"ReachLevel", 6}}));
    for (const auto& each : players) EXPECT_EQ(idsIn(each->readMessage()), "cem ann bob ");

    before = store->readings;
    const auto start = std::chrono::steady_clock::now();
    // Twenty writes within half a second, with levels from 7 to 26. The next snapshot of every
    // player already has to show 26, so the states in between are skipped.
    for (int level = 7; level < 27; level++) {
        store->write(Batch().merge(Paths::GetLBUserData("ann"), {{"ReachLevel", level}}));
        std::this_thread::sleep_for(std::chrono::milliseconds(25));
    }
    for (const auto& each : players) {
        const Data snapshot = each->readMessage();
        EXPECT_EQ(idsIn(snapshot), "ann cem bob ");
        EXPECT_EQ(documentFrom(snapshot["documents"].list().at(0))["ReachLevel"], 26);
    }
    const auto time = std::chrono::steady_clock::now() - start;
    // If the server had sent the changes at once, the first snapshot would show a lower level. The
    // time shows that it waited for the rest of its second.
    EXPECT_GT(time, std::chrono::milliseconds(800));
    // The division gives whole seconds. After 1.1 seconds, for example, 2 * (1 + 1) = 4 readings
    // are allowed.
    EXPECT_LE(store->readings, before + 2 * (time / std::chrono::seconds(1) + 1));  // a check, and one for all players
}

/// A leaderboard goes out less often when its changes are long. What a game says that it knows must not count.
TEST_F(LiveQueries, NobodyDelaysALeaderboardForOthers) {
    Batch players;
    for (int i = 0; i < 99; i++)
        players.set(Paths::GetLBUserData(std::to_string(i)),
                    {{"ReachLevel", 4}, {"DisplayName", std::string(20, 'x')}});
    store->write(players);
    const Query best = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(100);
    PlayerClient ann(server.address()), eve(server.address());
    ann.listen(best);
    // Eve claims old versions of two players, so she lacks nearly the whole list and her message
    // is long, while ann gets a short change. The length of eve's message must not set the pause
    // for both.
    eve.post("listen", {{"query", toMessage(best)}, {"known", Data::List{Data::List{"cem", 1}, Data::List{"bob", 1}}}});
    eve.readMessage();
    store->write(Batch().merge(Paths::GetLBUserData("cem"), {{"ReachLevel", 6}}));
    EXPECT_TRUE(ann.canRead(4000));
    eve.readMessage();

    // Together with the first one this makes ten live queries of the same kind for eve, which is
    // accepted. The eleventh is refused.
    for (int i = 1; i < 10; i++) EXPECT_EQ(eve.listen(best)["type"], "snapshot");
    EXPECT_EQ(eve.listen(best)["error"], "Failed") << "it also goes out less often to many listeners";
}

/// Games follow their team all the time. So a few members could fill the lines of the others.
TEST_F(LiveQueries, LongChangesOfTeamMatesComeLessOften) {
    PlayerClient ann = join(server.address(), "ann");
    ann.listen(Query(Paths::GetLBDataPath()).equal("TeamID", "t"));
    // Gives four team-mates a new record with 30 quests. The tests call it with numbers 100 apart,
    // so no quest repeats and each difference is long. Dan and eve have no record before; the
    // merge creates it.
    const auto change = [&](int firstQuest) {
        Data::List done;
        for (int i = 0; i < 30; i++) done.emplace_back("TeamQuest_" + std::to_string(firstQuest + i));
        const std::string quests = Data(Data::Map{{"myDoneTasks", done}}).toJson();
        Batch batch;
        for (const char* mate : {"bob", "cem", "dan", "eve"})
            batch.merge(Paths::GetLBUserData(mate), {{"TeamID", "t"}, {"TeamQuestPrefsDatastring", quests}});
        store->write(batch);
    };
    change(100);
    ann.readMessage();
    change(200);
    // The first long change came at once, but it causes a pause before the next. That one must
    // stay away for two seconds and then come within five more.
    EXPECT_FALSE(ann.canRead(2000));
    ASSERT_TRUE(ann.canRead(5000));
    ann.readMessage();

    std::vector<std::unique_ptr<PlayerClient>> strangers;
    // 500 connections with ten live queries each make 5,000 listeners of the same query as ann's.
    // They stay connected while the next pause is measured.
    for (int i = 0; i < 500; i++) {
        strangers.push_back(std::make_unique<PlayerClient>(server.address()));
        for (int j = 0; j < 10; j++)
            strangers.back()->post("listen",
                                   {{"query", toMessage(Query(Paths::GetLBDataPath()).equal("TeamID", "t"))}});
    }
    for (int i = 0; i < 10; i++) strangers.back()->readMessage();
    change(300);
    // This long change starts a new pause, and the one written next has to wait for it.
    ann.readMessage();
    change(400);
    EXPECT_TRUE(ann.canRead(8000)) << "strangers can't make the pause longer than 5 s";
}

/// Whoever is on a leaderboard gets the own record whole, and the others wait until it is read.
TEST_F(LiveQueries, WhoIsOnALeaderboardCostsOthersNoMoreByListeningOften) {
    const Query best = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(100);
    std::vector<std::unique_ptr<PlayerClient>> clients;
    for (int i = 0; i < 5; i++) clients.push_back(std::make_unique<PlayerClient>(server.address(), "ann", "ann"));
    const int before = store->gets;
    // Fifty live queries of one player come in over five connections. As the number of gets rises
    // by less than ten, the player's own record is not fetched for every one of them.
    for (const auto& client : clients)
        for (int i = 0; i < 10; i++) client->post("listen", {{"query", toMessage(best)}});
    // The division finds the client: answers 0 to 9 belong to the first, 10 to 19 to the second,
    // and so on.
    for (int i = 0; i < 50; i++) EXPECT_EQ(idsIn(clients[size_t(i / 10)]->readMessage()), "ann bob cem ");
    EXPECT_LT(store->gets, before + 10);
}

/// A guest can claim to know something else in each of a thousand live queries.
TEST_F(LiveQueries, LongResultsTakeSeveralRuns) {
    store->write(Batch().set(Paths::GetChatUserDoc("t", "bob"), {{"1", std::string(1'000'000, 'x')}}));
    // With no room for known texts and a different claim from each listener, the fifty messages
    // can't be shared, and each has to carry bob's million letters.
    QueryRun run(Chat, nullptr, std::make_shared<KnownTexts>(0), {});
    for (int i = 0; i < 50; i++) {
        const auto known = std::make_shared<KnownResult>();
        known->documents = {{"x", i, nullptr}};
        run.deliveries.push_back({std::make_shared<Caller>(Caller{deviceIdOf("ann"), {}, "ann"}), known});
    }
    run.read(*store);
    // One run takes on 31 to 39 of the fifty and leaves the others for later, which bounds the
    // memory it needs at a time.
    EXPECT_GT(run.postponed, 10U);
    EXPECT_LT(run.postponed, 20U);

    std::vector<std::unique_ptr<PlayerClient>> clients;
    for (int i = 0; i < 50; i++) {
        if (i % 10 == 0) clients.push_back(std::make_unique<PlayerClient>(server.address(), "ann", "ann"));
        const Data known = Data::List(1, Data::List{"x", i});
        clients.back()->post("listen", {{"query", toMessage(Chat)}, {"known", known}});
    }
    // Through the server, the postponed listeners get their turn in further runs, so all fifty
    // snapshots arrive.
    for (int i = 0; i < 50; i++) EXPECT_EQ(idsIn(clients[size_t(i / 10)]->readMessage()), "ann bob cem ");
}

TEST_F(LiveQueries, ShowEachPlayerOnlyTheOwnClaims) {
    const Query inbox(Paths::GetInboxCollection());
    store->write(Batch().set(Paths::GetInboxDocument("letter"), {{"claimedBy", Data::List{"bob"}}}));
    QueryRun run(inbox, nullptr, std::make_shared<KnownTexts>(1000), {});
    // Five listeners are three players, and bob and ann stand there twice, not next to each other.
    // The run has to group them by player, whatever their order.
    for (const std::string id : {"ann", "bob", "cem", "bob", "ann"})
        run.deliveries.push_back({std::make_shared<Caller>(Caller{deviceIdOf(id), {}, id}), nullptr});
    const int before = store->scans;
    run.read(*store);
    EXPECT_EQ(store->scans, before + 3) << "once for each player, however often they listen";
    std::string shown;
    for (const QueryRun::Delivery& each : run.deliveries) {
        // The text of a delivery lacks its opening brace, so that has to be put back before it can
        // be parsed.
        const Data snapshot = Data::fromJson("{" + *each.messages.at(0));
        shown += documentFrom(snapshot["documents"].list().at(0))["claimedBy"].toJson();
    }
    EXPECT_EQ(shown, R"([]["bob"][]["bob"][])");
}

/// Otherwise strangers could follow whom a player befriends.
TEST_F(LiveQueries, TellNobodyOfPlaymatesWhoConcernOthers) {
    const std::vector<std::string> readers{"ann", "bob", "cem"};
    const DocumentPath list = FriendDocuments::UserGameFriendDataBase() / "ann";
    const Query query(list);
    std::vector<QueryRun::Delivery> deliveries;
    for (const std::string& id : readers)
        deliveries.push_back({std::make_shared<Caller>(Caller{deviceIdOf(id), {}, id}), nullptr});
    std::shared_ptr<const KnownResult> latest;
    // Writes a new list of ann's friends and runs the query once. The result tells who got a
    // message at all, and with ":bob" whether it names him; a reader without a message doesn't
    // appear.
    const auto receive = [&](const UserGameFriendsData& data) {
        store->write(Batch().set(list, FriendDocuments::fields(data)));
        QueryRun run(query, latest, std::make_shared<KnownTexts>(10'000), {});
        // The deliveries go into the run and come back from it, because they carry what each
        // listener has been shown. With fresh ones, everybody would get a first snapshot again.
        run.deliveries = std::move(deliveries);
        run.read(*store);
        latest = run.latest;
        deliveries = std::move(run.deliveries);
        std::string received;
        // Takes the messages out while reading them, so the next round doesn't count them again.
        for (size_t i = 0; i < readers.size(); i++)
            for (const QueryRun::Text& message : std::exchange(deliveries[i].messages, {}))
                received += readers[i] + (message->find("bob") == std::string::npos ? " " : ":bob ");
        return received;
    };
    // Everybody gets a first snapshot. Bob sees himself in ann's list, while cem's message doesn't
    // show that he is there.
    EXPECT_EQ(receive({{{"bob", "ann", 1}}, {}}), "ann:bob bob:bob cem ");
    // A new friend, dan, is news for ann alone. A message to bob or cem, even an empty one, would
    // tell them that the list has changed.
    EXPECT_EQ(receive({{{"bob", "ann", 1}, {"dan", "ann", 2}}, {}}), "ann:bob ");
    // Bob's removal concerns ann and him, so both get a message. Cem again hears nothing.
    EXPECT_EQ(receive({{{"dan", "ann", 2}}, {}}), "ann bob ");
}

TEST(LiveQuery, RunsAgainAfterAnException) {
    struct BrokenStore : MemoryStore {
        std::unique_ptr<StoreReading> read(std::span<const Caller* const> callers) override {
            // Takes the flag and clears it in one step, so exactly one reading fails, whichever
            // thread comes first.
            if (isBroken.exchange(false)) throw std::runtime_error("broken");
            return MemoryStore::read(callers);
        }
        std::atomic<bool> isBroken = false;
    };
    const auto store = std::make_shared<BrokenStore>();
    const RunningServer server(store);
    PlayerClient ann(server.address(), "ann");
    store->isBroken = true;
    EXPECT_EQ(ann.listen(Query(Paths::GetInboxCollection()))["type"], "snapshot");
    // The cleared flag proves that the snapshot came after a failed reading, and not without one.
    EXPECT_FALSE(store->isBroken);
}

// Includes the version, so two results also differ when a document was written again with the same
// fields.
std::string textOf(const Document& document) {
    return document.id() + ":" + std::to_string(document.version) + document.fields.toJson() + " ";
}

/// What a client makes of the snapshots: the documents in the query's order.
class ReceivedResult {
public:
    // Applies the documents before the order, because a new order may name a document that comes
    // in the same snapshot. Without an order the old one stays valid. A listed id that hasn't come
    // makes at() throw, which the tests rely on. Documents missing from the order are forgotten,
    // so the server has to send them whole if they return.
    void receive(const Data& snapshot) {
        for (const Data& each : snapshot["documents"].list()) {
            Document& document = documents_[documentFrom(each).id()];
            document = documentFrom(each, document);
        }
        if (snapshot.has("order")) order_ = snapshot["order"].list();
        std::map<std::string, Document> listed;  // games forget the others, and need all of these
        for (const Data& id : order_) listed.emplace(id.text(), std::move(documents_.at(id.text())));
        documents_ = std::move(listed);
    }
    std::string text() const {
        std::string all;
        for (const Data& id : order_) all += textOf(documents_.at(id.text()));
        return all;
    }

private:
    std::map<std::string, Document> documents_;
    Data::List order_;
};

TEST_F(LiveQueries, EndEqualToAFreshQueryAfterRandomChanges) {
    const Query best = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(3);
    // The queries overlap, so one write can touch several of them: a ranking cut off at three, the
    // same with a filter, a team, a chat and a single document.
    const std::vector<Query> queries = {best, Query(best).equal("Country", "Chad"),
                                        Query(Paths::GetLBDataPath()).equal("TeamID", "t"), Chat,
                                        Query(Paths::GetLBUserData("bob"))};
    PlayerClient ann(server.address(), "ann", "ann");
    std::map<int64_t, ReceivedResult> received;
    for (const Query& query : queries) ann.post("listen", {{"query", toMessage(query)}});

    // The fixed seed makes the changes the same in every run; what varies is how they meet the
    // server's timing.
    std::mt19937 random(1);
    const auto oneOf = [&](std::vector<std::string> texts) { return texts[random() % texts.size()]; };
    for (int i = 0; i < 300; i++) {
        const std::string id = oneOf({"bob", "cem", "dan", "eve", "fay", "gus", "hal"});
        const DocumentPath path = random() % 4 ? Paths::GetLBUserData(id) : Paths::GetChatUserDoc("t", id);
        // One change in eight removes the document. The others may create it anew, move it between
        // teams and countries or drop a field, so documents enter and leave the results.
        if (random() % 8 == 0)
            store->write(Batch().remove(path));
        else
            store->write(Batch().merge(path, {{"TeamID", oneOf({"", "t", "u"})},
                                              {"Country", oneOf({"Chad", "Cuba"})},
                                              {"Slogan", random() % 2 ? FieldValue("Hello") : removed()},
                                              {"ReachLevel", int(random() % 50)}}));
        // Pauses of 0 to 19 milliseconds let some changes come together and others one by one.
        std::this_thread::sleep_for(std::chrono::milliseconds(random() % 20));
    }
    // Asks the store as ann, since what a query finds can depend on who asks.
    const Caller caller{deviceIdOf("ann"), {}, "ann", false};
    for (size_t i = 0; i < queries.size(); i++) {
        std::vector<StoredDocument> found;
        ASSERT_TRUE(store->read()->find(caller, queries[i], found));
        std::string expected;
        for (const auto& document : found) expected += textOf(*document);
        const int64_t id = int64_t(i) + 2;  // the first request was the identity
        // Snapshots of all five queries arrive mixed, so each goes to the result with its id.
        // States in between may be skipped, but the last one has to equal a fresh query.
        while (received[id].text() != expected) {
            const Data snapshot = ann.readMessage();  // throws when no more come
            received[snapshot["id"].asInt()].receive(snapshot);
        }
    }
}

/// On a slow line, an answer would wait for seconds behind all of it.
TEST_F(LiveQueries, LongLeaderboardsComeInPartsToGamesThatSayWhatTheyKnow) {
    constexpr int Players = 100;
    const Query best = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(Players);
    // The level grows with both numbers, so a later call beats an earlier one. write('a', 0) gives
    // levels 0 to 99; write('b', 50) changes players 50 to 99 and adds 100 to 149, with levels 100
    // to 199, so these hundred replace the whole list.
    const auto write = [&](char letter, int first) {
        Batch batch;
        for (int i = first; i < first + Players; i++)
            batch.set(Paths::GetLBUserData(std::to_string(i)),
                      {{"ReachLevel", first + i}, {"TeamID", std::string(900, letter)}});
        store->write(batch);
    };
    // Reads one snapshot in all its parts. After every part the order may name just what has come
    // so far, so a game can show the list at any moment.
    const auto countParts = [](PlayerClient& client, ReceivedResult& result) {
        int parts = 0;
        for (bool goesOn = true; goesOn; parts++) {
            const Data snapshot = client.readMessage();
            EXPECT_LT(snapshot.toJson().size(), 20'000U);
            result.receive(snapshot);
            result.text();  // throws when the order names a document that hasn't come
            goesOn = snapshot.has("goesOn");
        }
        return parts;
    };
    write('a', 0);
    PlayerClient ann(server.address(), "ann", "ann"), earlier(server.address(), "bob", "bob");
    EXPECT_GT(earlier.listen(best).toJson().size(), 90'000U)
        << "earlier games show the first message as the whole list";

    ReceivedResult seen;
    // An empty list of known documents is enough to get parts. A hundred records of 900 letters
    // are at least 90,000 bytes, so with less than 20,000 in a message it takes five or more.
    ann.post("listen", {{"query", toMessage(best)}, {"known", Data::List()}});
    EXPECT_GT(countParts(ann, seen), 4);
    write('b', 50);
    EXPECT_GT(countParts(ann, seen), 4);
    std::string expected;
    std::vector<StoredDocument> found;
    ASSERT_TRUE(store->read()->find({deviceIdOf("ann"), {}, "ann"}, best, found));
    for (const auto& document : found) expected += textOf(*document);
    EXPECT_EQ(seen.text(), expected);

    Data::List known;
    for (const auto& document : found) known.push_back(Data::List{document->id(), document->version});
    ann.post("listen", {{"query", toMessage(best)}, {"known", known}});
    // A snapshot comes even when there is nothing to send.
    EXPECT_EQ(ann.readMessage()["documents"], Data::List()) << "so the game finds out that it has all";
}

/// Team-mates who write all the time could otherwise keep a player on a slow line from writing, saving and leaving.
TEST_F(LiveQueries, AnswersOvertakeTheChangesOfAChat) {
    constexpr int Members = 26, Messages = 20;
    std::string team = "ann,bob,cem";
    for (int i = 0; i < Members; i++) team += "," + std::to_string(i);
    store->write(Batch().merge(Paths::GetLBTeamData("t"), {{"TeamUserIDs", team}}));
    PlayerClient ann(server.address(), "ann", "ann");
    ann.post("listen", {{"query", toMessage(Chat)}, {"inParts", true}});
    ReceivedResult seen;
    seen.receive(ann.readMessage());
    ann.slowDown(200'000);
    // Together 26 * 20 * 2,000 = 1,040,000 letters, written after the line was slowed down, so the
    // changes pile up at the server.
    for (int time = 1; time <= Messages; time++)
        for (int i = 0; i < Members; i++) say(std::to_string(i), std::to_string(time), std::string(2000, 'x'));

    std::string expected;
    std::vector<StoredDocument> found;
    ASSERT_TRUE(store->read()->find({deviceIdOf("ann"), {}, "ann"}, Chat, found));
    for (const auto& document : found) expected += textOf(*document);
    const auto begin = std::chrono::steady_clock::now();
    const auto seconds = [](auto since) {
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - since).count();
    };
    // Asks for something small again and again until the chat has caught up. Both must hold: the
    // answer overtakes the waiting changes, and the changes still arrive in the end.
    while (seen.text() != expected) {
        ASSERT_LT(seconds(begin), 15) << "the chat catches up";
        const auto asked = std::chrono::steady_clock::now();
        ann.post("get", {{"paths", Data::List{Paths::GetLBUserData("ann").text()}}});
        // Snapshots that come before the answer have to be applied, not dropped, because later
        // differences build on them.
        for (Data message = ann.readMessage(); message["type"] != "answer"; message = ann.readMessage())
            seen.receive(message);
        EXPECT_LT(seconds(asked), 2);
    }
}

/// Several playmates who write much at once could otherwise delay it for a minute.
TEST_F(LiveQueries, AFriendsWordDoesNotWaitForAllThatOthersWrite) {
    constexpr int Friend = 10;  // after the others
    PlayerClient ann(server.address(), "ann", "ann");
    // Replaces the chat with a single message and returns the query for it, so the first loop can
    // write and listen in one step.
    const auto write = [&](int chat, const std::string& text) {
        const DocumentPath path = FriendDocuments::UserGameFriendshipDataBase() / std::to_string(chat);
        GameFriendshipData talk{path.id(), {"ann", "bob"}, 1, {}, {0, 0}};
        talk.add({"bob", 1'767'000'000, 2, text});
        store->write(Batch().set(path, FriendDocuments::fields(talk)));
        return Query(path);
    };
    // Includes the friend's chat, so all eleven queries have had their first snapshot and what
    // follows are changes.
    for (int chat = 0; chat <= Friend; chat++) ann.listen(write(chat, "Hello!"));
    ann.slowDown(200'000);
    for (int chat = 0; chat < Friend; chat++) write(chat, std::string(100'000, 'x'));
    // Makes sure that the long messages are already on their way when the friend writes.
    ann.readMessage();
    write(Friend, "Are you there?");
    int before = 0;
    while (ann.readMessage().toJson().find("Are you there?") == std::string::npos) before++;
    // Nine of the ten long chats can still be waiting at this point. The friend's short message
    // may let at most three of them go first.
    EXPECT_LE(before, 3);
}

TEST_F(LiveQueries, RunAgainOnlyForChangesThatConcernThem) {
    Batch beginners;
    for (int i = 0; i < 5; i++) beginners.set(Paths::GetLBUserData(std::to_string(i)), {{"ReachLevel", 1}});
    store->write(beginners);
    PlayerClient ann(server.address(), "ann", "ann");
    ann.listen(Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(3));
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));  // until the first changes have been checked

    const int before = store->readings;
    // The levels rise from 1 to 2, still below the 5 of the three who are listed, so the result
    // can't change and needn't be read again.
    for (int i = 0; i < 5; i++)
        store->write(Batch().merge(Paths::GetLBUserData(std::to_string(i)), {{"ReachLevel", 2}}));
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    EXPECT_LE(store->readings, before + 2);  // only the checks
    // Level 9 does reach the list: player 4 becomes first, and cem falls out of the three places.
    store->write(Batch().merge(Paths::GetLBUserData("4"), {{"ReachLevel", 9}}));
    EXPECT_EQ(idsIn(ann.readMessage()), "4 ann bob ");
}

TEST_F(LiveQueries, CatchUpAfterTheDatabaseWasAway) {
    PlayerClient ann(server.address(), "ann", "ann");
    ann.listen(Chat);
    store->isOffline = true;
    // Asked while the store fails, so the server has to keep this request and try again. The first
    // query was answered before and has to catch up with a change.
    const int64_t late = ann.post("listen", {{"query", toMessage(Query(Paths::GetLBTeamData("t")))}});
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    store->isOffline = false;
    say("bob", "2", "missed");  // the store forgets which documents changed meanwhile
    // Either snapshot may come first, so the test collects them in a set until it has two
    // different ones.
    std::set<std::string> received;
    while (received.size() < 2) {
        const Data snapshot = ann.readMessage();
        received.insert(snapshot["id"] == late ? "team" : idsIn(snapshot, "documents"));
    }
    EXPECT_EQ(received, (std::set<std::string>{"team", "bob "}));
}

/// A leaderboard whose long list has just changed is read seconds later for all, but at once for whoever opens it.
TEST_F(LiveQueries, ANewListenerWhomTheDatabaseFailsDoesNotWaitForAll) {
    // Changes a hundred records at once. The second call moves the levels from 10 to 109 up to 500
    // to 599, so the whole list is new and its message long.
    const auto change = [&](int64_t level) {
        Batch players;
        for (int i = 0; i < 100; i++)
            players.merge(Paths::GetLBUserData(std::to_string(i)), {{"ReachLevel", level + i}});
        store->write(players);
    };
    change(10);
    const Query board = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(100);
    PlayerClient ann(server.address(), "ann", "ann"), bob(server.address(), "bob", "bob");
    ann.listen(board);
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    change(500);
    // Reads the change to its last part, so the long message has really gone out before bob comes.
    while (ann.readMessage().has("goesOn")) {
    }
    std::this_thread::sleep_for(std::chrono::milliseconds(1200));
    store->isOffline = true;
    const auto begin = std::chrono::steady_clock::now();
    // Bob's first reading fails within the 300 milliseconds without a database. His next try has
    // to come soon, and not with the pause that the long change causes for those who already
    // listen.
    bob.post("listen", {{"query", toMessage(board)}});
    std::this_thread::sleep_for(std::chrono::milliseconds(300));
    store->isOffline = false;
    bob.readMessage();
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(4));
}

TEST_F(LiveQueries, EndWithARefusalOrAStop) {
    PlayerClient ann(server.address(), "ann", "ann");
    const Data refused = ann.listen(Query(Paths::GetLBDataPath()).orderBy("NoIndexHasThis"));
    // A refused query ends with an answer instead of a snapshot, so the client knows that nothing
    // will follow.
    EXPECT_EQ(refused["type"], "answer");
    EXPECT_EQ(refused["error"], "Failed");

    const int64_t id = ann.listen(Chat)["id"].asInt();
    ann.send(Data(Data::Map{{"type", "stop"}, {"id", id}}).toJson());
    // No snapshot may come between the stop and this answer.
    EXPECT_EQ(ann.get(Paths::GetLBTeamData("t"))["type"], "answer");
    say("bob", "2", "nobody listens");
    std::this_thread::sleep_for(std::chrono::milliseconds(100));
    // The pause gives a wrongly sent snapshot time to arrive. It would then be read here in place
    // of the answer.
    EXPECT_EQ(ann.get(Paths::GetLBTeamData("t"))["type"], "answer");
}

}  // namespace
}  // namespace vantorel
