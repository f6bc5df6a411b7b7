// Whole games on a slow line: nothing is lost, and nothing happens twice.
#include <map>

#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "server/played_games.h"
#include "server/server_store.h"
#include "support/cutting_proxy.h"
#include "support/server_process.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

// Two games play through one slowed line each. What they have said is then counted in the database
// itself, not in what the games show.
TEST_F(GamesOnAServer, ShareATeamAndAPrivateChatOnASlowLine) {
    const ServerProcess server(settings());
    CuttingProxy bensLine, annsLine;
    for (CuttingProxy* line : {&bensLine, &annsLine}) {
        line->forwardTo({server.address});
        line->slowDown(25'000, .6);
    }
    {
        // The block ends both games before the database is read, so the counts below are final.
        const PlayedGame ben("slow_ben", bensLine.address().text()), ann("slow_ann", annsLine.address().text());
    }

    const auto store = openServerStore({database.connection});
    const auto stored = [&](const Query& query) {
        Caller anybody;
        // Neither player asks here, so the query is made with an operator's rights.
        anybody.isOperator = true;
        std::vector<StoredDocument> found;
        EXPECT_TRUE(store->read()->find(anybody, query, found));
        return found;
    };
    std::map<std::string, int> toTeam, toFriend;  // how often each of them has said hello
    // Adding the comparison counts 1 for a "Hello" and 0 for another text. A sender without any
    // "Hello" gets an entry too.
    for (const StoredDocument& team : stored(Query(Paths::GetLBTeamPath())))
        for (const StoredDocument& sender : stored(Query(Paths::GetLBTeamChatHistory(team->id()))))
            for (const auto& [time, message] : sender->fields.map())
                toTeam[sender->id()] += StoredMessage::read(message)->text == "Hello";
    for (const StoredDocument& document : stored(Query(FriendDocuments::UserGameFriendshipDataBase()))) {
        const auto chat = FriendDocuments::friendship(*document);
        ASSERT_TRUE(chat);
        for (const GameFriendChatData& message : chat->gameFriendChatDatas)
            toFriend[message.chatUserID] += message.chatMessage == "Hello";
    }
    // Both chats need exactly two senders with three greetings each. A lost message would leave 2,
    // and one that was sent twice would make 4.
    for (const auto& counts : {toTeam, toFriend}) {
        EXPECT_EQ(counts.size(), 2U);
        for (const auto& [player, count] : counts) EXPECT_EQ(count, 3) << player;
    }
}

}  // namespace
}  // namespace vantorel
