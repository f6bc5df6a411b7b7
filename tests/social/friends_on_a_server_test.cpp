// Playmates on a server: private chats of hundreds of messages, and many requests.
#include "accounts/identity/identity.h"
#include "connection/cloud.h"
#include "connection/server_documents.h"
#include "core/store/db_keys.h"
#include "core/store/sprefs.h"
#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "server/memory_store.h"
#include "server/running_server.h"
#include "social/friends/game_friends_manager.h"
#include "support/cutting_proxy.h"
#include "support/game_test.h"
#include "support/given_back_end.h"
#include "support/step_until.h"

namespace vantorel {
namespace {

// Ann's game talks to a real server through a line that the tests can cut or slow down. The tests
// write to the store itself, so other players' changes get there even while her line is down. The
// server is built from the store, so the store has to be declared first.
struct FriendsOnAServer : GameTest {
    static constexpr size_t Length = GameFriendshipData::LongestChat;
    const std::shared_ptr<MemoryStore> store = std::make_shared<MemoryStore>();
    const RunningServer server{store};
    CuttingProxy line;
    GameFriendsManager& friends = state<GameFriendsManager>();

    /// Ann has read all but the last messages of each friend.
    FriendsOnAServer() {
        // The documents are stored before the game connects, so its first snapshots already hold
        // them. The manager is started last, when the connection, the player's ID and the sign-in
        // are in place.
        UserGameFriendsData list;
        Batch batch;
        batch.set(saveMappings() / "ann", {{MappingDeviceField, deviceIdOf("phone")}});
        for (const auto& [name, count] : std::map<std::string, int>{{"bob", 3}, {"cem", 400}, {"dan", int(Length)}}) {
            // Messages have the times 1 to Length, and Ann's mark, the second one, is Length -
            // count, so exactly count of them are later than it. For Dan the mark is 0, and the
            // whole chat is new.
            GameFriendshipData chat{name, {name, "ann"}, 1, {}, {0, int64_t(Length) - count}};
            for (size_t i = 1; i <= Length; i++)
                chat.gameFriendChatDatas.push_back({name, int64_t(i), 2, std::string(400, 'x')});
            list.gameFriends.push_back({name, name});
            batch.set(FriendDocuments::UserGameFriendshipDataBase() / name, FriendDocuments::fields(chat));
        }
        store->write(batch.set(FriendDocuments::UserGameFriendDataBase() / "ann", FriendDocuments::fields(list)));

        line.forwardTo({server.address()});
        connectThrough(std::make_unique<ServerDocuments>(line.address()));
        SPrefs::SetString(DBKeys::Login_UserID, "ann");
        SPrefs::SetBool(DBKeys::IsNewFormat, true);
        SPrefs::SetString("Google", "ann@example.com");
        state<Identity>().start("phone");
        state<FirebaseCommonInitilizer>().InitializeFirebase();
        friends.InitializeGameFriendsManagerData();
    }
    // Friends and chats share their names here, so a friend's name finds the chat. Before the chat
    // has come this is 0, so stepUntil can ask from the start.
    size_t loaded(const std::string& name) const {
        const auto* const chat = friends.GetGameFriendshipDataWithFriendShipId(name);
        return chat ? chat->gameFriendChatDatas.size() : 0;
    }
    int unread(const std::string& name) const {
        const auto* const chat = friends.GetGameFriendshipDataWithFriendShipId(name);
        return chat ? chat->GetNewMessagesCount("ann") : 0;
    }
};

// Three new messages need only a part of Bob's chat, and the number for Cem still has to be right.
TEST_F(FriendsOnAServer, LongChatsLoadOnlyWhatIsNewUntilTheyAreOpened) {
    stepUntil([&] { return unread("bob") == 3 && unread("cem") == 400; });
    EXPECT_LT(loaded("bob"), 200U);

    // Each part that arrives asks for the next one. The call below starts this chain, and the line
    // is cut at once, so the loading has to survive a new connection and still end with None.
    friends.onGameFriendshipDataChanged.listen([&] { friends.loadOlderMessages("bob"); });
    friends.loadOlderMessages("bob");
    line.cut();
    stepUntil([&] { return loaded("bob") == Length; });
    EXPECT_EQ(friends.loading("bob"), ChatLoading::None);
}

// Nothing of Dan's chat has been read, so counting it takes all its messages. That may go on only
// after Bob's chat, which is open, is complete.
TEST_F(FriendsOnAServer, TheOpenChatIsLoadedBeforeNewWordsInOthersAreCounted) {
    stepUntil([&] { return loaded("bob") > 0 && loaded("dan") > 0; });
    friends.onGameFriendshipDataChanged.listen([&] { friends.loadOlderMessages("bob"); });
    friends.loadOlderMessages("bob");
    stepUntil([&] { return loaded("bob") == Length; });
    EXPECT_LT(loaded("dan"), Length / 2);
    stepUntil([&] { return unread("dan") == int(Length); });
}

TEST_F(FriendsOnAServer, OnlyTheNewestWordsOfAChatComeAgainAfterAnInterruption) {
    stepUntil([&] { return loaded("dan") == Length && unread("cem") == 400; });
    // The line becomes slow before it is cut, so whatever the game fetches after the interruption
    // has to pass the slow line, within the six seconds below.
    line.slowDown(50'000, 0);
    line.cut();
    for (const char* name : {"bob", "cem", "dan"})
        store->write(Batch().update(FriendDocuments::UserGameFriendshipDataBase() / name,
                                    FriendDocuments::added({name, int64_t(Length) + 1, 2, "Hello?"})));
    const auto hasCome = [&](const char* name) {
        return friends.GetGameFriendshipDataWithFriendShipId(name)->gameFriendChatDatas.back().chatMessage == "Hello?";
    };
    const auto begin = std::chrono::steady_clock::now();
    stepUntil([&] { return hasCome("bob") && hasCome("cem") && hasCome("dan"); });
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(6));
    // The chat was full already, so the new message has pushed out the oldest one.
    EXPECT_EQ(loaded("dan"), Length);
    EXPECT_EQ(friends.loading("dan"), ChatLoading::None);
    EXPECT_GT(unread("cem"), 400);
}

// Message 10 is far from the end of the chat. A game that fetched only the newest messages after
// an interruption would go on showing the request as open.
TEST_F(FriendsOnAServer, AnOldRequestThatIsAnsweredDuringAnInterruptionIsClosed) {
    stepUntil([&] { return loaded("dan") == Length; });
    // This is a copy, which both calls of ask change and store as a whole. The manager's own chat
    // changes only through what the server sends.
    GameFriendshipData chat = *friends.GetGameFriendshipDataWithFriendShipId("dan");
    const auto ask = [&](const char* text) {
        chat.gameFriendChatDatas[10].chatMessageType = int(MessageType::RequestingHeartType);
        chat.gameFriendChatDatas[10].chatMessage = text;
        store->write(Batch().set(FriendDocuments::UserGameFriendshipDataBase() / "dan", FriendDocuments::fields(chat)));
    };
    const auto shows = [&](const char* text) {
        return friends.GetGameFriendshipDataWithFriendShipId("dan")->gameFriendChatDatas[10].chatMessage == text;
    };
    ask("0/1/");
    stepUntil([&] { return shows("0/1/"); });
    line.cut();
    ask("1/1/{1_dan:5},");
    stepUntil([&] { return shows("1/1/{1_dan:5},"); });
}

/// Each commit waits for the last one.
TEST_F(FriendsOnAServer, ManyRejectionsHoldUpNothingElse) {
    constexpr int Count = 20;
    UserGameFriendsData list;
    Batch batch;
    for (int i = 0; i < Count; i++) {
        // A request stands in the lists of both players, so each rejection has to change two
        // documents.
        const GameFriendRequest request{"s" + std::to_string(i), "ann", 1};
        list.gameFriendRequests.push_back(request);
        batch.set(FriendDocuments::UserGameFriendDataBase() / request.sentFromUser,
                  FriendDocuments::fields({{request}, {}}));
    }
    store->write(batch.set(FriendDocuments::UserGameFriendDataBase() / "ann", FriendDocuments::fields(list)));
    stepUntil([&] { return friends.userGameFriendsData.gameFriendRequests.size() == Count; });
    line.slowDown(1'000'000, .1);
    std::vector<Answer<bool>> rejected;
    // None of them waits for an answer, so twenty commits are under way or queued at once. Three
    // seconds have to be enough for them together.
    for (int i = 0; i < Count; i++) rejected.push_back(friends.DeleteGameFriendRequest("s" + std::to_string(i)));
    const auto begin = std::chrono::steady_clock::now();
    stepUntil([&] { return std::ranges::all_of(rejected, &Answer<bool>::given); });
    EXPECT_LT(std::chrono::steady_clock::now() - begin, std::chrono::seconds(3));
    stepUntil([&] { return friends.userGameFriendsData.gameFriendRequests.empty(); });
}

}  // namespace
}  // namespace vantorel
