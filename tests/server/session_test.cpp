// What the server answers to one client.
#include <gtest/gtest.h>

#include "core/online/messages.h"
#include "server/raw_web_socket.h"
#include "server/running_server.h"

namespace vantorel {
namespace {

struct EmptyStore : ServerStore {
    struct Reading : StoreReading {
        Reply get(const Caller&, const std::vector<DocumentPath>&, std::vector<Document>&) override { return {}; }
        Reply find(const Caller&, const Query&, std::vector<Document>&) override { return {}; }
    };
    std::unique_ptr<StoreReading> read() override { return std::make_unique<Reading>(); }
    Reply commit(const Caller&, const Batch&, const std::vector<Document>&, const CommitNumber*) override { return {}; }
    bool poll(std::vector<DocumentPath>&) override { return true; }
    std::map<std::string, std::string> signIns(const std::string&) override { return {}; }
    bool rememberSignIns(const std::string&, const std::map<std::string, std::string>&) override { return true; }
};

Data::Map identity(const std::string& deviceKey, int protocol = ProtocolVersion) {
    return {{"type", "identify"}, {"id", 1},     {"protocol", protocol}, {"run", "r1"}, {"deviceKey", deviceKey},
            {"accounts", Data()}, {"player", ""}};
}

TEST(Session, AcceptsRequestsOnlyAfterAValidIdentity) {
    const RunningServer server(std::make_shared<EmptyStore>());
    const Data::Map find{{"type", "find"}, {"id", 2}, {"query", toMessage(Query(CollectionPath("Teams")))}};
    {
        RawWebSocket client(server.address());
        const Data welcome = client.readMessage();
        EXPECT_EQ(welcome["type"], "welcome");
        EXPECT_GE(welcome["nonce"].text().size(), 20u);
        EXPECT_EQ(client.ask(identity("key")).toJson(), R"({"accounts":[],"id":1,"type":"answer"})");
        EXPECT_EQ(client.ask(find).toJson(), R"({"documents":[],"id":2,"type":"answer"})");
    }
    for (const auto& [first, reason] :
         {std::pair(Data(find).toJson(), "identify first"),
          std::pair(Data(identity("key", ProtocolVersion + 1)).toJson(), "different versions"),
          std::pair(Data(identity("")).toJson(), "no device key"),
          std::pair(std::string("{"), "not a message of this protocol")}) {
        RawWebSocket client(server.address());
        client.readMessage();
        client.send(first);
        while (!client.read().empty()) {
        }
        EXPECT_EQ(client.closeReason, reason);
    }
}

}  // namespace
}  // namespace vantorel
