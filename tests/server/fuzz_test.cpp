// Sends damaged messages to a server. `./test` sends a sample. For a long run under the sanitizers:
// MESSAGES=100000 ./test --sanitize DamagedMessages
#include <gtest/gtest.h>

#include <cstdlib>

#include "records/access/save_access.h"
#include "records/documents/document_paths.h"
#include "records/players/friends_records.h"
#include "server/damaged_messages.h"
#include "server/memory_store.h"
#include "server/player_client.h"
#include "server/running_server.h"

namespace vantorel {
namespace {

using Paths = FirebaseDocumentPaths;

/// Documents of all kinds that have rules. Ann may write most of them.
std::vector<DocumentPath> documentsOfAnn() {
    // The test stores a document at each of these paths first, and validMessages() then reads,
    // follows and changes every one of them.
    return {saveIdCounter(),
            saveMappings() / "ann",
            saveDocuments("ann") / "GlobalData",
            Paths::GetLBUserData("ann"),
            Paths::GetLBTeamData("t"),
            Paths::GetChatUserDoc("t", "ann"),
            Paths::GetLBLifeUserData("ann"),
            Paths::GetInboxDocument("1"),
            Paths::GetSpinJackpotUserRoot(),
            FriendDocuments::UserGameFriendDataBase() / "ann",
            FriendDocuments::UserGameFriendshipDataBase() / "f"};
}

// Builds five messages for each of the eleven documents, plus one to identify and one to stop: 57
// in all. They should be valid as they stand, since a server would turn down a wrong one early and
// the damage would reach less of its code.
std::vector<std::string> validMessages() {
    std::vector<std::string> all;
    const auto add = [&](const char* type, Data::Map fields) {
        fields["type"] = type;
        fields["id"] = 7;
        all.push_back(Data(std::move(fields)).toJson());
    };
    Data identity = toMessage(Credentials{"ann", {{"Google", "ann", "token"}}, "ann"});
    identity["protocol"] = ProtocolVersion;
    identity["run"] = "r";
    add("identify", identity.map());
    for (const DocumentPath& path : documentsOfAnn()) {
        // Mixes plain values with an increment, a server time and a removal, so that damage also
        // hits the forms in which these are sent.
        const FieldValues fields{{"TeamID", "t"},         {"TeamUserIDs", "ann"}, {"Leader", "ann"}, {"Member", 1},
                                 {"Score", increment(1)}, {"At", serverTime()},   {"Old", removed()}};
        add("get", {{"paths", Data::List{path.text(), path.text()}}});
        add("find", {{"query", toMessage(Query(path.collection()).equal("TeamID", "t").orderByDescending("Score"))}});
        add("listen", {{"query", toMessage(Query(path))}});
        add("commit", {{"number", 1}, {"writes", toMessage(Batch().merge(path, fields).update(path, fields))}});
        add("commit",
            {{"number", 2},
             {"writes", toMessage(Batch().set(path, fields).remove(path))},
             {"unchanged", Data::List{Data::Map{{"path", path.text()}, {"version", 1}, {"fields", Data::Map()}}}}});
    }
    add("stop", {});
    return all;
}

TEST(DamagedMessages, NeverEndTheServer) {
    const char* wanted = std::getenv("MESSAGES");
    const int messages = wanted ? std::atoi(wanted) : 2000;

    const auto store = std::make_shared<MemoryStore>();
    for (const DocumentPath& path : documentsOfAnn())
        store->write(Batch().set(path, {{"Device", deviceIdOf("ann")}, {"TeamID", "t"}, {"TeamUserIDs", "ann"}}));
    ServerSettings settings;
    // So high that the limit on requests doesn't get in the way of a single client sending all of
    // this.
    settings.limits.requestBurst = 1'000'000'000;
    const RunningServer server(store, settings);

    // The fixed seed makes every run send the same messages, so a failure can be repeated.
    DamagedMessages damaged(validMessages(), 1);
    std::unique_ptr<PlayerClient> client;
    int connections = 0, answers = 0;
    for (int i = 0; i < messages; i++) {
        // Connects again only if the last connection was found closed.
        if (!client) client = std::make_unique<PlayerClient>(server.address(), "ann", "ann"), connections++;
        client->send(damaged.next());
        // Waits for an answer after i = 0, 10, 20 and so on, which is 200 times for 2000 messages.
        if (i % 10) continue;
        // Waits, so that the server has handled the messages, and reads what it has answered.
        const int64_t last = client->post("get", {{"paths", Data::List()}});
        Data answer;
        // Skips the answers to damaged messages until that of the valid request arrives. A null
        // answer means that the connection has ended.
        do answer = client->readMessage();
        while (!answer.isNull() && answer["id"] != last);
        answer.isNull() ? client.reset() : void(answers++);
    }
    // A new player must still be served after all this, which shows that the server has survived.
    EXPECT_FALSE(PlayerClient(server.address(), "ann", "ann").find(Query(Paths::GetInboxCollection())).isNull());
    // For 2000 messages, more than 100 of the 200 waits must have got their answer. Otherwise most
    // messages would have met a closed connection and tested little.
    EXPECT_GT(answers, messages / 20);  // most messages don't end the connection
    std::printf("%d messages on %d connections\n", messages, connections);
}

}  // namespace
}  // namespace vantorel
