// Players who leave, send or store more than the game ever does. Others go on as if they weren't there.
#include <gtest/gtest.h>

#include <chrono>
#include <map>
#include <utility>

#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "records/teams/team_detail.h"
#include "server/database.h"
#include "server/player_client.h"
#include "server/running_server.h"
#include "server/server_store.h"
#include "support/postgres.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

// Each test gets a new fixture and so a database of its own. The members are made in this order
// and destroyed in reverse: the server goes first, then the store, then the database.
struct HostilePlayers : testing::Test {
    const Postgres postgres;
    const std::shared_ptr<ServerStore> store = openServerStore({.database = postgres.connection});
    const RunningServer server{store};

    HostilePlayers() {
        Batch players;
        // Each player's mapping holds the device that belongs to the id, so join() with the same
        // id is accepted as the holder of the save.
        for (const std::string id : {"ann", "bob", "eve"})
            players.set(saveMappings() / id, {{"Device", deviceIdOf(id)}})
                .set(Paths::GetLBUserData(id), {{"TeamID", ""}, {"ReachLevel", 5}, {"Country", "India"}});
        write(players);
    }
    // Writes as an operator, past the rules for players. The tests use it to store what a player
    // may not write, or what is only the starting point.
    void write(const Batch& batch) const {
        Caller someOperator;
        someOperator.isOperator = true;
        ASSERT_TRUE(store->commit(someOperator, batch, {}, nullptr));
    }
    PlayerClient join(const std::string& id) const { return PlayerClient(server.address(), id, id); }
};

const Query Best = Query(Paths::GetLBDataPath()).orderByDescending("ReachLevel").limit(100);

TEST_F(HostilePlayers, LeaderboardsStayLight) {
    PlayerClient ann = join("ann"), eve = join("eve");
    // Each of the two letters takes three bytes in UTF-8, so a cut that counts bytes gives another
    // result than one that counts characters.
    const std::string text(15'000, 'x'), letters = "\xE0\xA4\x95\xE0\xA4\x95";
    EXPECT_TRUE(eve.commit(Batch().update(Paths::GetLBUserData("eve"), {{"Slogan", text},
                                                                        {"DisplayName", letters + text},
                                                                        {"GoogleProfileUrl", "https://example.com/a"},
                                                                        {"ReachLevel", 6},
                                                                        {"AchievementDataKey", "mine"},
                                                                        {"Other", 7}}))["error"]
                    .isNull());
    Data seen = ann.listen(Best);
    // The name is cut to 15 characters: two letters and 13 x, which are 19 bytes. The slogan is
    // cut to 40. Fields that no leaderboard shows, such as Other, the profile's link and the empty
    // TeamID, are left out. Level 6 puts Eve before the other two, who have 5.
    EXPECT_EQ(documentFrom(seen["documents"].list().at(0)).fields,
              (Data::Map{{"Country", "India"},
                         {"DisplayName", letters + std::string(13, 'x')},
                         {"ReachLevel", 6},
                         {"Slogan", std::string(40, 'x')}}));

    // The game takes the player's own record from any list.
    seen = eve.listen(Best);
    EXPECT_EQ(documentFrom(seen["documents"].list().at(0))["AchievementDataKey"], "mine");
    write(Batch().update(Paths::GetLBUserData("eve"), {{"AchievementDataKey", "changed"}}));
    seen = eve.readMessage();
    // A listener gets only the fields that have changed, not the whole record again.
    EXPECT_EQ(documentFrom(seen["documents"].list().at(0)).fields, (Data::Map{{"AchievementDataKey", "changed"}}));
}

/// Somebody may have 256 networks of IPv6, each of which could be a home elsewhere.
TEST_F(HostilePlayers, OneHostFillsTheDatabaseOnlyOnce) {
    ServerSettings settings;
    // Lets every client name its own address in a first line, so one test can play many hosts.
    settings.proxyProtocol = true;
    const RunningServer limited(openServerStore({.database = postgres.connection, .limits = {.deviceBytes = 50'000}}),
                                settings);
    const auto store = [&](const std::string& id, const std::string& address) {
        // Every guest is a new player with a new device. Only the address can tell the server that
        // they belong together.
        write(Batch().set(saveMappings() / id, {{"Device", deviceIdOf(id)}}));
        PlayerClient guest(limited.address(), id, id, proxyLine(address));
        const Batch save = Batch().set(saveDocuments(id) / "GlobalData", {{"a", std::string(45'000, 'x')}});
        return guest.commit(save)["error"].isNull();
    };
    int stored = 0;
    // The addresses run from 2001:db8:1:000::1 to 2001:db8:1:800::1. These are nine different /56
    // networks within one /48.
    for (int i = 0; i < 9; i++)
        stored += store("guest" + std::to_string(i), "2001:db8:1:" + std::to_string(i) + "00::1");
    // One save of 45,000 bytes nearly fills the 50,000 of a single device. Of the whole /48, five
    // get through, 225,000 bytes of text together; a sixth would make 270,000.
    EXPECT_EQ(stored, 5);
    // This address lies in another /48, so what the others have stored must not count against it.
    EXPECT_TRUE(store("honest", "2001:db8:2::1"));
}
TEST_F(HostilePlayers, TheAnswersToManyRunsFillTheDatabaseOnlyOnce) {
    ServerSettings settings;
    settings.proxyProtocol = true;
    // Without the larger burst, the 300 quick rounds would meet the limit on requests before the
    // one on storage.
    settings.limits.requestBurst = 1000;
    const RunningServer limited(openServerStore({.database = postgres.connection, .limits = {.deviceBytes = 50'000}}),
                                settings);
    PlayerClient eve(limited.address(), "eve", "", proxyLine("203.0.113.7"));
    int answered = 0;
    for (int i = 0; i < 300; i++) {
        const std::string run = std::to_string(i);
        eve.identify({"eve", {}, ""}, run);
        // Even a refused commit costs room, because its answer is kept for the run. While there is
        // room the error is "Denied"; afterwards it is another, and the count stops. 50,000 bytes
        // over 201 to 259 answers are about 193 to 249 bytes for each.
        answered += eve.commit(Batch().set(Paths::GetLBUserData(run), {{"ReachLevel", 1}}))["error"] == "Denied";
    }
    EXPECT_GT(answered, 200);
    EXPECT_LT(answered, 260);
}

TEST_F(HostilePlayers, ARequestThatHidesItsCostIsRefused) {
    const DocumentPath save = saveDocuments("eve") / "GlobalData",
                       chat = FriendDocuments::UserGameFriendshipDataBase() / "f";
    // A path of 100,001 names in only 200,001 bytes: short to send, but long to take apart.
    std::string deep = "a";
    for (int i = 0; i < 100'000; i++) deep += "/a";
    GameFriendshipData longChat{"f", {"eve", "x"}, 1, {}, {0, 0}};
    for (int i = 0; i < 10'000; i++) longChat.gameFriendChatDatas.push_back({"eve", INT64_MAX - i, 0, ""});

    PlayerClient eve = join("eve");
    // Posts the message as it is, so that a test can send what the client's own methods would not
    // build.
    const auto ask = [&](const std::string& type, Data::Map fields) {
        eve.post(type, std::move(fields));
        return eve.readMessage()["error"];
    };
    const Data write = Data::List{"remove", deep, Data::Map()}, known = Data::Map{{"path", deep}, {"version", 1}};
    // The same path is tried in each place of a request that can hold one: what is read, what is
    // written and what is said to be unchanged.
    EXPECT_EQ(ask("get", {{"paths", Data::List{deep}}}), "BadPath");
    EXPECT_EQ(ask("commit", {{"number", -2}, {"writes", Data::List(1, write)}}), "BadPath");
    EXPECT_EQ(ask("commit", {{"number", -1}, {"writes", {}}, {"unchanged", Data::List(1, known)}}), "BadPath");
    // A zero and its comma are two bytes, so 25,000 of them are a small text that becomes many
    // values once it is read.
    EXPECT_EQ(eve.commit(Batch().set(save, {{"a", Data::List(25'000, 0)}}))["error"], "Failed");
    EXPECT_EQ(eve.commit(Batch().set(chat, FriendDocuments::fields(longChat)))["error"], "Failed");
    // The same chat with a space in front. The text then differs from what fields() makes, so a
    // check that only knows the usual form would miss its length.
    EXPECT_EQ(
        eve.commit(Batch().set(chat, {{FriendDocuments::DocumentGameFriendShipData, " " + toJson(longChat)}}))["error"],
        "Failed");
    // The rules read the members again and again.
    std::string members = "eve";
    for (int i = 0; i < 500'000; i++) members += ",1";
    EXPECT_EQ(eve.commit(Batch().set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", members}}))["error"], "Failed");
    // The right to write is judged, too: in somebody else's save the same list is answered with
    // "Denied" instead of "Failed".
    EXPECT_EQ(eve.commit(Batch().set(saveDocuments("ann") / "GlobalData", {{"a", Data::List(25'000, 0)}}))["error"],
              "Denied");
    // The store compares the list with what Eve claims to have read.
    const DocumentPath team = Paths::GetLBTeamData("t");
    // The local variable `write` hides the method of that name, hence this->.
    this->write(Batch().set(team, {{"TeamUserIDs", "ann"}}));
    // Makes different ids with a comma after each: idsOf(3, "a") is "a0,a1,a2,".
    const auto idsOf = [](int count, const char* first) {
        std::string ids;
        for (int i = 0; i < count; i++) ids += first + std::to_string(i) + ",";
        return ids;
    };
    // Eve claims to have read 300,000 ids, while only "ann" is stored. None of them occurs in the
    // 10,000 that she writes, so comparing each with each would take three billion steps.
    const Data read =
        Data::Map{{"path", team.text()}, {"version", 0}, {"fields", Data::Map{{"TeamUserIDs", idsOf(300'000, "a")}}}};
    const Batch lists = Batch().update(team, {{"TeamUserIDs", idsOf(10'000, "b")}});
    EXPECT_EQ(ask("commit", {{"number", 100}, {"writes", toMessage(lists)}, {"unchanged", Data::List(1, read)}}),
              "Conflict");
    // The same with those who have claimed a gift.
    const DocumentPath messages = Paths::GetChatUserDoc("t", "eve");
    // The ids of those who have claimed the gift follow the last slash, as in
    // "CookPassType:Coin/250/eve".
    const std::string gift = "CookPassType:Coin/250/";
    // Eve becomes a member both in the team and, one line later, in her own record, and the gift
    // is among her own messages. What is tested is the comparison, not whether she may write
    // there.
    this->write(Batch().set(team, {{"TeamUserIDs", "eve"}}).set(messages, {{"5", gift + "eve"}}));
    this->write(Batch().update(Paths::GetLBUserData("eve"), {{"TeamID", "t"}}));
    const Data earlier = Data::Map{{"path", messages.text()}, {"version", 0}, {"fields", Data::Map{{"5", gift + "x"}}}};
    const Batch claims = Batch().update(messages, {{"5", gift + idsOf(100'000, "b")}});
    const auto begin = std::chrono::steady_clock::now();
    EXPECT_EQ(ask("commit", {{"number", 101}, {"writes", toMessage(claims)}, {"unchanged", Data::List(1, earlier)}}),
              "Conflict");
    // A slow comparison would end in the same "Conflict", so only the clock can tell the two
    // apart.
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(5));
    eve.post("get", {{"paths", Data::List(200'000, 0)}});
    // For this request no answer comes at all, unlike for those above.
    EXPECT_TRUE(eve.readMessage().isNull());
    // A new client has to join, and it shows that the server goes on for everybody else.
    EXPECT_TRUE(join("eve").get(save).has("documents"));
}

/// Others wait while the database stores it.
TEST_F(HostilePlayers, ACommitCannotWriteFarMoreThanItSends) {
    PlayerClient eve = join("eve");
    Batch small;
    for (const std::string save : {"1", "2", "3", "4", "5"}) {
        // One device holds five saves here, so a single player can touch five long documents in
        // one commit.
        write(Batch().set(saveMappings() / save, {{"Device", deviceIdOf("eve")}}));
        const DocumentPath path = saveDocuments(save) / "GlobalData";
        EXPECT_TRUE(eve.commit(Batch().set(path, {{"a", std::string(900'000, 'x')}}))["error"].isNull());
        // Each merge sends one tiny field but touches a document of 900,000 bytes. Five are
        // 4,500,000 bytes behind a very short request.
        small.merge(path, {{"b", 1}});
    }
    EXPECT_EQ(eve.commit(small)["error"], "Failed");
    // Four of them are 3,600,000 bytes, which is still allowed. The limit lies between the two
    // sums, and the refused commit has left the client usable.
    small.writes.pop_back();
    EXPECT_TRUE(eve.commit(small)["error"].isNull());
}

/// Whoever had the player's account on a device may have filled it.
TEST_F(HostilePlayers, TheLongestSaveCanBeReadAndDeleted) {
    // The two saves are filled alike but deleted in different ways, bob's document by document and
    // eve's through her mapping.
    for (const std::string id : {"bob", "eve"}) {
        PlayerClient device = join(id);
        Batch batch;
        // Collects the trucks into commits of 50 and sends any other document at once. The 400
        // calls for trucks make exactly eight full commits, so nothing is left in the batch at the
        // end.
        const auto put = [&](const std::string& name, const FieldValues& fields) {
            batch.merge(saveDocuments(id) / name, fields);
            if (batch.writes.size() == 50 || !name.starts_with("TruckDoc_"))
                EXPECT_TRUE(device.commit(std::exchange(batch, {}))["error"].isNull()) << name;
        };
        const std::string longest(4'800, 'x');  // far more than a game writes
        put("GlobalData", {{"a", std::string(900'000, 'x')}});
        put("LogInDevice", {{"a", std::string(900'000, 'x')}});
        for (const bool isByGame : {false, true})
            for (int truck = 1; truck <= 200; truck++) {
                // The first round fills each document with two long texts, a list of 200 numbers
                // and 60 small fields, so that it is large in bytes as well as in values.
                FieldValues fields{{"a", longest}, {"b", longest}, {"c", Data::List(200, 0)}};
                for (int i = 0; i < 60; i++) fields.insert({"d" + std::to_string(i), 0});
                // In the second round the game's own field replaces the filling in `fields`, not
                // in the store. put() merges, so each truck then holds three texts of 4,800 bytes.
                if (isByGame) fields = {{"TruckLevels_" + std::to_string(truck), longest}};
                put("TruckDoc_" + std::to_string(truck), fields);
            }
        const Data last = device.get(saveDocuments(id) / "TruckDoc_200")["documents"].list().at(0);
        EXPECT_EQ(documentFrom(last)["TruckLevels_200"], longest) << "what others have left there hinders no game";

        const Data found = device.find(Query(saveDocuments(id)));
        ASSERT_TRUE(found["error"].isNull()) << found["text"].text();
        // 200 trucks, GlobalData and LogInDevice. The whole save has to come in one answer, though
        // the texts alone are 4,680,000 bytes.
        EXPECT_EQ(found["documents"].list().size(), 202U);
        Batch deletion;
        if (id == "bob")  // as a game does, before it deletes the mapping
            for (const Data& document : found["documents"].list()) deletion.remove(documentFrom(document).path);
        else
            deletion.remove(saveMappings() / id);
        // For bob this is one commit with 202 removals, for eve a single one, after which the
        // server has to remove the documents of the save itself.
        EXPECT_TRUE(device.commit(deletion)["error"].isNull());
        std::vector<StoredDocument> left;
        // Read as an operator, since eve no longer has a mapping that would let her look.
        EXPECT_TRUE(store->read()->find({"", {}, "", /*isOperator=*/true}, Query(saveDocuments(id)), left));
        EXPECT_TRUE(left.empty());
    }
}

TEST_F(HostilePlayers, ASaveThatAnEarlierServerLetGrowTooLongCanBeReadAgain) {
    const auto truck = [](int number) { return saveDocuments("ann") / ("TruckDoc_" + std::to_string(number)); };
    // Operators can still store such a save: with the nine long trucks below it comes to ten
    // documents of 900,000 bytes, or 9,000,000 in all. The first truck stays empty.
    write(Batch().set(saveDocuments("ann") / "GlobalData", {{"a", std::string(900'000, 'x')}}).set(truck(1), {}));
    for (int number = 2; number <= 10; number++) write(Batch().set(truck(number), {{"a", std::string(900'000, 'x')}}));
    PlayerClient ann = join("ann");
    const Query save(saveDocuments("ann"));
    EXPECT_EQ(ann.find(save)["error"], "Failed");

    // Forgets that step 4 was done, so that the next opening of a store takes it again on the data
    // just written.
    Database(postgres.connection).runScript("DELETE FROM migrations WHERE number = 4");
    // Opened only for that effect and closed at once. The fixture's server keeps running on the
    // same database.
    openServerStore({.database = postgres.connection});
    const Data found = ann.find(save);
    // Of the eleven documents two are left, and the short truck is one of them, so the step
    // removes what is long and not the whole save.
    ASSERT_EQ(found["documents"].list().size(), 2U);
    EXPECT_EQ(documentFrom(found["documents"].list()[1]).path, truck(1));
}

TEST_F(HostilePlayers, AVisitReachesNobodyElseAndCountsOnce) {
    PlayerClient ann = join("ann"), bob = join("bob"), eve = join("eve");
    const DocumentPath record = Paths::GetLBUserData("ann");
    // Both listen to the list in which Ann's record stands, so a visit could reach them if it
    // counted as a change there.
    ann.listen(Best), bob.listen(Best);
    // A visitor writes to Ann's record, not to an own one. The list that is sent may hold more
    // than the visitor's own id.
    const auto visit = [&](PlayerClient& visitor, const std::string& list) {
        return visitor.commit(Batch().update(record, {{"ViewedUsers", list}, {"LastUpdateTime", 7}}))["error"];
    };
    EXPECT_TRUE(visit(eve, "eve").isNull());
    EXPECT_TRUE(visit(bob, "x,y,bob").isNull());  // as an older game sends it, which has read the whole list
    for (int times = 0; times < 3; times++) EXPECT_TRUE(visit(eve, "eve").isNull());
    std::this_thread::sleep_for(std::chrono::milliseconds(1500));  // longer than between two readings of leaderboards
    // Eve has come four times and counts once. Of bob's "x,y,bob" only his own id is taken, so
    // nobody can enter others as visitors.
    EXPECT_EQ(documentFrom(ann.get(record)["documents"].list().at(0))["ViewedUsers"], "bob,eve");
    // Who has visited Ann is shown to her alone.
    EXPECT_FALSE(documentFrom(bob.get(record)["documents"].list().at(0)).fields.has("ViewedUsers"));
}

TEST_F(HostilePlayers, AChatThatIsTooLargeShowsTheNewestMessagesAndCanBeCleanedUp) {
    // As earlier versions may have stored it.
    Batch team;
    team.set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "ann"}, {"Leader", "ann"}})
        .update(Paths::GetLBUserData("ann"), {{"TeamID", "t"}});
    write(team);
    const auto messages = [](int number) { return Paths::GetChatUserDoc("t", "guest" + std::to_string(number)); };
    // Twenty requests of 900,000 bytes are 18 MB, far more than one answer can carry. They are
    // written one after another, so guest19 is the newest of them.
    for (int i = 0; i < 20; i++)
        write(Batch().set(messages(i), {{"1", "RequestToJoinTeamType:" + std::string(900'000, 'x')}}));
    write(Batch().set(Paths::GetChatUserDoc("t", "ann"), {{"2", "ChatType:hello"}}));

    PlayerClient ann = join("ann");
    const Query chat(Paths::GetLBTeamChatHistory("t"));
    // Ann's short message and the newest request fit. The older ones are left out instead of
    // making the whole chat fail.
    EXPECT_EQ(ann.listen(chat)["order"], (Data::List{"ann", "guest19"}));
    int left = 20;
    // Each turn removes the requests that are shown, which makes room for older ones. Twenty turns
    // are enough even if only one shows at a time, and the bound ends the loop if nothing moves
    // on.
    for (int turn = 0; turn < 20 && left > 0; turn++) {
        Batch cleans;
        const Data found = ann.find(chat);
        // Ann's own document has no field "1", so it is passed over and her message stays.
        for (const Data& each : found["documents"].list())
            if (const Document sender = documentFrom(each); sender.fields.has("1"))
                cleans.update(sender.path, {{"1", removed()}}), left--;
        EXPECT_TRUE(ann.commit(cleans)["error"].isNull());
        ann.readMessage();  // the listener's next snapshot
    }
    EXPECT_EQ(left, 0);
}

/// Players who listen to the same query share a reading. Earlier versions stored records that cost a lot to read.
TEST_F(HostilePlayers, StrangersWhoListenToAChatDoNotEndItForTheTeam) {
    const DocumentPath anns = Paths::GetChatUserDoc("t", "ann");
    Batch before;
    before.set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "ann"}, {"Leader", "ann"}})
        .update(Paths::GetLBUserData("ann"), {{"TeamID", "t"}})
        .set(anns, {{"1", "ChatType:hello"}});
    std::vector<std::string> strangers;
    // The ids start with a digit and so sort before "ann". If readers were handled in the order of
    // their ids, all thirty would come before her.
    for (int i = 0; i < 30; i++) strangers.push_back("0" + std::to_string(i));
    // If the records of all who share the reading were read along, this would be 570,000 values.
    for (const std::string& id : strangers) before.set(Paths::GetLBUserData(id), {{"a", Data::List(19'000, 0)}});
    write(before);
    const Query chat(Paths::GetLBTeamChatHistory("t"));
    PlayerClient ann = join("ann");
    EXPECT_EQ(ann.listen(chat)["order"], Data::List{"ann"});
    // Keeps the clients alive until the end of the test, so the strangers are still listening when
    // the new message comes.
    std::vector<std::unique_ptr<PlayerClient>> listening;
    for (const std::string& id : strangers) {
        listening.push_back(std::make_unique<PlayerClient>(server.address(), id, id));
        listening.back()->listen(chat);
    }
    write(Batch().merge(anns, {{"2", "ChatType:still here"}}));
    const Data snapshot = ann.readMessage();
    // The snapshot still reaches Ann, and with the new field in it: the strangers neither ended
    // nor delayed her listening for good.
    ASSERT_EQ(snapshot["documents"].list().size(), 1U);
    EXPECT_EQ(documentFrom(snapshot["documents"].list().front())["2"], "ChatType:still here");
}

TEST_F(HostilePlayers, ManyStrangersPushOutNobodysMessagesAndRequests) {
    constexpr int Strangers = 150;
    UserGameFriendsData anns;
    anns.gameFriends = {{"cem", "a chat"}};
    // One request that Ann has received and one that she has sent herself. The two are treated
    // differently when the list is full.
    anns.gameFriendRequests = {{"bob", "ann", 1}, {"ann", "dan", 2}};
    const DocumentPath friends = FriendDocuments::UserGameFriendDataBase() / "ann";
    Batch before;
    before.set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "ann,bob"}, {"Leader", "ann"}, {"TeamType", "Private"}})
        .set(friends, FriendDocuments::fields(anns))
        .set(Paths::GetChatUserDoc("t", "bob"), {{"2", "ChatType:hello"}});
    for (const char* id : {"ann", "bob"}) before.update(Paths::GetLBUserData(id), {{"TeamID", "t"}});
    for (int i = 0; i < Strangers; i++) {
        const std::string id = std::to_string(i);
        before.set(saveMappings() / id, {{"Device", deviceIdOf(id)}})
            .set(Paths::GetLBUserData(id), {{"ReachLevel", 1}});
    }
    write(before);
    // Asks the store directly, but as an ordinary player, so the result is what the rules and the
    // limits leave for this reader.
    const auto find = [&](const Query& query, const std::string& reader = "ann") {
        std::vector<StoredDocument> found;
        EXPECT_TRUE(store->read()->find({deviceIdOf(reader), {}, reader, false}, query, found));
        return found;
    };
    for (int i = 0; i < Strangers; i++) {
        const std::string id = std::to_string(i);
        // Each stranger starts from the list as Ann sees it and adds one request, so every commit
        // builds on the one before.
        UserGameFriendsData data = *FriendDocuments::friends(*find(Query(friends)).at(0));
        data.gameFriendRequests.push_back({id, "ann", 3});
        Batch asks;
        asks.merge(friends, FriendDocuments::fields(data));
        // The stranger's own list gets the same request, as a game would write it. Both lists have
        // to change when an older request is pushed out.
        asks.merge(FriendDocuments::UserGameFriendDataBase() / id,
                   FriendDocuments::fields(UserGameFriendsData{{{id, "ann", 3}}, {}}));
        asks.merge(Paths::GetChatUserDoc("t", id), {{"3", "RequestToJoinTeamType: wants to join the Team"}});
        EXPECT_TRUE(store->commit({deviceIdOf(id), {}, id, false}, asks, {}, nullptr));
    }
    const UserGameFriendsData after = *FriendDocuments::friends(*find(Query(friends)).at(0));
    EXPECT_TRUE(after.friendOf("cem"));
    EXPECT_TRUE(after.hasRequest({"bob", "ann"})) << "he is a team-mate";
    EXPECT_TRUE(after.hasRequest({"ann", "dan"}));
    // The limit is for received requests. The one more is Ann's own to dan, which does not count.
    EXPECT_EQ(after.gameFriendRequests.size(), size_t(UserGameFriendsData::MostReceived + 1));
    EXPECT_EQ(after.gameFriendRequests.back().sentFromUser, std::to_string(Strangers - 1));
    const auto sentBy = [&](int stranger) {
        const std::string id = std::to_string(stranger);
        const Query list(FriendDocuments::UserGameFriendDataBase() / id);
        return FriendDocuments::friends(*find(list, id).at(0))->gameFriendRequests.size();
    };
    // The first stranger's request was pushed out of Ann's list, and it is gone from the sender's
    // list as well. Had it stayed there, the two lists would disagree.
    EXPECT_EQ(sentBy(0), 0U) << "so this stranger may ask again";
    EXPECT_EQ(sentBy(Strangers - 1), 1U);

    Batch left;  // by former members
    const auto former = [](int number) { return Paths::GetChatUserDoc("t", "former" + std::to_string(number)); };
    // Ten texts of 60,000 bytes are 600,000, more than the share for those who have written much.
    for (int i = 0; i < 10; i++) left.set(former(i), {{"4", "ChatType:" + std::string(60'000, 'x')}});
    // The request holds quotes and a backslash, and the other message looks inside as if a field
    // with a request began there. Whoever searches the stored text must not be misled by either.
    const std::string request = R"(RequestToJoinTeamType:"\" wants to join the Team)";
    const std::string others = R"(…","3":"RequestToJoinTeamType:)" + std::string(60'000, 'x');
    left.set(Paths::GetChatUserDoc("t", "sue"),
             {{"4", "ChatType:" + others}, {"5", request}, {"6", "ChatType:Please!"}});
    write(left);
    Batch later;
    const FieldValues asks{{"5", "RequestToJoinTeamType: wants to join the Team"}};
    // Gives ten former members a request beside their long message. With sue's there are eleven
    // requests that are newer than those of the strangers.
    for (int i = 0; i < 10; i++) later.update(former(i), asks);
    for (int i = 0; i < 100; i++)
        later.set(Paths::GetChatUserDoc("t", "gone" + std::to_string(i)), {{"5", "LeaveType: has left this Team"}});
    write(later);
    // Documents without any message, written last of all. They must not take the places of those
    // who have something to show.
    Batch refused;
    for (int i = 0; i < 100; i++) refused.set(Paths::GetChatUserDoc("t", "refused" + std::to_string(i)), {});
    write(refused);
    std::map<std::string, Data> senders;
    for (const StoredDocument& each : find(Query(Paths::GetLBTeamChatHistory("t"))))
        senders.emplace(each->id(), each->fields);
    EXPECT_TRUE(senders.contains("bob"));
    // Of sue's three messages only the request is shown, with its quotes and backslash intact. The
    // one that merely looks like a request is left out.
    EXPECT_EQ(senders["sue"], Data(Data::Map{{"5", request}})) << "she wants to return";
    EXPECT_TRUE(senders.contains("former0"));
    for (int i = 0; i < 100; i++) EXPECT_TRUE(senders.contains("gone" + std::to_string(i))) << i;
    // Eleven of the 100 requests are taken, so 89 strangers fit: the ids from 61 to 149. Number 60
    // is the first that does not.
    EXPECT_TRUE(senders.contains(std::to_string(Strangers - 89)));
    EXPECT_FALSE(senders.contains(std::to_string(Strangers - 90))) << "there are 100 requests with the eleven above";
    // This sender has two fields, and one of them is left out.
    EXPECT_EQ(senders["former9"].map().size(), 1U) << "there are only 500 KB of those who have written much";
}

TEST_F(HostilePlayers, ATeamWithThousandsOfMembersDoesNotUseUpTheLocks) {
    std::vector<std::string> ids{"eve", "bob"};
    // With eve and bob there are 1,002 members.
    for (int i = 0; i < 1000; i++) ids.push_back(std::to_string(i));
    write(Batch()
              .set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "eve,bob"}, {"Leader", "eve"}})
              .update(Paths::GetLBUserData("bob"), {{"TeamID", "t"}})
              .update(Paths::GetLBUserData("eve"), {{"TeamID", "t"}}));
    // Eve leads the team, but even its leader may not name so many at once.
    const Batch many = Batch().update(Paths::GetLBTeamData("t"), {{"TeamUserIDs", joinIds(ids)}});
    EXPECT_EQ(join("eve").commit(many)["error"], "Denied");
    write(many);  // as earlier versions allowed
    const Batch score = Batch().update(Paths::GetLBTeamData("t"), {{"TeamScore", 10}});
    // Even a small change to the team involves its members, so it is refused with a reason instead
    // of taking a lock for each of them.
    EXPECT_EQ(join("bob").commit(score)["text"], "the request needs too many documents");
    // Leaving writes only to bob's own record. It has to work in such a team, or he could never
    // get out.
    EXPECT_TRUE(join("bob").commit(Batch().update(Paths::GetLBUserData("bob"), {{"TeamID", ""}}))["error"].isNull());
}

TEST_F(HostilePlayers, WhatOthersHaveWrittenDoesNotKeepAPlayerFromDeletingTheData) {
    UserGameFriendsData list;
    Batch written;  // as earlier versions allowed
    // 400 requests from different players and messages in 400 different teams, so 800 traces of
    // others and teams hang on one account.
    for (int i = 0; i < 400; i++) {
        list.gameFriendRequests.push_back({std::to_string(i), "ann", 1});
        written.set(Paths::GetChatUserDoc(std::to_string(i), "ann"), {{"1", "LeaveType: has left this Team"}});
    }
    write(written.set(FriendDocuments::UserGameFriendDataBase() / "ann", FriendDocuments::fields(list)));
    // The request is a single removal, and everything that has to be cleaned up with it follows on
    // the server. That work must not be held against Ann.
    EXPECT_TRUE(join("ann").commit(Batch().remove(saveMappings() / "ann"))["error"].isNull());
}

/// Earlier versions let players store any list of their own.
TEST_F(HostilePlayers, AnEndlessListHoldsNobodyWhomItNames) {
    const auto repeated = [](int times, const std::string& entry) {
        std::string all;
        for (int i = 0; i < times; i++) all += entry;
        return all;
    };
    // Written by hand as JSON, with 80,001 empty messages at three bytes each, including the
    // comma.
    const std::string longChat =
        R"({"friendIds":["eve","ann"],"gameFriendChatDatas":[)" + repeated(80'000, "{},") + "{}]}";
    std::string longChats;
    for (int i = 0; i < 10; i++) {
        const std::string id = std::to_string(i);
        // Ten playmates who are all Ann, each with another of the long chats, so that going
        // through the list could mean reading every one of them.
        longChats += R"({"userID":"ann","friendshipUniqueID":")" + id + "\"},";
        write(Batch().set(FriendDocuments::UserGameFriendshipDataBase() / id,
                          {{FriendDocuments::DocumentGameFriendShipData, longChat}}));
    }
    // Each case makes another part of the list endless. The second, for example, repeats an entry
    // of 17 bytes 48,000 times, which is 816,000 bytes.
    const struct {
        const char* what;
        std::string requests, playmates;
    } lists[] = {{"empty requests", repeated(40'000, "{},"), ""},
                 {"one playmate many times", "", repeated(48'000, R"({"userID":"ann"},)")},
                 {"one playmate with many chats", "", longChats}};
    const DocumentPath anns = FriendDocuments::UserGameFriendDataBase() / "ann",
                       eves = FriendDocuments::UserGameFriendDataBase() / "eve";
    PlayerClient ann = join("ann");
    for (const auto& [what, requests, playmates] : lists) {
        // The entries that matter stand at the very end, behind the endless part. The repeated
        // ones all end with a comma, so the text is valid JSON with or without them.
        const std::string list = R"({"gameFriendRequests":[)" + requests +
                                 R"({"sentFromUser":"eve","sentToUser":"ann"}],"gameFriends":[)" + playmates +
                                 R"({"userID":"ann","friendshipUniqueID":"f"}]})";
        // Puts both lists back, because each way of leaving changes them.
        const auto reset = [&] {
            write(Batch()
                      .set(anns, FriendDocuments::fields(UserGameFriendsData{{{"eve", "ann", 1}}, {{"eve", "f"}}}))
                      .set(eves, {{FriendDocuments::DocumentGameFriendsData, list}}));
        };
        reset();
        // Earlier games write both lists.
        const Document read = documentFrom(ann.get(eves)["documents"].list().at(0));
        // The list as Ann is allowed to see it, from which she takes the request. What she writes
        // back may therefore be shorter than what Eve has stored.
        UserGameFriendsData left = FriendDocuments::friends(read).value();
        left.removeRequest({"eve", "ann"});
        const FieldValues withoutRequest = FriendDocuments::fields(UserGameFriendsData{{}, {{"eve", "f"}}});
        // Ann refuses the request in her own list only, then in both lists as earlier games do,
        // then drops the playmate, and at last deletes her account.
        const Batch leavings[] = {
            Batch().merge(anns, withoutRequest),
            Batch().merge(anns, withoutRequest).merge(eves, FriendDocuments::fields(left)),
            Batch().merge(anns, FriendDocuments::fields(UserGameFriendsData{{{"eve", "ann", 1}}, {}})),
            Batch().remove(saveMappings() / "ann")};
        for (const Batch& leaving : leavings) {
            reset();
            // None of these may fail, whatever Eve has put into her list. The distance between the
            // pointers gives the number of the commit from 0 to 3.
            EXPECT_TRUE(ann.commit(leaving)["error"].isNull()) << what << ": commit " << &leaving - leavings;
        }
        // The last way of leaving has removed Ann's mapping, and the next case needs her to have
        // an account again.
        write(Batch().set(saveMappings() / "ann", {{"Device", deviceIdOf("ann")}}));
    }
}

TEST_F(HostilePlayers, AMemberWhoWritesWithoutEndKeepsOnlyTheNewestMessages) {
    write(Batch()
              .set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "eve"}, {"Leader", "eve"}})
              .update(Paths::GetLBUserData("eve"), {{"TeamID", "t"}}));
    ServerSettings settings;
    settings.limits.changeBurst = 1000;  // or it would take ten minutes
    const RunningServer patient(openServerStore({.database = postgres.connection}), settings);  // each polls its own
    PlayerClient eve(patient.address(), "eve", "eve");
    const DocumentPath messages = Paths::GetChatUserDoc("t", "eve");
    // The fields are named by their time in seconds. The hundred times run from a minute ago to 39
    // seconds ahead of now.
    const int64_t first = Date::now().unixSeconds() - 60, last = first + 99;
    std::string words = "ChatType:";
    // Each of these characters takes four bytes in UTF-8, so a message is 2,009 bytes long but has
    // only 509 characters.
    for (int i = 0; i < 500; i++) words += "😀";
    for (int64_t time = first; time <= last; time++)
        ASSERT_TRUE(eve.commit(Batch().merge(messages, {{std::to_string(time), words}}))["error"].isNull());
    const Data::Map kept = documentFrom(eve.get(messages)["documents"].list().at(0)).fields.map();
    // The map is sorted by name as text. All names have the same length here, so the last one is
    // also the newest.
    EXPECT_EQ(kept.rbegin()->first, std::to_string(last));
    // Counts the messages that still have their full text: 30 of 100, which are 60,270 bytes.
    EXPECT_EQ(std::ranges::count(kept, Data(words), &Data::Map::value_type::second), 30);
    EXPECT_EQ(kept.size(), 100u) << "of the others, a row stays";
}

}  // namespace
}  // namespace vantorel
