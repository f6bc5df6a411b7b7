// Starting and stopping the server, and what it logs.
#include <gtest/gtest.h>

#include "engine/platform/storage.h"
#include "server/memory_store.h"
#include "server/player_client.h"
#include "server/running_server.h"
#include "social/data/document_paths.h"
#include "support/temp_folder.h"

namespace vantorel {
namespace {

TEST(ServerSettings, AreCheckedAtTheStart) {
    const TempFolder folder;
    const auto errorWith = [&](const std::string& settings) -> std::string {
        writeFile(folder.path / "settings.json", settings);
        try {
            const RunningServer server(std::make_shared<MemoryStore>(),
                                       readServerSettings(folder.path / "settings.json"));
            return "";
        } catch (const std::runtime_error& error) {
            return error.what();
        }
    };
    EXPECT_EQ(errorWith(R"({"port": 0, "limits": {"listeners": 5}})"), "");
    EXPECT_TRUE(errorWith(R"({"address": "0.0.0.0"})").starts_with("Without a certificate"));
    EXPECT_TRUE(errorWith(R"({"certificate": "missing.pem"})").starts_with("missing.pem: "));
    const std::string unknown = errorWith(R"({"limits": {"lisners": 5}})");
    EXPECT_TRUE(unknown.find("settings.json") != unknown.npos && unknown.find("'lisners'") != unknown.npos) << unknown;
}

TEST(ServerLog, HasNoSecrets) {
    const std::string secrets[] = {"SECRETKEY", "SECRETTOKEN", "secret@example.org"};
    testing::internal::CaptureStderr();
    {
        const RunningServer server(std::make_shared<MemoryStore>());
        for (const Data& key : {Data(), Data(1), Data(secrets[0]), Data(Data::List{secrets[0]})}) {
            PlayerClient client(server.address(), secrets[0], secrets[2]);
            const Data account = Data::Map{{"platform", "Google"}, {"id", secrets[2]}, {"token", secrets[1]}};
            client.identify({secrets[0], {{"Google", secrets[2], secrets[1]}}, secrets[2]});
            client.get(FirebaseDocumentPaths::GetLBLifeUserData("1"));
            client.post("identify", {{"protocol", ProtocolVersion}, {"deviceKey", key}, {"accounts", account}});
            client.send("{" + secrets[0] + secrets[1] + secrets[2]);
            while (!client.read().empty()) {
            }
        }
    }
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log, "");
    for (const std::string& secret : secrets) EXPECT_EQ(log.find(secret), std::string::npos) << log;
}

}  // namespace
}  // namespace vantorel
