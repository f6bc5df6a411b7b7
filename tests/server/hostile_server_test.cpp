// Whole games play with a server that tries to break them. `./test` plays a sample. For a long run under the
// sanitizers: GAMES=50 ./test --sanitize HostileServer
#include <unistd.h>

#include <cstdlib>
#include <future>

#include "core/online/server_sign_in.h"
#include "engagement/inbox/inbox_message.h"
#include "engine/platform/storage.h"
#include "records/chat/message_types_class.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "records/players/lb_user_detail.h"
#include "records/teams/team_detail.h"
#include "server/damaged_messages.h"
#include "support/game_test.h"
#include "support/loopback_server.h"
#include "support/temp_folder.h"

using namespace vantorel;

namespace {

using Paths = FirebaseDocumentPaths;

/// The first game gets the save id 1. It finds itself in a team, with playmates, requests and mail.
Batch communityOf(Date now) {
    // Odd numbers become senders of friend requests to player 1, even ones become friends who
    // share a chat and send a letter. With 20 players that makes ten requests, ten friendships and
    // ten letters, so the screens opened later have foreign data to show.
    constexpr int Players = 20;
    constexpr int64_t Second = 1'766'000'000;
    Batch batch;
    std::vector<std::string> ids;
    UserGameFriendsData friends;
    for (int number = 1; number <= Players; number++) {
        LBUserDetail player;
        player.ID = std::to_string(number);
        player.DisplayName = "Player " + player.ID;
        player.ReachLevel = 100 + number;
        player.TeamID = "t";
        player.AvtarPic = number % 3;
        player.DailyLeaderBoardDate = player.WeeklyLeaderBoardDate = now.ticks;
        player.DailyLeaderBoardScore = player.WeeklyLeaderBoardScore = number;
        batch.set(Paths::GetLBUserData(player.ID), player.ToDictionary());
        batch.set(Paths::GetChatUserDoc("t", player.ID), {{std::to_string(Second + number), "ChatType:Hello!"},
                                                          {std::to_string(Second + 99 + number), "LifeType:0/5/"}});
        ids.push_back(player.ID);
        if (number % 2) {
            friends.gameFriendRequests.push_back({player.ID, "1", Second});
            continue;
        }
        friends.gameFriends.push_back({player.ID, "f" + player.ID});
        batch.set(FriendDocuments::UserGameFriendshipDataBase() / ("f" + player.ID),
                  FriendDocuments::fields({"f" + player.ID,
                                           {player.ID, "1"},
                                           Second,
                                           {{player.ID, Second, int(MessageType::ChatType), "Hi!"}},
                                           {Second, 0}}));
        const InboxMessage letter{.messageSendTime = now.ticks - number,
                                  .messageText = "Welcome!",
                                  .messageRewardData = {{int(RewardType::Coin), 300}},
                                  .sendTo = {"Android"}};
        // The letters differ in messageSendTime by one tick for each number, so ten letters
        // written in one batch still have different send times.
        batch.set(letter.document(), toData(letter).map());
    }
    batch.set(FriendDocuments::UserGameFriendDataBase() / "1", FriendDocuments::fields(friends));
    TeamDetail team;
    team.TeamID = "t";
    team.TeamName = "Night shift";
    team.Leader = "1";
    team.Member = Players;
    team.TeamUserIDs = joinIds(ids);
    return batch.set(Paths::GetLBTeamData("t"), team.ToDictionary());
}

/// Signs in while the server is still honest, and then looks at all that comes from other players. The monkey leaves
/// the screens that it has opened, so it also proves that there is a way back to the map.
std::string script(const std::string& seed) {
    // The level reached here, 12, is what the last part of the script expects to find in the save
    // again. The sign-in happens before the first restart, so it uses the first connection, which
    // HostileServer leaves mostly alone.
    std::string lines = R"(
        setting server.longestPause 0.1
        reach 12
        start
        await_server
        sign_in ann
        wait 3)";
    // The restart before each popup also makes the game connect again, which moves the server on
    // to its next way of misbehaving.
    for (const char* popup : {"NewComunityPopup", "GamePlayMatesPopupController", "InboxPanelController"})
        lines += R"(
        restart
        errors any
        start
        popup )" +
                 std::string(popup) +
                 R"(
        wait 2
        monkey 20 )" +
                 seed;
    // A damaged answer that lowered or erased the progress would show here, because the stored
    // level must still be at least 12. Winning that level then shows that the game is still
    // playable and not just running.
    return lines + R"(
        restart
        errors any
        expect stored:LastHighestLevelUnlocked >= 12
        start 12 1
        wait 3
        win
        until LevelComplete 15)";
}

/// A server that changes what an honest one says, in another way on each connection.
class HostileServer {
public:
    // The callback keeps a pointer to this object, so a HostileServer must stay where it was
    // built. It is set in the body because it uses random_ and others_, which are declared after
    // server_ and have to be initialized first.
    HostileServer(const std::shared_ptr<DocumentStore>& store, unsigned seed) : server_(store), random_(seed) {
        server_.change = [this](const std::string& text) { return changed(text); };
    }
    std::string address() const { return server_.address().text(); }

    /// Does what no request has caused. Call it in each frame.
    void disturb() {
        if (kind() != Kind::Disturbing) return;
        if (below(300) == 0) server_.cut();
        const std::vector<std::string> types{"answer", "snapshot", "welcome", "identify", ""};
        // A burst has 0 to 99 messages. Their ids lie between 0 and 59, so that some may match a
        // request that the game is waiting for, while others answer nothing at all.
        if (below(30) == 0)
            for (size_t i = below(100); i > 0; i--)
                server_.sendToAll(Data(Data::Map{{"type", types[below(5)]}, {"id", int(below(60))}}).toJson());
    }

private:
    enum class Kind { Exaggerating, Damaging, Disturbing, Honest };

    // The remainder picks the kind by its position in the enum: connection 2 is Disturbing, 3 is
    // Exaggerating, 4 is Damaging and 5 is Disturbing again. A remainder is at most 2, so Honest
    // only comes from the first condition.
    Kind kind() const { return server_.connections < 2 ? Kind::Honest : Kind(server_.connections % 3); }
    size_t below(size_t end) { return size_t(random_() % end); }

    std::string changed(const std::string& text) {
        Data message = Data::fromJson(text);
        if (message["type"] == "welcome") {  // lets the game offer to sign in; the script decides how that ends
            message["signIn"] = Data::Map{{"Google", toData(SignInIssuer{"https://127.0.0.1", "", "", {}})}};
            return message.toJson();
        }
        // This comes before the check for documents, so any kind of message can be damaged except
        // the welcome. The five in six that stay whole go on and may still be exaggerated, as they
        // are on a Disturbing connection.
        if (kind() == Kind::Damaging && below(6) == 0) return DamagedMessages({text}, unsigned(random_())).next();
        if (kind() == Kind::Honest || !message["documents"].isList() || below(2)) return text;
        Data& documents = message["documents"];
        // The swap keeps the current documents for a later answer. The first one hands out the
        // empty list that others_ starts with.
        if (message["type"] == "answer" && below(4) == 0) std::swap(documents, others_);  // those of another answer
        for (Data& document : documents.list())
            if (document["fields"].isMap())
                for (auto& [name, value] : document["fields"].map()) value = exaggerated(std::move(value));
        // Lists of 2,000 copies can contain long texts, so the message may grow enormously. One
        // that is cut here is no longer valid JSON, which is one more thing for the game to
        // survive.
        return message.toJson().substr(0, 10'000'000);
    }

    /// Replaces some values by extreme ones, most of them of the same type.
    Data exaggerated(Data data) {
        // The values inside change before their container does, so a list that is repeated below
        // can consist of 2,000 copies of an element that is already extreme.
        if (data.isMap())
            for (auto& [key, value] : data.map()) value = exaggerated(std::move(value));
        if (data.isList())
            for (Data& value : data.list()) value = exaggerated(std::move(value));
        if (below(8)) return data;
        if (data.isList() && !data.list().empty()) return Data::List(2'000, data.list().front());
        // One integer in four goes on to the next condition and gets a value of mostly other types
        // there, as does an empty list. A text does so in one case of four, and otherwise becomes
        // one of the long or odd texts at the end.
        if (data.isInt() && below(4))
            return std::vector<Data>{INT64_MAX, INT64_MIN, INT32_MAX, INT32_MIN, -1, 0}[below(6)];
        if (!data.isText() || !below(4))
            return std::vector<Data>{Data(), Data::List{}, Data::Map{}, 1e308, true, "-1"}[below(6)];
        std::string accents = "a", lines = "<size=900><sprite=icon_coin>", ids = "1";
        // This makes one letter with 20,000 combining accents, a text of 20,000 lines, and a list
        // of 20,001 ids in which 1 occurs twice.
        for (int i = 0; i < 20'000; i++) accents += "\u0301", lines += "x\n", ids += "," + std::to_string(i);
        return std::vector<Data>{accents, lines, ids, std::string(300'000, 'W'), "", "0/5/{", "t"}[below(7)];
    }

    LoopbackServer server_;
    std::mt19937 random_;
    Data others_ = Data::List();
};

struct HostileServerTest : GameTest {
    const TempFolder folder;
};

}  // namespace

TEST_F(HostileServerTest, TheGamePlaysOnAndKeepsItsSave) {
    const char* wanted = std::getenv("GAMES");
    const int games = wanted ? std::atoi(wanted) : 1;
    // The game is expected in the same folder as the test's own executable, whatever the working
    // directory is.
    const auto program = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "vantorel";
    const std::string play = folder.path / "script.play", log = folder.path / "log";
    for (int number = 1; number <= games; number++) {
        ASSERT_TRUE(writeFile(play, script(std::to_string(number))));
        const auto store = openDocumentStore();
        operatorOf(store)->commit(communityOf(Date::now()));
        // The number of the game seeds the server here and the monkey in the script, so a failure
        // report that names the game also names both seeds.
        HostileServer server(store, unsigned(number));
        // A game that hangs is ended after 500 seconds. The command then returns a status other
        // than 0, which the check below reports like a crash.
        const std::string command = "timeout 500 '" + program.string() + "' --play '" + play + "' --server " +
                                    server.address() + " >'" + log + "' 2>&1";
        std::future<int> played = std::async([&] { return std::system(command.c_str()); });
        // A round takes at least a millisecond, so a Disturbing server cuts the connection about
        // every 0.3 seconds at the fastest, and sends a burst about ten times as often. The server
        // lives in this thread's loop, and the game is another process that the future waits for.
        while (played.wait_for(std::chrono::milliseconds(1)) != std::future_status::ready) {
            game.step(.001);
            server.disturb();
        }
        std::string text;
        readFile(log, text);
        // The report ends with the last 3,000 bytes of the log. The minimum keeps the subtraction
        // from wrapping round when the log is shorter than that.
        EXPECT_EQ(played.get(), 0) << "game " << number << ":\n"
                                   << text.substr(text.size() - std::min<size_t>(text.size(), 3000));
    }
}
