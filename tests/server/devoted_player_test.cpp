// A player with every level, a full list of friends and years of chats, whom no limit of the server may meet.
#include "accounts/cloud_save/firebase_data_save.h"
#include "accounts/cloud_save/game_sync_device.h"
#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "core/progress/game_data_save.h"
#include "core/service.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "records/players/published_field.h"
#include "support/game_test.h"
#include "support/given_back_end.h"
#include "support/store_under_test.h"
#include "support/twenty_items_each.h"

using namespace vantorel;
using Paths = FirebaseDocumentPaths;

namespace {

// The tests run the game's own client against a forked server with a Postgres database, fill an
// account up to its limits and check that everything comes back whole. The server is built from
// the connection of postgres, so the order of these two members matters. As the first base of
// DevotedPlayer, this struct is also set up before GameTest and destroyed after it, so the server
// outlives the game that talks to it.
struct WithServer {
    const Postgres postgres;
    const ForkedServer server{postgres.connection};
};

// The constructor first writes the device mapping, the player and the team, and only then connects
// and starts the game's services, so that these already find player "1" on the device "phone".
struct DevotedPlayer : WithServer, GameTest {
    DevotedPlayer() {
        write(Batch()
                  .set(saveMappings() / "1", {{MappingDeviceField, deviceIdOf("phone")}})
                  .set(Paths::GetLBUserData("1"), {{"TeamID", "t"}})
                  .set(Paths::GetLBTeamData("t"), {{"TeamUserIDs", "1"}, {"Leader", "1"}}));
        SPrefs::SetString(DBKeys::Device_UserID, "1");
        connectThrough(std::make_unique<ServerDocuments>(*ServerAddress::parse(server.address())));
        state<Identity>().start("phone");
        state<FirebaseCommonInitilizer>().InitializeFirebase();
    }
    /// Writes what other players have taken part in.
    void write(const Batch& batch) const {
        // Commits as an operator through a store opened directly on the database, so these writes
        // don't pass through the server under test.
        Caller someOperator;
        someOperator.isOperator = true;
        EXPECT_TRUE(openServerStore({.database = postgres.connection, .isForOperator = true})
                        ->commit(someOperator, batch, {}, nullptr));
    }
    // Steps the game until the answer is there, because nothing else moves the client on. It gives
    // up after 60,000 frames, which is at least 30 seconds of sleeping; the test then fails.
    template <class T>
    T await(const Answer<T>& answer) {
        for (int frame = 0; frame < 60'000 && !answer.given(); frame++) game.step(.001), usleep(500);
        EXPECT_TRUE(answer.given());
        std::optional<T> result;
        run(lastingHost(), [&]() -> Routine { result = co_await answer; });
        return result.value_or(T());
    }
    // Writes through the client and reads the document back, since a reply of success alone would
    // not show that a text or list had been cut.
    void store(const DocumentPath& path, const Data::Map& fields) {
        const Reply reply = await(documents()->set(path, fields));
        EXPECT_TRUE(reply) << path.text() << ": " << reply.text;
        EXPECT_EQ(await(documents()->get(path)).value.fields, fields) << path.text() << " was shortened";
    }
};

TEST_F(DevotedPlayer, MeetsNoLimit) {
    provide<TruckTable>(std::make_unique<TwentyItemsEach>());
    auto& progress = state<GameDataSave>();
    const TruckTable& trucks = service<TruckTable>();
    const int lastLevel = trucks.levels(trucks.count()).last;
    ASSERT_GE(lastLevel, 820);
    for (int star = 0; star < TruckData::SubLevels; star++)
        for (int level = 1; level <= lastLevel; level++) progress.SaveLevel(level);
    for (int truck = 1; truck <= trucks.count(); truck++)
        for (const std::string& item : trucks.upgrades(truck)) progress.SaveItemUpgrade(truck, item);
    SPrefs::SetInt(DBKeys::LastTruckUnlocked, trucks.count());
    SPrefs::SetInt(DBKeys::LastHighestLevelUnlocked, lastLevel);
    GameSyncDevice device;
    FirebaseDataSave save(device);
    // Turns the callback of the sync into an answer, so that await() can keep the game running
    // until it is called.
    Answer<bool> isSaved;
    save.DoFullSyncReadWrite("1", [&](const SyncResult& result) { isSaved.give(bool(result)); });
    EXPECT_TRUE(await(isSaved));

    // Far longer texts than the features publish.
    Data::Map record{{"DisplayName", "A name of fifteen"}, {"TeamID", "t"}, {"ReachLevel", lastLevel}};
    // Picks the text fields that take a value or are merged. Keys already in the record, such as
    // TeamID, keep their values, as emplace() does not overwrite.
    for (const PublishedField* field : PublishedField::all())
        if (std::holds_alternative<std::string>(field->empty) && (field->rules.takes != never || field->isMerged()))
            record.emplace(field->key, std::string(1000, 'x'));
    store(Paths::GetLBUserData("1"), record);

    UserGameFriendsData friends;
    for (int i = 0; i < UserGameFriendsData::MostSent; i++) friends.gameFriendRequests.push_back({"1", "id", 1});
    for (int i = 0; i < UserGameFriendsData::MostReceived; i++) friends.gameFriendRequests.push_back({"id", "1", 1});
    Batch begun;
    std::vector<GameFriendshipData> chats;
    for (int i = 100; i < 100 + UserGameFriendsData::MostFriends; i++) {
        GameFriendshipData chat{
            "2612280406000000" + std::to_string(i), {std::to_string(i), "1"}, 1'767'000'000, {}, {}};
        chat.lastSeenMessageTime = {1'767'000'000, 1'767'000'000};
        friends.gameFriends.push_back({std::to_string(i), chat.friendshipUniqueID});
        // Starts at 1 and so leaves each chat one message short of LongestChat. The last one is
        // added further down and sent through the server.
        for (size_t message = 1; message < GameFriendshipData::LongestChat; message++)
            chat.gameFriendChatDatas.push_back({"1", int64_t(1'767'000'000 + message), 2, std::string(200, 'x')});
        begun.set(FriendDocuments::UserGameFriendshipDataBase() / chat.friendshipUniqueID,
                  FriendDocuments::fields(chat));
        chats.push_back(std::move(chat));
    }
    begun.set(FriendDocuments::UserGameFriendDataBase() / "1", FriendDocuments::fields(friends));
    Data::Map messages;
    // Gives 499 messages, each under a key of its own because the times differ. The 500th follows
    // below with the present time.
    for (int i = 1; i < 500; i++)
        messages.emplace(std::to_string(1'767'000'000 + i), "ChatType:" + std::string(80, 'x'));
    write(begun.set(Paths::GetChatUserDoc("t", "1"), messages));
    Database database(postgres.connection);
    // Gives all documents written so far the creator of the synced GlobalData document, so that
    // the operator's writes count as the player's as well. It has to come before the stores below,
    // which should meet an account that is already full.
    database.runScript("UPDATE documents SET creator = own.creator FROM documents AS own WHERE own.id = 'GlobalData'");
    for (GameFriendshipData& chat : chats) {
        chat.gameFriendChatDatas.push_back({"1", Date::now().unixSeconds(), 2, std::string(200, 'x')});
        store(FriendDocuments::UserGameFriendshipDataBase() / chat.friendshipUniqueID,
              {{FriendDocuments::DocumentGameFriendShipData, toJson(chat)}});
    }
    store(FriendDocuments::UserGameFriendDataBase() / "1",
          {{FriendDocuments::DocumentGameFriendsData, toJson(friends)}});

    messages.emplace(std::to_string(Date::now().unixSeconds()), "ChatType:" + std::string(80, 'x'));
    store(Paths::GetChatUserDoc("t", "1"), messages);

    // The lower bound shows that the account really is large, so that the test can't pass with
    // little data. The upper one demands that even such a player uses less than half of what a
    // device may store.
    const Rows stored = database.run({"SELECT sum(octet_length(body)) FROM documents WHERE creator IS NOT NULL", {}});
    EXPECT_GT(stored.number(0, 0), 5'000'000);
    EXPECT_LT(stored.number(0, 0), StoreLimits().deviceBytes / 2);
}

}  // namespace
