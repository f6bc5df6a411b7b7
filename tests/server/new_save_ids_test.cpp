// New players, whose games all read the counter of save ids before one of them has drawn its id.
#include <gtest/gtest.h>

#include <set>

#include "records/access/save_access.h"
#include "server/memory_store.h"
#include "server/player_client.h"
#include "server/running_server.h"

namespace vantorel {
namespace {

// The id and the path of the save are worked out from the counter held here, so they stay the same
// until a test reads or replaces it.
struct NewPlayer {
    const std::string key;
    PlayerClient client;
    Document counter;  // as the game has read it

    NewPlayer(const RunningServer& server, const std::string& deviceKey)
        : key(deviceKey), client(server.address(), deviceKey) {
        read();
    }
    // With 7 in the counter, the id is 8, even after it has been drawn.
    int64_t id() const { return lastSaveId(counter) + 1; }
    DocumentPath save() const { return saveMappings() / std::to_string(id()); }
    void read() { counter = documentFrom(client.get(saveIdCounter())["documents"].list().at(0)); }
    /// Commits what every game does to get its first save.
    Data draw() { return draw(deviceIdOf(key)); }
    Data draw(const std::string& device) {
        // One batch raises the counter and claims the save, so neither happens alone. With 7 in
        // the counter, it becomes 8 and save 8 gets the device.
        const Batch batch =
            Batch().set(saveIdCounter(), {{SaveIdCounterField, id()}}).set(save(), {{MappingDeviceField, device}});
        // Posts by hand, because the client's own commit can't name the counter as a document that
        // must be unchanged.
        client.post("commit",
                    {{"number", 1}, {"writes", toMessage(batch)}, {"unchanged", toMessage({counter}, batch)}});
        return client.readMessage()["error"];
    }
};

struct NewSaveIds : testing::Test {
    // Both servers work on this one store, as two servers on one database would. It is declared
    // first because they are built from it.
    const std::shared_ptr<MemoryStore> store = std::make_shared<MemoryStore>();
    const RunningServer server{store}, other{store};
};

TEST_F(NewSaveIds, AreDrawnByAllAtTheSameTime) {
    std::vector<std::unique_ptr<NewPlayer>> players;
    // Every player reads the counter here, in turn on either server, before the loop below draws
    // the first id.
    for (int i = 0; i < 20; i++)
        players.push_back(std::make_unique<NewPlayer>(i % 2 ? server : other, "device " + std::to_string(i)));
    std::set<int64_t> ids;
    for (const auto& player : players) {
        EXPECT_EQ(player->draw(), Data());
        ids.insert(player->id());
        EXPECT_TRUE(player->client.get(player->save()).has("documents")) << "only who holds a save may read this";
    }
    EXPECT_EQ(ids.size(), players.size());
}

TEST_F(NewSaveIds, BelongToOneSaveForever) {
    NewPlayer ann(server, "ann"), eve(server, "eve");
    // Eve now tries for the id that Ann's reading gave her.
    eve.counter = ann.counter;
    EXPECT_EQ(eve.draw(), "Conflict") << "it is kept for Ann";
    // Ann may use the id, but only for her own device. Neither refused commit uses it up, so the
    // next draw succeeds with the same counter.
    EXPECT_EQ(ann.draw("another device"), "Denied");
    EXPECT_EQ(ann.draw(), Data()) << "nothing has used the id yet";

    EXPECT_EQ(ann.client.commit(Batch().remove(ann.save()))["error"], Data());
    EXPECT_EQ(ann.draw(), "Conflict") << "others may remember the deleted save";
    // Only a new reading gives her another id.
    ann.read();
    EXPECT_EQ(ann.draw(), Data());
}

TEST_F(NewSaveIds, AreReadAgainAfterALostConnection) {
    const NewPlayer before(server, "ann");
    NewPlayer after(other, "ann");
    // Both clients have the same device key, yet the id read over one connection is refused to the
    // other. The client's own reading is kept for the second try.
    const Document counter = std::exchange(after.counter, before.counter);
    EXPECT_EQ(after.draw(), "Conflict") << "which makes the game try again";
    after.counter = counter;
    EXPECT_EQ(after.draw(), Data());
}

}  // namespace
}  // namespace vantorel
